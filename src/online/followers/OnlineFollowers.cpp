/*
 * Keeps a follower for each player in the list it is given. A sync drops those whose owners are
 * gone, adds new ones, walks every trail on and then shows it; showing asks for a sprite on first
 * need and writes the entity. A follower without a sprite keeps its trail and clock going but is
 * left out of the entities handed to the world. A change of route starts everything afresh.
 */
#include "online/followers/OnlineFollowers.h"

#include "base/Logger.h"
#include "core/Game.h"
#include "hooks/Runtime.h"
#include "online/followers/OnlineFollowerEntity.h"
#include "online/wire/Schema.h"
#include "render/SpriteRenderer.h"

namespace kirvane::online {

namespace {

constexpr int FRAMES_PER_TICK = 3;

// What a mod answers. Only these members of it are used.
struct SpriteDefinition {
  // The schema demands an image and a number of frames; the other members keep these defaults when
  // the answer lacks them.
  std::string image, id;
  int frames = 1;
  bool walker = false, trueColor = false;
  std::optional<double> frameWidth, frameHeight, anchorX, anchorY;

  Table record() const;
};

Rule<double> within(double low, double high) {
  return [=](const Value& value) {
    const double number = value.number(NAN);
    // NaN fails both comparisons, so it is refused just like a number out of range.
    require(number >= low && number <= high, "the measures of its frames are out of range");
    return number;
  };
}

const Schema<SpriteDefinition>& spriteDefinition() {
  constexpr int MAX_SPRITE_FRAMES = 32, MAX_GEOMETRY = 512;
  using D = SpriteDefinition;
  // Built on the first call and then reused. Frame sizes run from 1 to 512, while anchors may be
  // negative, down to -512.
  static const auto schema =
      Schema<D>::open("it is no record")
          .field("image"_n, &D::image, text(1, 512, "it names no image"))
          .field("frames"_n, &D::frames, whole(1, MAX_SPRITE_FRAMES, "it has no sound number of frames"))
          .optional("id"_n, &D::id, text(1, 128, "its id is no text"))
          .optional("walker"_n, &D::walker, flag("`walker` is true or false"))
          .optional("trueColor"_n, &D::trueColor, flag("`trueColor` is true or false"))
          .optional("frameWidth"_n, &D::frameWidth, within(1, MAX_GEOMETRY))
          .optional("frameHeight"_n, &D::frameHeight, within(1, MAX_GEOMETRY))
          .optional("anchorX"_n, &D::anchorX, within(-MAX_GEOMETRY, MAX_GEOMETRY))
          .optional("anchorY"_n, &D::anchorY, within(-MAX_GEOMETRY, MAX_GEOMETRY));
  return schema;
}

Table SpriteDefinition::record() const {
  // A measure that wasn't given stays an empty value, so the renderer can tell it from a zero.
  const auto measure = [](const std::optional<double>& number) { return number ? Value(*number) : Value(); };
  return Table::make({{"image"_n, image},
                      {"frames"_n, frames},
                      {"id"_n, id.empty() ? Value() : Value(id)},
                      {"walker"_n, walker},
                      {"trueColor"_n, trueColor},
                      {"frameWidth"_n, measure(frameWidth)},
                      {"frameHeight"_n, measure(frameHeight)},
                      {"anchorX"_n, measure(anchorX)},
                      {"anchorY"_n, measure(anchorY)}});
}

}  // namespace

Table OnlineFollowers::spriteFromMods(const Game& game, PlayerId owner, const Presentation& follower) {
  const Name hook = "online.follower_sprite"_n;
  // An empty table means no sprite. Asking first saves building the request when no one listens.
  if (!Runtime::wantsHook(hook)) return {};
  // The variant is filled in for a shiny monster only.
  const Table request = Table::make({{"player_id"_n, owner},
                                     {"species_id"_n, follower.speciesId},
                                     {"variant"_n, follower.shiny ? Value("shiny") : Value()}});
  const Table context = Table::make({{"game"_n, game.face()}, {"role"_n, "remote"}, {"surface"_n, "land"}});
  const Value answer = Runtime::call(hook, [](const Values&) { return Values{}; }, {request, context})[0];
  if (answer.absent()) return {};
  return Held<SpriteRenderer>::make(spriteDefinition()(answer).record(), "online-follower:" + std::to_string(owner))
      .face();
}

void OnlineFollowers::reset() {
  byPlayer_.clear();
  // Without a current route, the next sync counts as a change of route.
  currentRoute_.reset();
}

void OnlineFollowers::sync(const Game& game, const Route& route, const std::vector<Followed>& followed,
                           double renderTick) {
  // An empty optional equals no route, so the first sync comes through here too.
  if (currentRoute_ != route) {
    reset();
    currentRoute_ = route;
  }
  // An owner who leaves the list loses the trail as well, and on returning begins with a new one.
  std::erase_if(byPlayer_, [&](const auto& entry) {
    return std::ranges::find(followed, entry.first, &Followed::playerId) == followed.end();
  });
  for (const Followed& owner : followed) {
    // A follower already there is kept with its trail and clock; the one built here goes in only
    // for a new player.
    const auto [entry, isNew] = byPlayer_.try_emplace(owner.playerId, Follower{FollowerTrail(owner), owner.follower});
    Follower& follower = entry->second;
    // Another presentation needs another sprite, so the entity goes and the provider may be asked
    // once more. The trail stays, and the follower keeps its place.
    if (follower.presentation != owner.follower) {
      follower.presentation = owner.follower;
      follower.spriteAsked = false;
      follower.entity = {};
    }
    // The trail moves first, since show reads its active step and progress.
    follower.trail.update(owner, renderTick);
    show(game, owner.playerId, follower);
  }
}

void OnlineFollowers::show(const Game& game, PlayerId owner, Follower& follower) {
  // A provider that has none, or fails, isn't asked again for the same monster.
  if (follower.entity.absent() && !std::exchange(follower.spriteAsked, true)) {
    try {
      if (const Table sprite = sprites_(game, owner, follower.presentation); !sprite.absent())
        follower.entity = OnlineFollowerEntity::make(owner, sprite);
    } catch (const std::exception& error) {
      // As spriteAsked was set before the call, a failure is logged once for each presentation and
      // not on every sync.
      Logger::warn("online follower: no sprite for species %d: %s", follower.presentation.speciesId, error.what());
    }
  }
  const FollowerTrail& trail = follower.trail;
  if (const auto& step = trail.active()) {
    // A step of 4 ticks has 12 frames, so with a base of 24 and half the way gone the clock is at
    // 30. The small addend keeps a product just short of a whole number from losing a frame.
    const int frames = std::max(1, static_cast<int>((step->endTick - step->startTick) * FRAMES_PER_TICK));
    follower.clock = follower.animationBase + static_cast<int>(trail.progress() * frames + 0.000001);
  } else {
    // While no step is active the clock stands still and becomes the base from which the next one
    // counts.
    follower.animationBase = follower.clock;
  }
  if (!follower.entity.absent()) OnlineFollowerEntity(follower.entity).show(trail, follower.clock);
}

std::vector<Entity> OnlineFollowers::entities() const {
  std::vector<Entity> shown;
  for (const auto& [owner, follower] : byPlayer_)
    if (!follower.entity.absent()) shown.push_back(follower.entity);
  return shown;
}

}  // namespace kirvane::online
