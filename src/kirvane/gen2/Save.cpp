/*
 * Fills in and repairs parts of a playthrough at the moment they are asked for. The state methods
 * create what is missing and leave flags already present alone, so they can be called before every
 * use.
 */
#include "kirvane/gen2/Save.h"

#include <cmath>

#include "base/Random.h"

namespace kirvane::gen2 {

namespace {

void keepAsCounters(Table block, std::initializer_list<Name> keys) {
  // Counters end up whole and not negative: 4.7 becomes 4, while -3 or a missing one becomes 0.
  for (const Name& key : keys)
    block.set(key, std::fmax(0, std::floor(Value(block.get(key).numeric().value_or(0)).finite())));
}

void falseUnlessSet(Table block, const Name& key) {
  if (block.get(key).absent()) block.set(key, false);
}

}  // namespace

void Save::Player::ensureId() {
  // An id once drawn stays, so calling this again changes nothing.
  if (get("id"_n).absent()) set("id"_n, gameRandom().between(0, MAX_TRAINER_ID));
}

void Save::markSeen(const std::string& species) {
  block("voskdex"_n).ensure("seen"_n).set(Value(species), true);
}

bool Save::markVoskdex(const std::string& species) {
  // Tested before `markSeen`, which has no such test itself, so a refusal writes nothing.
  if (absent() || species.empty()) return false;
  markSeen(species);
  block("voskdex"_n).ensure("caught"_n).set(Value(species), true);
  return true;
}

Save::Belmire Save::belmireState() const {
  Belmire belmire(block("belmire"_n));
  falseUnlessSet(belmire, "verdelleCaught"_n);
  belmire.ensure("beasts"_n);
  keepAsCounters(belmire.ensure("marivelPassword"_n), {"prizesToday"_n, "streak"_n});
  falseUnlessSet(belmire.ensure("moveTutor"_n), "used"_n);
  belmire.ensure("glyphidWords"_n);
  return belmire;
}

Table Save::battleTowerState() const {
  Table tower = block("battleTower"_n);
  keepAsCounters(tower, {"streak"_n, "best"_n, "challenge"_n});
  tower.ensure("prevTeams"_n);
  falseUnlessSet(tower, "inChallenge"_n);
  return tower;
}

}  // namespace kirvane::gen2
