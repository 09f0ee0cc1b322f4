#pragma once
#include "battle/gen2/records/BattleWords.h"
#include "battle/gen2/records/Slots.h"
#include "kirvane/gen2/Monster.h"

namespace kirvane::gen2 {

// One thing that has happened, for the screen to show in its turn. Its HP and status are those of that moment; the
// monsters themselves are already at the end of the turn. The README lists the fields of each kind.
class BattleEvent : public Record {
 public:
  using Record::Record;
  static constexpr const char *MESSAGE = "message", *MOVE = "move", *DAMAGE = "damage", *HEAL = "heal",
                              *STAGE = "stage", *STATUS = "status", *FAINT = "faint", *SEND = "send", *RUN = "run",
                              *WEATHER = "weather", *TRANSFORM = "transform", *BATON_PASS = "baton-pass",
                              *MONEY = "money", *TRAINER_RETURN = "trainer-return", *WIN_TEXT = "win-text",
                              *EXPERIENCE = "experience", *LEVEL = "level", *CHOOSE_FORGET = "choose-forget",
                              *CHOOSE_SWITCH = "choose-switch";
  std::string kind() const { return get("kind"_n).text(); }
  std::string text() const { return get("text"_n).text(); }
  Camp side() const { return get("side"_n).text() == wordOf(Camp::player) ? Camp::player : Camp::enemy; }
  int amount() const { return get("amount"_n).integer(); }
  int hp() const { return get("hp"_n).integer(); }
  int index() const { return get("index"_n).integer(); }

  std::string status() const { return get("status"_n).text(); }  // empty for none
  int level() const { return get("level"_n).integer(1); }
  StatSet stats() const { return StatSet(get("stats"_n)); }  // at that level
  Monster mon() const { return Monster(get("mon"_n)); }
  std::string move() const { return get("move"_n).text(); }

  // What goes with a message.
  std::string sfx() const { return get("sfx"_n).text(); }
  bool waitSfx() const { return get("waitSfx"_n).truthy(); }
  bool cured() const { return get("cured"_n).truthy(); }          // its side has woken, or thawed
  bool uncovered() const { return get("uncovered"_n).truthy(); }  // its side's substitute is gone

  // Of a change of HP. A blow has the animation of its move; any other may name one, by its id or by a move.
  bool isBlow() const { return kind() == DAMAGE && get("anim"_n).absent(); }
  std::string anim() const { return get("anim"_n).text(get("animMove"_n).text()); }
  std::optional<Camp> animSide() const {
    const auto word = optionalText("animSide"_n);
    return word ? std::optional(word == wordOf(Camp::player) ? Camp::player : Camp::enemy) : std::nullopt;
  }

  int stages() const { return get("stages"_n).integer(); }
  int experience() const { return get("experience"_n).integer(); }
  bool replacement() const { return get("replacement"_n).truthy(); }
  std::string species() const { return get("species"_n).text(); }  // that a transformation copies
  std::string from() const { return get("from"_n).text(); }
  bool cleared() const { return get("cleared"_n).truthy(); }

  // Written onto a move's event while the move runs.
  MarkSlot missed() const { return {*this, "missed"_n}; }
  CountSlot effectiveness() const { return {*this, "effectiveness"_n}; }
  CountSlot animParam() const { return {*this, "animParam"_n}; }

  // What `resolveForget` wants back.
  MoveEntry newMove() const { return MoveEntry(get("move"_n)); }
  std::string moveName() const { return get("moveName"_n).text(); }
};
using BattleEvents = ListOf<BattleEvent>;

// The player's choice for one turn.
class BattleAction : public Record {
 public:
  using Record::Record;
  static constexpr const char *MOVE = "move", *SWITCH = "switch", *RUN = "run", *ITEM = "item", *SKIP = "skip";
  static BattleAction attack(std::string_view move) { return of(MOVE, "move"_n, orAbsent(move)); }
  static BattleAction switchTo(int index) { return of(SWITCH, "index"_n, index); }
  static BattleAction usedItem(std::string_view item) { return of(ITEM, "item"_n, item); }  // it has had its effect
  static BattleAction run() { return BattleAction(make({{"kind"_n, RUN}})); }

  std::string kind() const { return get("kind"_n).text(MOVE); }
  std::string move() const { return get("move"_n).text(); }
  std::optional<int> index() const { return optionalInteger("index"_n); }
  std::string item() const { return get("item"_n).text(); }

 private:
  static BattleAction of(const char* kind, const Name& field, const Value& value) {
    return BattleAction(make({{"kind"_n, kind}, {field, value}}));
  }
};

}  // namespace kirvane::gen2
