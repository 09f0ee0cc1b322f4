#include "kirvane/Save.h"

#include <algorithm>
#include <iterator>

#include "base/Random.h"
#include "base/Tables.h"

namespace kirvane {

namespace {

constexpr int HIGHEST_TRAINER_ID = 65535;

}  // namespace

void Player::ensureId() {
  if (!absent() && get("id"_n).absent()) set("id"_n, idRandom().between(0, HIGHEST_TRAINER_ID));
}

void Player::spot(const Spot& spot) {
  set("map"_n, spot.map);
  set("x"_n, spot.x);
  set("y"_n, spot.y);
}

std::vector<Monster> Save::monsters() const {
  std::vector<Monster> all = recordsOf<Monster>(party());
  for (const Table& box : recordsOf(table("boxes"_n)))
    std::ranges::move(recordsOf<Monster>(box), std::back_inserter(all));
  return all;
}

void Save::markSeen(const std::string& species) {
  if (Table catalogue = table("voskdex"_n); !catalogue.absent()) catalogue.ensure("seen"_n).set(Value(species), true);
}

void Save::markOwned(const std::string& species) {
  markSeen(species);
  if (Table catalogue = table("voskdex"_n); !catalogue.absent()) catalogue.ensure("owned"_n).set(Value(species), true);
}

void Save::lastOutdoor(const Spot& spot) {
  set("lastOutdoor"_n, make({{"id"_n, spot.map}, {"x"_n, spot.x}, {"y"_n, spot.y}}));
}

void stampOT(const Table& save, Monster monster) {
  Player player = Save(save).player();
  player.ensureId();
  if (monster.get("ot"_n).absent()) monster.set("ot"_n, player.get("name"_n));
  if (!monster.traded() && monster.get("otId"_n).absent()) monster.set("otId"_n, player.get("id"_n));
}

}  // namespace kirvane
