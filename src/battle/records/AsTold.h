#pragma once
#include "kirvane/rules/Battler.h"

namespace kirvane {

// A monster grows at once, but the player is told of its levels one after another. Meanwhile the picture shows a copy
// of it, as it was at the level that was told last.
struct AsTold {
  static Monster of(const Battler& battler) {
    const Monster copy(battler.get(COPY));
    return copy.absent() ? battler.mon() : copy;
  }
  static void show(Battler battler, const Monster& copy = {}) { battler.set(COPY, copy); }  // none: as it is

 private:
  static constexpr Name COPY{"asTold"};
};

}  // namespace kirvane
