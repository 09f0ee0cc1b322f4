/*
 * Drives the online service screens and the sign and story presenters by button presses, and
 * checks what they request, what they say and how they look. Desk plays the session: it holds the
 * sample profile, records the requests it accepts and answers with the reason and busyness that a
 * test has set. The fixture's serve() opens a screen over that desk, and look() gathers pictures
 * which a test compares with a stored sheet at its end. Requests carry the profile's revision, so
 * a screen that sent an old one would get nothing recorded. The presenters are stepped by read()
 * instead, which counts how often they report that they may be closed.
 */
#include "Samples.h"
#include "audio/Music.h"
#include "core/gen2/Clock.h"
#include "kirvane/gen2/Boxes.h"
#include "online/gen2/screens/OnlineServices.h"
#include "online/gen2/screens/OnlineText.h"
#include "online/gen2/screens/ServiceDesk.h"
#include "ui/gen2/menus/MenusTest.h"

namespace kirvane::gen2::wire {
namespace {

using testing::HasSubstr;

// A session that answers as it is told, at once unless it is busy.
struct Desk final : ServiceHost, StoryHost {
  const Profile* profile() const override { return &held; }
  // A request with the wrong revision leaves no trace. One that is put off is recorded as well, so
  // a retry shows up as a second entry in asked. Only an answer of "applied" that isn't put off
  // raises the revision: a first request at 10 leaves the profile at 11, and the next one must say
  // 11.
  std::optional<std::string> change(const Operation::What& what, int64_t revision) override {
    if (revision != held.revision) return std::nullopt;
    asked.push_back(what);
    // Whether the answer is put off is settled before busy is counted down, so busy = 2 puts off
    // two requests and answers the third for good.
    status = {.pending = busy > 0, .retryable = busy > 0, .result = OperationResult{reason, revision}};
    if (busy > 0)
      busy--;
    else if (reason == "applied")
      held.revision++;
    return AN_ID;
  }
  // The id is not looked at: every accepted request gets the same one, and the status is that of
  // the latest.
  std::optional<ProfileOperations::Status> changeStatus(const std::string&) const override { return status; }
  // The comma drops the status first and then gives the raised count, which is at least 1 and so
  // converts to true.
  bool giveUpChange() override { return status.reset(), ++givenUp; }
  // Reads the status without asking whether there is one, so a request must have been answered and
  // not given up.
  std::string notice() const override { return status->retryable ? "Try again." : reason + "!"; }

  int givenUp = 0;

  std::optional<std::string> sendStoryCommand(const std::string& actionId) override {
    commands.push_back(actionId);
    return AN_ID;
  }
  // Stays empty until a test sets it, which is how a scene is kept waiting for its decision.
  std::optional<StoryCommandResult> storyResult() const override { return decided; }

  Profile held = readProfile(json(PROFILE), {7, "Ida", 9});
  std::string reason = "applied";
  int busy = 0;
  std::vector<Operation::What> asked;
  std::optional<ProfileOperations::Status> status;
  std::vector<std::string> commands;
  std::optional<StoryCommandResult> decided;
};

class Gen2Services : public MenusTest {
 protected:
  Gen2Services() { provideOnlineServices(); }
  Table serve(Interaction::Kind kind, const std::optional<Mart>& mart = {}) {
    // Counts the endings as well as keeping the answer, so that a test can tell a screen that
    // closes once from one that closes twice or not at all.
    const Function closed([this](const Values& given) {
      answer = given[0];
      endings++;
      return Values{};
    });
    Interaction interaction{.interactionSeq = 4, .kind = kind, .mart = mart, .suggestedSpeciesId = 155};
    interaction.elevator = Elevator{"merrick", "1f", {"b1f", "1f", "2f"}};
    const Table screen = openService(game, ProfileViews(game), interaction, desk, closed);
    choose(".");
    return screen;
  }
  template <class What>
  What last() {
    // With nothing asked yet this gives an empty request, which then fails the comparison. If the
    // latest request is of another kind, std::get throws.
    return desk->asked.empty() ? What{} : std::get<What>(desk->asked.back());
  }
  void look() { seen.push_back(frame()); }
  std::vector<PixelData> seen;
  std::shared_ptr<Desk> desk = std::make_shared<Desk>();
};

TEST_F(Gen2Services, AProfileIsShownAsASave) {
  // Places in the party are counted from 1, so at(1) is kirvane 1 and at(2) is kirvane 2. The
  // latter isn't runtime_ready and has no hit points in the message, which is why only its
  // percentage is checked.
  const ProfileView view = ProfileViews(game).of(desk->held);
  const Save shown = view.save();
  const Monster first = shown.party().at(1), provisional = shown.party().at(2);
  EXPECT_EQ(first.speciesIn(game.data()).index(), 152);
  EXPECT_EQ(std::pair(first.hp(), first.maxHp()), std::pair(14, 21));
  EXPECT_EQ(first.status(), "toxic");
  EXPECT_EQ(first.moves().at(2).pp(), 35);
  EXPECT_TRUE(first.item());
  EXPECT_EQ(provisional.nickname(), "Bo");
  EXPECT_EQ(provisional.get("hpPercent"_n).integer(), 50);
  EXPECT_EQ(view.identities().at(2).kirvaneId(), 2);
  EXPECT_EQ(view.unusableInParty().length(), 1);
  // The one in storage has slot_index 6 in the message but is found at the first place of box 1.
  EXPECT_EQ(ProfileView::idOf(Boxes::box(shown, 1).at(1)), 3);
  EXPECT_EQ(shown.inventory().get(Value("VOSK_BALL")).integer(), 5);
  EXPECT_EQ(shown.player().money(), 3000);

  // A profile altered after it was read is still checked: with species 200 in place of 152, of()
  // has to throw and not build a save.
  desk->held.party[0].speciesId = 200;
  EXPECT_THROW(ProfileViews(game).of(desk->held), Error);
}

TEST_F(Gen2Services, OfflineMenusShowAProfile) {
  const ProfileView view = ProfileViews(game).of(desk->held);
  // The weekday and hour are fixed so that what the screens show doesn't depend on when the test
  // runs.
  Clock::setAuthoritative(game.save(), record("weekday = 3, hour = 9, minute = 30"));
  // The first entry names std::pair because the type of the list is deduced from it; the bare
  // braces after it then follow. The summary is opened twice, for the party member with full
  // values and for the one without.
  for (const auto& [id, options] : {std::pair{"Gen2PartyMenu", "readOnly = true, submenu = true"},
                                    {"Gen2SummaryMenu", "index = 1"},
                                    {"Gen2SummaryMenu", "index = 2"},
                                    {"Gen2PackMenu", "readOnly = true"},
                                    {"Gen2TrainerCard", "limitedPlayTime = true"},
                                    {"Gen2VoskdexMenu", ""},
                                    {"Gen2Dozirive", ""}}) {
    Table all = record(options);
    all.set("save"_n, view.save());
    visit(id, all);
    look();
    // Taken off before the next screen opens, so that each picture shows one screen alone.
    game.stack().clear();
  }
  EXPECT_TRUE(looksLike(sheetOf(seen), "online/gen2-profile"));
}

TEST_F(Gen2Services, WhateverPassesTheChecksMakesASave) {
  const ProfileViews views(game);
  int made = 0;
  // Either call may throw on a damaged copy, and the count goes up only when both have returned.
  expectToSurviveDamage(PROFILE, [&](const Table& message) {
    views.of(readProfile(message, {7, "Ida", 9}));
    made++;
  });
  // Without this the test would also pass if every copy were refused and no save were ever built.
  EXPECT_GT(made, 30);
}

TEST_F(Gen2Services, StorageMovesWhomTheServerLetsGo) {
  using Action = PcTransfer::Action;
  serve(Interaction::Kind::kirvanePc);
  look();
  choose("AA");
  EXPECT_EQ(last<PcTransfer>(), (PcTransfer{Action::deposit, 1, {}}));
  EXPECT_THAT(choose("ddA"), HasSubstr("can't be moved")) << "who is unavailable is only listed";
  look();
  choose("r");
  look();
  choose("AA");
  EXPECT_EQ(last<PcTransfer>(), (PcTransfer{Action::withdraw, 3, {}}));
  choose("AdA");
  look();
  // The one from storage is already picked, and this picks the second of the party to trade places
  // with it.
  choose("dA");
  EXPECT_EQ(last<PcTransfer>(), (PcTransfer{Action::swap, 3, 2}));
  choose("AddA");
  look();
  choose("A");
  EXPECT_EQ(last<PcTransfer>().action, Action::swap) << "the question begins on NO";
  // The deposit, the withdrawal and the swap have taken the revision from 10 to 13, and this makes
  // it 14. The release is recorded only if the screen looks up the revision anew when it asks.
  desk->held.revision++;  // the server has changed something else
  desk->busy = 2;
  desk->reason = "target_protected";
  // The u moves from NO to YES. With busy at 2, the first request and the first retry are put off,
  // and the second retry gets the refusal.
  EXPECT_THAT(choose("AddA uA"), HasSubstr("Try again?"));
  EXPECT_THAT(choose("A") + choose("A"), HasSubstr("target_protected!"));
  EXPECT_EQ(last<PcTransfer>(), (PcTransfer{Action::release, 3, {}}));
  // A refusal leaves the storage open; it takes the B below to end it.
  EXPECT_EQ(endings, 0);
  choose("B");
  EXPECT_EQ(endings, 1);
  EXPECT_TRUE(looksLike(sheetOf(seen), "online/gen2-storage"));
}

TEST_F(Gen2Services, AShopSellsWithinLimitAndMoneyAndBuysWhatItLists) {
  using Action = MartOperation::Action;
  // The profile has 3000 money. Five potions cost 1500, so there the limit of 5 decides; for the
  // GREAT_BALL the limit is 99 and the money decides.
  const Mart mart{.stock = {{"POTION", 300, 5, false, true}, {"GREAT_BALL", 600, 99}, {"ETHER", 10, 5, true}},
                  .sellItems = {{"VOSK_BALL", 200, 5}}};
  serve(Interaction::Kind::kirvaneMart, mart);
  look();
  choose("A");
  look();
  // One press down from the starting amount goes round to the largest that is allowed.
  choose("Ad");
  look();
  choose("AA");
  EXPECT_EQ(last<MartOperation>().quantity, 5);
  choose("dAdAA");
  // 3000 / 600 = 5. The potions bought before don't lower this, since Desk takes no money off the
  // profile.
  EXPECT_EQ(last<MartOperation>().quantity, 5) << "as many as the money buys";
  EXPECT_EQ(last<MartOperation>().itemKey, "GREAT_BALL");
  EXPECT_THAT(choose("dA"), HasSubstr("sold out"));
  choose("B dA");
  look();
  choose("AuAA");
  EXPECT_EQ(last<MartOperation>().action, Action::sell);
  choose("BB");
  EXPECT_EQ(endings, 1);
  EXPECT_TRUE(looksLike(sheetOf(seen), "online/gen2-shop"));
}

TEST_F(Gen2Services, ANurseAsksAndTriesAgainWhileTheServerIsBusy) {
  serve(Interaction::Kind::voskcenterHeal);
  desk->busy = 1;
  EXPECT_THAT(choose("A"), HasSubstr("Try again?"));
  choose("A");
  // 600 ticks of a sixtieth are ten seconds, in which the music has to be moved on for the jingle
  // to come to its end.
  for (int tick = 0; tick < 600; tick++) {
    hear(1 / 60.);
    Music::update(game.data());
  }
  EXPECT_THAT(choose("."), HasSubstr("applied!")) << "behind the jingle";
  // The request that was put off and the one retry.
  EXPECT_EQ(desk->asked.size(), 2u);
  EXPECT_EQ(endings, 1);
}

// The server stores it while the player is still asked.
TEST_F(Gen2Services, WhatIsSettledMeanwhileIsNeverAskedForAgain) {
  for (const char* answer : {"A", "B"})
    for (const std::string reason : {"applied", "busy"}) {
      const Table counter = serve(Interaction::Kind::kirvanePc);
      desk->busy = 1;
      EXPECT_THAT(choose("AA"), HasSubstr("Try again?"));
      desk->reason = reason;
      // The outcome arrives while the question is still open. Whichever button follows, the screen
      // must look at the status again and show this result, without sending or giving up anything.
      desk->status = {.result = OperationResult{reason, 11}};
      EXPECT_THAT(choose(answer), HasSubstr(reason + "!"));
      // Empties the list for the next round as it counts. The put-off request never raised the
      // revision, so every round starts from the same profile.
      EXPECT_EQ(std::exchange(desk->asked, {}).size(), 1u);
      game.stack().clear();
    }
}

TEST_F(Gen2Services, ANoGivesUpWhatTheServerHasPutOff) {
  serve(Interaction::Kind::kirvanePc);
  desk->busy = 1;
  // The B answers the question whether to try again, so no second request may follow and the first
  // has to be given up.
  choose("AA B");
  EXPECT_EQ(std::pair(desk->asked.size(), desk->givenUp), std::pair(size_t{1}, 1));
}

TEST_F(Gen2Services, TheFirstMonsterIsChosenOnce) {
  const Table screen = serve(Interaction::Kind::starterChoice);
  const auto says = [&](const Name& method) { return ask(screen, method)->at(0).isTrue(); };
  look();
  // The suggestion made in serve() is 155, and one step to the right of it leads to 158.
  choose("rA");
  look();
  // Picking alone settles nothing; the request goes out and the screen counts as closed only after
  // the confirmation below.
  EXPECT_FALSE(says("authorityClosed"_n));
  choose("A");
  EXPECT_EQ(last<StarterPick>().speciesId, 158);
  EXPECT_TRUE(says("authorityClosed"_n) && says("isAuthorityCommitted"_n));
  EXPECT_EQ(endings, 1);
  EXPECT_TRUE(looksLike(sheetOf(seen), "online/gen2-first-monster"));
}

TEST_F(Gen2Services, AModsOwnScreenGetsTheRequestsOfOursAndNothingElse) {
  // The desk stays behind as a Lua global, so the calls below reach the one made by the latest
  // deskOf(). The names are sorted because pairs() gives them in no fixed order.
  const auto deskOf = [&](Interaction::Kind kind) {
    game.globals.set("desk"_n, Held<ServiceDesk>::make(kind, desk).face());
    return game
        .lua(
            "local all = {} for name in pairs(getmetatable(desk).__index) do all[#all + 1] = name end "
            "table.sort(all) return table.concat(all, ' ')")
        .text();
  };
  using Kind = Interaction::Kind;
  EXPECT_EQ(deskOf(Kind::kirvaneMart), "martOperationStatus notice sendMartOperation");
  EXPECT_TRUE(game.lua("return select(1, desk:sendMartOperation(10, 'buy', 'POTION', 2))").isTrue());
  EXPECT_EQ(last<MartOperation>().quantity, 2);
  EXPECT_TRUE(game.lua("return desk:martOperationStatus().applied").isTrue());
  EXPECT_EQ(deskOf(Kind::kirvanePc), "notice pcTransferStatus sendPcTransfer");
  // The purchase above was applied at revision 10, so this one has to name 11 to be accepted.
  game.lua("desk:sendPcTransfer(11, 'swap', 3, 1)");
  EXPECT_EQ(last<PcTransfer>().partyKirvaneId, 1);
  EXPECT_EQ(deskOf(Kind::voskcenterHeal), "centerHealStatus notice sendCenterHeal");
  EXPECT_EQ(deskOf(Kind::starterChoice), "notice sendStarterChoice starterChoiceStatus");
}

TEST_F(Gen2Services, ALiftGivesTheChosenFloorsId) {
  serve(Interaction::Kind::elevator);
  // The lift stands at 1f, the middle one of three floors, so one step down the list is 2f.
  choose("dA");
  EXPECT_EQ(answer.text(), "2f");
}

class Gen2Presenters : public Gen2Services {
 protected:
  // Leaves time enough behind each press; where none is due, it also looks. Gives how often the text said that it may
  // be closed.
  int read(OnlineText& text, std::string_view buttons) {
    int closed = 0;
    for (const char button : buttons) {
      // Any other character counts as A, the dot too, but for a dot nothing is held down.
      const Button pressed = button == 'd' ? Button::down : button == 'B' ? Button::b : Button::a;
      if (button != '.') game.hold(pressed);
      for (int step = 0; step < 90; step++) {
        game.step();
        // update() tells by true that the text may be closed, so a sum of 1 over all steps means
        // that it said so exactly once. The button is let go after the first step, which makes one
        // press and not a long hold.
        closed += text.update();
        game.release(pressed);
      }
    }
    // Only a lone dot takes a picture; "dA." waits at its end but adds nothing to the sheet.
    if (buttons == ".")
      seen.push_back(TestWindow::frame({160, 144}, [&] {
        Graphics::clear(WHITE);
        text.draw();
      }));
    return closed;
  }
};

TEST_F(Gen2Presenters, ASignIsReadToItsEndAndClosedOnce) {
  OnlineInteractionText sign(game, "FERNWICK TOWN\fMind the ferns.");
  EXPECT_EQ(read(sign, "."), 0);
  EXPECT_EQ(read(sign, "A"), 0);
  // Two presses make 180 steps, and the close may be reported in just one of them.
  EXPECT_EQ(read(sign, "AA"), 1);
  EXPECT_EQ(game.stack().count(), 0);
}

TEST_F(Gen2Presenters, ASceneSendsItsAnswerUntilTheServerHasDecided) {
  using Label = StoryEvent::Action::Label;
  using Presentation = StoryEvent::Presentation;
  const StoryEvent event{.actions = {{"take", Label::yes}, {"leave", Label::no}}};
  OnlineStoryInteraction scene(game, desk, event, "Will you take it?");
  read(scene, ".");
  EXPECT_TRUE(desk->commands.empty());
  // The d goes to the second action, "leave". No decision comes during the steps that follow, so
  // the same command must go out repeatedly and never change to the other.
  read(scene, "dA.");
  EXPECT_THAT(desk->commands, testing::Each("leave"));
  EXPECT_GT(desk->commands.size(), 1u) << "the server may have been busy";
  EXPECT_FALSE(scene.authorityReleased());
  // A refusal decides the scene as well. Authority is released at once, but the text must still be
  // read and pressed away before it may close.
  desk->decided = StoryCommandResult{4, StoryCommandResult::Reason::inventoryFull};
  EXPECT_TRUE(scene.authorityReleased());
  EXPECT_EQ(read(scene, "."), 0);
  EXPECT_EQ(read(scene, "AA"), 1);

  // The desk is shared by the scenes below, and a decision left in it would settle the next one
  // before it was answered.
  desk->decided.reset();
  desk->commands.clear();
  const StoryEvent turned{.actions = {{"leave", Label::no}, {"take", Label::yes}}};
  OnlineStoryInteraction again(game, desk, turned, "Will you take it?");
  // B has to pick the action labelled no. With the order turned it comes first, so simply taking
  // the last one would send "take".
  read(again, ".B");
  EXPECT_EQ(desk->commands.front(), "leave");

  desk->commands.clear();
  const StoryEvent call{.presentation = Presentation::phone, .actions = {{"go on", Label::proceed}}};
  OnlineStoryInteraction phone(game, desk, call, "Hello? It's me.");
  read(phone, ".");
  read(phone, "A");
  EXPECT_EQ(desk->commands.front(), "go on");
  const StoryEvent tune{.presentation = Presentation::voskFlute,
                        .actions = {{"play", Label::play}, {"stop", Label::cancel}}};
  OnlineStoryInteraction flute(game, desk, tune, "It sleeps soundly.");
  read(flute, ".");
  EXPECT_TRUE(looksLike(sheetOf(seen), "online/gen2-scenes"));
}

}  // namespace
}  // namespace kirvane::gen2::wire
