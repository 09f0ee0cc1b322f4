#pragma once
#include "map/Entity.h"
#include "online/followers/FollowerTrail.h"

namespace kirvane::online {

// A follower as worlds and render pipelines draw it. It can be walked through, and A passes it by.
class OnlineFollowerEntity : public Entity {
 public:
  using Entity::Entity;
  static OnlineFollowerEntity make(PlayerId owner, const Table& sprite);

  // The clock is that of its feet, in frames.
  void show(const FollowerTrail& trail, int clock);
  int walkPhase() const;  // 1 with a foot forward
};

}  // namespace kirvane::online
