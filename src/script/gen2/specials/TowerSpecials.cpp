// The third edition's tower, as its desk and its rooms ask for it.
#include "base/Merge.h"
#include "base/Tables.h"
#include "core/RomText.h"
#include "core/Strings.h"
#include "core/gen2/Data.h"
#include "inventory/Bag.h"
#include "kirvane/gen2/Roles.h"
#include "save/gen2/SaveFile.h"
#include "script/gen2/Specials.h"
#include "systems/gen2/BattleTower.h"

namespace kirvane::gen2 {

namespace {

// Kept on the machine, from the desk or the door to the battle.
constexpr Name TOWER_LEVEL_GROUP{"btLevelGroup"}, TOWER_OPPONENT{"btOpponent"};

// A save counts as the player's own once it names a version and a file for that version exists on
// disk. A game that was never saved therefore fails, and so does the empty save that doTowerAction
// puts in place of an absent one.
bool hasOwnFile(const Save& save) {
  return !save.version().empty() && SaveFile().exists(save.version());
}

// Only an egg from the mobile stadium has this first owner.
bool spendEggTicket(const Save& save, const Table& data) {
  constexpr const char* STADIUM = "タマゴや";
  Bag bag(save, data);
  // The ticket is checked before the party is searched, so no egg is changed unless there is a
  // ticket to pay with.
  if (bag.count(roles::EGG_TICKET) <= 0) return false;
  for (Monster mon : save.party()) {
    if (!mon.isEgg() || mon.otName() != STADIUM) continue;
    // The owner's name marks the egg as unspent. It is cleared together with the removal of the
    // ticket, and the search stops at the first such egg.
    mon.otName("");
    bag.remove(roles::EGG_TICKET);
    return true;
  }
  return false;
}

// One script entry stands for many small jobs, chosen by the number that the script passes. Some
// cases answer the script, others only change the tower's state and leave the answer as it was.
void doTowerAction(const Special& special) {
  using enum BattleTower::Action;
  using T = BattleTower;
  // The range has to be checked before the cast below, since the number comes straight from the
  // script.
  if (special.asked() < 0 || special.asked() >= T::NUM_ACTIONS) return;
  // With no save, an empty one takes its place so that the cases can read defaults instead of each
  // testing for absence. What is written to it lasts no longer than this call.
  const Save save = special.save().absent() ? Save(Table::make()) : special.save();
  BattleTower tower(save);
  VmState machine = special.vm.state();
  switch (const auto action = static_cast<T::Action>(special.asked())) {
    case CHECKSAVEFILEISYOURS:
      return special.answer(hasOwnFile(save));
    case CHECK_EXPLANATION_READ:
      // The flag in the save counts only when a file stands behind it. Otherwise the answer is 0,
      // as if the explanation had never been read.
      return special.answer(hasOwnFile(save) ? tower.saveFileFlag(T::SAVEFILE_EXPLANATION) : 0);
    case ACTION_14:
      return special.answer(hasOwnFile(save) ? tower.saveFileFlag(T::SAVEFILE_REGISTERED) : 0);
    case SET_EXPLANATION_READ:
      return tower.setSaveFileFlag(T::SAVEFILE_EXPLANATION);
    case ACTION_15:
      return tower.setSaveFileFlag(T::SAVEFILE_REGISTERED);

    case GET_CHALLENGE_STATE:
      return special.answer(tower.state().challenge());
    case SAVE_AND_QUIT:
      // The challenge's progress is one stored state. This case and the three after it each
      // overwrite it, and GET_CHALLENGE_STATE reads it back.
      return tower.setChallengeState(T::SAVED_AND_LEFT);
    case CHALLENGECANCELED:
      return tower.setChallengeState(T::NO_CHALLENGE);
    case ACTION_1C:
      return tower.setChallengeState(T::WON_CHALLENGE);
    case ACTION_1D:
      return tower.setChallengeState(T::RECEIVED_REWARD);
    case RESETDATA:
      return tower.resetTrainers();
    case SAVELEVELGROUP:
      // The level group lives in two places: on the machine while scripts run, and in the save
      // between visits. This copies it into the save, raising a negative value to 0, and
      // LOADLEVELGROUP copies it back.
      return tower.state().levelGroup(std::max(0, machine.get(TOWER_LEVEL_GROUP).integer()));
    case LOADLEVELGROUP:
      return machine.set(TOWER_LEVEL_GROUP, tower.state().levelGroup());
    case ACTION_11:
    case ACTION_12:
      // Two actions share this line: ACTION_12 sets the mark and ACTION_11 clears it. ACTION_13
      // reads it.
      return tower.state().reentry(action == ACTION_12);
    case ACTION_13:
      return special.answer(tower.state().reentry());

    case CHOOSEREWARD:
      // The roll needs the item order from the data and may come up with nothing, in which case
      // the fallback reward is stored.
      return tower.state().reward(T::rollReward(Data(special.data()).constants().table("itemOrder"_n), special.vm.dice)
                                      .value_or(T::FALLBACK_REWARD));
    case GIVEREWARD:
      // The script works with item numbers, so the stored reward is turned into one before it is
      // answered.
      return special.answer(special.service(SpecialHooks::itemIndex)(tower.rewardOnOffer(special.data())).integer());
    case GIFT_BALL:
      return special.answer(
          std::ranges::count(Save::OZN_BALL_STATES, save.belmireState().oznBall()) ? T::GIFT_BALL_AVAILABLE : 0);
    case EGG_EXCHANGE:
      return special.answer(spendEggTicket(save, special.data()));
    case ACTION_0A:
      // Stopping the music gives the script no answer, so the last one stays in place.
      special.service(SpecialHooks::stopMusic)();
      return;

    // What a cartridge reads that has never had a mobile adapter.
    case ACTION_05:
    case ACTION_0D:
    case ACTION_0F:
    case ACTION_10:
    case ACTION_17:
    case LEVEL_CHECK:
    case UBERS_CHECK:
      return special.answer(0);
    case ACTION_06:
    case ACTION_0C:
    case ACTION_16:
    case SAVEOPTIONS:
      return;
  }
}

void tellBrokenRules(const Special& special) {
  using T = BattleTower;
  // Each rule label is paired with wording to hand to romText along with the label. The opening
  // and closing lines are labels like the rest, so the order of the talk is the order in which
  // checkRules lists them.
  constexpr std::pair<std::string_view, const char*> OUR_WORDS[] = {
      {T::RULE_HEADER_TEXT, Strings::source("I'm afraid you are\nnot ready.")},
      {T::RULE_FAIL_TEXTS[0], Strings::source("Only three KIRVANE\nmay be entered.")},
      {T::RULE_FAIL_TEXTS[1], Strings::source("The {STRBUF} KIRVANE must\ndiffer in kind.")},
      {T::RULE_FAIL_TEXTS[2], Strings::source("The {STRBUF} KIRVANE must\nnot hold the same\vitems.")},
      {T::RULE_FAIL_TEXTS[3], Strings::source("An EGG can't be\ntaken along.")},
      {T::RULE_TAIL_TEXT, Strings::source("Please return when\nyou are ready.")}};
  const std::vector<std::string> labels = T::checkRules(special.party());
  // The buffer has to be filled before any text is shown, because some of them contain {STRBUF}.
  special.vm.setStringBuffer(T::RULE_PARTY_COUNT_TEXT);
  for (const std::string& label : labels)
    for (const auto& [known, ours] : OUR_WORDS)
      if (known == label) special.vm.showRaw(romText(special.data(), label, ours));
  // The answer is 1 if any label came back, even one that has no words in the table, and 0 if the
  // party may enter.
  special.answer(!labels.empty());
}

void offerChallenge(const Special& special) {
  constexpr int BACKED_OUT = 4;
  const Table rows = Table::list({Strings::get("Challenge"), Strings::get("Explanation"), Strings::get("Cancel")});
  const int row = special.await(SpecialHooks::scriptMenu, {Special::menuHeader(rows, 14, 7, true)})[0].integer();
  // Rows 1 to 3 are answered as they are, Cancel included. Leaving the menu without a row gives 4,
  // so the script can tell the two apart.
  special.answer(row >= 1 && row <= rows.length() ? row : BACKED_OUT);
}

void chooseLevelGroup(const Special& special) {
  constexpr int BACKED_OUT = 0x0a;
  VmState machine = special.vm.state();
  // The count of beaten opponents is reset before the menu opens, so it is 0 even if the player
  // then backs out.
  machine.mem().set(BattleTower::WRAM_NR_BEATEN, 0);
  const int group =
      special
          .screen("Gen2BattleTowerMenu", Table::make({{"save"_n, special.save()},
                                                      {"party"_n, special.party()},
                                                      {"rows"_n, BattleTower(special.save()).levelGroupRows()},
                                                      {"monName"_n, machine.specials().get(SpecialHooks::monName)}}))
          .integer();
  const bool chosen = group >= 1 && group <= BattleTower::MAX_LEVEL_GROUP;
  // A group is kept only if it lies in the valid range. After backing out, the machine still holds
  // the earlier group.
  if (chosen) machine.set(TOWER_LEVEL_GROUP, group);
  // Zero means that a group was chosen, the reverse of a yes or no answer.
  special.answer(chosen ? 0 : BACKED_OUT);
}

// The opponent as a record on the machine, which lets the walk-in and the battle, two separate
// script calls, deal with the same trainer.
class TowerOpponent : public Record {
 public:
  using Record::Record;
  static TowerOpponent draw(const Special& special) {
    // Stays absent if the tower has nobody to draw. It is stored even then, so an earlier opponent
    // can't linger, and callers must test for it.
    TowerOpponent opponent;
    if (const auto drawn = BattleTower(special.save()).drawOpponent(special.data(), special.vm.dice))
      opponent = TowerOpponent(Table::make({{"index"_n, drawn->index},
                                            {"name"_n, drawn->name},
                                            {"class"_n, drawn->trainerClass},
                                            {"classId"_n, drawn->classId},
                                            {"sprite"_n, orAbsent(drawn->sprite)},
                                            {"group"_n, drawn->group},
                                            {"rows"_n, listFrom(drawn->rows)}}));
    special.vm.state().set(TOWER_OPPONENT, opponent);
    return opponent;
  }
  Value sprite() const { return get("sprite"_n); }

  // As the world starts a battle with them.
  Table forBattle(const Table& data) const {
    // The class id doubles as the class name when the data has none. A trainer's full name is the
    // two joined by a space, or the bare name if the class name is empty.
    const std::string classId = get("classId"_n).text(), name = get("name"_n).text();
    const Table ofClass = Data(data).trainers().table("classes"_n).table(Value(classId));
    const std::string className = ofClass.get("name"_n).text(classId);
    return Table::make({{"class"_n, get("class"_n)},
                        {"classId"_n, classId},
                        {"className"_n, className},
                        {"name"_n, className.empty() ? name : className + " " + name},
                        {"trainerName"_n, name},
                        {"party"_n, BattleTower::battleParty(data, recordsOf(table("rows"_n)))},
                        {"attributes"_n, Merge::deepCopy(ofClass.get("attributes"_n))},
                        {"baseMoney"_n, ofClass.get("baseMoney"_n)},
                        {"items"_n, Merge::deepCopy(ofClass.get("items"_n))}});  // a battle uses them up
  }
};

// The script names the object that they walk in as.
void loadTowerOpponent(const Special& special) {
  if (special.save().absent()) return;
  // Without a sprite, the object keeps the look it has.
  if (const Value sprite = TowerOpponent::draw(special).sprite(); !sprite.absent())
    special.service(SpecialHooks::setObjectSprite)(special.asked(), sprite);
}

// Fights one tower battle and tells whether it was won. Absent save or opponent counts as not won,
// and both leave before the streak is touched.
bool winTowerBattle(const Special& special) {
  if (special.save().absent()) return false;
  VmState machine = special.vm.state();
  TowerOpponent opponent(machine.get(TOWER_OPPONENT));
  // Normally the opponent was drawn when they walked in. If the script skipped that step, one is
  // drawn now.
  if (opponent.absent()) opponent = TowerOpponent::draw(special);
  if (opponent.absent()) return false;
  // The streak is taken before the fight starts, and the same figure is used after a win.
  const int streak = BattleTower(special.save()).beginBattle();
  special.service(SpecialHooks::healParty)();
  // The script is held here until done is called. If the world can't start the battle, nobody else
  // would call it, so the lambda reports a loss itself.
  const Value outcome = special.vm.block([&](const Function& done) {
    if (!special.service(SpecialHooks::startTowerBattle)(opponent.forBattle(special.data()), done).truthy())
      done({"lose"});
  })[0];
  special.service(SpecialHooks::healParty)();
  // Cleared after a win and a loss alike. Otherwise the next battle would find this opponent still
  // stored and bring them back.
  machine.set(TOWER_OPPONENT, {});
  // Any outcome other than lose passes as a win.
  if (outcome.text() == "lose") return false;
  // Memory holds one byte, so the streak is cut to fit. The text gets the number after it: a
  // streak of 2 stores 2 and shows 3. Widening before the addition keeps the largest int from
  // overflowing.
  machine.mem().set(BattleTower::WRAM_NR_BEATEN, byteOf(streak));
  special.vm.setStringBuffer(std::to_string(streak + int64_t{1}));
  return true;
}

}  // namespace

void addTowerSpecials(Specials& list) {
  list.add("BattleTowerAction", doTowerAction);
  list.add("CheckForBattleTowerRules", tellBrokenRules);
  list.add("Menu_ChallengeExplanationCancel", offerChallenge);
  list.add("BattleTowerRoomMenu", chooseLevelGroup);
  list.add("LoadOpponentTrainerAndKirvaneWithOTSprite", loadTowerOpponent);
  // The result is turned round for the script: 0 for a win and 1 for anything else.
  list.add("BattleTowerBattle", [](const Special& special) { special.answer(!winTowerBattle(special)); });
}

}  // namespace kirvane::gen2
