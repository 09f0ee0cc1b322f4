/*
 * Acts on the player for the cell they stand on: spinner arrows, water currents, badge gates and
 * cycling roads, all looked up among the loaded map's records. Each check lets a mod answer first;
 * without such an answer it returns true only after handing a sequence to `world.play`. Spinners
 * and currents share `ride`, which follows carrier after carrier, and `endRide`, which settles
 * what the last cell holds. Badge gates keep their state in save flags, and cycling roads in the
 * save's `forcedBike` and `onBike`.
 */
#include "world/field/Floors.h"

#include "audio/Music.h"
#include "audio/Sound.h"
#include "base/Tables.h"
#include "core/Data.h"
#include "core/Flags.h"
#include "core/NameBuffer.h"
#include "core/Strings.h"
#include "inventory/Bag.h"
#include "render/tiles/TileAnimation.h"
#include "world/Mark.h"
#include "world/field/MapRecords.h"

namespace kirvane {

namespace {

Table underPlayer(const OverworldController& world, const Table& places) {
  return recordAt(places, world.player().cell());
}

// Has the same signature as `currentAt`, since `ride` takes either of them as its `carrierAt`.
Table spinnerAt(const OverworldController& world, Cell cell) {
  return recordAt(ofThisMap(world, "spinners"_n), cell);
}

// It flows until every one of its boulders has fallen into it.
Table currentAt(const OverworldController& world, Cell cell) {
  const Table current = recordAt(ofThisMap(world, "wavrel"_n).table("currents"_n), cell);
  const ListOf<Value> plugs(current.get("pluggedBy"_n));
  for (const Value& flag : plugs)
    if (!Flags::get(world.game().save(), flag.text())) return current;
  // No flag was found unset. A current without plugs can't be stopped and still flows; one with
  // two flags is gone once both are set, while with just one set the loop has already returned it.
  return plugs.length() == 0 ? current : Table();
}

// Each carries the player once, so a shut way ends the ride, and so does a ring.
void ride(OverworldController& world, Sequence& then, Table (*carrierAt)(const OverworldController&, Cell),
          const char* sound) {
  Table ridden = Table::make();
  // The player's cell is read again each round, after the last carrier's moves, so one carrier
  // hands over to the next. If A leads to B and B back to A, the ride ends on A, because A is
  // already listed in `ridden`.
  for (Table carrier; !(carrier = carrierAt(world, world.player().cell())).absent() && !isListed(ridden, carrier);) {
    ridden.append(carrier);
    if (sound) Sound::play(then.game().data(), sound);
    for (const Table& move : recordsOf(carrier.table("moves"_n))) {
      const auto direction = directionNamed(move.get("dir"_n).text());
      // A move whose direction can't be read is left out, and the rest of the carrier's moves
      // still run.
      if (!direction) continue;
      then.await([&](const Function& done) {
        // A move without `cells` goes one cell. `done` goes to the move, so that the next one
        // waits for it.
        world.scriptMove(world.player(), *direction, move.get("cells"_n).integer(1), done, true);
      });
    }
  }
}

// A warp under the last cell goes first. Trainers look for the player only when no warp was taken,
// as otherwise the player is leaving.
void endRide(OverworldController& world) {
  if (!world.warps().takeUnderPlayer()) world.trainers().checkTrainerSight();
}

// A gate, or one of its `guards`, who takes from the gate what he lacks himself.
class BadgeGuard {
 public:
  BadgeGuard(Table own, Table gate, const std::string& mapId)
      : own_(std::move(own)),
        gate_(std::move(gate)),
        flag_(own_.get("passedFlag"_n).text("PASSED_" + mapId + (own_.is(gate_) ? "" : "_" + badge()))) {}

  // The cells come from the post's own `coords` and are not borrowed from the gate. Once the flag
  // is set, the post lets the player by without a word.
  bool stops(const OverworldController& world) const {
    return !underPlayer(world, own_.table("coords"_n)).absent() && !Flags::get(world.game().save(), flag_);
  }

  void inspect(OverworldController& world, Sequence& then) const {
    const Table data = then.game().data(), save = then.game().save();
    then.say(line(data, "text"_n, ""));
    // A post that names no badge, on its own record or the gate's, lets everyone through after its
    // text. The flag is set either way, so the talk is not repeated.
    if (badge().empty() || Bag(save, data).has(badge())) {
      Flags::set(save, flag_);
      return then.say(line(data, "passText"_n, Strings::source("Ah, you have the\n%s!\fGo right ahead.")));
    }
    Sound::play(data, "Denied");
    then.say(line(data, "failText"_n, Strings::source("You can't pass\nwithout the\v%s!")));
    // One step back against the way the player faces. The flag stays unset, so coming back to the
    // cell starts the inspection again.
    world.scriptMove(world.player(), opposite(world.player().facing()), 1, {}, true);
  }

 private:
  // Takes one step from the origin and asks for the way back: a step left gives right.
  static Direction opposite(Direction direction) { return Cell{}.toward(direction).directionTo({}); }
  Value field(const Name& key) const { return own_.get(key).absent() ? gate_.get(key) : own_.get(key); }
  std::string badge() const { return field("badge"_n).text(); }

  // A label or the words themselves, in which {RAM:wNameBuffer} is the badge.
  std::string line(const Table& data, const Name& key, std::string_view otherwise) const {
    // The words are the post's own or else the gate's. With neither, `otherwise` is filled in with
    // the badge's name, and an empty `otherwise` gives an empty line.
    const std::string name = Data(data).itemName(badge()), given = field(key).text();
    if (given.empty()) return otherwise.empty() ? "" : Strings::get(otherwise, name);
    return withNameBuffer(Data(data).text().get(given).text(Strings::get(given)), name);
  }

  // `flag_` must stay declared after these two, because its initialiser calls `badge()`, which
  // reads both. Without a `passedFlag`, a gate on map M uses PASSED_M and a guard there with badge
  // B uses PASSED_M_B, so guards with the same badge share one flag.
  Table own_, gate_;
  std::string flag_;
};

}  // namespace

bool Floors::checkSpinner(OverworldController& world) {
  if (const auto answer = world.byMod<bool>("checkSpinner"_n)) return *answer;
  if (spinnerAt(world, world.player().cell()).absent()) return false;
  world.play([&world](Sequence& then) {
    {
      // The inner braces end this mark before `endRide`, so a warp or a trainer meets a player who
      // no longer spins.
      const Mark spinning(world.player(), "spinning"_n);
      TileAnimation::setSpinning(true);
      ride(world, then, spinnerAt, "Arrow_Tiles");
      TileAnimation::setSpinning(false);
    }
    endRide(world);
  });
  return true;
}

bool Floors::hasCurrent(const OverworldController& world, Cell cell) {
  return !currentAt(world, cell).absent();
}

bool Floors::checkWavrelCurrent(OverworldController& world) {
  if (const auto answer = world.byMod<bool>("checkWavrelCurrent"_n)) return *answer;
  if (!world.player().surfing() || !hasCurrent(world, world.player().cell())) return false;
  world.play([&world](Sequence& then) {
    ride(world, then, currentAt, nullptr);
    // A current may put the player ashore. Surfing has to end before `endRide`, which may start a
    // warp or a trainer's approach.
    if (!world.map().isWaterCell(world.player().cell())) world.field().surfing.setAfloat(false);
    endRide(world);
  });
  return true;
}

bool Floors::checkBadgeGate(OverworldController& world) {
  if (const auto answer = world.byMod<bool>("checkBadgeGate"_n)) return *answer;
  const Table gate = ofThisMap(world, "badgeGates"_n);
  if (gate.absent()) return false;
  std::vector<Table> posts = recordsOf(gate.table("guards"_n));
  // The gate comes last, so where its cells overlap with a guard's, the guard speaks.
  posts.push_back(gate);
  for (const Table& post : posts) {
    const BadgeGuard guard(post, gate, world.map().id());
    if (!guard.stops(world)) continue;
    // `guard` is captured by value because it lives only for this round of the loop. The first
    // post that stops the player is the only one to act.
    world.play([&world, guard](Sequence& then) { guard.inspect(world, then); });
    return true;
  }
  return false;
}

void Floors::keepCyclingRules(OverworldController& world) {
  Table save = world.game().save();
  const Table road = ofThisMap(world, "cyclingRoads"_n);
  // Whoever was carried off the road has left the bicycle, also on a map where another road begins.
  if (road.absent() || !save.get("onBike"_n).truthy()) save.set("forcedBike"_n, {});
  // Further along the road, off its listed cells, a cyclist gets here with `forcedBike` untouched,
  // so it holds for the whole map.
  if (underPlayer(world, road).absent()) return;
  save.set("forcedBike"_n, true);
  // Someone already riding keeps the music that plays; it is started afresh only for a player just
  // put on the bicycle.
  if (save.get("onBike"_n).truthy()) return;
  save.set("onBike"_n, true);
  Music::playMap(world.game().data(), world.map().id(), true);
}

}  // namespace kirvane
