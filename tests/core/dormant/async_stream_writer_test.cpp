/*
 * Checks the order in which AsyncStreamWriter passes items to a file. PushData collects,
 * DataPrepareWrite sets the collected items aside as a batch, and Write puts that batch out, one
 * item per line with an empty line after it. Close(true) also writes what is still collected,
 * while Close(false) drops it.
 */
#include "core/dormant/async_stream_writer.h"

#include <gtest/gtest.h>

#include <thread>

#include "base/files.h"
#include "base/temporary_folder.h"

namespace TolvekCore {
namespace {

struct AsyncStreamWriterTest : testing::Test {
  const TemporaryFolder folder;
  // Has to stay below folder, as members are initialised in the order of their declaration.
  const std::string path = folder / "written";
};

TEST_F(AsyncStreamWriterTest, BatchesEndInAnEmptyLine) {
  const auto writer = AsyncStreamWriter<std::string>::Create(path);
  writer->PushData("a");
  writer->PushData("b");
  writer->DataPrepareWrite();
  writer->PushData("c");
  writer->DataPrepareWrite();  // too early: the first batch is still waiting
  writer->Write();
  EXPECT_EQ(platform::ReadFile(path), "a\nb\n\n");
  writer->Close(true);
  EXPECT_EQ(platform::ReadFile(path), "a\nb\n\nc\n\n");

  const auto more = AsyncStreamWriter<std::string>::Append(path);
  more->PushData("d");
  more->Close(false);
  EXPECT_EQ(platform::ReadFile(path), "a\nb\n\nc\n\n");
}

TEST_F(AsyncStreamWriterTest, StartingAfreshLosesNothingNew) {
  const auto writer = AsyncStreamWriter<int>::Create(path);
  writer->PushData(1);
  writer->DataPrepareWrite();
  writer->PushData(2);
  // Called with 1, Write leaves the file empty and the first batch is gone; the 2 was pushed after
  // that batch was set aside and must survive.
  writer->Write(1);
  EXPECT_EQ(platform::ReadFile(path), "");
  writer->Close();
  EXPECT_EQ(platform::ReadFile(path), "2\n\n");
}

TEST_F(AsyncStreamWriterTest, TwoThreads) {
  const auto writer = AsyncStreamWriter<int>::Create(path);
  std::atomic<bool> done = false;
  std::thread writing([&] {
    while (!done) writer->Write(1 << 30);
  });
  for (int i = 0; i < 20000; ++i) {
    writer->PushData(i);
    if (i % 7 == 0) writer->DataPrepareWrite();
  }
  // Has to be set before the join, or the writing thread would never leave its loop.
  done = true;
  writing.join();
  writer->Close();

  const std::string text = platform::ReadFile(path).value();
  // Counts up only on lines with a number, so a lost, doubled or misplaced item shows up as a
  // mismatch.
  int next = 0;
  for (const std::string_view line : Split(text, "\n"))
    if (!line.empty()) EXPECT_EQ(ParseNumber<int>(line), next++);
  EXPECT_EQ(next, 20000);
}

}  // namespace
}  // namespace TolvekCore
