// The systems together, on the imported practice cartridges and a real save file.
#include "core/gen2/Clock.h"
#include "core/gen2/Data.h"
#include "inventory/Bag.h"
#include "kirvane/gen2/Mail.h"
#include "kirvane/gen2/Mon.h"
#include "kirvane/gen2/Voskrus.h"
#include "save/gen2/HallOfFame.h"
#include "save/gen2/MomShopping.h"
#include "save/gen2/NewGame.h"
#include "save/gen2/SaveFile.h"
#include "support/Lua.h"
#include "support/Practice.h"
#include "support/Rolls.h"
#include "support/TempFolder.h"
#include "support/TempTime.h"
#include "systems/gen2/BattleTower.h"
#include "systems/gen2/CatchTutorial.h"
#include "systems/gen2/CommonText.h"
#include "systems/gen2/ContestJudging.h"
#include "systems/gen2/Daily.h"
#include "systems/gen2/Nuttels.h"
#include "systems/gen2/phone/PhoneBook.h"
#include "systems/gen2/phone/PhoneRing.h"
#include "systems/gen2/wild/Encounter.h"
#include "systems/gen2/wild/Nests.h"
#include "systems/gen2/wild/Roamers.h"
#include "systems/gen2/wild/Shyness.h"
#include "systems/gen2/wild/Swarm.h"

namespace kirvane::gen2 {
namespace {

constexpr int PIPS_CONTACT = 5;

// Parameterised by edition: a test has that cartridge's data and a save of its own. Members are
// built in the order they are declared, so monday is in place before newGame() makes the save, and
// data before the view and the contacts that read it.
class PracticeSystems : public testing::TestWithParam<std::string> {
 protected:
  // What the world does in each frame. True when the contest is over.
  bool timeEvents() {
    // While a contest runs, only its timer moves. The daily reset, the swarm and the virus wait
    // for the first frame after it has stopped.
    if (BugContest(save).isActive()) return BugContest(save).tickTimer();
    Daily::checkDailyResetTimer(save);
    Swarm(save).timeEvents();
    Voskrus::checkTick(save);
    return false;
  }
  void sleepOnIt() {
    HostTime::pass(HostTime::DAY);
    timeEvents();
  }
  // As another run does: nothing but the file is left.
  void saveAndContinue() {
    SaveState writing{&folder}, reading{&folder};
    must(SaveFile(writing).save(save));
    const auto loaded = SaveFile(reading).load();
    // ASSERT leaves only this helper, not the test that called it: after a failed load the test
    // goes on with the old save.
    ASSERT_TRUE(loaded) << loaded.message();
    EXPECT_EQ(spelled(loaded->save), spelled(save));
    save = loaded->save;
  }
  // The reset comes first, or a tree picked yesterday would still count as picked. An empty result
  // means that the tree bears nothing yet.
  std::optional<std::string> visitTree(int tree) {
    FruitTrees::tryResetFruitTrees(save);
    return FruitTrees::pickTree(save, tree);
  }
  // Roll 0 falls in the first slot. The swarm's tables are asked for anew on each call, so the
  // answer changes when a swarm begins or ends.
  std::string commonestOnHeronWay() const {
    const Encounter today(Swarm(save).tables(view.encounters(), "HERON_WAY"));
    return today.grassSlot("HERON_WAY", Clock::daytime(save), Rolls{0})->species;
  }
  bool isItem(const std::string& id) const { return !view.items().table(Value(id)).absent(); }
  bool isScript(const Value& key) const { return !data.table("gen2Scripts"_n).table(key).absent(); }

  TempTime monday;
  TempFolder folder;
  Table data = practice::dataset(GetParam());
  Data view{data};
  PhoneContacts contacts{data};
  Save save = newGame();
};

// One save is carried through six days: one each to Tuesday, Wednesday and Thursday, then three to
// Sunday. Later steps lean on earlier ones, so more or less time passed in one place shifts the
// weekday, the hour and the deadlines checked below it.
TEST_P(PracticeSystems, AWeekGoesBy) {
  const Nuttels nuttels(data);
  for (const char* species : {"FERNYX", "PECKIT", "NIBBIN"}) save.party().append(Mon::make(data, species, 12));
  save.party().at(1).voskrus(0x34);
  save.party().at(3).item("FERN_MAIL");
  ASSERT_TRUE(Mail::compose(save, 3, "WAIT FOR ME", save.party().at(3), "FERN_MAIL"));
  PhoneBook(contacts, save).addContact(PIPS_CONTACT);
  Clock::setTime(save, 22, 0);
  timeEvents();

  // Monday, and night on the game's clock.
  const std::string usual = commonestOnHeronWay();
  // The usual species has to be read before this, since the swarm covers it from here on.
  Swarm(save).set("HERON_WAY");
  ASSERT_EQ(visitTree(17), "RED_NUTTEL");
  Bag(save, data).add("RED_NUTTEL");
  ASSERT_TRUE(nuttels.give(save, "RED_NUTTEL"));
  // One short of twelve hours; the next step adds it back, so the two make exactly a day.
  // isContestDay() takes no save, so the 22:00 set there has no part in its answer.
  HostTime::pass(12 * HostTime::HOUR - 1);
  timeEvents();
  EXPECT_EQ(commonestOnHeronWay(), "BRAMBLIT");
  EXPECT_FALSE(visitTree(17) || nuttels.readyBall(save) || BugContest::isContestDay());

  // Tuesday.
  HostTime::pass(12 * HostTime::HOUR + 1);
  timeEvents();
  EXPECT_EQ(commonestOnHeronWay(), usual);
  EXPECT_EQ(visitTree(17), "RED_NUTTEL");
  // This only looks. The ball stays where it is until collect() on Sunday, through a save and a
  // load.
  EXPECT_EQ(nuttels.readyBall(save), "LEVEL_BALL");

  ASSERT_TRUE(BugContest::isContestDay());
  ASSERT_EQ(BugContest(save).dropOffMons(), BugContest::DROPPED_OFF);
  BugContest(save).start();
  ContestJudging::applyContestantFlags(EventFlags(save), ContestJudging::pickContestants(save), view.eventTables());
  // The dice are not scripted here, so the species is kept for the party check further down.
  const WildPick wild = BugContest::chooseWild(data);
  BugContest(save).catchMon(Mon::make(data, wild.species, wild.level));
  // 15 and 5 minutes make 20, which is still in time; one more step is over. Saving in between
  // shows that the timer's start is kept in the file.
  HostTime::pass(15 * HostTime::MINUTE);
  EXPECT_FALSE(timeEvents());
  saveAndContinue();
  HostTime::pass(5 * HostTime::MINUTE);
  EXPECT_FALSE(timeEvents());
  HostTime::pass(1);
  EXPECT_TRUE(timeEvents());
  BugContest contest(save);
  contest.stop();
  // The judging is not scripted either. Whatever place comes out, its prize has to be an item of
  // this cartridge.
  EXPECT_TRUE(isItem(ContestJudging::prizeFor(ContestJudging::runJudging(save))));
  // The members come back before the catch is collected, which puts the catch fourth. NIBBIN is
  // third again, so the mail written for place 3 is still its own.
  contest.returnMons();
  contest.collectCaughtMon();
  std::vector<std::string> party;
  for (const Monster& member : save.party()) party.push_back(member.species());
  EXPECT_THAT(party, testing::ElementsAre("FERNYX", "PECKIT", "NIBBIN", wild.species));
  EXPECT_EQ(Mail::get(save, 3).message(), "WAIT FOR ME");

  // Wednesday: twenty minutes in town, and the phone rings.
  sleepOnIt();
  Phone phone(contacts, save);
  // Builds a new context for each call, so that the time and the save are read as they are at that
  // moment.
  const auto inTown = [&](const Dice& dice) {
    PhoneContext here = PhoneContext::of(save, view.maps().table("ARDMOOR_CITY"_n));
    here.dice = dice;
    return here;
  };
  // The end of a call starts the wait for the next one: nothing rings after 19 minutes, and at 20
  // it may.
  phone.endCall({}, inTown({}));
  HostTime::pass(19 * HostTime::MINUTE);
  EXPECT_TRUE(phone.tryRandomCall(inTown(Rolls{})).absent());
  HostTime::pass(HostTime::MINUTE);
  const CallDescriptor call = phone.tryRandomCall(inTown(Rolls{0, 0}));
  EXPECT_THAT(spelled(PhoneRing::script(call, contacts.contactName(call.contact()))),
              testing::HasSubstr("PIP: RASCAL"));
  // Contact 5 has event 598 + 2 * 5 = 608, which picks out the one script among those this contact
  // could have given.
  EXPECT_EQ(data.table("gen2Scripts"_n).table(call.scriptKey()).table(1).get("event"_n).integer(),
            598 + 2 * PIPS_CONTACT)
      << "who wants another battle";

  // The virus had four days. Friday and Saturday pass with the game switched off.
  sleepOnIt();
  // Three days have been counted off by now, so one is left. The three up to Sunday are counted in
  // one go and must still end in immunity.
  EXPECT_TRUE(Voskrus::isInfected(save.party().at(1)));
  EXPECT_TRUE(visitTree(1));
  saveAndContinue();
  HostTime::pass(2 * HostTime::DAY);
  sleepOnIt();
  EXPECT_EQ(Clock::weekday(save), SUNDAY);
  // The contest and the wait for the phone took some 40 minutes together, so the clock that was
  // set to 22:00 still shows 22.
  EXPECT_EQ(Clock::hour(save), 22);
  EXPECT_TRUE(Voskrus::isImmune(save.party().at(1)));
  EXPECT_TRUE(visitTree(1) && nuttels.collect(save));
}

TEST_P(PracticeSystems, EverybodyInThePhoneHasANameAndTwoScripts) {
  const BuiltInRecords everybody = PhoneContacts::builtIn(data);
  EXPECT_EQ(everybody.inOrder().size(), 33u);
  for (const auto& [name, record] : everybody.inOrder()) {
    // The built-in record gives only the index. The row itself is read through the contacts, which
    // are made from the cartridge's data.
    const PhoneContact row = contacts.row(*PhoneContact(record).index());
    EXPECT_TRUE(isScript(*row.calleeKey()) && isScript(*row.callerKey())) << name;
    // A contact without a trainer class needs no such match. For the others the built-in key must
    // spell the cartridge's name, as in PHONE_ and PIP.
    EXPECT_TRUE(!row.trainerClass() || name == "PHONE_" + contacts.contactName(*row.index()).name) << name;
  }
  for (int id = 1; contacts.specialCall(id); id++) {
    PhoneState(save).queueSpecialCall(id);
    EXPECT_TRUE(isScript(Phone(contacts, save).checkSpecialCall({.outside = true}).scriptKey())) << id;
    // The cartridge's list has one entry ahead of the first call and Lua counts from 1, so call 1
    // stands at place 2.
    EXPECT_EQ(view.constants().table("specialCallOrder"_n).get(id + 1).text(), contacts.specialCall(id)->name);
  }
}

// The rules name items, contestants and maps in code. A name that the cartridge lacks would
// otherwise show only when a player came upon it.
TEST_P(PracticeSystems, TheCartridgeHasWhatTheRulesName) {
  std::vector<std::string> items{BugContest::BALL, CatchTutorial::BALL, BattleTower::SKIPPED_REWARD};
  for (int place = 0; place <= 3; place++) items.push_back(ContestJudging::prizeFor(place));
  for (int tree = 1; tree <= FruitTrees::NUM_FRUIT_TREES; tree++) items.push_back(*FruitTrees::treeFruit(tree));
  for (const Nuttels nuttels(data); const Nuttels::Row& row : nuttels.rows()) items.push_back(row.ball);
  for (const MomShopping::Row& row : MomShopping::ITEMS_1) items.push_back(row.item);
  // A row of this list may have a null item, from which no string can be made. POTION takes its
  // place.
  for (const MomShopping::Row& row : MomShopping::ITEMS_2) items.push_back(row.item ? row.item : "POTION");
  for (const std::string& item : items) EXPECT_TRUE(isItem(item)) << item;

  // With no data the built-in list is used, and it has to agree with the cartridge's.
  EXPECT_EQ(BugContest::contestMons(data), BugContest::contestMons({}));
  for (int id = 2; id <= ContestJudging::contestantId(ContestJudging::NUM_CONTESTANTS); id++) {
    // Only what follows the first space is compared, so the words before it may differ. A built-in
    // name without a space would make substr() throw.
    const std::string own = ContestJudging::contestantName({}, id, {});
    EXPECT_THAT(ContestJudging::contestantName(data, id, {}), testing::EndsWith(own.substr(own.find(' '))));
  }
  const Encounter encounter(view.encounters());
  EXPECT_NE(encounter.fishGroupFor("FISHGROUP_RIVER", FISHSWARM_FIRST), "FISHGROUP_RIVER");
  EXPECT_NE(encounter.fishGroupFor("FISHGROUP_LAKE", FISHSWARM_SECOND), "FISHGROUP_LAKE");
  // Roll 254 is hooked only by a row with a chance of 255, so the last row must reach that far.
  EXPECT_TRUE(encounter.fishSlot(view.maps().table("HERON_WAY"_n), "GOOD_ROD", 0, Daytime::night, Rolls{254}));
  EXPECT_TRUE(encounter.treeSlot("HERON_WAY", 1, 0));
  EXPECT_FALSE(CommonText::of(view.scriptText(), "_HallOfFameNewText").empty());

  HallOfFame::induct(save, {}, {});
  EXPECT_FALSE(view.landmarks().table("spawns"_n).table(Value(*HallOfFame::consumePostGameSpawn(save))).absent());
}

TEST_P(PracticeSystems, RoamersRunAndCanBeTracked) {
  Roamers roamers(save, data);
  EXPECT_EQ(roamers.init().length(), GetParam() == "belmire" ? 2 : 3);
  // The index starts at 1 and moves on in the call to endBattle(), so beginBattle() has to come
  // before it.
  for (int index = 1; const Roamers::Slot& slot : roamers.list()) {
    EXPECT_EQ(shynessOf(slot.species()), Shyness::alwaysFlees);
    const Monster monster = roamers.beginBattle(index);
    EXPECT_GT(monster.moves().length(), 0);
    roamers.endBattle(index++, "fled", monster.hp(), slot.map());
    // The roamers walk when a battle ends, so the nest is compared with the map the slot has now.
    const std::vector<int> nests = Nests::find(data, slot.species(), Nests::Region::nevra, save);
    ASSERT_EQ(nests.size(), 1u);
    EXPECT_EQ(Nests::landmarkId(data, nests[0]), "LANDMARK_" + slot.map());
  }
}

TEST_P(PracticeSystems, OnlyTheThirdEditionsTowerSendsSevenOpponents) {
  BattleTower tower(save);
  tower.state().levelGroup(3);
  if (GetParam() != "belmire") {
    EXPECT_FALSE(tower.drawOpponent(data));
    return;
  }
  std::set<std::string> names;
  // Draws come before beginBattle(), which returns the new streak, so the loop ends after the
  // seventh opponent. Seven names in the set mean that nobody came twice.
  do {
    const auto opponent = tower.drawOpponent(data);
    names.insert(opponent->name);
    const Party party = BattleTower::battleParty(data, opponent->rows);
    EXPECT_THAT(BattleTower::checkRules(party), testing::IsEmpty());
    // levelCheck() answers when a rule is broken: nobody is above group 3's level, but somebody is
    // above group 2's.
    EXPECT_TRUE(opponent->sprite && !BattleTower::levelCheck(party, 3) && BattleTower::levelCheck(party, 2));
  } while (tower.beginBattle() < BattleTower::STREAK_LENGTH);
  EXPECT_EQ(names.size(), 7u);

  std::set<std::string> rewards;
  // Each dice gives one number for ever. The one that keeps landing on the skipped item must come
  // to an end too.
  for (int roll = 0; roll < 8; roll++)
    rewards.insert(*BattleTower::rollReward(view.constants().table("itemOrder"_n), Dice([=](int) { return roll; })));
  EXPECT_THAT(rewards, testing::UnorderedElementsAre("HP_UP", "PROTEIN", "IRON", "CARBOS", "CALCIUM"));
  // Four members, one species twice, one item twice and an egg break all four rules, so each label
  // is looked up, header and tail included.
  for (const std::string& label : BattleTower::checkRules(
           Party(literal("{ { species = 'A', item = 'I' }, { species = 'A', item = 'I' }, { isEgg = true }, {} }"))))
    EXPECT_NE(data.table("text"_n).get(Value(label)).text(), "") << label;
}

INSTANTIATE_TEST_SUITE_P(Editions, PracticeSystems, testing::Values("orvo", "nuvrin", "belmire"),
                         [](const auto& row) { return row.param; });

}  // namespace
}  // namespace kirvane::gen2
