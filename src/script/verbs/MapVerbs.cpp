// The verbs that change the map, or how it is seen.
#include <algorithm>

#include "core/StateStack.h"
#include "kirvane/Save.h"
#include "map/Overworld.h"
#include "script/Commands.h"
#include "script/FadeOverlay.h"
#include "script/ScriptRunner.h"

namespace kirvane {

namespace {

// Moves the player between maps and changes what the screen shows of the current one: blocks, tile
// animation, fades, camera and follower. The state of a fade or a pan is kept on the overworld's
// table, so that a later row can go on from where the last one ended. Warps, fades and pans hold
// the script until their done function is called. Without an overworld most of these verbs do
// nothing.
constexpr int PAN_FRAMES = 30;

void warp(ScriptContext ctx, std::string mapId, int x, int y, std::string facing) {
  ctx.runner().await([&](const Function& done) {
    ctx.neededOverworld().startWarpTo(mapId, {x, y}, directionNamed(facing), done);
  });
}

void rememberOutdoor(ScriptContext ctx, std::string mapId, int x, int y) {
  // Written both to the save and to the running overworld, so that the two agree.
  Save(ctx.save()).lastOutdoor({mapId, x, y});
  if (Overworld* overworld = ctx.overworld()) overworld->rememberOutdoor(mapId, {x, y});
}

void replaceBlock(ScriptContext ctx, int bx, int by, int block) {
  if (Overworld* overworld = ctx.overworld()) overworld->replaceBlock(bx, by, block);
}

void setTileAnim(ScriptContext ctx, Value animation) {
  Overworld* overworld = ctx.overworld();
  if (!overworld) return;
  Table tileset = overworld->map().tileset();
  // Only the first change notes the tileset's own animation; a second one would otherwise record
  // the override as the original.
  if (overworld->face().get("tileAnimOverride"_n).absent())
    overworld->face().set("tileAnimOverride"_n,
                          Table::make({{"tileset"_n, tileset}, {"animation"_n, tileset.get("animation"_n)}}));
  tileset.set("animation"_n, animation.truthy() ? animation : Value());
  // The picture was built with the old animation, so it is built anew after the change.
  overworld->map().rebuildPicture();
}

// The colour and the count of frames come in either order.
void fade(ScriptContext ctx, std::string direction, Value first, Value second) {
  Overworld* overworld = ctx.overworld();
  if (!overworld || (direction != "out" && direction != "in")) return;
  // Whichever value is a text is the colour, and whichever is a number is the frames: 8 and
  // "white" give the same fade as "white" and 8. The colour is settled first because the default
  // length depends on it.
  const std::string color = first.text(second.text("black"));
  const double frames = first.number(second.number(FadeOverlay::defaultFrames(color)));
  auto* overlay = objectOf<FadeOverlay>(overworld->face().get("fadeOverlay"_n));
  // With no overlay there is nothing to lift, so the script goes straight on.
  if (!overlay && direction == "in") return;
  if (!overlay) {
    const auto made = Held<FadeOverlay>::make(ctx.game(), *overworld);
    // Kept on the overworld so that the later fade in finds the same overlay instead of a new one.
    overworld->face().set("fadeOverlay"_n, made.face());
    overlay = ctx.game().stack().push(made);
  }
  // The ramp runs to 1 for a covered screen and to 0 for a clear one.
  ctx.runner().await([&](const Function& done) { overlay->ramp(direction == "out" ? 1 : 0, color, frames, done); });
}

void panCamera(ScriptContext ctx, Value across, double down, Value frames) {
  if (!ctx.overworld()) return;
  Table overworld = ctx.overworld()->face();
  // A reset drops the pan at once and does not wait.
  if (across.text() == "reset") return overworld.set("cameraPan"_n, {});
  const Table last = overworld.table("cameraPan"_n);
  // A new pan starts at the offset the last one reached, so pans add up: 2 cells across and then
  // -2 end where they began.
  const double x = last.get("ox"_n).number(), y = last.get("oy"_n).number();
  ctx.runner().await([&](const Function& done) {
    // The script stays suspended until onDone is called, so whatever replaces or drops this record
    // midway must see to that. A length below one frame is raised to 1.
    overworld.set("cameraPan"_n, Table::make({{"ox"_n, x},
                                              {"oy"_n, y},
                                              {"fromX"_n, x},
                                              {"fromY"_n, y},
                                              {"toX"_n, x + across.number() * Cell::PIXELS},
                                              {"toY"_n, y + down * Cell::PIXELS},
                                              {"frames"_n, std::max(1.0, frames.number(PAN_FRAMES))},
                                              {"t"_n, 0},
                                              {"onDone"_n, done}}));
  });
}

// Only an overworld that has the ship offers its method.
bool offers(const ScriptContext& ctx, const Name& method) {
  return ctx.overworld() && ctx.overworld()->face().look(method).kind() == Kind::function;
}

void ssCorvelleDeparts(ScriptContext ctx) {
  constexpr Name DEPART = "startSsCorvelleDeparture"_n;
  // Where the method is not offered, the row passes without waiting.
  if (offers(ctx, DEPART))
    ctx.runner().await([&](const Function& done) { ctx.table("overworld"_n).call(DEPART, {done}); });
}

void spawnFollower(ScriptContext ctx) {
  if (Overworld* overworld = ctx.overworld()) overworld->placeFollower();
}

// A follower that is out of the way already answers false, and calls nobody back.
void followerMakeWay(ScriptContext ctx) {
  if (Overworld* overworld = ctx.overworld())
    ctx.runner().awaitIf([&](const Function& done) { return overworld->followerMakeWay(done); });
}

}  // namespace

void addMapVerbs(VerbList& verbs) {
  verbs.add("warp"_n, warp, VerbList::foreground);
  verbs.add("remember_outdoor"_n, rememberOutdoor);
  verbs.add("replace_block"_n, replaceBlock);
  verbs.add("set_tile_anim"_n, setTileAnim);
  verbs.add("fade"_n, fade, VerbList::foreground);
  verbs.add("pan_camera"_n, panCamera, VerbList::foreground);
  verbs.add("ss_corvelle_departs"_n, ssCorvelleDeparts, VerbList::foreground);
  verbs.add("spawn_bramblit_follower"_n, spawnFollower);
  verbs.add("bramblit_make_way"_n, followerMakeWay, VerbList::blocking);
}

}  // namespace kirvane
