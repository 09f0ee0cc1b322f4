#pragma once
#include <functional>
#include <map>
#include <memory>

#include "map/Entity.h"
#include "online/followers/FollowerTrail.h"

namespace kirvane {
class Game;
}

namespace kirvane::online {

// The party monsters that walk behind players in online play, for both generations. A server tells of each no more than
// its species, and we ship no pictures of them: those come from the mods' hook "online.follower_sprite", and without
// one nothing is drawn. They stand in nobody's way.
class OnlineFollowers {
 public:
  struct Route {
    std::string world, zone, shard;
    int64_t epoch = 0;
    bool operator==(const Route&) const = default;
  };
  struct Presentation {
    int speciesId = 0;
    bool shiny = false;
    bool operator==(const Presentation&) const = default;
  };
  // Only those that are seen: their owner is shown here, and walks the field on foot.
  struct Followed : FollowerOwner {
    Presentation follower;
  };
  // Gives the face of a SpriteRenderer, or an absent one.
  using SpriteFactory = std::function<Table(const Game& game, PlayerId owner, const Presentation& follower)>;

  explicit OnlineFollowers(SpriteFactory sprites = spriteFromMods) : sprites_(std::move(sprites)) {}

  // Once per update. The render tick is the clock of what is drawn, in server ticks.
  void sync(const Game& game, const Route& route, const std::vector<Followed>& followed, double renderTick);
  void reset();
  std::vector<Entity> entities() const;  // by their owners' ids

  static Table spriteFromMods(const Game& game, PlayerId owner, const Presentation& follower);

 private:
  struct Follower {
    FollowerTrail trail;
    Presentation presentation;
    bool spriteAsked = false;
    Entity entity;
    int clock = 0, animationBase = 0;
  };
  void show(const Game& game, PlayerId owner, Follower& follower);

  SpriteFactory sprites_;
  std::optional<Route> currentRoute_;
  std::map<PlayerId, Follower> byPlayer_;
};

}  // namespace kirvane::online
