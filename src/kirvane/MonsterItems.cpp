// The items that are used on a monster.
#include "base/Tables.h"
#include "core/RomText.h"
#include "core/Strings.h"
#include "kirvane/BramblitFollower.h"
#include "kirvane/Evolution.h"
#include "kirvane/Growth.h"
#include "kirvane/ItemClass.h"
#include "kirvane/Save.h"
#include "kirvane/Stats.h"
#include "kirvane/rules/Experience.h"
#include "kirvane/rules/MoveDef.h"
#include "kirvane/rules/Status.h"

namespace kirvane {

namespace {

// Each answers nothing when the item would have no effect.
class Treatment {
 public:
  using Answer = std::optional<ItemResult>;
  Treatment(const ItemUse& use, const ItemClass& item)
      : use_(use), data_(use.data), item_(item), target_(use.target), name_(target_.displayName(data_)) {}

  Answer give() {
    if (item_.isMedicine() || item_.kind == ItemClass::vitamin)
      BramblitFollower::modifyHappiness(use_.save, BramblitFollower::Reason::usedItem, target_);
    switch (item_.kind) {
      case ItemClass::ether:
      case ItemClass::elixir:
        return restorePp();
      case ItemClass::fullRestore:
        return !target_.isFainted() && target_.hp() >= target_.maxHp() ? cure() : heal();
      case ItemClass::healing:
        return heal();
      case ItemClass::cure:
        return cure();
      case ItemClass::revive:
        return revive();
      case ItemClass::candy:
        return raiseLevel();
      case ItemClass::stone:
        return evolve();
      case ItemClass::vitamin:
        return raiseStat();
      default:
        return raisePp();
    }
  }

 private:
  static ItemResult consumed(std::string line, std::string sound = "") {
    return {.outcome = ItemResult::consumed, .messages = {std::move(line)}, .sound = std::move(sound)};
  }
  MoveSlot chosenSlot() const { return target_.moves().at(use_.moveIndex.value_or(1)); }
  MoveDef moveIn(const MoveSlot& slot) const { return MoveDef::in(data_, slot.id()); }

  bool refill(MoveSlot slot) const {
    const MoveDef move = moveIn(slot);
    const int full = slot.fullPp(move.pp());
    if (move.absent() || slot.pp() >= full) return false;
    slot.pp(std::min(full, std::min(slot.pp(), ItemClass::ALL) + item_.amount));
    return true;
  }

  Answer restorePp() {
    bool restored = item_.kind == ItemClass::ether && refill(chosenSlot());
    if (item_.kind == ItemClass::elixir)
      for (const MoveSlot& slot : target_.moves()) restored |= refill(slot);
    if (!restored) return {};
    return consumed(romText(data_, "_PpRestoredText", "PP was restored."));
  }

  Answer raisePp() {
    MoveSlot slot = chosenSlot();
    const MoveDef move = moveIn(slot);
    if (move.absent() || slot.ppUps() >= MoveSlot::MOST_PP_UPS) return {};
    slot.ppUps(slot.ppUps() + 1);
    slot.pp(slot.pp() + move.pp() / 5);
    return consumed(romText(data_, "_PpRaisedText", "%s's PP\nincreased!", {MoveDef::nameIn(data_, slot.id())}));
  }

  void removeStatus() {
    target_.cure();
    for (Battler active : {use_.battle.player(), use_.battle.enemy()})
      if (active.mon().is(target_)) active.toxicCounter(std::nullopt);
  }

  Answer cure() {
    const auto status = target_.status();
    if (!status || (!item_.status.empty() && item_.status != *status)) return {};
    removeStatus();
    return consumed(romText(data_, Status::curedText(item_.status), "%s's\nstatus returned\nto normal!", {name_}),
                    "Heal_Ailment");
  }

  Answer heal() {
    const int before = target_.hp();
    if (target_.isFainted() || before >= target_.maxHp()) return {};
    const int healed = std::min(item_.amount, target_.maxHp() - before);
    target_.hp(before + healed);
    if (item_.kind == ItemClass::fullRestore) removeStatus();
    ItemResult result =
        consumed(romText(data_, "_HpRestoredText", "%s's HP\nwas restored!", {name_, healed}), "Heal_HP");
    result.healedFrom = before;
    return result;
  }

  Answer revive() {
    if (!target_.isFainted()) return {};
    target_.cure();
    target_.hp(Value(1.0 * target_.maxHp() * item_.amount / 100).integer());
    ItemResult result = consumed(romText(data_, "_RevivedText", "%s\nis revitalized!", {name_}), "Heal_HP");
    result.healedFrom = 0;
    result.revived = true;
    return result;
  }

  Answer raiseLevel() {
    if (target_.level() >= Monster::HIGHEST_LEVEL) return {};
    const int level = target_.level() + 1;
    target_.level(level);
    target_.exp(Growth(data_, target_.speciesIn(data_)).expFor(level));
    Experience::restat(target_.speciesIn(data_), target_);
    BramblitFollower::modifyHappiness(use_.save, BramblitFollower::Reason::levelUp, target_);
    ItemResult result = consumed(romText(data_, "_TreatLevelText", "%s grew\nto level %d!", {name_, level}));
    result.leveledTo = level;
    return result;
  }

  Answer raiseStat() {
    constexpr int DOSE = 2560, ENOUGH = 25600;
    StatBlock trained(target_.ensure("statExp"_n));
    if (trained[item_.stat] >= ENOUGH) return {};
    trained.put(item_.stat, trained[item_.stat] + DOSE);
    target_.stats(Stats::calc(target_.speciesIn(data_), target_.level(), target_.dvs(), target_.statExp()));
    target_.hp(std::min(target_.hp(), target_.maxHp()));
    return consumed(Strings::get("%s's %s\nrose!", name_, statLabel(item_.stat)));
  }

  Answer evolve() const {
    if (BramblitFollower::isStarterBramblit(use_.save, target_)) {
      ItemResult result = refusal(romText(data_, "_RefusesStoneText", "%s\nis refusing!", {name_}));
      result.cry = target_.species();
      return result;
    }
    for (const EvolutionRow& row : EvolutionRow::of(target_.speciesIn(data_)))
      if (row.method() == Evolution::ITEM && row.item() == use_.item && Evolution::isPossible(data_, row.species()))
        return ItemResult{.outcome = ItemResult::consumed, .evolveTo = row.species()};
    return {};
  }

  const ItemUse& use_;
  const Table& data_;
  const ItemClass& item_;
  Monster target_;
  std::string name_;
};

}  // namespace

ItemResult useOnMonster(const ItemUse& use, const ItemClass& item) {
  const Treatment::Answer answer = use.target.absent() ? std::nullopt : Treatment(use, item).give();
  return answer ? *answer : noEffectOf(use);
}

ItemResult useMachine(const ItemUse& use, const Item::Machine& machine) {
  if (use.target.absent()) return noEffectOf(use);
  const std::string move = machine.move(), name = use.target.displayName(use.data);
  const std::string moveName = MoveDef::nameIn(use.data, move);
  if (!isListed(use.target.speciesIn(use.data).table("tmhm"_n), move)) {
    ItemResult result =
        refusal(romText(use.data, "_CannotLearnText", "%s can't\nlearn that move!", {name, moveName, moveName}));
    result.sound = "Denied";
    return result;
  }
  if (use.target.knows(move))
    return refusal(romText(use.data, "_KnowsAlreadyText", "It knows that\nmove already!", {name, moveName}));
  return {.outcome = machine.isHidden() ? ItemResult::learnKept : ItemResult::learn, .move = move};
}

}  // namespace kirvane
