// The gentleman who boards a monster. The overworld counts the player's steps for it.
#include "base/Tables.h"
#include "kirvane/Growth.h"
#include "kirvane/Kirvane.h"
#include "story/Gifts.h"
#include "story/PlaceScripts.h"

namespace kirvane {

namespace {

constexpr int FEE_A_LEVEL = 100;

// The save's `daycare`.
class Boarding : public Record {
 public:
  using Record::Record;
  static Boarding make(const Monster& monster) {
    return Boarding(Table::make({{"mon"_n, monster}, {"steps"_n, 0}, {"depositLevel"_n, monster.level()}}));
  }
  Monster monster() const { return Monster(get("mon"_n)); }
  int depositLevel() const { return get("depositLevel"_n).integer(); }

  // Turns the steps into experience, and gives the level that the monster would come back with: never a lower one, even
  // when a mod has changed its curve meanwhile.
  int reckon(const Table& data) {
    Monster boarder = monster();
    const int expBefore = boarder.exp();
    // Each step is worth one point of experience. The steps go back to 0 once they are added, so
    // talking to the keeper twice does not count them twice.
    boarder.exp(Value(expBefore + get("steps"_n).number()).integer(expBefore));
    set("steps"_n, 0);
    // A record without a deposit level takes the level that the monster has now.
    if (get("depositLevel"_n).absent()) set("depositLevel"_n, boarder.level());
    const Species species = boarder.speciesIn(data);
    if (species.absent()) return depositLevel();
    const Growth growth(data, species);
    const int level = growth.levelFor(boarder.exp(), Monster::HIGHEST_LEVEL);
    // At the highest level the experience is cut back to what that level needs, so further steps
    // do not pile up. It never falls below what the monster had before this reckoning.
    if (level == Monster::HIGHEST_LEVEL) boarder.exp(std::max(expBefore, growth.expFor(level)));
    return std::max(level, depositLevel());
  }
};

// The order of the slots matters. The bare "{NUM:" and "{RAM:" match every slot of their kind, so
// they come after the named ones and turn whatever is left into 0 or nothing.
std::string fillDaycareText(const Scene& scene, const std::string& label, const Monster& monster, int grown = 0,
                            int fee = 0) {
  const std::string name = monster.displayName(scene.data());
  const std::pair<const char*, std::string> slots[] = {{"{NUM:wDayCareNumLevelsGrown", std::to_string(grown)},
                                                       {"{NUM:wDayCareTotalCost", std::to_string(fee)},
                                                       {"{NUM:", "0"},
                                                       {"{RAM:wNameBuffer", name},
                                                       {"{RAM:wDayCareMonName", name},
                                                       {"{RAM:", ""}};
  std::string line = scene.line(label);
  for (const auto& [start, value] : slots) line = withSlots(line, start, value);
  return line;
}

// The hp is filled only after the new stats are in place. If the species is not in the data, the
// level is all that changes.
void growTo(const Table& data, Monster monster, int from, int level) {
  monster.level(level);
  const Species species = monster.speciesIn(data);
  if (species.absent()) return;
  monster.stats(Stats::calc(species, level, monster.dvs(), monster.statExp()));
  monster.hp(monster.maxHp());
  Kirvane::learnMovesFromDayCare(data, monster, species, from, level);
}

void handBack(Scene& scene, Boarding boarding) {
  Save save = scene.save();
  Monster monster = boarding.monster();
  // `reckon` has to run before depositLevel is read, since it may fill that in. A monster left at
  // level 12 that comes to 15 has grown by 3 and costs 100 * (1 + 3) = 400; one that has not grown
  // still costs 100.
  const int level = boarding.reckon(scene.data()), grown = level - boarding.depositLevel(),
            fee = FEE_A_LEVEL * (1 + grown);
  const auto line = [&](const char* label) { return fillDaycareText(scene, label, monster, grown, fee); };
  scene.say(line(grown > 0 ? "_DayCareGrownText" : "_DayCareNeedsTimeText"));
  // Leaving at this or a later refusal loses no growth: the experience is already on the boarded
  // monster, and the next talk works out the level from it again.
  if (save.party().full()) return scene.say(line("_DayCareNoRoomText"));
  const bool wanted = scene.ask(line("_DayCareFeeText"));
  monster.level(boarding.depositLevel());
  if (!wanted) return scene.say(scene.pages({line("_DayCareAllRightText"), line("_DayCareComeAgainText")}));
  // Nothing changes hands before this check. From here on the payment, the growth and the return
  // to the party follow without another way out.
  if (save.money() < fee) return scene.say(line("_DayCareNoMoneyText"));
  save.money(save.money() - fee);
  growTo(scene.data(), monster, boarding.depositLevel(), level);
  save.party().add(monster);
  // The empty value is what lets the keeper take in another monster at the next talk.
  save.set("daycare"_n, {});
  scene.say(line("_DayCareThanksText"));
  scene.say(line("_DayCareGotBackText"));
}

void takeIn(Scene& scene) {
  if (!scene.ask("_DayCareKeeperText")) return scene.say("_DayCareComeAgainText");
  // With two or more in the party, one is still left after the deposit.
  if (scene.save().party().length() < 2) return scene.say("_DayCareOnlyOneText");
  scene.say("_DayCareWhichText");
  const Monster monster = scene.pickMember();
  // The monster is stored only if it really left the party, so it is never in both places.
  if (!removeFrom(scene.save().party(), monster)) return;
  scene.save().set("daycare"_n, Boarding::make(monster));
  scene.say(fillDaycareText(scene, "_DayCareWillLookAfterText", monster));
  scene.say("_DayCareInAWhileText");
}

void dayCareKeeper(Scene& scene) {
  // When nobody is boarded the record has no monster, and that alone decides between taking one in
  // and handing one back.
  const Boarding boarding(scene.save().get("daycare"_n));
  boarding.monster().absent() ? takeIn(scene) : handBack(scene, boarding);
}

}  // namespace

void addDayCare() {
  PlaceScripts("DAY_CARE").talk("TEXT_DAY_CARE_KEEPER", dayCareKeeper);
}

}  // namespace kirvane
