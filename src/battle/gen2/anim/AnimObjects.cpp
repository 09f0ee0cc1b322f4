/*
 * Keeps a fixed pool of animated objects and turns it into a fresh list of sprites once a frame.
 * Queueing fills the first free slot from the data tables. Playing a frame goes through the slots
 * in order: an object's motion changes its fields, its position is worked out for the attacking
 * side, its frameset moves on, and the sprites of the resulting row are appended. Slot order
 * therefore decides both the order in the list and who loses out when it is full.
 */
#include "battle/gen2/anim/AnimObjects.h"

#include <algorithm>

#include "base/Tables.h"
#include "battle/gen2/anim/Motions.h"

namespace kirvane::gen2 {

namespace {

constexpr uint8_t TURNING_FLAGS = AnimObjects::OAM_PRIO | AnimObjects::OAM_YFLIP | AnimObjects::OAM_XFLIP;

uint8_t byteIn(const Table& record, const Name& field) {
  return u8(record.get(field).integer());
}

// About its own cell of 8 pixels.
int mirroredIf(bool flipped, uint8_t offset) {
  // A flipped 0 becomes -8, and a flipped 0xF8 becomes -256, which the caller's cut to a byte
  // turns into 0.
  return flipped ? -(offset + 8) : offset;
}

}  // namespace

AnimObjects::AnimObjects(Table data, const Table& constants, const AnimEnv& shared)
    : env(shared),
      data_(std::move(data)),
      objectOrder_(constants.table("battleAnimObjectOrder"_n)),
      framesetOrder_(constants.table("battleAnimFramesetOrder"_n)) {}

void AnimObjects::clear() {
  structs.fill({});
  lastIndex_ = 0;
  oam.clear();
  obp0.reset();
  lyOverride.reset();
}

void AnimObjects::clearObjs() {
  // lastIndex_ is not reset, because the last three slots may still hold objects that scripts find
  // by index.
  std::fill_n(structs.begin(), 7, AnimObject{});
}

std::optional<int> AnimObjects::numberOfFrameset(const Value& name) const {
  // Positions count from 1, with 0 for not found, while frameset ids count from 0; getFrame adds
  // the one back.
  const int position = positionIn(framesetOrder_, name);
  return position ? std::optional(position - 1) : std::nullopt;
}

int AnimObjects::framesetId(std::string_view name) const {
  if (const auto number = numberOfFrameset(name)) return *number;
  throw Error("unknown battle anim frameset: " + std::string(name));
}

AnimObject* AnimObjects::findByIndex(int index) {
  const auto found = std::ranges::find(structs, index, &AnimObject::index);
  return found == structs.end() ? nullptr : &*found;
}

int AnimObjects::activeCount() const {
  return NUM_STRUCTS - std::ranges::count(structs, 0, &AnimObject::index);
}

AnimObject* AnimObjects::queue(const Value& objectId, int x, int y, int param, const TileLookup& tileOffsetFor) {
  const std::string name = nameInOrder(objectOrder_, objectId);
  const Table object = data_.table("objects"_n).table(Value(name));
  // A free slot is simply one with index 0. Giving up here uses no number, so the numbering of
  // later objects does not shift.
  AnimObject* const free = findByIndex(0);
  if (object.absent() || !free) return nullptr;
  *free = {.index = ++lastIndex_,
           .oamFlags = byteIn(object, "flags"_n),
           .fixY = byteIn(object, "fixY"_n),
           .framesetId = u8(numberOfFrameset(object.get("frameset"_n)).value_or(0)),
           .tileId = u8(tileOffsetFor ? tileOffsetFor(object.get("gfx"_n).text()) : 0),
           .x = u8(x),
           .y = u8(y),
           .param = u8(param),
           .func = motionNamed(object.get("func"_n).text()),
           .palette = object.get("palette"_n).text(),
           .objectId = name};
  return free;
}

Table AnimObjects::getFrame(AnimObject& it) const {
  constexpr int MOST_TRIES = 64;
  const Value name = framesetOrder_.get(it.framesetId + 1);
  const Table rows = name.absent() ? Table() : data_.table("framesets"_n).table(name);
  if (rows.absent()) return {};
  for (int tries = 0; tries < MOST_TRIES; tries++) {
    if (it.duration != 0) {
      it.duration--;
      return rows.table(it.frame + 1);
    }
    // A frame of 0xFF wraps to 0 here, so a new or restarted object reads row 1.
    const Table row = rows.table(++it.frame + 1);
    const std::string kind = row.get(1).text();
    if (kind == "restart") {
      it.frame = 0xFF;
    } else if (kind == "end") {
      // Two back and one forward repeats the row before "end": met at frame 3, it leaves 1, and
      // the next try reads frame 2.
      it.frame -= 2;
    } else {
      it.duration = row.get(kind == "wait" ? 2 : 3).integer();
      return row;
    }
  }
  throw Error("battle anim frameset never yields a frame: " + name.shown());
}

AnimObjects::Placing AnimObjects::initBuffer(const AnimObject& it) const {
  // On the player's turn FIX_COORDS is masked out too, so only the enemy's attacks are mirrored
  // below: an x of 0x84 becomes 0x30.
  const uint8_t flags = env.battleTurn == 0 ? it.oamFlags & OAM_PRIO : it.oamFlags;
  if (!(flags & FIX_COORDS)) return {flags, u8(it.x + it.xOffset), u8(it.y + it.yOffset)};
  const int lift = isAmong(env.animId, {"KINESIS", "VUZEDARURE", "MILK_DRINK"}) ? 8 : 0;
  const int y = it.fixY == 0xFF ? it.y + 40 : it.fixY - it.y - lift;
  return {flags, u8(0xB4 - it.x - it.xOffset), u8(y + it.yOffset)};
}

bool AnimObjects::updateOam(AnimObject& it) {
  const Placing at = initBuffer(it);
  const Table row = getFrame(it);
  const std::string kind = row.get(1).text();
  if (kind == "delete") it.deinit();
  if (kind != "frame" || row.get(2).absent()) return false;

  // XOR lets a flip in the row cancel one in the object.
  const uint8_t flags = (row.get(4).integer() ^ at.flags) & TURNING_FLAGS;
  const Table shape = data_.table("oamsets"_n).table(row.get(2));
  for (const Table& entry : recordsOf(shape.table("sprites"_n))) {
    // This can cut an object short, and playFrame then neither moves nor animates the slots after
    // it.
    if (std::ssize(oam) >= OAM_LIMIT) return true;
    const uint8_t attr = byteIn(entry, "attr"_n);
    oam.push_back({.y = u8(at.y + mirroredIf(flags & OAM_YFLIP, byteIn(entry, "y"_n))),
                   .x = u8(at.x + mirroredIf(flags & OAM_XFLIP, byteIn(entry, "x"_n))),
                   .tile = u8(it.tileId + byteIn(shape, "vtile"_n) + byteIn(entry, "tile"_n)),
                   .attr = u8(((attr ^ flags) & TURNING_FLAGS) | (attr & OAM_PAL1)),
                   .palette = it.palette});
  }
  return false;
}

const std::vector<AnimSprite>& AnimObjects::playFrame() {
  oam.clear();
  for (AnimObject& it : structs) {
    if (it.index == 0) continue;
    if (it.func) it.func(*this, it);
    if (updateOam(it)) break;
  }
  return oam;
}

}  // namespace kirvane::gen2
