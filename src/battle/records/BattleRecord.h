#pragma once
#include "base/Record.h"

namespace kirvane {

// What the views of a battle share. A flag that is off, and a counter that has run its course, is absent: whether a
// battle has settled is told from that.
class BattleRecord : public Record {
 public:
  using Record::Record;

 protected:
  bool flag(const Name& key) const { return get(key).truthy(); }
  // Takes a step off a counter; false when it had run out.
  bool countsDown(const Name& key) {
    const int left = get(key).integer();
    if (left > 0) set(key, left - 1);
    return left > 0;
  }
};

}  // namespace kirvane
