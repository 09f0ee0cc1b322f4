#pragma once
#include <algorithm>

#include "kirvane/ItemEffects.h"

namespace kirvane {

// What the engine knows of an item by its id.
struct ItemClass {
  enum Kind {
    unknown,
    ball,
    flute,
    statBoost,
    aim,
    nerve,
    ward,
    doll,
    ether,
    elixir,
    healing,
    fullRestore,
    cure,
    revive,
    candy,
    stone,
    vitamin,
    ppUp,
    rod,
    bicycle,
    escape,
    townMap,
    itemFinder,
    coinCase,
    repel
  };
  static constexpr int ALL = 1 << 24;

  std::string_view id;
  Kind kind = unknown;
  int amount = 0;                // of HP, PP or steps; of a revive, the hundredths of all HP
  std::string_view status = "";  // that it cures; empty for any
  Stat stat = Stat::hp;

  static const ItemClass& of(std::string_view id);
  bool isAny(std::initializer_list<Kind> kinds) const { return std::ranges::count(kinds, kind) > 0; }
  bool isMedicine() const { return isAny({healing, fullRestore, cure, revive}); }
  bool isForAMonster() const { return isMedicine() || isAny({ether, elixir, candy, stone, vitamin, ppUp}); }
};

ItemResult refusal(std::string line);
ItemResult notTimeFor(const ItemUse& use);
ItemResult noEffectOf(const ItemUse& use);
ItemResult usedWithJingle(const ItemUse& use);  // consumed, with the line that tells who used what
std::string statLabel(Stat stat);

ItemResult useOnMonster(const ItemUse& use, const ItemClass& item);  // medicine, PP, candy, vitamins and stones
ItemResult useMachine(const ItemUse& use, const Item::Machine& machine);
ItemResult useBattleItem(const ItemUse& use, const ItemClass& item);
ItemResult playFlute(const ItemUse& use);
ItemResult useByMod(const ItemUse& use, const Table& effect);

}  // namespace kirvane
