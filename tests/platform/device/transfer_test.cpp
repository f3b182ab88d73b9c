/*
 * Downloads a six-byte file, "castle", from a server that plays back prepared answers, and checks
 * how FetchFile resumes, starts over or gives up. Bytes are collected in a draft, and the target
 * is replaced only when they are complete and match the order. The tests compare the result, the
 * offsets that were asked for, and what is left in the target and the draft.
 */
#include "platform/device/transfer.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <thread>

#include "base/deflate.h"
#include "base/files.h"
#include "base/md5.h"
#include "base/temporary_folder.h"
#include "support/not_root.h"
#include "support/reply_server.h"

namespace platform {
namespace {

using End = FileResult::End;

// The range is written as in the header: "3-5/6" means the bytes 3 to 5 of 6.
std::string Part(std::string_view range, std::string_view body) {
  return Reply("206 Partial Content", body, "Content-Range: bytes " + std::string(range) + "\r\n");
}
// Six bytes are announced whatever follows, so "cas" looks like a connection lost half way.
std::string CutAfter(std::string_view bytes) {
  return "HTTP/1.1 200 OK\r\nContent-Length: 6\r\n\r\n" + std::string(bytes);
}
// Without a length only the end of the connection ends the body, so a cut can't be told from the
// answer alone.
std::string WithoutLength(std::string_view body) { return "HTTP/1.1 200 OK\r\n\r\n" + std::string(body); }

class Transfer : public testing::Test {
 protected:
  // The short patience keeps the tests with a silent server quick.
  FileOrder Castle() const {  // as a list describes it
    return {.request = {.url = server.Url("/"), .patience = .5},
            .path = file,
            .length = 6,
            .md5 = "9355A9F9948FA985B84E4E369B5245F3",
            .crc32 = Crc32("castle")};
  }
  FileResult Fetch(const FileOrder& order) {
    FileTransfer transfer;
    return FetchFile(order, transfer);
  }
  static std::string Content(const std::string& path) { return ReadFile(path).value_or("-"); }

  const TemporaryFolder folder;
  // The draft's name is the one FetchFile uses when the order names none.
  const std::string file = folder / "maps/file", draft = file + ".part";
  std::vector<std::string> answers;
  std::string asked;  // the offsets of the requests
  // The server comes last because its callback uses the members above: they are built before it
  // and destroyed after it.
  const ReplyServer server{[this](const std::string& head, const std::string&) {
    const std::size_t range = head.find("bytes=");
    // "bytes=3-" gives "3 ": the number begins 6 characters after the start of "bytes=" and ends
    // before the dash. A request without a range is noted as "0 ".
    asked += range == head.npos ? "0 " : head.substr(range + 6, head.find('-', range) - range - 6) + " ";
    // A request beyond the prepared ones gets a 500, so an unexpected retry shows up in asked and
    // in the result.
    const std::string answer = answers.empty() ? Reply("500 Too many", "") : answers.front();
    if (!answers.empty()) answers.erase(answers.begin());
    return answer;
  }};
};

TEST_F(Transfer, WhatTheServerAndTheDraftMakeOfAListedFile) {
  // The last of these promises the missing three bytes but sends none, so a retry with it makes no
  // progress.
  const std::string whole = Reply("200 OK", "castle"), rest = Part("3-5/6", "tle"),
                    nothing =
                        "HTTP/1.1 206 Partial\r\nContent-Range: bytes 3-5/6\r\nContent-Length: 3\r\n\r\n";
  // Bytes put together from two answers or an old draft get a second chance from 0 when they are
  // damaged: "cxs" + "tle" fails the check, so "3 0 " is asked. A damaged file that came in one
  // piece is not asked for again. A cut is resumed as long as bytes are gained. A bad status or a
  // wrong page leaves the draft alone, so "cas" is still there for a later try.
  const struct {
    const char* what;
    std::string draft;  // its content before
    std::vector<std::string> answers;
    std::string asked;
    End end;
    std::string left = "-";  // the draft's content afterwards; "-": none
  } cases[] = {
      {"new", "", {whole}, "0 ", End::Whole},
      {"resumed", "cas", {rest}, "3 ", End::Whole},
      {"all there", "castle", {}, "", End::Whole},
      {"longer than the file", "castles", {whole}, "0 ", End::Whole},
      {"the range is ignored", "cas", {whole}, "3 ", End::Whole},
      {"the range is refused", "cas", {Reply("416 No", ""), whole}, "3 0 ", End::Whole},
      {"another range", "cas", {Part("0-5/6", "castle"), whole}, "3 0 ", End::Whole},
      {"a damaged draft", "cxs", {rest, whole}, "3 0 ", End::Whole},
      {"all there and damaged", "cattle", {whole}, "0 ", End::Whole},
      {"damaged", "", {Reply("200 OK", "cattle")}, "0 ", End::Damaged},
      {"damaged twice", "cxs", {rest, Reply("200 OK", "cattle")}, "3 0 ", End::Damaged},
      {"a page to sign in", "cas", {Reply("200 OK", "welcome")}, "3 ", End::Wrong, "cas"},
      {"it goes on and on", "", {WithoutLength(std::string(1 << 20, 'c'))}, "0 ", End::Wrong},
      {"cut", "", {CutAfter("cas"), rest}, "0 3 ", End::Whole},
      {"cut, without a length", "", {WithoutLength("cas"), rest}, "0 3 ", End::Whole},
      {"silent", "", {CutAfter("casSLOW"), rest}, "0 3 ", End::Whole},
      {"cut again and again", "", {CutAfter("cas"), nothing}, "0 3 ", End::Network, "cas"},
      {"cut, and the range is ignored", "", {CutAfter("cas"), CutAfter("cas")}, "0 3 ", End::Network, "cas"},
      {"cut, and another file", "", {CutAfter("cat"), rest, CutAfter("cas"), rest}, "0 3 0 3 ", End::Whole},
      {"cut and damaged", "", {CutAfter("cat"), rest, CutAfter("cat"), rest}, "0 3 0 3 ", End::Damaged},
      {"gone", "cas", {Reply("404 Not Found", "castle")}, "3 ", End::Status, "cas"},
  };
  for (const auto& c : cases) {
    // The old file must survive each failure, so a target that still says "old" shows that nothing
    // unfinished was put in its place.
    ReplaceFile(file, "old");
    ReplaceFile(draft, c.draft);
    answers = c.answers;
    asked = "";
    const FileResult result = Fetch(Castle());
    EXPECT_EQ(result.end, c.end) << c.what << ": " << result.why;
    EXPECT_EQ(asked, c.asked) << c.what;
    EXPECT_EQ(Content(file), c.end == End::Whole ? "castle" : "old") << c.what;
    EXPECT_EQ(Content(draft), c.left) << c.what;
  }
}

TEST_F(Transfer, AFileThatNoListKnowsIsLimitedAndNeverEmptyNorPutTogether) {
  // Without a length or a checksum in the order, only the limit of 6 bytes and the demand for some
  // content can tell a wrong answer: "castle" just fits and "castles" is one byte too long.
  const FileOrder order{.request = {.url = server.Url("/")}, .path = file, .resume = false, .most = 6};
  answers = {Reply("200 OK", "castle"), Reply("200 OK", "castles"), WithoutLength("castles"),
             Reply("200 OK", ""), WithoutLength("")};
  EXPECT_EQ(Fetch(order).end, End::Whole);
  while (!answers.empty()) EXPECT_EQ(Fetch(order).end, End::Wrong) << answers.size();
  EXPECT_EQ(Content(file), "castle");
  // The rest is on offer but must not be used: without a checksum nobody could tell whether both
  // parts belong to the same file.
  answers = {CutAfter("cas"), Part("3-5/6", "tle")};
  EXPECT_EQ(Fetch(order).end, End::Network);
}

TEST_F(Transfer, TheDiskRefuses) {
  std::filesystem::create_directories(folder / "maps");
  // Each write to /dev/full fails as on a full disk, and the draft leads there.
  std::filesystem::create_symlink("/dev/full", draft);
  answers = {Reply("200 OK", "castle")};
  const FileResult full = Fetch(Castle());
  EXPECT_EQ(full.end, End::Disk);
  EXPECT_EQ(full.disk, std::errc::no_space_on_device);

  std::filesystem::remove(draft);
  // A directory stands at the target's path, so the download succeeds and only the last step,
  // putting the draft in place, fails.
  std::filesystem::create_directories(file);
  answers = {Reply("200 OK", "castle")};
  EXPECT_EQ(Fetch(Castle()).end, End::Disk);
  EXPECT_EQ(Content(draft), "castle");  // kept for the next try
}

TEST_F(Transfer, ADraftThatOnlyAnotherUserMayWriteGivesWay) {
  FileOrder order = Castle();
  order.path = folder / "castle";
  order.draft = folder / "draft";
  ReplaceFile(order.draft, "cas");
  std::filesystem::permissions(order.draft, std::filesystem::perms::owner_read);
  // Root may write regardless of the permissions, so the test must run as an ordinary user for the
  // draft to refuse it.
  const NotRoot user({folder.Path()});
  answers = {Reply("200 OK", "castle")};
  EXPECT_EQ(Fetch(order).end, End::Whole);
}

TEST_F(Transfer, ASuccessorMayTakeTheFileOverAtOnce) {
  // The second answer fits only a request from offset 3, so the successor must find the three
  // bytes that the first transfer has written.
  answers = {"HTTP/1.1 200 OK\r\nContent-Length: 6\r\n\r\ncasSLOW", Part("3-5/6", "tle")};
  FileTransfer first;
  // The thread writes this without a lock, so it is read only after the join.
  FileResult ended;
  std::jthread thread([&] { ended = FetchFile(Castle(), first); });
  while (first.Length() < 3) std::this_thread::yield();
  EXPECT_EQ(first.Total(), 6);
  first.Stop();
  EXPECT_EQ(Fetch(Castle()).end, End::Whole);
  thread.join();
  EXPECT_EQ(ended.end, End::Stopped);
  EXPECT_EQ(Content(file), "castle");
}

TEST_F(Transfer, ThePaceIsAskedForEachGrant) {
  FileOrder order = Castle();
  std::string left;
  // The pace is told how many bytes are left and returns how many may come now: of 6 it grants 4,
  // then it is asked again for the remaining 2.
  order.pace = [&](std::int64_t bytes) {
    left += std::to_string(bytes) + " ";
    return 4;
  };
  answers = {Reply("200 OK", "castle")};
  EXPECT_EQ(Fetch(order).end, End::Whole);
  EXPECT_EQ(left, "6 2 ");
}

}  // namespace
}  // namespace platform
