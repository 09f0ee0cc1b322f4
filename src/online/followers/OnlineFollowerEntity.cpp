/*
 * Turns a follower's trail into an entity record that can be drawn. The record gets its fixed
 * flags and shared methods once, when it is made; after that, show writes the trail's present
 * place and feet into it, and the drawing functions read them back. A draw is thus only as fresh
 * as the last show.
 */
#include "online/followers/OnlineFollowerEntity.h"

#include "base/PlainFunction.h"
#include "host/graphics/Graphics.h"
#include "render/SpriteRenderer.h"

namespace kirvane::online {

namespace {

// The values are told apart by their order alone.
Values poseOfFollower(OnlineFollowerEntity follower) {
  return {follower.get("sprite"_n), follower.px(),       follower.py(), directionName(follower.facing()),
          follower.walkPhase(),     follower.stepFlip(), false};
}

void drawFollower(OnlineFollowerEntity follower, double cameraX, double cameraY) {
  // A record whose sprite has no SpriteRenderer behind it draws nothing.
  if (const auto* sprite = objectOf<SpriteRenderer>(follower.get("sprite"_n)))
    sprite->draw({follower.px(), follower.py()}, {cameraX, cameraY},
                 {follower.facing(), follower.walkPhase() == 1, follower.stepFlip()});
}

// By where the world begins on the screen, in pixels that are scaled already.
void drawFollowerInGen2(OnlineFollowerEntity follower, double offsetX, double offsetY, Value givenScale) {
  // The scale divides the offsets below, so one that isn't above zero is taken as 1.
  const double scale = givenScale.finite() > 0 ? givenScale.finite() : 1;
  const Graphics::Scope scope;
  Graphics::scale(scale, scale);
  // Where the world begins at 32 with a scale of 2, the camera is at -16: a px of 48 lands at (48
  // + 16) * 2 = 128, which is 32 + 48 * 2.
  drawFollower(follower, -offsetX / scale, -offsetY / scale);
}

// Built once on each thread and shared by the followers made there, so a change to it reaches all
// of them.
const Table& inherited() {
  static thread_local const Table methods =
      Table::make({{"walkPhase"_n, plainFunction(+[](OnlineFollowerEntity follower) { return follower.walkPhase(); })},
                   {"pose"_n, plainFunction(poseOfFollower)},
                   {"draw"_n, plainFunction(drawFollower)},
                   {"drawGen2"_n, plainFunction(drawFollowerInGen2)}});
  static thread_local const Table meta = Table::make({{"__index"_n, methods}});
  return meta;
}

}  // namespace

OnlineFollowerEntity OnlineFollowerEntity::make(PlayerId owner, const Table& sprite) {
  OnlineFollowerEntity follower(Table::make({{"id"_n, "online_follower_" + std::to_string(owner)},
                                             {"sprite"_n, sprite},
                                             {"moving"_n, false},
                                             {"passable"_n, true},
                                             {"interactable"_n, false},
                                             {"onlineFollower"_n, true},
                                             {"onlineFollowerOwnerId"_n, owner}}));
  follower.meta(inherited());
  return follower;
}

void OnlineFollowerEntity::show(const FollowerTrail& trail, int clock) {
  // Without an active step the targets are written as empty values, so that those of the last step
  // don't linger.
  const auto& active = trail.active();
  set("cellX"_n, trail.cell().x);
  set("cellY"_n, trail.cell().y);
  set("px"_n, trail.position().x * Cell::PIXELS);
  set("py"_n, trail.position().y * Cell::PIXELS);
  face(trail.facing());
  set("stepFlip"_n, trail.stepFlip());
  set("authorityVisualMoving"_n, active.has_value());
  set("targetX"_n, active ? Value(active->toX) : Value());
  set("targetY"_n, active ? Value(active->toY) : Value());
  set("animClock"_n, clock);
}

// The pose and both ways of drawing go through this, so they agree about the foot.
int OnlineFollowerEntity::walkPhase() const {
  return midStride() ? 1 : 0;
}

}  // namespace kirvane::online
