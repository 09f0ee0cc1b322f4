#pragma once
#include "base/Record.h"
#include "core/Cell.h"
#include "world/Mark.h"

namespace kirvane {

class Sequence;

// What a field move or a tool shows on the map. While it lasts it is a field of the overworld, and the player waits.
// world/picture/FieldEffects draws it.
class FieldAnimation : public Record {
 public:
  using Record::Record;
  static constexpr Name CUT = "cutAnim"_n, DUST = "dustAnim"_n, FISH = "fishPose"_n, FLY = "flyAnim"_n,
                        ARRIVE = "flyArrive"_n, TELEPORT = "teleportOut"_n;
  static constexpr Name FIELDS[] = {CUT, DUST, FISH, FLY, ARRIVE, TELEPORT};
  static constexpr const char *BY_WING = "wing", *SPINNING = "spin", *BITE = "bite";

  static FieldAnimation in(const Table& overworld, const Name& field) { return FieldAnimation(overworld.get(field)); }
  static bool anyIn(const Table& overworld);
  static void advanceAll(const Table& overworld);

  Cell cell() const { return Cell::of(*this); }                  // of a tree, or of dust
  std::string manner() const { return get("manner"_n).text(); }  // of an arrival, or of fishing
  int t() const { return std::max(0, get("t"_n).integer()); }    // steps into what it plays now
  double progress() const;                                       // the same from 0 to 1
};

// Shows one for as long as this lives. Between two plays it stands still at its end.
class Showing : Mark {
 public:
  Showing(const Table& overworld, const Name& field, Cell cell = {});
  void play(Sequence& then, int frames, const Value& manner = {});
};

}  // namespace kirvane
