/*
 * Puts the people of the map before mods as a table of callable methods, and finds out when a mod
 * has put its own function in place of one. updatedByMod and drawnByMod first ask isReplacedOn,
 * then call the replacement; false leaves the work to the caller. facePlayer skips that question
 * and goes straight to callReplaced, with turnUnlessFixed as the fallback.
 */
#include "map/gen2/NpcFace.h"

#include "base/Logger.h"
#include "base/PlainFunction.h"
#include "base/UntilModsRun.h"
#include "hooks/ModTag.h"
#include "hooks/ReplacedMethod.h"
#include "host/graphics/Graphics.h"
#include "map/gen2/Overworld.h"
#include "render/SpriteRenderer.h"

namespace kirvane::gen2 {

namespace {

// Npc::facePlayer and the method mods call both end here, so fixed people and one-frame sprites
// stay as they are on either route.
void turnUnlessFixed(Npc npc, const Entity& other) {
  if (!npc.fixedFacing() && npc.spriteDef().get("frames"_n).integer() != 1) npc.faceToward(other);
}

// A hop lifts the picture, so its height is subtracted: py 64, offset -4 and hop 6 give 54.
double shownY(const Npc& npc) {
  return npc.py() + npc.spriteYOffset() - npc.hopHeight().value_or(0);
}

Values poseForMods(Npc npc) {
  return {npc.get("sprite"_n),         npc.px(),        shownY(npc),
          directionName(npc.facing()), npc.walkPhase(), npc.stepFlip(),
          npc.hopHeight().has_value()};
}

// By a camera, or with a scale by an offset.
void drawForMods(Npc npc, double x, double y, Value scale) {
  const auto* sprite = objectOf<SpriteRenderer>(npc.get("sprite"_n));
  if (!sprite) return;
  const Graphics::Scope scope;
  if (!scale.absent()) {
    Graphics::translate(x, y);
    Graphics::scale(scale.finite(1), scale.finite(1));
  }
  sprite->draw({npc.px(), shownY(npc)}, scale.absent() ? Point{x, y} : Point{},
               {npc.facing(), npc.walkPhase() == 1, npc.stepFlip()});
}

// A mod may replace a method for all, or for one of them.
bool isReplacedOn(const Npc& npc, const Name& method, UntilModsRun<bool>& forAll) {
  const auto isOurs = [&](const Value& function) { return function.is(NpcFace::builtIn().get(method)); };
  // A function on the person itself wins over the shared one and is looked up on each call; only
  // the shared answer is kept in forAll.
  const Value own = npc.get(method);
  return own.absent() ? forAll.get([&] { return !isOurs(Npc::methods().get(method)); }) : !isOurs(own);
}

}  // namespace

const Table& NpcFace::builtIn() {
  static thread_local const Table methods = Table::make({
      {"facePlayer"_n, plainFunction(turnUnlessFixed)},
      {"facingCell"_n, plainFunction(+[](Npc npc) { return argumentsOf(npc.facingCell()); })},
      {"covers"_n, plainFunction(+[](Npc npc, Value x, Value y) { return npc.covers(Cell::from(x, y)); })},
      {"walkPhase"_n, plainFunction(+[](Npc npc) { return npc.walkPhase(); })},
      {"pose"_n, plainFunction(poseForMods)},
      {"draw"_n, plainFunction(drawForMods)},
  });
  return methods;
}

void Npc::facePlayer(const Entity& player) {
  if (!callReplaced(*this, "facePlayer"_n, NpcFace::builtIn(), {player})) turnUnlessFixed(*this, player);
}

bool NpcFace::updatedByMod(const Npc& npc, const Overworld& world) {
  // Kept apart from the one in drawnByMod, since an answer holds for one method name.
  static thread_local UntilModsRun<bool> forAll;
  return isReplacedOn(npc, "update"_n, forAll) &&
         callReplaced(npc, "update"_n, builtIn(), {world.map(), world.entities()});
}

bool NpcFace::drawnByMod(const Npc& npc, Point camera) {
  static thread_local UntilModsRun<bool> forAll;
  if (!isReplacedOn(npc, "draw"_n, forAll)) return false;
  const Graphics::Scope scope;
  // What the mod's draw returns doesn't matter, only that it was called.
  return callReplaced(npc, "draw"_n, builtIn(), {camera.x, camera.y}).has_value();
}

void NpcFace::giveSprite(Npc npc) try {
  // The renderer is made before the field is set, so a failure leaves the field untouched.
  if (!npc.spriteDef().absent()) npc.set("sprite"_n, Held<SpriteRenderer>::make(npc.spriteDef(), npc.id()).face());
} catch (const std::exception& error) {
  Logger::error("%ssprite %s cannot be drawn: %s", ModTag::record(npc.spriteId()), npc.spriteId(), error.what());
}

}  // namespace kirvane::gen2
