/*
 * Reads the rows that tell a battle screen what to show, and helps to make such rows from a
 * running battle. On the reading side, validatePresentation takes the opcode in a row's first
 * place and lets it choose one of the six row schemas, which is why their fields are numbered from
 * 2. On the making side, sideFor and switchEvent turn the engine's battlers into sides and rows,
 * and mirror turns finished rows round for the other duellist.
 */
#include "online/protocol/BattlePresentationWire.h"

#include "kirvane/rules/Battler.h"
#include "online/protocol/Wording.h"
#include "online/wire/Schema.h"

namespace kirvane::online::presentation {

namespace {

// NO_TARGET sits just below the two side codes, 0 and 1, so sideCode can read a missing target by
// starting its range one lower.
constexpr int MOST_HP = 65535, LONGEST_WAIT = 600, NO_TARGET = -1;

Whole<int> sideCode(const std::string& label, int low) {
  return integer(label, low).atMost(1, label + " is invalid");
}

// The cast leans on the order of Side: 0 is the player and 1 the enemy. sideCode has refused other
// numbers by then.
Rule<Side> side(const std::string& label) {
  return [code = sideCode(label, 0)](const Value& value) { return static_cast<Side>(code(value)); };
}

Side opposite(Side side) {
  return side == Side::player ? Side::enemy : Side::player;
}

// Indexes count from 1: with three messages, 1 to 3 pass and 4 fails. With no messages, no text
// row can pass.
Schema<TextRow> textRow(size_t messages) {
  return Schema<TextRow>::row(2, "battle text presentation event has wrong arity")
      .field(2, &TextRow::message,
             integer("battle presentation message index", 1)
                 .atMost(messages, "battle presentation text references a missing message"));
}

Schema<AnimRow> animRow() {
  const auto target = [code = sideCode("battle presentation target side", NO_TARGET)](const Value& value) {
    const int read = code(value);
    return read == NO_TARGET ? std::nullopt : std::optional(static_cast<Side>(read));
  };
  return Schema<AnimRow>::row(7, "battle animation presentation event has wrong arity")
      .field(2, &AnimRow::animation, orFalse(gameKey(64, "battle presentation animation key is invalid")))
      .field(3, &AnimRow::attacker, side("battle presentation attacker side"))
      .field(4, &AnimRow::target, target)
      .field(5, &AnimRow::hitType,
             integer("battle presentation hit animation", 0).atMost(6, "battle presentation hit animation exceeds six"))
      .field(6, &AnimRow::shakes,
             integer("battle presentation ball shakes", 0).atMost(4, "battle presentation ball shakes exceed four"))
      .field(7, &AnimRow::ball, orFalse(gameKey(32, "battle presentation ball key is invalid")));
}

Schema<DrainRow> drainRow() {
  return Schema<DrainRow>::row(3, "battle drain presentation event has wrong arity")
      .field(2, &DrainRow::side, side("battle presentation drain side"))
      .field(3, &DrainRow::hp,
             integer("battle presentation drain HP", 0).atMost(MOST_HP, "battle presentation drain HP is too large"));
}

Schema<WaitRow> waitRow() {
  return Schema<WaitRow>::row(2, "battle wait presentation event has wrong arity")
      .field(2, &WaitRow::frames,
             integer("battle presentation wait", 1).atMost(LONGEST_WAIT, "battle presentation wait is too long"));
}

Schema<SwitchRow> switchRow() {
  using R = SwitchRow;
  // The check compares two fields, so it stands after both have been read. A fainted monster is 0
  // of at least 1, and 30 of 25 is refused.
  constexpr auto BAD_HP = "battle presentation HP is invalid";
  return Schema<R>::row(9, "battle switch presentation event has wrong arity")
      .field(2, &R::side, side("battle presentation switch side"))
      .field(3, &R::speciesId,
             integer("battle presentation species", 1)
                 .atMost(HIGHEST_SPECIES, "battle presentation species exceeds Gen 1"))
      .field(4, &R::speciesKey, gameKey(32, "battle presentation species key is invalid"))
      .field(5, &R::name, text(1, 32, "battle presentation Kirvane name is invalid"))
      .field(6, &R::level,
             integer("battle presentation level", 1)
                 .atMost(HIGHEST_WIRE_LEVEL, "battle presentation level exceeds one hundred"))
      .field(7, &R::hp, integer("battle presentation HP", 0).atMost(MOST_HP, BAD_HP))
      .field(8, &R::maxHp, integer("battle presentation max HP", 1).atMost(MOST_HP, BAD_HP))
      .check([](const R& row) { return row.hp <= row.maxHp; }, BAD_HP)
      .field(9, &R::status, orFalse(text(1, 8, "battle presentation status is invalid")));
}

Schema<FaintRow> faintRow() {
  return Schema<FaintRow>::row(2, "battle faint presentation event has wrong arity")
      .field(2, &FaintRow::side, side("battle presentation faint side"));
}

}  // namespace

std::optional<std::vector<Row>> validatePresentation(const Table& state, size_t messages) {
  const Value version = state.get("presentation_version"_n), events = state.get("presentation_events"_n);
  if (version.absent() && events.absent()) return std::nullopt;
  // Events without a version fail here, because only a state that lacks both members counts as
  // carrying no presentation.
  require(version.is(VERSION), "battle presentation version is unsupported");

  // The order here is the meaning of the opcodes and has to stay that of the Row variant: opcode 5
  // takes index 4, the switch row. A layout added at the end also raises the highest opcode
  // allowed.
  const Rule<Row> layouts[] = {textRow(messages), animRow(), drainRow(), waitRow(), switchRow(), faintRow()};
  const auto opcode =
      integer("battle presentation opcode", 1).atMost(std::size(layouts), "battle presentation opcode is invalid");
  const auto row = [&](const Value& value) {
    // The length is left open because each layout checks its own arity once the opcode is known.
    const Table list = denseList(value, ANY_SIZE, "battle presentation event must be a list",
                                 "battle presentation event is not a dense list");
    return layouts[opcode(list.get(1)) - 1](list);
  };
  return listOf(row, MAX_EVENTS, "battle presentation events must be a bounded list",
                "battle presentation events are not a dense list")(events);
}

// The battle's two active battlers are compared first. A battler that is neither of them falls
// back on its own isPlayer.
std::optional<Side> sideFor(const Table& battle, const Table& battler) {
  if (battler.absent()) return std::nullopt;
  if (battler.is(battle.get("player"_n))) return Side::player;
  if (battler.is(battle.get("enemy"_n))) return Side::enemy;
  return Battler(battler).isPlayer() ? Side::player : Side::enemy;
}

std::optional<SwitchRow> switchEvent(const Table& data, Side side, const Table& battler) {
  const Monster mon = Battler(battler).mon();
  const auto number = mon.speciesIn(data).dex();
  if (!number) return std::nullopt;
  // Without worked-out stats the current HP stands in for the maximum, which keeps hp from
  // exceeding maxHp as the switch schema demands.
  const int maxHp = mon.stats().absent() ? mon.hp() : mon.maxHp();
  return SwitchRow{side, *number, mon.species(), mon.displayName(data), mon.level(), mon.hp(), maxHp, mon.status()};
}

// Rows without a side pass through unchanged, and a missing target stays missing. Turning happens
// by member name, so a new row type is turned only if it calls its member side or attacker.
std::vector<Row> mirror(std::vector<Row> rows) {
  const auto turn = [](auto& row) {
    if constexpr (requires { row.side; }) row.side = opposite(row.side);
    if constexpr (requires { row.attacker; }) {
      row.attacker = opposite(row.attacker);
      if (row.target) row.target = opposite(*row.target);
    }
  };
  for (Row& row : rows) std::visit(turn, row);
  return rows;
}

}  // namespace kirvane::online::presentation
