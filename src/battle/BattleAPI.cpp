/*
 * Shows the running battle to mods as a table and carries out the choices they send back. snapshot
 * and submit each look the battle up anew and share revisionOf, which raises a number whenever the
 * battle's signature has changed. submit lets an intent through only if its id is new, its
 * revision current and the battle controllable and on top. chooseIn then passes it on by its kind,
 * and it may still be refused there.
 */
#include "battle/BattleAPI.h"

#include "base/Tables.h"
#include "battle/BattleSnapshot.h"
#include "battle/BattleState.h"
#include "battle/flow/BattleMenus.h"
#include "battle/flow/Mimic.h"
#include "core/Game.h"
#include "core/StateStack.h"

namespace kirvane {

namespace {

constexpr const char* NOT_CONTROLLABLE = "battle kind is not controllable";

Result<void> pickCommand(BattleState& battle, const std::string& choice) {
  if (battle.course().phase() != BattlePhase::MENU) return Failure{BattleMenus::NO_COMMAND_MENU};
  if (!BattleMenus::isCommand(choice)) return Failure{BattleMenus::UNKNOWN_COMMAND};
  return battle.menus().chooseMenu(choice);
}

// What the battle would refuse with a line on the screen is refused here with a reason.
Result<void> pickMove(BattleState& battle, int slot) {
  if (battle.course().phase() != BattlePhase::MOVE_SELECT) return Failure{BattleMenus::NO_MOVE_MENU};
  if (battle.cursors().moveSwapIndex()) return Failure{"move reorder is active"};
  const MoveSlot move = battle.player().curMoves().at(slot);
  if (move.absent()) return Failure{BattleMenus::NO_SUCH_MOVE};
  if (move.pp() <= 0) return Failure{"move has no PP"};
  if (battle.player().disabledSlot() == slot) return Failure{"move is disabled"};
  return battle.menus().chooseMove(slot);
}

Result<void> chooseIn(BattleState& battle, const BattleIntent& intent) {
  const std::string kind = intent.kind();
  const bool inSafari = battle.battleKind() == BattleKind::SAFARI;
  if (kind == "safari")
    return inSafari ? battle.menus().chooseSafari(intent.action()) : Failure{BattleMenus::NO_SAFARI_MENU};
  // In a safari every other kind ends here, so the lines below deal with ordinary battles only.
  if (inSafari) return Failure{NOT_CONTROLLABLE};
  if (kind == "mimic") return battle.mimic().chooseMimic(intent.index());
  if (kind == "menu") return pickCommand(battle, intent.choice());
  if (kind == "move") return pickMove(battle, intent.slot());
  if (kind == "back") return battle.menus().cancelMove();
  return Failure{"unknown battle intent"};
}

class SeenGen1Battle : public SeenBattle {
 public:
  // One BattleSnapshot answers for record, signature and isControllable, so the three agree. The
  // battle is held by reference, so this object must not outlive it.
  explicit SeenGen1Battle(BattleState& battle) : battle_(battle), snapshot_(battle) {}
  Table record() const override { return snapshot_.record(); }
  std::string signature() const override { return snapshot_.signature(); }
  bool isControllable() const override { return snapshot_.isControllable(); }
  bool isOnTop() const override { return battle_.game().stack().top().is(battle_.face()); }
  Result<void> carryOut(const BattleIntent& intent) override { return chooseIn(battle_, intent); }

 private:
  BattleState& battle_;
  BattleSnapshot snapshot_;
};

}  // namespace

std::unique_ptr<SeenBattle> BattleAPI::gen1Battle(Game& game) {
  // The search runs from the top down and also finds a battle that lies under other states: it can
  // still be viewed, while submit refuses it through isOnTop.
  for (int index = game.stack().count(); index >= 1; index--)
    if (auto* battle = objectOf<BattleState>(game.stack().at(index))) return std::make_unique<SeenGen1Battle>(*battle);
  return nullptr;
}

const ObjectClass& BattleAPI::type() {
  const auto submit = [](Object& api, const Values& given) {
    const Result<void> done = static_cast<BattleAPI&>(api).submit(given[0]);
    return done ? Values{true} : Values{{}, done.message()};
  };
  static thread_local const ObjectClass shown({{"snapshot"_n, method(&BattleAPI::snapshot)}, {"submit"_n, submit}});
  return shown;
}

BattleAPI::BattleAPI(Game& game, SeenBattle::Finder find) : Object(type()), find_(find) {
  face().set("game"_n, game.face());
}

std::unique_ptr<SeenBattle> BattleAPI::activeBattle() const {
  Game* game = objectOf<Game>(face().get("game"_n));
  return game ? find_(*game) : nullptr;
}

int BattleAPI::revisionOf(const SeenBattle* battle) {
  const std::string now = battle ? battle->signature() : "none";
  // exchange stores the new signature and returns the old one. An empty signature_ differs from
  // every text, so the first call gives revision 1.
  if (std::exchange(signature_, now) != now) revision_++;
  return revision_;
}

Table BattleAPI::snapshot() {
  const auto battle = activeBattle();
  // This comes before the test for a battle, so that a time without one counts as a change too.
  const int revision = revisionOf(battle.get());
  return battle ? with(battle->record(), {{"revision"_n, revision}}) : Table();
}

Result<void> BattleAPI::submit(const Value& given) {
  const BattleIntent intent(given);
  if (intent.absent()) return Failure{"intent must be a table"};
  const double id = intent.id();
  if (id < 1) return Failure{"intent id must be a positive integer"};
  // Ids must rise but may skip: after 3, 7 is accepted, while 3 and 2 are replays.
  if (id <= lastIntentId_) return Failure{"replayed intent"};
  const auto battle = activeBattle();
  if (!battle) return Failure{"no battle"};
  if (!intent.revision().is(revisionOf(battle.get()))) return Failure{"stale battle context"};
  if (!battle->isControllable()) return Failure{NOT_CONTROLLABLE};
  if (!battle->isOnTop()) return Failure{"battle menu is covered"};

  const Result<void> done = battle->carryOut(intent);
  if (done) {
    lastIntentId_ = id;
    // Forgetting the signature makes the next revisionOf raise the number even if the battle looks
    // the same. After an intent with revision 5 has gone through, a second one with revision 5 is
    // stale. A refused intent changes neither field and may be sent again with its id.
    signature_.reset();
  }
  return done;
}

}  // namespace kirvane
