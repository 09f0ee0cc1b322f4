#pragma once
#include <variant>

#include "save/Playthrough.h"

namespace kirvane {

class Game;

// A settled first-generation playthrough as plain data, taken on the map or at a battle's menu, and the way back into
// exactly that state. Only mods ask for one, and they keep the records. Every operation takes null for "no game", and
// answers with a refusal where it can't be done: none raises.
class Checkpoint {
 public:
  static constexpr int FORMAT = 1;
  static constexpr const char *OVERWORLD = "overworld", *BATTLE = "battle", *UNKNOWN = "unknown";

  struct Capability {
    const char* kind;
    std::optional<Refusal> refusal;  // of capturing and restoring alike
  };
  // A save without a playthrough id gets one here, since no record could be restored without it.
  static Capability inspect(Game* game);
  static std::variant<Table, Refusal> capture(Game* game);

  // Both end in the recorded state, which is captured again and compared, or else where they began.
  static std::optional<Refusal> restore(Game* game, const Value& record);  // during play
  static std::optional<Refusal> resume(Game* game, const Value& record);   // at the title

  // Gives a playthrough that lives in checkpoints alone its first progress save, if the game is as recorded.
  enum class NormalSave { written, alreadyExists };
  static std::variant<NormalSave, Refusal> ensureNormalSave(Game* game, const Value& record);

  static Table face();  // the five as a mod's `checkpoints`; a new table for each mod
};

}  // namespace kirvane
