/*
 * Plays streams of movement bytes, one list entry for each stream, a single frame per update.
 * `update` walks the list and asks `goesOn` about a stream; that advances the stride or, once the
 * current action has used up its time, lets `beginAction` read on. When a stream ends, `update`
 * restores what it changed on the person and calls `done`. The people held by `begin` stay frozen
 * beyond that, until `People::scriptEnded`.
 */
#include "world/gen2/Movements.h"

#include "base/Tables.h"
#include "world/Stride.h"
#include "world/gen2/People.h"
#include "world/gen2/Walking.h"

namespace kirvane::gen2 {

namespace {

using Action = MovementAction::Kind;

// Of the families of four bytes, two are slow and two fast, and so are the first and the last of the jumps.
int paceOfByte(int byte) {
  // Clearing the two low bits leaves the first byte of the family: 0x16 becomes 0x14 and is slow,
  // 0x0e becomes 0x0c and gets the normal pace.
  switch (byte & ~3) {
    case 0x08:
    case 0x14:
    case 0x2c:
      return 2 * Npc::STEP_FRAMES;
    case 0x10:
    case 0x1c:
    case 0x34:
      return Npc::STEP_FRAMES / 2;
    default:
      return Npc::STEP_FRAMES;
  }
}

// The facing is read before the stride begins and put back after it, so one who slides or has a
// fixed facing moves without turning.
void stepKeepingPose(Npc npc, Direction direction, int cells, int pace) {
  const Direction facing = npc.facing();
  Stride::begin(npc, direction, cells);
  npc.pace(pace);
  if (npc.fixedFacing() || npc.sliding()) npc.face(facing);
}

}  // namespace

void Movements::begin(const Npc& npc, Bytes bytes, const Function& done) {
  if (npc.absent()) return done.absent() ? void() : void(done({}));
  world_.people().hold(npc);
  // The facing lock is noted now because the stream itself may change it.
  streams_.push_back({npc, std::move(bytes), done, npc.fixedFacing()});
  world_.set("moveState"_n, true);
}

void Movements::walk(Sequence& then, const Npc& npc, Bytes bytes) {
  then.await([&](const Function& done) { begin(npc, std::move(bytes), done); });
}

void Movements::follow(const Npc& leader, const Npc& follower) {
  leader_ = leader;
  follower_ = follower;
  if (!follower.absent()) world_.people().hold(follower);
}

// Nothing is erased here. With no bytes and no frames left, `goesOn` finds the end at the next
// update, after any stride under way, and `done` is still called.
void Movements::abandon() {
  for (Stream& stream : streams_) {
    stream.next = stream.bytes.size();
    stream.frames = 0;
  }
  stopFollow();
}

// One that a `done` begins sets out in this very step.
void Movements::update() {
  constexpr int MOST_ENDINGS = 64;  // a script may loop over streams that take no time
  // A nested call would erase entries from the list that the outer loop is walking.
  if (updating_ || streams_.empty()) return;
  struct Updating {
    bool& flag;
    ~Updating() { flag = false; }
  } updating{updating_ = true};
  int endings = 0;
  for (auto stream = streams_.begin(); stream != streams_.end() && endings < MOST_ENDINGS;) {
    if (goesOn(*stream)) {
      ++stream;
      continue;
    }
    Stream ended = std::move(*stream);
    ended.npc.sliding(false);
    ended.npc.fixedFacing(ended.fixedBefore);
    // The ended stream is still in the list, so a size of 1 means that no other runs. The key is
    // cleared before `done`, since a stream begun there sets it again.
    world_.set("moveState"_n, streams_.size() > 1 ? true : Value());
    if (!ended.done.absent()) world_.contain("script", [&] { ended.done({}); });
    stream = streams_.erase(stream);
    endings++;
  }
}

bool Movements::goesOn(Stream& stream) {
  // Nobody else moves on one who is hidden.
  if (stream.npc.moving() && !isListed(world_.entities(), stream.npc)) Stride::advance(stream.npc);
  // A step leaves `frames` at 0 and is timed by its stride alone; other actions wait for `frames`.
  if (!stream.npc.moving() && stream.frame >= stream.frames && !beginAction(stream)) return false;
  animate(stream);
  stream.frame++;
  return true;
}

// False at the end of the stream.
bool Movements::beginAction(Stream& stream) {
  Npc npc = stream.npc;
  npc.spinTimer({});
  npc.shakeTimer({});
  // Only the offset of `teleportTo` is reset; the one that `teleportFrom` reached stays.
  if (stream.action.kind == Action::teleportTo) npc.spriteYOffset(0);
  stream.frame = stream.frames = 0;
  while (stream.next < stream.bytes.size()) {
    const int byte = stream.bytes[stream.next++];
    stream.action = Movement::decodeByte(byte);
    if (byte == Movement::STEP_DIG) {
      // The byte after STEP_DIG is its length; a stream that stops short of it gives 0.
      const int frames = stream.next < stream.bytes.size() ? stream.bytes[stream.next++] : 0;
      stream.action = {.kind = Action::sleep, .spin = true, .frames = frames};
    }
    switch (stream.action.kind) {
      case Action::end:
        return false;
      case Action::nop:
        break;
      case Action::sliding:
        npc.sliding(stream.action.on);
        break;
      case Action::fixFacing:
        npc.fixedFacing(stream.action.on);
        break;
      case Action::turn:
        npc.face(stream.action.dir);
        stream.frames = Walking::TURN_FRAMES;
        return true;
      case Action::step:
      case Action::jump:
        beginStep(stream, byte);
        return true;
      default:
        stream.frames = stream.action.frames;
        return true;
    }
  }
  return false;
}

void Movements::beginStep(Stream& stream, int byte) {
  // Taken before the leader sets out, as this is where the follower goes.
  const Cell left = stream.npc.cell();
  const int pace = paceOfByte(byte);
  stepKeepingPose(stream.npc, stream.action.dir, stream.action.kind == Action::jump ? 2 : 1, pace);
  if (!stream.npc.is(leader_) || follower_.absent()) return;
  // A follower still in a step is first put at its end, so that the new stride starts from a whole
  // cell.
  follower_.place(follower_.destination());
  if (follower_.cell() != left) stepKeepingPose(follower_, follower_.cell().directionTo(left), 1, pace);
}

void Movements::animate(Stream& stream) {
  constexpr int BEAT = Movement::TELEPORT_BEAT_FRAMES;
  Npc& npc = stream.npc;
  // `within` counts from 1 to BEAT. For `teleportTo`, beat 0 adds nothing, beat 1 adds 1 up to
  // BEAT, and beats 2 and 3 stay at BEAT.
  const int frame = stream.frame, beat = frame / BEAT, within = frame % BEAT + 1;
  if (stream.action.spin) npc.spinTimer(frame);
  if (stream.action.kind == Action::treeShake) npc.shakeTimer(frame);
  if (stream.action.kind == Action::teleportFrom) {
    npc.spinTimer(frame);
    npc.spriteYOffset(Movement::teleportYOffset(Movement::TELEPORT_RISE_HEIGHT + (beat ? within : 0)));
  } else if (stream.action.kind == Action::teleportTo) {
    npc.spinTimer(frame);
    npc.spriteYOffset(
        Movement::teleportYOffset(Movement::TELEPORT_FALL_HEIGHT + (beat == 1 ? within : beat / 2 * BEAT)));
  }
}

}  // namespace kirvane::gen2
