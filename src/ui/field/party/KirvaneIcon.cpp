/*
 * Checks the loose values it is given, builds a monster with just enough fields from them and
 * passes it to PartyIcons. Bad values and exceptions both come back as false with a code and a
 * message, so the caller has no exception to catch.
 */
#include "ui/field/party/KirvaneIcon.h"

#include <cmath>

#include "ui/field/party/PartyIcons.h"

namespace kirvane {

namespace {

bool isFinite(const Value& value) {
  return value.kind() == Kind::number && std::isfinite(value.number());
}

bool isWholeFrom(const Value& value, int lowest) {
  return isFinite(value) && std::floor(value.number()) == value.number() && value.number() >= lowest;
}

}  // namespace

Values KirvaneIcon::draw(const Values& given) {
  const Table game(given[0]), summary(given[1]), options(given[4]);
  const Value species = summary.get("species"_n), hp = summary.get("hp"_n), maxHp = summary.get("maxHp"_n);
  const Value selected = options.get("selected"_n), counter = options.get("counter"_n);
  // HP must be whole and lie between 0 and a maximum of at least 1: 0 of 35 passes, 36 of 35 and
  // 12.5 of 35 don't. `selected` and `counter` may be left out, but not be of another kind.
  const bool valid = !game.absent() && !species.text().empty() && isWholeFrom(hp, 0) && isWholeFrom(maxHp, 1) &&
                     hp.number() <= maxHp.number() && isFinite(given[2]) && isFinite(given[3]) &&
                     (selected.absent() || selected.kind() == Kind::boolean) && (counter.absent() || isFinite(counter));
  if (!valid)
    return {false, "invalid_kirvane_preview", "Kirvane icon presentation needs species and valid captured HP values."};

  const Monster monster(
      Table::make({{"species"_n, species}, {"hp"_n, hp}, {"stats"_n, Table::make({{"hp"_n, maxHp}})}}));
  try {
    // An icon that isn't selected rests, whatever the counter says.
    PartyIcons::draw(game.table("data"_n), monster, {given[2].number(), given[3].number()},
                     selected.isTrue() && PartyIcons::stirs(monster, counter.number()));
  } catch (const std::exception& failure) {
    return {false, "kirvane_icon_failed", failure.what()};
  }
  return {true};
}

Table KirvaneIcon::face() {
  // Built at the first call on each thread and shared by the later ones.
  static thread_local const Table shown = Table::make({{"draw"_n, Function(draw)}});
  return shown;
}

}  // namespace kirvane
