/*
 * Runs the update check against a scripted release server, and the hand-over to an installed
 * updater program against a real script on disk. A check goes to the background and is waited for,
 * after which its state feeds the update action and the patch notes. The answers served are
 * replaced between checks to show which calls really ask again.
 */
#include "core/ReleaseRuntime.h"
#include "host/Files.h"
#include "mods/releases/Published.h"
#include "services/update/Check.h"
#include "services/update/PatchNotes.h"
#include "services/update/QuenvikSelfUpdate.h"

namespace kirvane {
namespace {

struct Updater : Published {
  using Status = Check::Status;
  static constexpr const char* RELEASES = "/repos/us/game/releases";

  // Lists a prerelease with a higher version ahead of the given tag, so each check also shows that
  // prereleases are passed over.
  void publish(const std::string& tag) {
    peer->on(RELEASES,
             {.body = formatText(R"([{"tag_name": "v9.0.0-rc", "prerelease": true, "assets": [{"name": "g.zip"}]},
        {"tag_name": "%s", "body": "news", "assets": [{"name": "g.zip", "browser_download_url": "%s/g.zip"}]}])",
                                 tag, origin)});
  }
  // The check runs in the background, so its status means something only once it has left
  // checking.
  Status checked(bool force) {
    check.start(force);
    EXPECT_TRUE(eventually([&] { return check.state().status != Status::checking; }));
    return check.state().status;
  }

  Check check{"us/game", "1.2.0"};
};

TEST_F(Updater, TellsOfANewerReleaseAndFetchesNothingOfIt) {
  EXPECT_EQ(Check::ofGame(), nullptr);
  machine.put("game/package/data/patch_notes.md", "ours");
  publish("v1.2.0");
  EXPECT_EQ(checked(false), Status::idle);
  EXPECT_FALSE(check.fullUpdateAction());
  // With nothing newer found, or no check at all, the notes come from the installed package.
  for (const Check* asked : {&check, static_cast<Check*>(nullptr)}) EXPECT_EQ(PatchNotes::body(asked).text, "ours");

  // As text 1.10.0 would sort before 1.2.0, so the parts must be compared as numbers. The rest of
  // the tag is dropped from the version and escaped in the address.
  publish("v1.10.0/../x");
  // The earlier answer is still used, since this check is not forced. That is why three checks end
  // in two requests.
  EXPECT_EQ(checked(false), Status::idle);
  ASSERT_EQ(checked(true), Status::needsFull);
  EXPECT_EQ(check.state().latest, "1.10.0");
  EXPECT_EQ(check.fullUpdateAction()->url, "https://web.test/us/game/releases/tag/v1.10.0%2F..%2Fx");
  EXPECT_EQ(PatchNotes::body(&check).text + " " + PatchNotes::body(&check).version, "news 1.10.0");
  EXPECT_EQ(peer->requests().size(), 2u);
}

TEST_F(Updater, DoesNotSayThatAllIsCurrentWhenNobodyAnswered) {
  EXPECT_EQ(checked(false), Status::error);
  publish("v1.2.0");
  EXPECT_EQ(checked(true), Status::idle);
  peer->on(RELEASES, {.status = 500});
  EXPECT_EQ(checked(true), Status::error);
}

TEST_F(Updater, StartsTheInstallationsOwnProgramWhereThereIsOne) {
  // The space in the name shows that the path reaches the system in one piece.
  const TempVariable named("QUENVIK_VARDEL_UPDATER_PATH", machine.pathOf("up date"));
  ReleaseRuntime::capture(false);
  EXPECT_FALSE(QuenvikSelfUpdate::request());
  machine.put("up date", "#!/bin/sh\n: > \"$0.ran\"\n");
  // The program is there now but may not be executed yet, which counts as having none.
  EXPECT_FALSE(QuenvikSelfUpdate::request());
  std::filesystem::permissions(machine.pathOf("up date"), std::filesystem::perms::owner_all);
  EXPECT_TRUE(QuenvikSelfUpdate::request());
  EXPECT_TRUE(eventually([&] { return std::filesystem::exists(machine.pathOf("up date.ran")); }));
}

}  // namespace
}  // namespace kirvane
