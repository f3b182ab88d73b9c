#include "devtools/remote/dormant/ftp_client.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <utime.h>

#include <cstdio>
#include <filesystem>
#include <sstream>

#include "base/error_of.h"
#include "base/files.h"
#include "base/temporary_folder.h"

using Engine::Ambrel::FTPClient, platform::FtpError, platform::FtpMethod;
namespace fs = std::filesystem;

namespace {

struct Ftp : testing::Test {
  void SetUp() override {
    fs::create_directory(served / "base");
    server = popen(
        ("exec /usr/bin/python3 tests/devtools/remote/dormant/ftp_server.py " + served.Path()).c_str(), "r");
    int port = 0;
    ASSERT_EQ(std::fscanf(server, "%d %d", &process, &port), 2);
    root = "ftp://127.0.0.1:" + std::to_string(port) + "/base";
    client.emplace(root + "//", "ann", "pw");
    client->Timeout = client->ReadWriteTimeout = 60'000;
  }
  void TearDown() override {
    client.reset();
    if (process > 0) kill(process, SIGTERM);
    pclose(server);
  }

  const TemporaryFolder served, local;
  std::FILE* server = nullptr;
  int process = 0;
  std::string root;
  std::optional<FTPClient> client;
};

TEST_F(Ftp, CarriesAFileThereAndBack) {
  const std::string bytes = std::string(70'000, '\n') + std::string("\r\n\0\xFF", 4);
  const std::string name = "50% #1?;type=a 日志.txt", path = "d/e f/" + name;
  platform::ReplaceFile(local / "up", bytes);
  for (const bool other : {false, true}) {
    client->KeepAlive = other;
    client->UsePassive = !other;
    client->UploadFile(local / "up", path);
    EXPECT_EQ(platform::ReadFile(served / ("base/" + path)), bytes);
    const utimbuf times{1'700'000'000, 1'700'000'000};
    utime((served / ("base/" + path)).c_str(), &times);

    EXPECT_EQ(client->ListDirectory(""), std::vector<std::string>{"d"});
    const auto entry = client->ListDirectoryDetails("/d/e f").at(0);
    EXPECT_EQ(entry.Name, name);
    EXPECT_EQ(entry.Size, 70'004);
    EXPECT_EQ(entry.GetLastModifedTime(), platform::LocalTime(1'700'000'000'000));
    EXPECT_EQ(client->GetFileSize(path), 70'004);
    EXPECT_TRUE(client->DownloadFile(path, local / "new\\folder\\down"));
    EXPECT_EQ(platform::ReadFile(local / "new/folder/down"), bytes);

    EXPECT_TRUE(client->RemoveDirectory("d"));
    EXPECT_TRUE(fs::is_empty(served / "base"));
  }
}

TEST_F(Ftp, MakesOnlyTheFoldersThatAreMissing) {
  fs::create_directory(served / "base/x");
  std::string asked;
  client->OnCreatedRequest = [&](platform::FtpRequest& request) {
    asked += (request.method == FtpMethod::MKD ? " make " : " list ") + request.url.substr(root.size());
  };
  EXPECT_TRUE(client->MakeDirectory("/x/y/z/"));
  EXPECT_EQ(asked, " list /x/y/z/ list /x/y/ list /x/ make /x/y make /x/y/z");
  EXPECT_TRUE(fs::is_directory(served / "base/x/y/z"));
}

TEST_F(Ftp, ReportsWhatFails) {
  platform::ReplaceFile(served / "base/file", "kept");
  platform::ReplaceFile(local / "down", "old");
  EXPECT_FALSE(client->DownloadFile("missing", local / "down"));
  EXPECT_FALSE(fs::exists(local / "down"));
  EXPECT_FALSE(client->DeleteFile("missing") || client->RemoveDirectory("missing") ||
               client->ContainsDirectory("missing"));
  EXPECT_THROW(client->GetFileSize("missing"), FtpError);
  EXPECT_THROW(client->GetDateTimestamp("missing"), FtpError);

  std::istringstream stream("bytes");
  EXPECT_THROW(client->UploadFile(stream, "too_large"), FtpError);
  EXPECT_EQ(ErrorOf([&] { client->UploadFile(stream, "file/a"); }), "Create folder failed:" + root + "/file");
  EXPECT_THROW(client->MakeDirectory(""), std::invalid_argument);
  EXPECT_THROW(client->MakeDirectory("a\r\nDELE file"), std::invalid_argument);
  EXPECT_TRUE(client->MakeDirectory("a%0D%0ADELE file"));
  EXPECT_TRUE(fs::exists(served / "base/file"));

  client->EnableSsl = true;  // which this server can't
  EXPECT_FALSE(client->ContainsDirectory(""));
  client->UsePassive = false;
  EXPECT_EQ(ErrorOf([&] { client->UploadFile(stream, "a"); }), "TLS needs passive data connections");
  client->EnableSsl = false;
  client->Credentials->password = "wrong";
  EXPECT_THROW(client->ListDirectory(""), FtpError);
}

TEST(FtpListing, IsReadAsUnixServersWriteIt) {
  FTPClient client("ftp://h/base/");
  const auto read = [&](const char* line) {
    const FTPClient::FileOrListDetail entry(client, "/in/", line);
    return (entry.IsFile() ? "file|" : "folder|") + entry.Permissions + "|" + std::to_string(entry.Size) +
           "|" + entry.LastModifedTime + "|" + entry.Url();
  };
  EXPECT_EQ(read("drwxr-xr-x 2 ftp ftp 4096 Mar 05 12:34 logs"),
            "folder|r-x|4096|Mar 05  12:34|ftp://h/base/in/logs");
  EXPECT_EQ(read("-rw-r--r-- 1 0 0 123456 Jan  2  2023 1 May 3 2020 "),
            "file|r--|123456|Jan  2  2023 |ftp://h/base/in/1%20May%203%202020");
  for (const char* other : {"03-05-24  12:34PM  <DIR>  logs", "lrwxrwxrwx 1 a a 4 Mar 05 12:34 a -> b",
                            "-rw-r--r-- 1 a a 4 Mar 05 12:34", "-"}) {
    EXPECT_THROW(read(other), FtpError) << other;
  }
}

}  // namespace
