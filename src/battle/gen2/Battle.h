#pragma once
#include "base/Object.h"
#include "battle/gen2/records/BattleEvent.h"
#include "battle/gen2/records/BattleFields.h"
#include "battle/gen2/records/TrainerRecord.h"
#include "battle/gen2/records/Volatile.h"
#include "battle/gen2/rules/Matchups.h"
#include "core/gen2/Dice.h"
#include "kirvane/gen2/Save.h"
#include "kirvane/gen2/Status.h"

namespace kirvane::gen2 {

struct BattleOptions {
  Table data{};
  Party party{};  // the save's own list: what the battle leaves on it stays
  Monster wild{};
  TrainerRecord trainer{};  // without a wild one
  Save save{};              // without it there are no badges and no money
  std::optional<int> roaming{};
  Value battleType{};  // a number of Battle's, or "fish"
  bool battleTower = false;
  Value timeOfDay{};
  Dice dice{};
};

// A second-generation battle: who stands where, the dice, and the queue of what has happened. It draws nothing and
// waits for nothing. The rules are a class for each subject, made where they are needed:
//
//   const BattleEvents events = Turn(battle).takeTurn(BattleAction::attack("BUMP"));
class Battle : public Object, public AilingBattle {
 public:
  static constexpr int BATTLETYPE_CANLOSE = 1, BATTLETYPE_FORCESHINY = 7, BATTLETYPE_TRAP = 9, BATTLETYPE_VERDELLE = 11,
                       BATTLETYPE_NYMBREL = 12;
  using Fields = std::initializer_list<std::pair<Name, Value>>;

  explicit Battle(const BattleOptions& options);
  static Battle& of(const Value& face);  // raises for anything else
  static std::optional<int> firstHealthy(const Party& party);
  static bool canFight(const Monster& monster) { return !monster.isEgg() && monster.hp() > 0; }

  BattleFields fields() const { return BattleFields(face()); }
  Table data() const { return face().table("data"_n); }
  Save save() const { return Save(face().get("save"_n)); }
  TrainerRecord trainer() const { return TrainerRecord(face().get("trainer"_n)); }
  bool wild() const { return fields().wild().present(); }
  bool over() const { return fields().over().present(); }
  int battleType() const { return fields().battleType().raw().integer(); }
  const Dice& dice() const final { return dice_; }
  bool isInTower() const final { return fields().inBattleTowerBattle().present(); }
  Value roller() const { return face().get("rollerFn"_n); }  // the dice, for mods
  int rollBelow(int limit) const;                            // a byte, drawn again while it is too high

  Monster active(Camp camp) const { return Monster(face().get(keyOf(camp))); }
  Monster player() const { return active(Camp::player); }
  Monster enemy() const { return active(Camp::enemy); }
  Party party(Camp camp = Camp::player) const;
  int activeIndex(Camp camp) const;
  void makeActive(Camp camp, int index);    // and nothing more: see Switching
  std::vector<int> bench(Camp camp) const;  // the places of the others that can fight
  Camp sideOf(const Monster& monster) const { return monster.is(player()) ? Camp::player : Camp::enemy; }
  Monster foeOf(const Monster& monster) const { return active(opposite(sideOf(monster))); }
  StatStages stagesOf(const Monster& monster) const { return fields().stages(sideOf(monster)); }
  void syncSides();
  Table sideRecord(const Monster& monster);  // where mods keep what is theirs of a side

  static std::string monName(const Monster& monster);
  static MoveEntry findMove(const Monster& monster, const std::string& move);
  BattleMove moveDef(const std::string& move) const;
  Table itemDef(const std::string& item) const;
  Species speciesDef(const Monster& monster) const { return monster.speciesIn(data()); }
  Table typeList(const Monster& monster) const;  // its species', or else its own
  TypeIds typesOf(const Monster& monster) const { return typeIds(typeList(monster)); }
  bool hasType(const Monster& monster, std::string_view type) const;
  Table typeChart() const { return data().table("type_chart"_n); }
  bool isPhysical(const std::string& type) const;
  const Matchups& matchups() const { return matchups_; }
  const Matchups& matchupsAgainst(const Monster& defender);  // fewer once it is identified
  Table moveOrder();                                         // the ids of all moves, sorted

  Table emit(Table event);  // gives the very record, which may be written on until the turn ends
  BattleEvent tell(const char* kind, Fields more = {});
  BattleEvent tell(const char* kind, const Monster& whom, Fields more);  // with its side
  void say(const std::string& text) final { tell(BattleEvent::MESSAGE, {{"text"_n, text}}); }
  void shakeOff(Monster monster, const std::string& text) final;
  void sayOf(const Monster& monster, const std::string& tail) { say(monName(monster) + tail); }
  BattleEvents takeEvents();

  // Each marks the move that runs, so that the screen plays no animation for it.
  void markMissed();
  void refuse(const std::string& text) { markMissed(), say(text); }
  void fail() { refuse("But it failed!"); }
  void miss(const Monster& attacker) { refuse(monName(attacker) + "'s attack missed!"); }
  void noEffectOn(const Monster& defender) { refuse("It doesn't affect " + monName(defender) + "..."); }

  void clearVolatile(Monster monster);  // it is itself again, too
  void clearAllVolatiles();             // whoever leaves the battle calls it
  void endBattle(const std::string& outcome);

  // For mods, with the battle among its fields.
  Table payload(Fields more) const;
  Table rollingPayload(Fields more) const;  // and with the dice

  int movesUnderWay = 0;  // one within another; see MoveUse

 private:
  static const ObjectClass& type();
  Party rosterOf(const TrainerRecord& trainer) const;

  Dice dice_;
  Matchups matchups_;
  std::optional<Matchups> identifiedMatchups_;
  Table moveOrder_;
};

// What the classes of the rules derive from. They keep nothing of their own.
class BattleSubject {
 public:
  explicit BattleSubject(Battle& of) : battle(of) {}

 protected:
  Battle& battle;
};

}  // namespace kirvane::gen2
