#pragma once
#include "base/Result.h"
#include "kirvane/Party.h"
#include "kirvane/gen2/Monster.h"

namespace kirvane {

struct UnpackOptions {
  bool strict = false;              // a missing move or item refuses the monster, where it would be made up for
  std::optional<int> forceLevel{};  // at this level, and in full health
};

// A monster as it travels: only the plain values that make it this one. The receiver clamps them and works out the rest
// from its own dataset, so no peer can invent stats, and two games with the same data rebuild the same monster. What
// cannot be rebuilt fails with the reason for the player.
struct Protocol {
  static Table packMon(const Monster& monster);
  static Result<Monster> unpackMon(const Table& data, const Value& packed, const UnpackOptions& options = {});
  static Table packMon2(const gen2::Monster& monster);
  static Result<gen2::Monster> unpackMon2(const Table& data, const Value& packed, const UnpackOptions& options = {});

  static Table packParty(const Party& party);
  static Table packParty(const Party& party, const std::vector<int>& slots);
  static Table asReceived(const Table& packedParty);  // what the peer will hold of it, after JSON and Wire
};

}  // namespace kirvane
