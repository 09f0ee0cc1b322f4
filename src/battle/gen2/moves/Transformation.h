#pragma once
#include "kirvane/gen2/Monster.h"

namespace kirvane::gen2 {

// A monster that has taken another's shape wears that one's species, types, moves, colours and five stats, and keeps
// its own in its volatile record.
struct Transformation {
  static void begin(Monster monster, const Monster& model, const Table& modelsTypes);
  static bool undo(const Monster& monster);  // false when it was itself

  // While one of these lives the monster is itself, to grow or to learn; then the copy fights on.
  class AsItself {
   public:
    explicit AsItself(Monster monster);
    AsItself(const AsItself&) = delete;
    ~AsItself();

   private:
    Monster monster_;
    Table state_, copy_;
  };
};

}  // namespace kirvane::gen2
