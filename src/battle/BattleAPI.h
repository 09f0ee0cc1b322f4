#pragma once
#include <optional>

#include "base/Object.h"
#include "base/Result.h"

namespace kirvane {

class BattleState;
class Game;

// The running battle for companion and accessibility mods, each of which gets one of these. `snapshot` is a copy of all
// that the player sees and may choose; `submit` chooses for them, as long as that is still what they see.
//
//   local view = battle:snapshot()
//   battle:submit({id = 1, revision = view.revision, kind = "menu", choice = "fight"})
class BattleAPI : public Object {
 public:
  static Held<BattleAPI> make(Game& game) { return Held<BattleAPI>::make(game); }
  explicit BattleAPI(Game& game);

  Table snapshot();  // absent without a battle
  Result<void> submit(const Value& intent);

 private:
  static const ObjectClass& type();
  BattleState* activeBattle() const;
  int revisionOf(const BattleState* battle);

  int revision_ = 0;
  std::optional<std::string> signature_;
  double lastIntentId_ = 0;
};

}  // namespace kirvane
