#pragma once
#include "core/gen2/FlagNames.h"
#include "world/gen2/World.h"

namespace kirvane::gen2 {

// The engine's flags as scripts know them. Most are the save's `engineFlags`; those of badges, day care, contest and
// swarm are what their own rules keep.
class EngineFlags {
 public:
  explicit EngineFlags(World& world);

  // By its number, or its name. One that there is not reads as clear.
  bool get(const Value& flag) const;
  void set(const Value& flag, bool on = true);

  const FlagNames& names() const { return names_; }  // of the story's flags too

 private:
  struct Badge {
    bool ambrel;
    const char* id;
  };
  int numberOf(const Value& flag) const;
  std::optional<Badge> badgeOf(int number) const;

  World& world_;
  FlagNames names_;
};

}  // namespace kirvane::gen2
