/*
 * Drives the pack and party menus by button strings and checks which operation each choice ends up
 * asking the session for. The fixture builds flows from the desk's profile, opens a menu with the
 * callbacks they supply and presses buttons. The desk then records the request in `asked` or
 * refuses it, and what is used on the map lands in `onMap`. Refusals come back as text from
 * choose(), while a request that went through leaves an empty string.
 */
#include "Samples.h"
#include "online/gen2/screens/ItemFlows.h"
#include "ui/gen2/menus/MenusTest.h"

namespace kirvane::gen2::wire {
namespace {

using testing::HasSubstr;

// A session that takes each request, unless it is busy.
struct BusyDesk final : ServiceHost {
  const Profile* profile() const override { return &held; }
  // Takes a request only when free and when the caller's revision is the one held, so a menu made
  // from an older profile is turned down. A refusal leaves `asked` as it was. Taking one doesn't
  // touch `held`, so a test can use several items in a row against the same revision.
  std::optional<std::string> change(const Operation::What& what, int64_t revision) override {
    if (isBusy || revision != held.revision) return std::nullopt;
    asked = what;
    return AN_ID;
  }
  std::optional<ProfileOperations::Status> changeStatus(const std::string&) const override { return std::nullopt; }
  bool giveUpChange() override { return true; }
  std::string notice() const override { return ""; }

  Profile held = readProfile(json(PROFILE), {7, "Ida", 9});
  bool isBusy = false;
  Operation::What asked;
};

class Gen2ItemFlows : public MenusTest {
 protected:
  // Made anew on each call, so changes to desk->held count from the next flows() on, while options
  // taken earlier keep the old view. The field goes in by address instead, so later changes to it
  // are seen even through old options.
  ItemFlows flows() {
    return ItemFlows(game, desk, ProfileViews(game).of(desk->held),
                     {[this] { return &field; },
                      [this](const FieldIntent& intent) {
                        onMap = intent.intentId;
                        return true;
                      }});
  }
  static Values call(const Value& function, const Values& given) { return Function(function)(given); }
  // The pack, opened at that item; then these buttons.
  std::string use(const std::string& item, std::string_view buttons) {
    game.stack().clear();
    visit("Gen2PackMenu", flows().packOptions());
    // Looks at five rows in each of four pockets. The moves sit in the loops' last clauses, so a
    // row is compared before "d" leaves it, and "r" turns the pocket only after the fifth.
    for (int pocket = 0; pocket < 4; pocket++, choose("r"))
      for (int row = 0; row < 5; row++, choose("d"))
        if (top().get("item"_n).is(item)) return choose("A" + std::string(buttons));
    return "isn't there";
  }
  std::shared_ptr<BusyDesk> desk = std::make_shared<BusyDesk>();
  FieldState field;
  std::string onMap;
};

TEST_F(Gen2ItemFlows, AnItemIsUsedOnWhomThePlayerPicks) {
  EXPECT_EQ(use("POTION", "AA"), "");
  EXPECT_EQ(std::get<FieldItemUse>(desk->asked), (FieldItemUse{{1, 2}, "POTION", 0}));
  EXPECT_EQ(game.stack().count(), 0);
  // The added "dA" picks a move. Slots count from one and 0 means that none was picked: one step
  // down gives 2.
  EXPECT_EQ(use("ETHER", "AA dA"), "");
  EXPECT_EQ(std::get<FieldItemUse>(desk->asked), (FieldItemUse{{1, 2}, "ETHER", 2}));
  EXPECT_EQ(use("RARE_CANDY", "AA"), "");
  EXPECT_EQ(std::get<KirvaneItemUse>(desk->asked), (KirvaneItemUse{{1, 2}, "RARE_CANDY", 0}));
  EXPECT_EQ(use("HM_CUT", "AA"), "");
  EXPECT_EQ(std::get<KirvaneItemUse>(desk->asked), (KirvaneItemUse{{1, 2}, "HM_CUT", 0}));
}

TEST_F(Gen2ItemFlows, WhatCantBeDoneIsToldAndThePackStaysOpen) {
  EXPECT_THAT(use("HM_CUT", "AdA"), HasSubstr("NOT COMPATIBLE"));
  EXPECT_EQ(game.stack().count(), 2) << "another may be tried";
  desk->isBusy = true;
  EXPECT_THAT(use("POTION", "AA"), HasSubstr("USED RIGHT NOW"));
  EXPECT_EQ(game.stack().count(), 2);
  desk->isBusy = false;
  // Taken before the revision goes up and kept, so both menus below stand for a profile that has
  // since moved on. Options made after the increment would match it again.
  const Table options = flows().packOptions();
  desk->held.revision++;
  game.stack().clear();
  visit("Gen2PackMenu", options);
  call(options.get("authorityToss"_n), {"POTION", 2});
  EXPECT_THAT(choose("."), HasSubstr("REOPEN  PACK"));
  game.stack().clear();
  visit("Gen2PackMenu", options);
  call(options.get("authorityUse"_n), {"POTION"});
  EXPECT_THAT(choose("."), HasSubstr("REOPEN  PACK")) << "before anybody is picked";
}

TEST_F(Gen2ItemFlows, AKnownMoveGivesWayUnlessAnHmTaughtIt) {
  // A reference into the held profile, so each edit counts for the flows that the next use()
  // makes.
  auto& moves = desk->held.party[0].gen2.moves;
  const int cut = game.data().table("moves"_n).table("CUT"_n).get("index"_n).integer();
  // All four slots are full, so a new move has to replace one. CUT is among them at first, and
  // teaching it again is refused.
  moves = {{1, 3, 0}, {cut, 3, 0}, {3, 3, 0}, {4, 3, 0}};
  EXPECT_THAT(use("HM_CUT", "AA"), HasSubstr("ALREADY KNOWS"));
  // With CUT gone it can be taught. Two steps down from the first move reach the third, hence slot
  // 3.
  moves[1].moveId = 2;
  EXPECT_EQ(use("HM_CUT", "AA ddA"), "");
  EXPECT_EQ(std::get<KirvaneItemUse>(desk->asked).selectionSlot, 3);
}

TEST_F(Gen2ItemFlows, TheServerListsWhatWorksOnTheMap) {
  const Table options = flows().packOptions();
  const auto canUse = [&](const char* item) { return call(options.get("authorityCanUse"_n), {item})[0].truthy(); };
  const auto useOnMap = [&](const char* item) {
    call(options.get("authorityUse"_n), {item});
    return choose(".");
  };
  EXPECT_FALSE(canUse("BICYCLE"));
  EXPECT_FALSE(canUse("VOSK_BALL"));
  EXPECT_THAT(useOnMap("BICYCLE"), HasSubstr("REOPEN THE PACK"));
  // The bicycle is listed but blocked, and the rod is free. Being listed is enough for
  // authorityCanUse; using the blocked one then gives a text, and only the rod's intent "b"
  // reaches the map.
  field.intents = {{"a", FieldAction::bike, {}, {}, FieldIntent::Reason::blocked}, {"b", FieldAction::oldRod}};
  EXPECT_TRUE(canUse("BICYCLE"));
  EXPECT_NE(useOnMap("BICYCLE"), "");
  EXPECT_EQ(useOnMap("OLD_ROD"), "");
  EXPECT_EQ(onMap, "b");
}

TEST_F(Gen2ItemFlows, ThePartyMenuGivesAndTakes) {
  const ProfileView view = ProfileViews(game).of(desk->held);
  const auto ask = [&](int slot, const std::string& buttons) {
    game.stack().clear();
    visit("Gen2PartyMenu", Table::make({{"save"_n, view.save()}, {"party"_n, view.save().party()}}));
    call(flows().heldItems().second, {slot});
    return choose("." + buttons);
  };
  EXPECT_EQ(ask(1, "dA"), "");
  EXPECT_EQ(std::get<HeldItemChange>(desk->asked), (HeldItemChange{{1, 2}, HeldItemChange::Action::take, {}, {}}));
  EXPECT_EQ(game.stack().count(), 0);
  // Giving needs a second choice: the first entry opens the pack, and the A there picks the item.
  // The target's first number follows the slot asked for, here 2.
  ask(2, "A");
  EXPECT_EQ(top().get("screenId"_n).text(), "Gen2PackMenu");
  EXPECT_EQ(choose("A"), "");
  EXPECT_EQ(std::get<HeldItemChange>(desk->asked).action, HeldItemChange::Action::give);
  EXPECT_EQ(std::get<HeldItemChange>(desk->asked).target, (OperationTarget{2, 1}));
}

}  // namespace
}  // namespace kirvane::gen2::wire
