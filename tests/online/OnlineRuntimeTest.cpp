/*
 * Tests how launch credentials reach online play: from environment variables of the process, or
 * from callbacks of the host on a phone. The fixture sets up a start that should succeed for
 * "oxa", and a test lays further variables over it for as long as its own scope lasts. Taking the
 * credentials uses them up, so the order of calls inside a test is part of what it checks.
 */
#include "online/launch/OnlineRuntime.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include "support/TestHost.h"

namespace kirvane::online {
namespace {

constexpr const char* TICKET = "0123456789-one-use-ticket-0123456789";

struct OnlineRuntimeTest : testing::Test {
  TempVariable ticket{"QUENVIK_GEN1_JOIN_TOKEN", TICKET};
  TempVariable address{"QUENVIK_GEN1_ADDRESS", ""}, zone{"QUENVIK_GEN1_ZONE", {}},
      handoff{"QUENVIK_RUNTIME_HANDOFF", {}};
  TempVariable chatTicket{"QUENVIK_CHAT_TOKEN", {}}, chatUrl{"QUENVIK_CHAT_URL", {}};
  TempVariable secondTicket{"QUENVIK_GEN2_JOIN_TOKEN", {}}, secondZone{"QUENVIK_GEN2_ZONE", {}},
      secondShard{"QUENVIK_GEN2_SHARD", {}};
  TempVariable game{"OSTREVAN_GAME", "oxa"};
  OnlineRuntime runtime;

  // Gives "" on success. It really calls take(), so asking for the refusal can itself use the
  // credentials up.
  std::string refusal(const std::string& edition) {
    const auto bundle = runtime.take(edition);
    return bundle ? "" : bundle.message();
  }
};

TEST_F(OnlineRuntimeTest, HandsOutWhatTheProcessWasStartedWithOnce) {
  // A chat ticket without an address doesn't stop the launch: the bundle comes back with an empty
  // chat ticket.
  const TempVariable direct("QUENVIK_RUNTIME_HANDOFF", "standalone"), chat("QUENVIK_CHAT_TOKEN", "without an address");
  EXPECT_TRUE(runtime.has("oxa"));
  const auto bundle = runtime.take("oxa");
  ASSERT_TRUE(bundle);
  EXPECT_EQ(bundle->ticket, TICKET);
  EXPECT_EQ(bundle->address, "127.0.0.1:7780");
  EXPECT_EQ(bundle->zone, "WISKET_TOWN");
  EXPECT_EQ(bundle->runtimeHandoff, "standalone");
  EXPECT_EQ(bundle->chatTicket, "");

  EXPECT_FALSE(runtime.has("oxa"));
  // Putting the variable back doesn't help, because the runtime itself remembers that it has
  // handed the ticket out.
  const TempVariable again("QUENVIK_GEN1_JOIN_TOKEN", TICKET);
  EXPECT_EQ(refusal("oxa"), "Quenvik Online credentials are missing or already consumed.");
}

TEST_F(OnlineRuntimeTest, LeavesNothingOfThemInTheProcess) {
  const TempVariable other("QUENVIK_GEN2_JOIN_TOKEN", "of the other generation");
  // Pointer and length have to be kept before take(): afterwards getenv finds nothing, and a
  // length measured on wiped bytes would be 0.
  char* const shown = ::getenv("QUENVIK_GEN1_JOIN_TOKEN");
  const size_t length = std::string(shown).size();
  ASSERT_TRUE(runtime.take("oxa"));
  for (const char* name : {"QUENVIK_GEN1_JOIN_TOKEN", "QUENVIK_GEN2_JOIN_TOKEN", "QUENVIK_CHAT_TOKEN", "OSTREVAN_GAME"})
    EXPECT_EQ(::getenv(name), nullptr) << name;
  EXPECT_EQ(std::string(shown, length), std::string(length, '\0'));  // the memory that /proc shows
}

TEST_F(OnlineRuntimeTest, RefusesWhatCantLeadAnywhere) {
  EXPECT_EQ(refusal("tulm"), "Unsupported Quenvik Online product.");
  EXPECT_EQ(refusal("orvo"), "Quenvik Online credentials are missing.");
  const TempVariable handoff("QUENVIK_RUNTIME_HANDOFF", "elsewhere");
  EXPECT_EQ(refusal("oxa"), "Quenvik Online runtime handoff is invalid.");
  // A zone alone is half a route: with no shard beside it, the new ticket is refused as well.
  const TempVariable second("QUENVIK_GEN2_JOIN_TOKEN", TICKET), zone("QUENVIK_GEN2_ZONE", "a-zone");
  EXPECT_EQ(refusal("orvo"), "Quenvik Gen 2 route needs both target zone and target shard.");
}

TEST_F(OnlineRuntimeTest, TakesThemFromTheShellOfAPhone) {
  // The phone's slot holds one bundle, and std::exchange empties it as it hands the bundle over.
  std::optional<OnlineLaunchBundle> slot = OnlineLaunchBundle{.gameVersion = "oxa", .ticket = TICKET, .address = "a:1"};
  int ended = 0;
  const TempHost phone({.system = "Android",
                        .hasQuenvikOnlineRuntime = [&](auto&) { return slot.has_value(); },
                        .takeQuenvikOnlineRuntime = [&](auto&) { return std::exchange(slot, std::nullopt); },
                        .endQuenvikOnlineRuntime = [&] { ended++, throw std::runtime_error("no such slot"); }});
  EXPECT_TRUE(runtime.has("oxa"));
  EXPECT_EQ(refusal("oxa"), "Quenvik Online runtime configuration is invalid.");  // no zone, and here none is assumed
  // The slot is already empty although the bundle was refused, so a bad configuration can't be
  // tried a second time.
  EXPECT_FALSE(runtime.has("oxa"));
  EXPECT_EQ(refusal("oxa"), "Quenvik Online credentials are missing or already consumed.");
  // The callback counts first and then throws; finish() has to swallow that, or the test would end
  // here.
  OnlineRuntime::finish();
  EXPECT_EQ(ended, 1);
  // The fixture's ticket is still in the environment, yet a phone without this callback is refused
  // and doesn't fall back on it.
  nativeHost().takeQuenvikOnlineRuntime = nullptr;
  EXPECT_EQ(refusal("oxa"), "Quenvik Online runtime is unavailable.");
}

}  // namespace
}  // namespace kirvane::online
