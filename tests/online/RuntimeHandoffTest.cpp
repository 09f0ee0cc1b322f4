/*
 * Checks how a player is handed over to another program: which bundles are accepted, how one
 * reaches that program on each platform, and how the menu leads there. A valid bundle is the
 * basis, and the launch tests pass it on to a script or a hook of the host in place of the real
 * program. The menu tests press keys and look at the screen on top, so they depend on the order of
 * maps and answers.
 */
#include "online/launch/RuntimeHandoff.h"

#include "base/text/Json.h"
#include "core/ReleaseRuntime.h"
#include "host/Event.h"
#include "online/launch/RuntimeHandoffMenu.h"
#include "support/StandIns.h"
#include "support/TestHost.h"
#include "support/TestSession.h"
#include "support/WidgetTest.h"
#include "ui/Screens.h"
#include "ui/widgets/Menu.h"
#include "ui/widgets/TextBox.h"

namespace kirvane::online {
namespace {

// Valid as it stands, so a case that changes one member tests that member alone. The key has 43
// characters and one "=", the Base64 form of 32 bytes.
Table soundBundle() {
  return Table::make({{"type"_n, "runtime_handoff_ready"},
                      {"target"_n, "skerv"},
                      {"target_server_id"_n, "skerv-1.eu"},
                      {"address"_n, "play.world.test:7801"},
                      {"ticket"_n, std::string(32, 'T')},
                      {"key_base64"_n, std::string(43, 'k') + "="},
                      {"expires_at"_n, "2031-02-03T04:05:06Z"}});
}

// Also checks that a refusal carries the text given to bundle and doesn't tell which member was
// wrong.
bool isSound(const Table& bundle) {
  try {
    RuntimeHandoff::bundle("unsound")(bundle);
    return true;
  } catch (const Error& failure) {
    EXPECT_STREQ(failure.what(), "unsound");
    return false;
  }
}

TEST(RuntimeHandoff, TakesOnlyABundleThatAnotherProgramCanBeGiven) {
  const std::string longest(253, 'a');
  // Limits are tried from both sides where they matter: 64 characters for the server id, 253 for a
  // host. A time needs something after its seconds, and it may be 64 characters long: the 20 up to
  // the dot and 44 digits, but not 45.
  const std::tuple<Name, std::string, bool> cases[] = {
      {"target"_n, "elsewhere", false},
      {"target_server_id"_n, std::string(64, 's'), true},
      {"target_server_id"_n, std::string(65, 's'), false},
      {"target_server_id"_n, "two words", false},
      {"address"_n, "[::1]:7801", true},
      {"address"_n, longest + ":1", true},
      {"address"_n, longest + "a:1", false},
      {"address"_n, "[::1]", false},
      {"address"_n, "host", false},
      {"address"_n, ":7801", false},
      {"address"_n, "host:0", false},
      {"address"_n, "host:65536", false},
      {"address"_n, "host:99999999999", false},
      {"address"_n, "ho..st:1", false},
      {"address"_n, "me@host:1", false},
      {"address"_n, "host:1/path", false},
      {"address"_n, "[host]:1", false},
      {"ticket"_n, std::string(31, 'T'), false},
      {"ticket"_n, std::string(256, 'T'), true},
      {"ticket"_n, std::string(32, '.'), false},
      {"key_base64"_n, std::string(42, 'k') + "==", false},
      {"key_base64"_n, std::string(44, 'k') + "=", false},
      {"expires_at"_n, "2031-02-03 04:05:06Z", false},
      {"expires_at"_n, "2031-02-03T04:05:06", false},
      {"expires_at"_n, "2031-02-03T04:05:06." + std::string(44, '0'), true},
      {"expires_at"_n, "2031-02-03T04:05:06." + std::string(45, '0'), false}};
  // If this failed, the refusals below would prove nothing.
  EXPECT_TRUE(isSound(soundBundle()));
  for (const auto& [member, value, sound] : cases) {
    Table bundle = soundBundle();
    bundle.set(member, value);
    EXPECT_EQ(isSound(bundle), sound) << member.text() << " " << value;
    // Setting nothing removes the member, and none of those named in the cases may be missing.
    bundle.set(member, {});
    EXPECT_FALSE(isSound(bundle)) << member.text();
  }
}

struct Handoff : WidgetTest {
  RuntimeHandoffBundle bundle = RuntimeHandoff::bundle("unsound")(soundBundle());
  std::string launch() {
    const auto launched = RuntimeHandoff::launchUe(bundle);
    return launched ? "" : launched.message();
  }
  // Takes every waiting event, so a call also clears the queue for the next count.
  static int quits() {
    int count = 0;
    while (const auto event = nextEvent()) count += std::holds_alternative<event::Quit>(*event);
    return count;
  }
};

TEST_F(Handoff, GoesToTheBootstrapsInputAndNowhereElse) {
  // Before a host is set up for it, the platform itself is the obstacle.
  EXPECT_EQ(launch(), "This Quenvik map is not available on this platform");
  StandIns programs;
  // The script saves its input in a file beside itself, which is where the test later finds the
  // payload.
  const std::string bootstrap = programs.add("bootstrap", "/bin/cat >\"$0.input\"; exit 0");
  const TempVariable named("QUENVIK_VARDEL_BOOTSTRAP_PATH", bootstrap);
  const TempHost windows({.system = "Windows"});
  // The path is set and the program exists, yet after capture(true) it counts as unavailable.
  ReleaseRuntime::capture(true);
  EXPECT_EQ(launch(), "Quenvik bootstrap is unavailable");
  ReleaseRuntime::capture(false);
  // Drops earlier events, so that the one quit counted below comes from the launch.
  quits();
  EXPECT_EQ(launch(), "");
  EXPECT_EQ(quits(), 1);
  // The sole argument is the mode. The ticket goes through the input, so it doesn't show in the
  // command line.
  EXPECT_EQ(programs.argumentsOf("bootstrap"), std::vector<std::string>{"--handoff-ue"});
  const Table payload(*Json::decode(*DiskFiles(parentOf(bootstrap)).read("bootstrap.input")));
  EXPECT_EQ(payload.get("version"_n).integer(), 1);
  EXPECT_EQ(payload.get("ticket"_n).text(), bundle.ticket);
  EXPECT_EQ(payload.entries().size(), 7u);

  // When the program ends with an error, the game has to stay open, so no quit may follow.
  programs.add("bootstrap", "exit 1");
  EXPECT_EQ(launch(), "Quenvik bootstrap rejected the runtime handoff");
  EXPECT_EQ(quits(), 0);
  ReleaseRuntime::capture(false);
}

TEST_F(Handoff, GoesThroughTheShellOnAPhone) {
  std::string handed;
  const TempHost phone({.system = "Android"});
  EXPECT_EQ(launch(), "Android runtime handoff is unavailable");
  // The shell's answer decides: true counts as opened, and the payload is kept to be looked at.
  nativeHost().launchQuenvikUeRuntimeHandoff = [&](auto& payload) { return !(handed = payload).empty(); };
  EXPECT_EQ(launch(), "");
  EXPECT_NE(handed.find("skerv-1.eu"), handed.npos);
  nativeHost().launchQuenvikUeRuntimeHandoff = [](auto&) { return false; };
  EXPECT_EQ(launch(), "Quenvik UE could not be opened");
}

struct Session : TestSession, HandoffAuthority {
  using TestSession::TestSession;
  HandoffAuthority* handoff() override { return this; }
  // The comma first stores the target and then returns true.
  bool requestRuntimeHandoff(const std::string& target) override { return asked = target, true; }
  std::string asked;
};

TEST_F(Handoff, IsAskedForOnceTheClientBesideTheGameIsReady) {
  std::optional<bool> ready;
  // The hook reads ready anew at each call, so the test steers it by assignment. Empty means not
  // known yet, false that the client needs an update, and true that it can start.
  const TempHost windows({.system = "Windows", .preflightRuntime = [&](auto&) { return ready; }});
  Session session(game);
  provideRuntimeHandoffMenu();
  // The first line of what follows, once YES is chosen for the second map.
  const auto outcome = [&] {
    game.stack().clear();
    Screens::push(game, "RuntimeHandoffMenu", {record("page = 'maps'")});
    // Down and A take the second map, and the text has to close before YES can be reached. NO
    // stands first there, so it takes an up before the A.
    press("dA");
    EXPECT_TRUE(game.stepUntil([&] { return !objectOf<TextBox>(top()); }));
    press("uA" + std::string(15, '.'));
    const auto* box = objectOf<TextBox>(top());
    return box ? box->currentLine() : "nothing";
  };
  EXPECT_EQ(outcome(), "CHECKING TARGET");
  ready = false;
  EXPECT_EQ(outcome(), "TARGET UPDATE ");  // its first line goes on in the second
  // Neither an open check nor a missing update may trouble the server.
  EXPECT_EQ(session.asked, "");
  ready = true;
  EXPECT_EQ(outcome(), "PREPARING SERVER");
  EXPECT_EQ(session.asked, "skerv");
  // Without admission the menu stops at a message, although the client is ready.
  session.admitted = false;
  EXPECT_EQ(outcome(), "SERVER CHANGE IS");
}

TEST_F(Handoff, MenuLeadsBackByTheWayItCame) {
  provideRuntimeHandoffMenu();
  Screens::push(game, "RuntimeHandoffMenu", {Table::make({{"onCancel"_n, teller("left")}})});
  press("AA");  // the only map, outside of Windows
  ASSERT_TRUE(game.stepUntil([&] { return !objectOf<TextBox>(top()); }));
  // Empties what was told so far, so that only the way back is looked at.
  told();
  press("A" + std::string(15, '.'));  // NO stands first
  EXPECT_TRUE(objectOf<Menu>(top()));
  // The first B only goes back one menu. Only the second leaves altogether and calls onCancel.
  press("B");
  EXPECT_TRUE(objectOf<Menu>(top()));
  EXPECT_EQ(told().find("left"), std::string::npos);
  press("B");
  EXPECT_NE(told().find("left @0"), std::string::npos);
}

}  // namespace
}  // namespace kirvane::online
