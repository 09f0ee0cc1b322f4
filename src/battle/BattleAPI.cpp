#include "battle/BattleAPI.h"

#include <cmath>

#include "base/Fields.h"
#include "battle/BattleSnapshot.h"
#include "battle/BattleState.h"
#include "battle/flow/BattleMenus.h"
#include "battle/flow/Mimic.h"
#include "core/Game.h"
#include "core/StateStack.h"

namespace kirvane {

namespace {

constexpr const char* NOT_CONTROLLABLE = "battle kind is not controllable";

struct Intent : Record {
  using Record::Record;
  double id() const { return whole("id"_n); }
  Value revision() const { return get("revision"_n); }
  std::string kind() const { return get("kind"_n).text(); }
  std::string choice() const { return get("choice"_n).text(); }
  std::string action() const { return get("action"_n).text(); }
  int slot() const { return Value(whole("slot"_n)).integer(); }
  int index() const { return Value(whole("index"_n)).integer(); }

 private:
  double whole(const Name& key) const {  // 0 for anything else
    const double number = get(key).finite();
    return number == std::floor(number) ? number : 0;
  }
};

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

Result<void> carryOut(BattleState& battle, const Intent& intent) {
  const std::string kind = intent.kind();
  const bool inSafari = battle.battleKind() == BattleKind::SAFARI;
  if (kind == "safari")
    return inSafari ? battle.menus().chooseSafari(intent.action()) : Failure{BattleMenus::NO_SAFARI_MENU};
  if (inSafari) return Failure{NOT_CONTROLLABLE};
  if (kind == "mimic") return battle.mimic().chooseMimic(intent.index());
  if (kind == "menu") return pickCommand(battle, intent.choice());
  if (kind == "move") return pickMove(battle, intent.slot());
  if (kind == "back") return battle.menus().cancelMove();
  return Failure{"unknown battle intent"};
}

}  // namespace

const ObjectClass& BattleAPI::type() {
  const auto submit = [](Object& api, const Values& given) {
    const Result<void> done = static_cast<BattleAPI&>(api).submit(given[0]);
    return done ? Values{true} : Values{{}, done.message()};
  };
  static thread_local const ObjectClass shown({{"snapshot"_n, method(&BattleAPI::snapshot)}, {"submit"_n, submit}});
  return shown;
}

BattleAPI::BattleAPI(Game& game) : Object(type()) {
  face().set("game"_n, game.face());
}

BattleState* BattleAPI::activeBattle() const {
  const Game* game = objectOf<Game>(face().get("game"_n));
  for (int index = game ? game->stack().count() : 0; index >= 1; index--)
    if (auto* battle = objectOf<BattleState>(game->stack().at(index))) return battle;
  return nullptr;
}

int BattleAPI::revisionOf(const BattleState* battle) {
  const std::string now = battle ? BattleSnapshot(*battle).signature() : "none";
  if (std::exchange(signature_, now) != now) revision_++;
  return revision_;
}

Table BattleAPI::snapshot() {
  const BattleState* battle = activeBattle();
  const int revision = revisionOf(battle);
  return battle ? with(BattleSnapshot(*battle).record(), {{"revision"_n, revision}}) : Table();
}

Result<void> BattleAPI::submit(const Value& given) {
  const Intent intent(given);
  if (intent.absent()) return Failure{"intent must be a table"};
  const double id = intent.id();
  if (id < 1) return Failure{"intent id must be a positive integer"};
  if (id <= lastIntentId_) return Failure{"replayed intent"};
  BattleState* battle = activeBattle();
  if (!battle) return Failure{"no battle"};
  if (!intent.revision().is(revisionOf(battle))) return Failure{"stale battle context"};
  if (!BattleSnapshot(*battle).isControllable()) return Failure{NOT_CONTROLLABLE};
  const Table top = battle->game().stack().top();
  if (!top.is(battle->face())) return Failure{"battle menu is covered"};

  const Result<void> done = carryOut(*battle, intent);
  if (done) {
    lastIntentId_ = id;
    signature_.reset();
  }
  return done;
}

}  // namespace kirvane
