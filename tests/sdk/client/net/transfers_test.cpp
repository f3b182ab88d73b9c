// Downloads and uploads.
#include "sdk/client/net/network.h"
#include "support/sdk_client.h"

using namespace platform;
using namespace VandSpace;

namespace {

class Transfers : public SdkClient {
 protected:
  Transfers() {
    for (int i = 0; content.size() < (5u << 19); ++i) content += std::to_string(i);
  }
  TextCallback Note(std::string what) {
    return [=, this](std::string_view text) { game->heard += fmt::format("{} {};", what, text); };
  }
  void ServeContent(bool ranges) {
    server.Route("/file", [=, content = content](const HttpServer::Request& request) {
      if (!ranges || request.Header("Range").empty()) return HttpServer::Reply{.body = content};
      const std::size_t from = std::stoul(std::string(request.Header("Range").substr(sizeof "bytes")));
      if (from >= content.size()) return HttpServer::Reply{.status = 416};
      const std::string range = fmt::format("bytes {}-{}/{}", from, content.size() - 1, content.size());
      return HttpServer::Reply{206, {{"Content-Range", range}}, content.substr(from)};
    });
  }
  std::string Resume(std::string_view address) {
    const auto next = [&](const VandNetwork::Breakpoint& download) {
      ++chunks;
      VandNetwork::Instance()->DownloadBreakpoint(download);
    };
    VandNetwork::Instance()->DownloadBreakpoint(
        {server.Url(address), path, {}, Note("done"), Note("error"), next});
    return Await();
  }

  std::string content;
  const std::string path = folder / "new/file";
  int chunks = 0;
};

TEST_F(Transfers, AResumedDownloadEndsWithTheSameBytesWithOrWithoutRanges) {
  for (const bool ranges : {true, false}) {
    ServeContent(ranges);
    ReplaceFile(path, content.substr(0, 1000));
    chunks = 0;
    EXPECT_EQ(Resume("/file"), "done " + path + ";");
    EXPECT_TRUE(ReadFile(path) == content) << ranges;
    EXPECT_EQ(chunks > 0, ranges);
    EXPECT_EQ(Resume("/file"), "done " + path + ";") << "it is there already";
  }
  Serve("/file", "shorter");
  EXPECT_EQ(Resume("/file"), "done " + path + ";");
  EXPECT_TRUE(Resume("/missing").starts_with("error "));
  EXPECT_TRUE(Logged("获取不到资源文件"));
  EXPECT_TRUE(ReadFile(path) == content);
}

TEST_F(Transfers, ADownloadReplacesItsFileOnlyWhenItIsWhole) {
  const auto download = [&](std::string url) {
    VandNetwork::Instance()->DoDownload(url, path, {}, Note("done"), Note("error"));
    return Await();
  };
  ServeContent(true);
  EXPECT_EQ(download(server.Url("/file")), "done " + path + ";");
  ReplaceFile(folder / "private", "text");
  EXPECT_TRUE(download("file://" + folder / "private").starts_with("error "));
  EXPECT_TRUE(download(server.Url("/missing")).starts_with("error "));
  Serve("/endless", std::string((64 << 20) + 1, 'x'));
  EXPECT_TRUE(download(server.Url("/endless")).starts_with("error "));
  Device().reachability = Reachability::NotReachable;
  const auto silent = server.Pause();
  EXPECT_EQ(download(server.Url("/file")), "error ;");
  EXPECT_TRUE(ReadFile(path) == content);
}

TEST_F(Transfers, FilesAreUploadedAndTheGamesOwnAreRead) {
  server.Route("/echo",
               [](const HttpServer::Request& request) { return HttpServer::Reply{.body = request.body}; });
  const Ref<VandNetwork> network = VandNetwork::Instance();
  network->UploadFile(server.Url("/echo"), path, Note("done"), Note("error"));
  EXPECT_EQ(Heard(), "error file not exists;");
  network->DoGetLocalFileContent(path, Note("read"));
  EXPECT_EQ(Await(), "read ;");

  const std::string mark = folder / "a b/vand-operation-config.txt";
  ReplaceFile(mark, "x y&");
  network->UploadFile(server.Url("/echo"), mark, Note("done"), Note("error"));
  EXPECT_EQ(Await(), "done x y&;");
  GetFolders().packaged = folder / "a b";
  VandSDKImpl::GetInstance().InitOperation();
  RunUntil([&] { return !cache.cps.empty(); });
  EXPECT_EQ(cache.cps, "x+y%26");
}

}  // namespace
