/*
 * Plays the battle screen inside a test game and checks what it shows and what it asks of its
 * host. The fixture pushes a screen onto the game's stack, feeds it frames made by altering one
 * sample state, and presses buttons or points at it. The host notes the requests in order, so a
 * test can compare the whole conversation. A battle has to be begun before a frame is told, and
 * the notes pile up until the test ends.
 */
#include "Samples.h"
#include "host/sound/Sound.h"
#include "online/gen2/battle/AuthoritativeBattleState2.h"
#include "support/Gen2Test.h"

namespace kirvane::gen2::wire {
namespace {

using online::changed;
using testing::ElementsAre;

class Session : public BattleHost {
 public:
  bool sendBattleCommand(const std::string&, int64_t revision, const std::string& choice) override {
    // The revision is glued to the id, so "a1" means choice a answered for revision 1.
    return note(choice + std::to_string(revision));
  }
  bool closeBattle(const std::string&, int64_t revision) override { return note("close" + std::to_string(revision)); }
  bool sendPvpSpectateLeave(const std::string&) override { return note("leave"); }
  bool isFailed() const override { return failed; }
  void fail(const std::string& reason) override { asked.push_back("failed: " + reason), failed = true; }
  // A request is noted even when isOpen is false, so a send that was turned down still shows up in
  // the list.
  bool note(const std::string& what) { return asked.push_back(what), isOpen; }
  std::vector<std::string> asked;
  bool isOpen = true, failed = false;
};

// The empty event list brings the menu up without any text to read first. Choice b is disabled and
// out of PP, which gives the tests a row that must not answer.
constexpr auto MENU =
    "events=[]; "
    "choices=[{'choice_id':'a','kind':'action','label':'BUMP','enabled':true,'pp':3,'max_pp':35,'action_group':'fight'}"
    ","
    "{'choice_id':'b','kind':'action','label':'DAWDLE','enabled':false,'pp':0,'max_pp':15,'action_group':'fight'},"
    "{'choice_id':'c','kind':'action','label':'RUN','enabled':true,'action_group':'run'},"
    "{'choice_id':'d','kind':'action','label':'ROOK','enabled':true,'action_group':'party'}]";

class Gen2Battle : public Gen2Test {
 protected:
  Gen2Battle() { SoundOutput::close(); }
  // This body runs before the members are destroyed, so the screen leaves the stack while session
  // and face still exist.
  ~Gen2Battle() override { game.stack().clear(); }

  void begin(bool isSpectator = false) {
    const auto made = Held<AuthoritativeBattleState2>::make(game, session, "e1", isSpectator);
    battle = game.stack().push(made);
    face = made.face();
  }
  // The frame goes straight from the reader to the screen. Protocol's rules on revisions are not
  // applied here, which is why a rejected frame may carry a new revision below.
  void tell(const std::string& changes) { battle->apply(readBattleState(changed(BATTLE, changes))); }

  std::shared_ptr<Session> session = std::make_shared<Session>();
  AuthoritativeBattleState2* battle = nullptr;
  Table face;
};

TEST_F(Gen2Battle, EventsAreShownOneByOneAndThenTheMenuSendsAnId) {
  begin();
  tell("");
  // Asks the screen afresh on each call, since the mon it shows may have changed between two
  // steps.
  const auto hp = [&] { return battle->shown(Camp::enemy)->hp; };
  game.step(200);
  EXPECT_EQ(hp(), 7);
  press(".A");  // only the text waits
  game.step(400);
  EXPECT_EQ(hp(), 7);  // as the frame has it, whatever fainted on the way
  press("A.A");
  EXPECT_THAT(session->asked, ElementsAre("a1"));
  // Choice a is out and no new frame has come, so more presses must not send a second answer.
  press(".A.A");
  EXPECT_EQ(session->asked.size(), 1);
  // The rejection opens the menu again, and the next answer carries its revision: "d2", then "c3"
  // after revision 3.
  tell(std::string("revision=2; kind='rejected';") + MENU);
  press(".A.");
  press("rA.A.");
  tell(std::string("revision=3;") + MENU);
  press("..rdA");
  EXPECT_THAT(session->asked, ElementsAre("a1", "d2", "c3"));
}

TEST_F(Gen2Battle, AnItemsTargetCanBeTakenBackAndItsRowsTellWhoItIs) {
  begin();
  tell(
      "prompt='item_party'; events=[]; item_label='POTION'; choices=["
      "{'choice_id':'t','kind':'item_party','label':'x','enabled':true,'target_party_slot':2},"
      "{'choice_id':'x','kind':'item_party','label':'CANCEL','enabled':true}]");
  // B answers with the one choice that has no target slot, x, instead of just closing the list.
  press(".B");
  EXPECT_THAT(session->asked, ElementsAre("x1"));
}

TEST_F(Gen2Battle, OnlyTheNewestOfTooManyFramesIsShown) {
  begin();
  tell("enemy.hp=20");
  // No step runs between these frames, so they pile up. The hp equals the revision and the first
  // frame had 20, so seeing 7 means that the last frame has been reached.
  for (int revision = 2; revision < 8; revision++)
    tell("revision=" + std::to_string(revision) + "; enemy.hp=" + std::to_string(revision) +
         "; events=[{'kind':'text','text':'Hm.'}]");
  press(".A");
  game.step(400);
  EXPECT_EQ(battle->shown(Camp::enemy)->hp, 7);
  press("A.A.A");
  EXPECT_THAT(session->asked, ElementsAre("a7"));
}

TEST_F(Gen2Battle, ClosesOnceItsEndHasBeenRead) {
  begin();
  tell(std::string("events=[{'kind':'text','text':'Done.'}];") + WON);
  // The battle is already won here, but its text is still unread, so the screen may not go yet.
  EXPECT_FALSE(battle->canClose("e1", 1));
  press(".A.");
  EXPECT_FALSE(battle->canClose("e1", 1));
  press("A");
  EXPECT_THAT(session->asked, ElementsAre("close1"));
  EXPECT_TRUE(battle->canClose("e1", 1));
  // Both the encounter and the revision must match; another value in either gives false.
  EXPECT_FALSE(battle->canClose("e1", 2) || battle->canClose("e2", 1));
}

TEST_F(Gen2Battle, AnOnlookerOnlyReadsAndLeaves) {
  begin(true);
  const BattleMon mon = readBattleState(changed(BATTLE, "")).player;
  battle->applySpectate({.encounterId = "e1",
                         .revision = 1,
                         .host = {{"h", "c", "AL"}, mon},
                         .guest = {{"g", "c", "BO"}, mon},
                         .events = {BattleText{"Go!"}}});
  // A screen made for an onlooker refuses a player's frame by throwing; raised() hands back the
  // text of the failure.
  EXPECT_NE(raised([&] { tell(""); }), "");
  press(".A");
  game.step(90);
  EXPECT_TRUE(looksLike(frame(), "online/gen2-watched"));
  press("AB");
  EXPECT_THAT(session->asked, ElementsAre("leave"));
}

TEST_F(Gen2Battle, AnOnlookerGoesOnWithAAndLeavesWithItAtTheEnd) {
  begin(true);
  const BattleMon mon = readBattleState(changed(BATTLE, "")).player;
  battle->applySpectate({.encounterId = "e1",
                         .revision = 1,
                         .complete = true,
                         .host = {{"h", "c", "AL"}, mon},
                         .guest = {{"g", "c", "BO"}, mon},
                         .events = {BattleText{"Go!"}},
                         .result = BattleResult::win});
  // The first A finishes the text. The battle is complete, so the next A leaves, without a close
  // being sent.
  press(".A");
  EXPECT_TRUE(session->asked.empty());
  press(".A");
  EXPECT_THAT(session->asked, ElementsAre("leave"));
}

TEST_F(Gen2Battle, WhatCantBeSentEndsTheSession) {
  begin();
  tell(MENU);
  session->isOpen = false;
  press(".A.A.A");
  // The choice is asked for twice, yet the failure is reported once.
  EXPECT_THAT(session->asked, ElementsAre("a1", "failed: Quenvik Gen 2 battle choice could not be sent.", "a1"));
  EXPECT_EQ(raised([&] { tell("encounter_id='e2'"); }), "battle UI received a foreign encounter");
}

TEST_F(Gen2Battle, AHeadsetPointsAtCellsAndRows) {
  begin();
  tell(MENU);
  game.step(2);
  EXPECT_FALSE(battle->onVRPointer(10, 110));
  EXPECT_FALSE(battle->onVRPointerClick(70, 130));  // nothing is in the pack
  // This click opens the moves, so the two clicks after it hit rows: 113 is the disabled DAWDLE,
  // 105 is BUMP.
  EXPECT_TRUE(battle->onVRPointerClick(70, 110));
  EXPECT_FALSE(battle->onVRPointerClick(10, 113));  // without PP
  EXPECT_TRUE(battle->onVRPointerClick(10, 105));
  EXPECT_THAT(session->asked, ElementsAre("a1"));
  // With the answer sent there is nothing left to point at.
  EXPECT_FALSE(battle->vrPointerEnabled());
}

// What a mod keeps of the scene is of no use afterwards.
TEST_F(Gen2Battle, AModMayPaintTheFieldButHoldsNothing) {
  begin();
  tell(MENU);
  const PixelData ours = frame();
  // The wrapper doesn't call next, and the picture still has to come out the same.
  wrap("battle.gen2.scene",
       "function(next, scene) kept = scene; own = scene.drawSprite('enemy'); "
       "seen = (seen or '') .. tostring(scene.enemy.status) end");
  EXPECT_TRUE(samePixels(frame(), ours));
  // During the drawing the call gave a place, 124 and 56. Called later through the kept scene it
  // returns nothing, so the count is 0.
  EXPECT_EQ(game.lua("return own.ax .. ' ' .. own.ay .. ' ' .. #{kept.drawSprite('enemy')}").text(), "124 56 0");

  tell(std::string("revision=2; enemy.status='poison';") + MENU);
  TestWindow::frame({320, 288}, [&] { face.call("drawWidescreen"_n, {320, 288}); });
  // One entry for each of the two drawings: a healthy mon gives false, not nil, and the second
  // drawing sees the new status.
  EXPECT_EQ(game.lua("return seen").text(), "falsepoison");
}

TEST_F(Gen2Battle, WhateverPassesTheChecksIsShown) {
  int frames = 0;
  online::expectToSurviveDamage(BATTLE, [&](const Table& message) {
    // Reading comes before begin(), so a refused message throws before a screen is on the stack.
    const BattleState state = readBattleState(message);
    begin();
    battle->apply(state);
    press(".A");
    game.step(60);
    frame();
    frames++;
    game.stack().clear();
  });
  // Guards against a test that passes because nearly all the damaged messages were refused.
  EXPECT_GT(frames, 20);
  EXPECT_FALSE(session->failed);
}

TEST_F(Gen2Battle, LooksLikeABattle) {
  std::vector<PixelData> pictures;
  // Each picture gets a screen of its own, and the stack is cleared afterwards so that nothing
  // carries over into the next.
  const auto shoot = [&](const std::string& state, std::string_view buttons) {
    begin();
    tell(state);
    press(buttons);
    game.step(2);
    pictures.push_back(frame());
    game.stack().clear();
  };
  shoot("enemy.name='A NAME FOR A GIANT'; enemy.status='poison'; events.1.text='Gö!\\nNow!'", ".");
  shoot(MENU, "..");
  shoot(MENU, "..A.");
  shoot(std::string("events=[];") + WON, "..");
  EXPECT_TRUE(looksLike(gridOf(pictures, 2), "online/gen2-battle"));
}

}  // namespace
}  // namespace kirvane::gen2::wire
