#pragma once
#include <array>

#include "kirvane/gen2/Save.h"

namespace kirvane::gen2 {

// The things that moves and items do on the map, and who may do them. Field carries them out.
struct FieldMoves {
  enum class Id {
    cut,
    flash,
    surf,
    fly,
    strength,
    whirlpool,
    waterfall,
    rockSmash,
    headbutt,
    sweetScent,
    vuzedarure,
    milkDrink,
    dig,
    teleport,
    bike,
    rope,
    itemfinder,
    oldRod,
    goodRod,
    superRod
  };
  struct Action {
    Id id;
    std::string_view word;  // as mods and servers name it
    const char* means;      // the move or the item
    bool byItem() const { return id >= Id::bike; }
    bool sharesHealth() const { return id == Id::vuzedarure || id == Id::milkDrink; }
  };
  static const std::array<Action, 20> ACTIONS;  // in the order of their ids
  static const Action& of(Id id) { return ACTIONS[static_cast<size_t>(id)]; }
  static const Action* named(std::string_view word);  // these are null for none
  static const Action* byMeans(std::string_view moveOrItem);

  static bool hasBadgeFor(const Save& save, std::string_view move);
  static Monster partyMoveUser(const Save& save, std::string_view move);  // the first who knows it, badge or not
};

}  // namespace kirvane::gen2
