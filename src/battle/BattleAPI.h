#pragma once
#include <optional>

#include "base/Object.h"
#include "battle/SeenBattle.h"

namespace kirvane {

// The running battle for companion and accessibility mods, each of which gets one of these. `snapshot` is a copy of all
// that the player sees and may choose; `submit` chooses for them, as long as that is still what they see.
//
//   local view = battle:snapshot()
//   battle:submit({id = 1, revision = view.revision, kind = "menu", choice = "fight"})
class BattleAPI : public Object {
 public:
  explicit BattleAPI(Game& game, SeenBattle::Finder find = gen1Battle);
  static std::unique_ptr<SeenBattle> gen1Battle(Game& game);

  Table snapshot();  // absent without a battle
  Result<void> submit(const Value& intent);

 private:
  static const ObjectClass& type();
  std::unique_ptr<SeenBattle> activeBattle() const;
  int revisionOf(const SeenBattle* battle);

  SeenBattle::Finder find_;
  int revision_ = 0;
  std::optional<std::string> signature_;
  double lastIntentId_ = 0;
};

}  // namespace kirvane
