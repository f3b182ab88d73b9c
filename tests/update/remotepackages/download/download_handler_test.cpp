// The commands, the retries and the manager, with a back end whose attempts the test ends by hand.
#include <gtest/gtest.h>

#include <thread>

#include "base/error_of.h"
#include "heard.h"
#include "platform/scene/app.h"
#include "support/caught_log.h"
#include "update/remotepackages/download/debug_info_collector.h"
#include "update/remotepackages/download/download_manager.h"

namespace {

using State = DownloadHandler::DownloadState;
using Result = DownloadHandler::DownloadResultState;

struct ClumsySaver : MemorySaver {
  bool cannotComplete = false;
  void DownloadCompleted(bool isSuccess) override {
    if (cannotComplete && isSuccess) throw std::runtime_error("cannot move");
    MemorySaver::DownloadCompleted(isSuccess);
  }
};

struct ByHand : DownloadHandler {
  explicit ByHand(std::shared_ptr<ClumsySaver> to = std::make_shared<ClumsySaver>())
      : DownloadHandler("http://host/file", to), held(to) {
    SetInterruptRecovery(true);
  }
  using DownloadHandler::GetLoadBuffer;

  void Feed(std::string_view bytes) {
    WriteReceiveData(bytes);
    ReceiveData(std::ssize(bytes));
  }
  void End(Outcome outcome) { std::exchange(completion, {})(std::move(outcome)); }

  bool IsUseBuffer() const override { return useBuffer; }
  bool SupportInterruptRecovery() const override { return true; }
  void OnBeforeDownloading() override { ThrowIn("OnBeforeDownloading"); }
  void OnAfterDownloading() override { ThrowIn("OnAfterDownloading"); }
  void OnCancelDownloading() override {}
  void OnDownloading(std::int64_t startRange, DownloadResult onCompleted) override {
    ThrowIn("OnDownloading");
    starts.push_back(int(startRange));
    completion = std::move(onCompleted);
  }
  void ThrowIn(std::string_view hook) const {
    if (hook == throwing) throw std::runtime_error(throwing);
  }

  std::shared_ptr<ClumsySaver> held;
  std::vector<int> starts;
  DownloadResult completion;
  std::string throwing;
  bool useBuffer = false;
};

class Downloads : public testing::Test {
 protected:
  ~Downloads() override {
    for (const auto& download : made) download->completion = {};
  }

  ByHand& New() {
    made.push_back(std::make_shared<ByHand>());
    made.back()->AddReceiver(&heard);
    return *made.back();
  }
  // S start, X stop, P pause, R resume; the attempt ends c cancelled, f failed, s well; . a second passes
  void Play(ByHand& download, std::string_view steps) {
    for (const char step : steps) {
      if (step == 'S') download.Start();
      if (step == 'X') download.Stop();
      if (step == 'P') download.Pause();
      if (step == 'R') download.Resume();
      if (step == 'c') download.End({Result::Canceled});
      if (step == 'f') download.End({Result::Failed, 10, "no route"});
      if (step == 's') download.End({});
      if (step == '.') DownloadManager::Tick(1);
    }
  }
  static std::string SetOf(const ByHand& download) {
    DownloadManager::Download found;
    if (DownloadManager::TryGetDownloadingHandler(download.Id, found)) return "downloading";
    return DownloadManager::Get(download.Id) ? "aside" : "none";
  }

  Heard heard;
  std::vector<std::shared_ptr<ByHand>> made;
  platform::App app;
};

TEST_F(Downloads, FollowTheirCommands) {
  const struct {
    const char *steps, *events;
    State state;
    const char* set;
    std::size_t attempts;
  } cases[] = {
      {"XR", "", State::None, "none", 0},
      {"PSS", "start ", State::Downloading, "downloading", 1},
      {"Ss", "start success stop ", State::Stoped, "none", 1},
      {"SsS", "start success stop start ", State::Downloading, "downloading", 2},
      {"SX", "start ", State::CancelDownloading, "downloading", 1},
      {"SXRc", "start stop ", State::Stoped, "none", 1},
      {"SXSc", "start ", State::Downloading, "downloading", 2},
      {"SXPc", "start ", State::Paused, "aside", 1},
      {"SPP", "start pause ", State::CancelDownloading, "downloading", 1},
      {"SPXc", "start pause ", State::Paused, "aside", 1},
      {"SPRc", "start pause resume ", State::Downloading, "downloading", 2},
      {"SPcS", "start pause resume ", State::Downloading, "downloading", 2},
      {"SPcX", "start pause stop ", State::Stoped, "none", 1},
      {"SfXP", "start ", State::Completed, "downloading", 1},
      {"SfX.", "start ", State::Downloading, "downloading", 2},
      {"SfS.", "start start ", State::Downloading, "downloading", 2},
      {"Sf.f.f.f.f.", "start ", State::Downloading, "downloading", 6},
      {"Sf.f.f.f.f.f.", "start failed(10) stop ", State::Stoped, "none", 6},
  };
  for (const auto& [steps, events, state, set, attempts] : cases) {
    SCOPED_TRACE(steps);
    ByHand& download = New();
    Play(download, steps);
    EXPECT_EQ(heard.Take(), events);
    EXPECT_EQ(download.State(), state);
    EXPECT_EQ(SetOf(download), set);
    EXPECT_EQ(download.starts.size(), attempts);
    download.Abandon();
  }
}

TEST_F(Downloads, CarryOutWhatListenersCommand) {
  using Listener = DownloadHandlerReceiverListener;
  const struct {
    decltype(Listener::onStart) Listener::* event;
    void (DownloadHandler::*command)();
    const char* steps;
    State state;
    std::size_t attempts;
  } cases[] = {
      {&Listener::onStart, &DownloadHandler::Stop, "S", State::Stoped, 0},
      {&Listener::onStart, &DownloadHandler::Pause, "S", State::Paused, 0},
      {&Listener::onStart, &DownloadHandler::Abandon, "S", State::Stoped, 0},
      {&Listener::onPause, &DownloadHandler::Stop, "SPc", State::Stoped, 1},
      {&Listener::onResume, &DownloadHandler::Stop, "SPcR", State::Stoped, 1},
      {&Listener::onStop, &DownloadHandler::Start, "SPcX", State::Downloading, 2},
      {&Listener::onSuccess, &DownloadHandler::Start, "Ss", State::Downloading, 2},
  };
  for (const auto& [event, command, steps, state, attempts] : cases) {
    SCOPED_TRACE(steps);
    ByHand& download = New();
    Listener listener;
    listener.*event = command;
    download.AddReceiver(&listener);
    Play(download, steps);
    EXPECT_EQ(download.State(), state);
    EXPECT_EQ(download.starts.size(), attempts);
    EXPECT_EQ(SetOf(download) == "downloading", state == State::Downloading);
  }
}

TEST_F(Downloads, ProgressForgivesFailuresButNotDiscardedBytes) {
  ByHand& download = New();
  download.RetryTimes = 2;
  download.Start();
  for (int i = 0; i < 4; ++i) download.Feed("ab"), Play(download, "f.");
  EXPECT_EQ(download.starts, (std::vector{0, 2, 4, 6, 8}));

  int discarded = 0;
  for (; !download.IsDone && discarded < 10; ++discarded) {
    download.Feed("ab"), Play(download, "f.");  // between the cuts, progress that is kept
    download.Feed("ab");
    download.End({Result::Failed, 50, "cut", true});
    Play(download, ".");
  }
  EXPECT_EQ(discarded, 3);
  EXPECT_EQ(std::pair(download.ErrorCode, download.ErrorMessage), std::pair(50, std::string("cut")));
  EXPECT_EQ(heard.bytes, 20u);
}

TEST_F(Downloads, AskForNothingThatTheSaverHolds) {
  ByHand &whole = New(), &tooLong = New();
  whole.ExpectTotalLength = tooLong.ExpectTotalLength = 4;
  whole.held->Write("1234");
  whole.Start();
  EXPECT_TRUE(whole.IsSuccessed && whole.starts.empty());

  tooLong.held->Write("12345");
  tooLong.RetryTimes = 0;
  tooLong.Start();
  EXPECT_EQ(tooLong.ErrorMessage, "本地数据长度超过了最大长度了:5>4");
  tooLong.Start();
  EXPECT_EQ(tooLong.starts, std::vector{0});
  EXPECT_EQ(heard.Take(), "start success stop start failed(110) stop start ");
}

TEST_F(Downloads, GiveUpOnHooksAndSaversThatAlwaysThrow) {
  for (const std::string where : {"OnBeforeDownloading", "OnDownloading", "OnAfterDownloading", "saver"}) {
    const CaughtLog log;
    ByHand& download = New();
    download.throwing = where;
    download.held->cannotComplete = where == "saver";
    download.Start();
    for (int i = 0; i < 20; ++i, Play(download, "."))
      if (download.completion) download.Feed("ab"), Play(download, "s");
    EXPECT_EQ(heard.Take(), "start failed(-1) stop ") << where;
    EXPECT_EQ(download.ErrorMessage, where == "saver" ? "saver release exception" : where + "异常");
    EXPECT_EQ(log.Count(platform::LogKind::Exception), 6) << where;
  }
}

TEST_F(Downloads, AreAbandonedSilentlyInAnyState) {
  for (const char* steps : {"", "S", "SP", "SPc", "SXS", "Sf"}) {
    SCOPED_TRACE(steps);
    ByHand& download = New();
    Play(download, steps);
    heard.Take();
    download.Abandon();
    EXPECT_EQ(SetOf(download), "none");
    if (download.completion) download.Feed("late"), Play(download, "s");
    Play(download, "..");
    EXPECT_EQ(download.State(), State::Stoped);
    EXPECT_EQ(download.held->Bytes() + heard.Take(), "");
  }
}

TEST_F(Downloads, WaitForQuotaUntilCancelledAndMoveBetweenLimiters) {
  ByHand& download = New();
  EXPECT_THROW(download.GetLoadBuffer(false), std::logic_error);
  download.useBuffer = true;
  download.Start();
  const auto limiter = std::make_shared<SpeedLimiter>();
  limiter->SetSpeed(300);
  download.SetSpeedLimit(limiter);
  EXPECT_EQ(download.GetLoadBuffer(true).size(), 300u);
  ByHand& other = New();
  other.SetSpeedLimit(limiter);
  Play(other, "Ss");
  EXPECT_EQ(limiter->StandardQuotaPerSecond(), 300) << "the other has left";
  const std::jthread reader([&] { EXPECT_EQ(download.GetLoadBuffer(true).size(), 1u); });
  download.Pause();

  RemotePackage::DebugInfoCollector report;
  download.WriteDebugInfo(report);
  EXPECT_EQ(report.ToString(), "\nstate:CancelDownloading,nextOperate:Pause,downloadingTimes:1,retryDelay:0");
}

TEST_F(Downloads, WaitingOnesStartOneAFrameWhenThereIsRoom) {
  for (int i = 0; i < 15; ++i) New().Start();
  for (int i = 0; i < 3; ++i) DownloadManager::Add(New().shared_from_this());
  app.Run(2);
  EXPECT_EQ(SetOf(*made[15]), "aside");

  DownloadManager::Remove(made[16]->Id);
  for (int i = 0; i < 3; ++i) Play(*made[i], "s");
  app.Run(1);
  EXPECT_EQ(SetOf(*made[15]) + SetOf(*made[16]) + SetOf(*made[17]), "downloadingnoneaside");
  app.Run(1);
  EXPECT_EQ(made[17]->State(), State::Downloading);

  EXPECT_EQ(ErrorOf([&] { DownloadManager::Add(made[0]); }),
            "DownloadHandler.Id是:" + std::to_string(made[0]->Id) + ",可能已经在下载中了");
  made[0]->Id = made[5]->Id;
  EXPECT_EQ(ErrorOf([&] { made[0]->Start(); }), "相同Id的任务已经存在");
}

TEST_F(Downloads, CommandsThroughTheManagerKeepItsSetsRight) {
  ByHand& download = New();
  const int id = DownloadManager::Start(download.shared_from_this());
  DownloadManager::Pause(id);
  Play(download, "c");
  DownloadManager::Resume(id);
  DownloadManager::Stop(id);
  Play(download, "Scf.");  // started again before the cancel was through: its retry needs ticks
  EXPECT_EQ(heard.Take(), "start pause resume ");
  EXPECT_EQ(download.starts.size(), 4u);
}

TEST_F(Downloads, StopAllEmptiesTheSetsAndRunsTheQueue) {
  ByHand &running = New(), &paused = New(), &waiting = New();
  running.SetInterruptRecovery(false);
  running.Start();
  running.Feed("half");
  Play(paused, "SPc");
  DownloadManager::Add(waiting.shared_from_this());
  heard.Take();
  DownloadManager::MainThreadDelayInvoke([&] { heard.events += "queued "; });
  DownloadManager::StopAll();
  Play(running, "s");
  EXPECT_EQ(heard.Take(), "stop queued ");
  EXPECT_EQ(SetOf(running) + SetOf(paused) + SetOf(waiting) + running.held->Bytes(), "nonenonenone");
}

TEST_F(Downloads, WorkersReachTheMainThreadAndTheMeter) {
  const CaughtLog log;
  DownloadManager::Tick(1);
  std::string told;
  DownloadManager::OnSpeedChanged = [&](std::int64_t bytes) { told += std::to_string(bytes); };
  std::jthread([&] {
    DownloadManager::OnReceiveData(700);
    DownloadManager::MainThreadInvoke([] { throw std::runtime_error("clumsy"); });
    DownloadManager::MainThreadInvoke([&] { DownloadManager::MainThreadDelayInvoke([&] { told += "b"; }); });
  }).join();
  DownloadManager::MainThreadInvoke([&] { told += "a"; });
  for (int i = 0; i < 4; ++i) DownloadManager::Tick(.5f), told += ".";
  DownloadManager::OnSpeedChanged = nullptr;
  EXPECT_EQ(told, "ab.700..0.");
  EXPECT_EQ(log.Count(platform::LogKind::Exception), 1);
}

}  // namespace
