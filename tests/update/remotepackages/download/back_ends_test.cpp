// The four back ends against a server on loopback.
#include <gtest/gtest.h>

#include <thread>

#include "base/clock.h"
#include "base/deflate.h"
#include "base/files.h"
#include "base/temporary_folder.h"
#include "heard.h"
#include "platform/assets/object_archive.h"
#include "platform/device/archive.h"
#include "platform/device/http.h"
#include "platform/scene/app.h"
#include "standins/file_server.h"
#include "support/caught_log.h"
#include "update/remotepackages/download/download_manager.h"
#include "update/remotepackages/download/http_file_downloader.h"
#include "update/remotepackages/download/web_request_downloaders.h"

using platform::ReadFile, platform::ReplaceFile;

namespace {

using Fault = FileServer::Fault;
using State = DownloadHandler::DownloadState;
using Download = std::shared_ptr<DownloadHandler>;
using Starts = std::vector<std::int64_t>;
constexpr int kSize = 200'000, kHalf = kSize / 2;

struct SaverWithHook : MemorySaver {
  std::function<void()> beforeWrite;
  explicit SaverWithHook(std::function<void()> hook) : beforeWrite(std::move(hook)) {}
  void Write(std::string_view bytes) override {
    beforeWrite();
    MemorySaver::Write(bytes);
  }
};

class BackEnds : public testing::Test {
 protected:
  BackEnds() {
    for (int i = 0; i < kSize; ++i) content += char(i % 251);
    ReplaceFile(folder / "site/file", content);
  }
  ~BackEnds() override {
    for (const Download& download : made) download->Abandon();
    for (const Download& download : made) Await([&] { return download->State() == State::Stoped; });
  }

  template <class BackEnd>
  std::shared_ptr<BackEnd> New(const std::string& name = "file",
                               std::shared_ptr<DownloadFileSaver> saver = {}) {
    const auto download = std::make_shared<BackEnd>(name.starts_with("file:") ? name : files.Url(name),
                                                    saver ? saver : std::make_shared<DiskFileSaver>(target));
    download->SetInterruptRecovery(true);
    download->RetryTimes = 2;
    download->AddReceiver(&heard);
    made.push_back(download);
    return download;
  }
  void Await(const std::function<bool()>& done) {
    for (const double end = platform::SteadySeconds() + 60; !done();) {
      ASSERT_LT(platform::SteadySeconds(), end);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      platform::PumpHttp();
      app.Step(.25);
    }
  }
  int Finish(const Download& download) {  // its error code
    download->Start();
    Await([&] { return download->IsDone; });
    return download->ErrorCode;
  }
  void FirstAnswer(Fault fault) {
    files.Misbehave([fault, first = true](const FileServer::Asked&) mutable {
      return std::exchange(first, false) ? fault : Fault::None;
    });
  }
  Starts Asked() {
    Starts starts;
    for (const FileServer::Asked& asked : files.TakeRequests()) starts.push_back(asked.from);
    return starts;
  }
  bool Arrived() { return ReadFile(target) == content && std::filesystem::remove(target); }

  TemporaryFolder folder;
  const std::string target = folder / "cache/file", partial = target + ".cache";
  std::string content;
  HttpServer http;
  FileServer files{http, "/cdn/", folder / "site"};
  Heard heard;
  std::vector<Download> made;
  platform::App app;
};

template <class BackEnd>
class ThoseThatSave : public BackEnds {};
using Saving = testing::Types<HttpFileDownloader, AmbrlWebRequestDownloader, AmbrelWebDownloader>;
TYPED_TEST_SUITE(ThoseThatSave, Saving);

TYPED_TEST(ThoseThatSave, PauseAndGoOn) {
  this->FirstAnswer(Fault::Stall);
  const Download download = this->template New<TypeParam>();
  download->Start();
  this->Await([&] { return this->heard.bytes == kHalf; });
  download->Pause();
  this->Await([&] { return download->State() == State::Paused; });
  EXPECT_EQ(this->Finish(download), 0);
  EXPECT_TRUE(this->Arrived());
  EXPECT_EQ(this->Asked(), (Starts{0, download->SupportInterruptRecovery() ? kHalf : 0}));
  EXPECT_EQ(this->heard.events, "start pause resume success stop ");
}

TYPED_TEST(ThoseThatSave, TryAgainWhenTheServerFallsSilent) {
  this->FirstAnswer(Fault::Stall);
  const Download download = this->template New<TypeParam>();
  download->AsyncDownloadTimeout = 1;
  download->RetryTimes = 20;
  EXPECT_EQ(this->Finish(download), 0);
  EXPECT_TRUE(this->Arrived());
}

TYPED_TEST(ThoseThatSave, RetryTheNetworkButNotTheDisk) {
  const Download absent = this->template New<TypeParam>("absent");
  EXPECT_EQ(this->Finish(absent), 10);
  EXPECT_EQ(absent->ErrorMessage, "HTTP 404");
  EXPECT_EQ(this->Asked().size(), 3u);

  const auto full = std::make_shared<SaverWithHook>(
      [] { throw std::system_error(std::make_error_code(std::errc::no_space_on_device)); });
  const Download unwritable = this->template New<TypeParam>("file", full);
  EXPECT_EQ(this->Finish(unwritable), 62);
  EXPECT_TRUE(unwritable->ErrorMessage.starts_with("写入本地数据异常:"));
  EXPECT_EQ(this->Asked().size(), 1u);
}

TEST_F(BackEnds, ASmallFileTakesNoMoreOfTheBudgetThanItsSize) {
  const auto limiter = std::make_shared<SpeedLimiter>();  // never ticked: one second's budget is all there is
  limiter->SetSpeed(10 * kSize);
  const Download download = New<HttpFileDownloader>();
  download->SetSpeedLimit(limiter);
  EXPECT_EQ(Finish(download), 0);
  EXPECT_EQ(limiter->BufferLength(), 9 * kSize);
}

TEST_F(BackEnds, APartialFileThatTheServerWillNotContinueIsDiscarded) {
  for (const auto& [held, fault] : {std::pair(500, Fault::IgnoreRange), {kSize + 1, Fault::None}}) {
    for (const Download& download :
         {Download(New<HttpFileDownloader>()), Download(New<AmbrelWebDownloader>())}) {
      ReplaceFile(partial, std::string(std::size_t(held), 'x'));
      FirstAnswer(fault);
      EXPECT_EQ(Finish(download), 0);
      EXPECT_TRUE(Arrived());
      const bool takesAll = fault == Fault::IgnoreRange && download->FinishesFile();  // of the first answer
      EXPECT_EQ(Asked(), takesAll ? Starts{held} : Starts({held, 0}));
    }
  }
}

TEST_F(BackEnds, AServerThatAlwaysCutsIsGivenUp) {
  files.Misbehave([](const FileServer::Asked&) { return Fault::Cut; });
  const Download download = New<HttpFileDownloader>();
  EXPECT_EQ(Finish(download), 50);
  EXPECT_EQ(Asked(), (Starts{0, 0, 0}));
  EXPECT_TRUE(download->ErrorMessage.ends_with("/200000\nrange:0,contentLength:200000"));
  EXPECT_FALSE(ReadFile(partial));
}

TEST_F(BackEnds, WithACheckValueACutFileGoesOnAsLongAsItGrows) {
  files.Misbehave([](const FileServer::Asked& asked) { return asked.count < 5 ? Fault::Cut : Fault::None; });
  const auto download = New<HttpFileDownloader>();
  download->RetryTimes = 0;
  download->ExpectCrc = platform::Crc32(content);
  EXPECT_EQ(Finish(download), 0);
  EXPECT_TRUE(Arrived());
  EXPECT_EQ(Asked(), (Starts{0, 100'000, 150'000, 175'000, 187'500}));

  int asked = 0;
  http.Route("/stubborn", [&](const HttpServer::Request&) {
    ++asked;
    return HttpServer::Reply{.body = content, .ending = HttpServer::Ending::Cut};  // whatever the range
  });
  const auto stubborn =
      std::make_shared<HttpFileDownloader>(http.Url("/stubborn"), std::make_shared<DiskFileSaver>(target));
  made.push_back(stubborn);
  stubborn->SetInterruptRecovery(true);
  stubborn->RetryTimes = 2;
  stubborn->ExpectCrc = download->ExpectCrc;
  EXPECT_EQ(Finish(stubborn), 50);
  EXPECT_EQ(asked, 2 + 3);  // two in the first attempt, which got further
  http.Unroute("/stubborn");
}

TEST_F(BackEnds, WrongLengthsAndSchemesAreRefused) {
  ReplaceFile(folder / "site/empty", "");
  const Download empty = New<HttpFileDownloader>("empty"), longer = New<HttpFileDownloader>();
  longer->ExpectTotalLength = 7;
  for (const Download& download :
       {empty, longer, Download(New<HttpFileDownloader>("file://" + folder / "site/file"))})
    EXPECT_EQ(Finish(download), 10);
  EXPECT_EQ(empty->ErrorMessage, "网络返回数据长度为0:" + empty->Url);
  EXPECT_EQ(longer->ErrorMessage, "请求数据长度跟实际长度不相符:[7,200000]\n" + longer->Url);
  EXPECT_FALSE(ReadFile(target));
}

TEST_F(BackEnds, NoMoreIsWrittenInASecondThanIsGranted) {
  const auto limiter = std::make_shared<SpeedLimiter>();
  limiter->SetSpeed(50'000);
  const Download download = New<HttpFileDownloader>();
  download->SetSpeedLimit(limiter);
  download->Start();
  for (int second = 1; second < 4; ++second, limiter->Tick(1)) {
    Await([&] { return download->DownloadedLength() >= second * 50'000; });
    EXPECT_EQ(platform::FileLength(partial), second * 50'000);
    EXPECT_FLOAT_EQ(download->Progress(), float(second) / 4);
  }
  Await([&] { return download->IsDone; });
  EXPECT_TRUE(Arrived());
  EXPECT_EQ(heard.bytes, std::uint64_t(kSize));
}

TEST_F(BackEnds, TwentyAreConnectedAndThoseThatWaitCanBeStopped) {
  files.Misbehave([](const FileServer::Asked&) { return Fault::Stall; });
  for (int i = 0; i < 22; ++i) New<HttpFileDownloader>("file", std::make_shared<EmptySaver>())->Start();
  Await([&] { return heard.bytes >= 20 * kHalf; });
  made[20]->Stop();
  Await([&] { return made[20]->State() == State::Stoped; });
  EXPECT_EQ(Asked().size(), 20u);
  made[0]->Stop();
  Await([&] { return made[21]->DownloadedLength() == kHalf; });
}

TEST_F(BackEnds, TheFileOfAnAbandonedDownloadCanBeTakenOverAtOnce) {
  const Download old = New<HttpFileDownloader>();
  const auto limiter = std::make_shared<SpeedLimiter>();
  limiter->SetSpeed(1000);
  old->SetSpeedLimit(limiter);
  old->Start();
  Await([&] { return old->DownloadedLength() == 1000; });
  limiter->SetSpeed(0);
  old->Abandon();
  EXPECT_EQ(Finish(New<HttpFileDownloader>()), 0);
  EXPECT_TRUE(Arrived());
}

TEST_F(BackEnds, AnAttemptEndsOnlyWhenTheWriterHasLetGo) {
  for (const Fault fault : {Fault::None, Fault::Cut}) {
    FirstAnswer(fault);
    const auto slow =
        std::make_shared<SaverWithHook>([] { std::this_thread::sleep_for(std::chrono::milliseconds(20)); });
    const auto download = New<AmbrelWebDownloader>("file", slow);
    EXPECT_EQ(Finish(download), 0);
    EXPECT_TRUE(slow->Bytes() == content);
    EXPECT_THROW(AmbrelWebDownloader::AssetDownloadHandler(*download).GetData(), std::logic_error);
  }
}

TEST_F(BackEnds, OtherFailuresOfTakingTheBodyAreLoggedAndRetried) {
  const CaughtLog log;
  const auto odd = std::make_shared<SaverWithHook>([] { throw std::length_error("too long"); });
  EXPECT_EQ(Finish(New<AmbrlWebRequestDownloader>("file", odd)), 20);
  EXPECT_EQ(log.Count(platform::LogKind::Exception), 3);
}

TEST_F(BackEnds, ABundleIsOpenedFromMemory) {
  ReplaceFile(folder / "site/bundle", platform::PackArchive({{"motto.txt", "onward"}}));
  const auto good = New<AmbrlWebRequestABDownloader>("bundle", std::make_shared<EmptySaver>());
  EXPECT_FALSE(good->DownloadedDatas());
  EXPECT_EQ(Finish(good), 0);
  EXPECT_EQ(good->DownloadedDatas()->Paths().size(), 1u);
  EXPECT_EQ(good->Progress(), 1);

  const auto bad = New<AmbrlWebRequestABDownloader>("file", std::make_shared<EmptySaver>());
  EXPECT_EQ(Finish(bad), 10);
  EXPECT_FALSE(bad->DownloadedDatas());
}

}  // namespace
