/*
 * Checks the log kept in a store, the history kept in memory, and the thinning of messages that
 * recur. The logger is shared by the whole process: keepIn gives it a store and begins a session,
 * and each line goes to the history whether or not a store takes it. Tests therefore detach the
 * store or forget counts instead of relying on a fresh logger.
 */
#include "base/Logger.h"

#include <gmock/gmock.h>

#include "base/SparseLog.h"
#include "support/Logged.h"

namespace kirvane {
namespace {

using testing::ElementsAre;
using testing::EndsWith;
using testing::MatchesRegex;

class LogFile : public testing::Test {
 protected:
  // Runs before the member files is destroyed, so the logger is not left with a pointer to a store
  // that is gone.
  ~LogFile() override { Logger::keepIn(nullptr); }
  std::string log() { return files.read("quenvik-client.log").valueOr("none"); }
  MemoryStore files;
};

TEST_F(LogFile, EachSessionBeginsWithAHeader) {
  Logger::info("before there is a file");
  Logger::keepIn(&files);
  // keepIn alone writes nothing; the header arrives with the first line. What was logged earlier
  // does not get into the file.
  EXPECT_FALSE(Logger::readLogFile());
  // Without arguments the text is not treated as a format, so its percent signs stay; with
  // arguments %% becomes %.
  Logger::warn("50% of %s");
  Logger::error("50%% of %s", "it");
  EXPECT_THAT(*Logger::readLogFile(),
              MatchesRegex("\n=== session [0-9]+-[0-9]+-[0-9]+T[0-9:]+Z \\(release unpackaged\\) ===\n"
                           "[0-9]+:[0-9]+:[0-9]+ \\[warn\\] 50% of %s\n[0-9]+:[0-9]+:[0-9]+ \\[error\\] 50% of it\n"));
}

TEST_F(LogFile, ALargeLogMovesAsideWhenASessionBegins) {
  // A log of 524288 bytes is moved to the .1 file, one byte less is not. The first character tells
  // which: a new file starts with the header's line break, the old one with x.
  for (size_t size : {524287, 524288}) {
    SCOPED_TRACE(size);
    ASSERT_TRUE(files.write("quenvik-client.log", std::string(size, 'x')));
    Logger::keepIn(&files);
    Logger::info("first");
    const bool moved = size == 524288;
    EXPECT_EQ(log()[0], moved ? '\n' : 'x');
    EXPECT_EQ(files.read("quenvik-client.log.1").valueOr("").size(), moved ? size : 0);
  }
}

TEST_F(LogFile, IsGivenUpOnceAWriteFails) {
  struct Flaky : MemoryStore {
    Result<void> append(const std::string& path, std::string_view bytes) override {
      return full ? Failure{"disk full"} : MemoryStore::append(path, bytes);
    }
    bool full = false;
  } flaky;
  Logger::keepIn(&flaky);
  Logger::info("kept");
  flaky.full = true;
  Logger::info("lost");
  flaky.full = false;
  // The store works again by now, but the logger has stopped using it, so this line reaches only
  // the history.
  Logger::info("only shown");
  EXPECT_THAT(*flaky.read("quenvik-client.log"), EndsWith("[info] kept\n"));
  EXPECT_EQ(Logger::history().back(), "[info] only shown");
}

TEST(Logger, RemembersTheLastLines) {
  // 201 lines into a history of 200 push out the first, so the oldest left is 2.
  for (int i = 1; i <= 201; i++) Logger::debug("%d", i);
  EXPECT_EQ(Logger::history().size(), 200u);
  EXPECT_EQ(Logger::history().front(), "[debug] 2");
}

TEST(Log, TellsOfWhatRecursInEveryFrameTheFirstTheTenthAndTheHundredthTime) {
  const LogWatch log;
  // The counts outlive a test, so earlier messages could shift which repetition gets logged.
  SparseLog::forget();
  for (int frame = 1; frame <= 120; frame++) {
    // The frame number changes each time, yet these count as one message and appear at 1, 10 and
    // 100. The later text with main.lua:8 starts a count of its own.
    SparseLog::error("[m] hook h failed: main.lua:7: no row %d", frame);
    SparseLog::warn("took %d ms", frame);
  }
  SparseLog::error("[m] hook h failed: main.lua:8: no row 1");
  EXPECT_THAT(log.lines(),
              ElementsAre("[error] [m] hook h failed: main.lua:7: no row 1", "[warn] took 1 ms",
                          "[error] [m] hook h failed: main.lua:7: no row 10 (10 times by now)",
                          "[warn] took 10 ms (10 times by now)",
                          "[error] [m] hook h failed: main.lua:7: no row 100 (100 times by now)",
                          "[warn] took 100 ms (100 times by now)", "[error] [m] hook h failed: main.lua:8: no row 1"));
}

}  // namespace
}  // namespace kirvane
