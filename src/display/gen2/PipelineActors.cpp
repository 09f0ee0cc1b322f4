/*
 * Makes a set of detached actor tables out of the live tables of the world. collect walks the
 * groups in a fixed order, PoseSource reads and checks the fields of each source, and actorOf
 * copies them into a new table. A single source that cannot be shown makes the whole result
 * absent, so a mod does not get a partial crowd. One pose function serves all actors and reads
 * whichever actor it is given.
 */
#include "display/gen2/PipelineActors.h"

#include <cmath>

#include "base/Object.h"
#include "base/Record.h"
#include "base/Tables.h"
#include "core/Direction.h"

namespace kirvane::gen2 {
namespace {

// WALK_CLOCK must stay a power of two, as counter() masks with it. WALK_CLOCK / FRAMES_PER_SPIN
// must equal the length of SPIN_ORDER, or the spin index leaves the array.
constexpr int WALK_CLOCK = 16, STRIDE_FROM = 4, STRIDE_UNTIL = 12, FRAMES_PER_SPIN = 4;
constexpr std::array SPIN_ORDER{Direction::down, Direction::right, Direction::up, Direction::left};

// Someone of the world, as far as a pose is made of them.
class PoseSource : public Record {
 public:
  using Record::Record;
  Table sprite() const { return table("sprite"_n); }
  Table def() const { return sprite().table("def"_n); }

  // The NAN default makes a missing number fail the check just as an infinite one does. Someone
  // fishing with a sheet of their own is refused, because the copied def would not show that
  // sheet.
  bool canBeShown() const {
    const auto placed = [this](const Name& field) { return std::isfinite(get(field).number(NAN)); };
    return placed("px"_n) && placed("py"_n) && placed("cellX"_n) && placed("cellY"_n) &&
           directionNamed(get("facing"_n).text()) && def().get("image"_n).kind() == Kind::text &&
           !(get("fishing"_n).truthy() && get("fishSheet"_n).truthy());
  }
  bool spins(std::string_view kind) const {
    return (kind == "player" || kind == "remote") && get("spinFrames"_n).truthy();
  }
  // While spinning, the timer chooses the direction: 25 is masked to 9, and 9 / 4 = 2 gives up.
  Value facing(std::string_view kind) const {
    if (!spins(kind)) return get("facing"_n);
    return directionName(SPIN_ORDER[counter("spinTimer"_n) / FRAMES_PER_SPIN]);
  }
  // Those of the kind moving bring their own frame; the rest get 0 or 1. A walker strides for
  // clock values 4 to 11 of each 16, so a clock of 20 counts as 4 and gives 1, while 12 gives 0. A
  // running turn timer gives 1 even to someone standing still.
  double phase(std::string_view kind) const {
    if (kind == "moving") return get("walkFrame"_n).finite();
    if (spins(kind) || (kind != "player" && kind != "remote" && kind != "follower")) return 0;
    const bool walks = get(kind == "follower" ? "authorityVisualMoving"_n : "moving"_n).truthy();
    const int clock = counter("animClock"_n);
    return get("turnTimer"_n).number() > 0 || (walks && clock >= STRIDE_FROM && clock < STRIDE_UNTIL);
  }

 private:
  int counter(const Name& field) const { return get(field).integer() & (WALK_CLOCK - 1); }
};

// Texts, numbers, flags and records of them. `copies` has what was met before.
Table plainCopy(const Table& record, Table copies) {
  // A table reached by two ways becomes one copy, so what was shared stays shared.
  if (Table known = copies.table(record); !known.absent()) return known;
  Table copy = Table::make();
  // Entered before its fields are walked: a record that leads back to itself then finds this copy
  // instead of recursing without end.
  copies.set(record, copy);
  for (const auto& [key, value] : record.entries()) {
    if (key.kind() != Kind::text && key.kind() != Kind::number) continue;
    // These would lead back to live state, so they are left out without a trace.
    if (value.kind() == Kind::function || value.kind() == Kind::handle || Object::of(value)) continue;
    copy.set(key, value.kind() == Kind::table ? plainCopy(Table(value), copies) : value);
  }
  return copy;
}

// A failure becomes an absent image, which actorOf treats as someone who cannot be shown.
Value resolvedImage(const Table& sprite) {
  try {
    return sprite.call("resolveImage"_n, {})[0];
  } catch (const std::exception&) {
    return {};
  }
}

// Reads the actor at the time of the call, so changes that a mod made to its table show up in the
// pose. The order of the values is what callers unpack by.
Values poseOfActor(const Values& given) {
  const Table actor(given[0]);
  return {actor.get("sprite"_n),
          actor.get("px"_n),
          actor.get("visualY"_n),
          actor.get("facing"_n),
          actor.get("phase"_n),
          actor.get("stepFlip"_n),
          false};
}

Table actorOf(const PoseSource& source, std::string_view kind, const Function& pose) {
  const Value image = source.canBeShown() ? resolvedImage(source.sprite()) : Value();
  if (!image.truthy()) return {};
  // Each actor gets a def of its own, so setting big here changes neither the live def nor another
  // actor's.
  Table def = plainCopy(source.def(), Table::make());
  if (source.get("bigSymmetric"_n).truthy()) def.set("big"_n, true);
  // Holds the image found now; later changes of the sprite do not reach this actor.
  const Function resolveImage([image](const Values&) { return Values{image}; });
  return Table::make({{"kind"_n, kind},
                      {"isPlayer"_n, kind == "player"},
                      {"cellX"_n, source.get("cellX"_n)},
                      {"cellY"_n, source.get("cellY"_n)},
                      {"px"_n, source.get("px"_n)},
                      {"py"_n, source.get("py"_n)},
                      {"visualY"_n, source.get("py"_n).number() + source.get("spriteYOffset"_n).finite()},
                      {"facing"_n, source.facing(kind)},
                      {"phase"_n, source.phase(kind)},
                      {"stepFlip"_n, source.get("stepFlip"_n).isTrue()},
                      {"sprite"_n, Table::make({{"def"_n, def}, {"resolveImage"_n, resolveImage}})},
                      {"pose"_n, pose}});
}

}  // namespace

Table Gen2PipelineActors::collect(const Table& groups) {
  const Function pose(poseOfActor);
  const Table player = actorOf(PoseSource(groups.get("player"_n)), "player", pose);
  if (player.absent()) return {};
  Table entities = Table::make();
  const Table set =
      Table::make({{"contract_version"_n, CONTRACT_VERSION}, {"player"_n, player}, {"entities"_n, entities}});
  // The player is still given by itself, but entities stays empty and the other groups are not
  // even checked.
  if (groups.get("hideActors"_n).truthy()) return set;

  entities.append(player);
  const auto add = [&](const Value& source, std::string_view kind) {
    const Table actor = actorOf(PoseSource(source), kind, pose);
    // An absent actor may be appended here, because the callers drop the whole set when this
    // answers false.
    entities.append(actor);
    return !actor.absent();
  };
  for (const auto& [id, source] : sortedEntries(groups.table("players"_n)))
    if (!add(source, "remote")) return {};
  for (const Name& kind : {"follower"_n, "legendary"_n, "static"_n, "moving"_n, "field"_n})
    for (const Value source : ListOf<Value>(groups.get(kind)))
      if (!add(source, kind.text())) return {};
  return set;
}

}  // namespace kirvane::gen2
