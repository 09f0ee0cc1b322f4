/*
 * Turns an animation script into a finished timeline: steps that each hold a set of sprites for
 * some frames, and events stamped with the frame they begin at. compile() walks the rows, and each
 * is either an effect or a subanimation made of frame blocks. placeBlock() writes a block's tiles
 * into the sprite slots, showBlock() decides by its mode how long they show and what stays, and
 * runPattern() adds the flashes tied to certain animations. All of them share one clock, which
 * only emit() advances. Broken records throw, while unknown references warn and are skipped.
 */
#include "battle/picture/AnimCompiler.h"

#include <algorithm>

#include "base/text/Format.h"
#include "battle/picture/AnimEmitters.h"
#include "battle/picture/AnimRoles.h"
#include "hooks/ModTag.h"

namespace kirvane {
namespace {

enum class Mirroring { none, bothWays, sideways, placeOnly, backwards };

// The data is written for the player's turn, except what is marked as the enemy's.
Mirroring mirroringOf(std::string_view type, bool byPlayer) {
  // The enemy's type works the other way round from the rest: it is mirrored when the player
  // attacks and left alone otherwise.
  if (type == "ENEMY") return byPlayer ? Mirroring::sideways : Mirroring::none;
  if (byPlayer) return Mirroring::none;
  if (type == "HVFLIP") return Mirroring::bothWays;
  if (type == "HFLIP") return Mirroring::sideways;
  if (type == "COORDFLIP") return Mirroring::placeOnly;
  return type == "REVERSE" ? Mirroring::backwards : Mirroring::none;
}

AnimSprite placedTile(const AnimData::Tile& tile, const AnimData::Place& base, Mirroring mirroring) {
  constexpr int MIRROR_X = 168, MIRROR_Y = 136, SIDES_APART = 40;
  AnimSprite sprite{.tile = tile.tile(),
                    .xFlip = tile.xFlip(),
                    .yFlip = tile.yFlip(),
                    .obp = tile.secondPalette() ? Obp::obp1 : Obp::f0};
  // With a base x of 40 and a tile offset of 8, x is 48. Mirroring both ways or sideways gives 168
  // - 48 = 120, while moving the place only gives 168 - 40 + 8 = 136, because the tile keeps its
  // offset within the block.
  int x = base.x() + tile.x(), y = base.y() + tile.y();
  if (mirroring == Mirroring::bothWays) {
    x = MIRROR_X - x;
    y = MIRROR_Y - y;
    // Only plain tiles have their flips inverted; one that lies behind or uses the second palette
    // ends up with neither flip.
    const bool plain = !tile.behind() && !tile.secondPalette();
    sprite.xFlip = plain && !sprite.xFlip;
    sprite.yFlip = plain && !sprite.yFlip;
  } else if (mirroring == Mirroring::sideways) {
    x = MIRROR_X - x;
    y += SIDES_APART;
    sprite.xFlip = !sprite.xFlip;
  } else if (mirroring == Mirroring::placeOnly) {
    x = MIRROR_X - base.x() + tile.x();
    y = MIRROR_Y - base.y() + tile.y();
  }
  // Positions wrap to a byte: -8 becomes 248.
  sprite.x = static_cast<uint8_t>(x);
  sprite.y = static_cast<uint8_t>(y);
  return sprite;
}

// Serves for one animation. It keeps references to the data, the id and the warning callback, so
// these must outlive it. compile() can only be called on an rvalue because it moves the result
// out.
class AnimCompiler {
 public:
  AnimCompiler(const AnimData& data, const std::string& id, bool byPlayer, const AnimOptions& options,
               const AnimWarning& warn)
      : data_(data),
        id_(id),
        byPlayer_(byPlayer),
        warn_(warn),
        role_(roleOfAnimation(id)),
        flickers_(role_ == AnimRole::toss && options.ballFlicker.value_or(flickersWhenThrown(options.ball))) {
    // The count stays unset unless the options give one, and that differs from 0: unset plays a
    // subanimation once without shakes, 0 does not play it at all.
    if (!options.shakes.absent()) shakes_ = numberUpTo(MOST_SHAKES, options.shakes, "shakes");
  }

  Animation compile(const ListOf<AnimData::Row>& rows) && {
    require(!rows.absent(), "it has no rows");
    for (const AnimData::Row row : rows) {
      require(!row.absent(), "a row is no record");
      // A row without an effect is taken as a subanimation.
      row.effect().absent() ? playSubanimation(row) : playEffect(row);
    }
    return std::move(animation_);
  }

 private:
  // The modes of a frame block that leave it standing. Any other one clears the screen after it.
  static constexpr int JOINS_NEXT = 2, STAYS = 3, IS_OVERWRITTEN = 4;
  static constexpr int USUAL_SHEET_TILES = 79, TILES_LOADED_A_FRAME = 8, SHAKE_PAUSE = 40, RUMBLE_FRAMES = 15;
  // Bounds on what the data may ask for. MOST_FRAMES is 18000, five minutes at 60 frames a second.
  static constexpr int MOST_SHAKES = 32, MOST_SHEETS = 255, MOST_FRAMES = 5 * 60 * 60, MOST_SPRITES = 1024;

  void require(bool holds, std::string_view otherwise) const {
    if (!holds) throw Error(formatText("animation %s: %s", id_, otherwise));
  }

  int numberUpTo(int most, const Value& value, std::string_view what) const {
    // A value above the limit throws, but a negative one passes and is raised to 0 below.
    require(value.kind() == Kind::number && value.number() <= most, formatText("%s cannot be %s", what, value.shown()));
    return value.number() < 0 ? 0 : value.integer();
  }

  void emit(int frames, AnimSprites sprites) {
    frames = std::max(frames, 1);
    // Compares with what is left instead of adding first, so a huge count cannot overflow. At
    // clock 17990, 10 more frames fit and 11 throw.
    require(frames <= MOST_FRAMES - clock_, "it is too long");
    clock_ += frames;
    animation_.steps.push_back({frames, std::move(sprites)});
  }

  void hold(int frames) { emit(frames, slots_); }
  // Stamps the event with the current frame and takes no time, so it starts together with the next
  // step.
  void fire(AnimEffect effect) { animation_.events.push_back({clock_, effect}); }

  void fireAndWait(AnimEffect effect) {
    fire(effect);
    // The test for 0 is needed because emit() raises 0 to 1, which would add a frame to effects
    // that block nothing.
    if (const int frames = framesBlockedBy(effect)) hold(frames);
  }

  void sound(const AnimData::Row& row) {
    if (!row.sound().truthy()) return;
    require(row.sound().kind() == Kind::text, "a row's sound is no move");
    animation_.events.push_back({clock_, AnimEffect::none, row.sound().text()});
  }

  void playEffect(const AnimData::Row& row) {
    require(row.effect().kind() == Kind::text, "a row's effect is no name");
    sound(row);
    const AnimEffect effect = animEffectNamed(row.effect().text());
    std::vector<AnimStep> emitted = emittedSteps(effect, byPlayer_);
    // An effect without sprites of its own leaves the slots as they are, so whatever stands on
    // screen stays there while it blocks.
    if (emitted.empty()) return fireAndWait(effect);
    slots_.clear();
    fire(effect);
    for (AnimStep& step : emitted) emit(step.frames, std::move(step.sprites));
    // The slots were emptied above, so this is one blank frame after the effect's last sprites.
    hold(1);
    if (effect == AnimEffect::spiralBallsInward) fireAndWait(AnimEffect::darkScreenFlash);
  }

  void playSubanimation(const AnimData::Row& row) {
    const int sheet = row.sheet().absent() ? 0 : numberUpTo(MOST_SHEETS, row.sheet(), "tileset");
    const int delay = row.delay().absent() ? 1 : numberUpTo(MOST_FRAMES, row.delay(), "delay");
    // Time spent loading the tiles, eight a frame: the usual 79 take 79 / 8 + 1 = 10 frames. It
    // comes before the sound, so that the sound starts with the first block.
    hold(data_.sheet(sheet).tiles().value_or(USUAL_SHEET_TILES) / TILES_LOADED_A_FRAME + 1);
    sound(row);

    const AnimData::Subanimation subanimation = data_.subanimation(row.subanimation());
    if (subanimation.blocks().absent()) {
      const std::string index = row.subanimation().shown();
      return warn_("subanim:" + index, formatText("AnimPlayer: %s references unknown subanimation %s", id_, index));
    }
    // With a shake count, each pass is preceded by its own sound effect event and a pause.
    for (int pass = 0; pass < shakes_.value_or(1); pass++) {
      if (shakes_) {
        fire(AnimEffect::tink);
        hold(SHAKE_PAUSE);
      }
      playPass(subanimation.blocks(), mirroringOf(subanimation.type(), byPlayer_), sheet, delay);
    }
  }

  void playPass(const ListOf<AnimData::Entry>& entries, Mirroring mirroring, int sheet, int delay) {
    const int count = entries.length();
    int left = count;
    // New blocks are written from the first slot on, but the slots are not emptied, so sprites
    // left standing remain until they are overwritten.
    cursor_ = 0;
    for (int at = 1; at <= count; at++) {
      // Backwards play reads the entries from the end: of three, the first turn takes the third.
      const AnimData::Entry entry = entries.at(mirroring == Mirroring::backwards ? count + 1 - at : at);
      require(!entry.absent(), "a block is no record");
      const auto end = placeBlock(entry, mirroring, sheet);
      if (!end) continue;
      showBlock(entry.mode(), *end, delay);
      // Swaps with each block shown and carries over into the next pass.
      exchanged_ = flickers_ && !exchanged_;
      runPattern(left--);
    }
  }

  // Gives the slot after its last one; none when the data lacks it.
  std::optional<size_t> placeBlock(const AnimData::Entry& entry, Mirroring mirroring, int sheet) {
    const auto tiles = data_.frameBlock(entry.block());
    const AnimData::Place base = data_.baseCoord(entry.coord());
    if (tiles.absent() || base.absent()) {
      warn_(formatText("block:%s:%s", entry.block().shown(), entry.coord().shown()),
            formatText("AnimPlayer: %s references missing frame block/coord", id_));
      return std::nullopt;
    }
    // Works on a copy of the cursor. showBlock() moves the real one, since the block's mode
    // decides where the next block begins.
    size_t slot = cursor_;
    for (const AnimData::Tile tile : tiles) {
      require(!tile.absent(), "a tile is no record");
      require(slot < MOST_SPRITES, "it has too many sprites");
      if (slot >= slots_.size()) slots_.resize(slot + 1);
      AnimSprite& sprite = slots_[slot++] = placedTile(tile, base, mirroring);
      sprite.sheet = sheet;
      // Only sprites in the normal palette take part in the flicker; those in the second palette
      // keep theirs.
      if (exchanged_ && sprite.obp == Obp::f0) sprite.obp = Obp::f0x;
    }
    return slot;
  }

  void showBlock(int mode, size_t end, int delay) {
    // A joining block takes no time and shows together with the next. A staying one is shown and
    // the next is added after it. For an overwritten one the cursor does not move, so the next
    // block lands on the same slots.
    if (mode == STAYS || mode == IS_OVERWRITTEN) hold(delay);
    if (mode == JOINS_NEXT || mode == STAYS) cursor_ = end;
    if (mode == JOINS_NEXT || mode == STAYS || mode == IS_OVERWRITTEN) return;
    cursor_ = 0;
    // Any other mode shows the block for one frame more than its delay and leaves the slots empty.
    if (role_ != AnimRole::notes) return emit(delay + 1, std::exchange(slots_, {}));
    // Notes are shown together with the ones before them. The trail is replaced only after the
    // step is emitted, or the current note would be doubled and the previous one lost.
    AnimSprites both = slots_;
    both.insert(both.end(), trail_.begin(), trail_.end());
    emit(delay, std::move(both));
    trail_ = slots_;
  }

  // `left` counts the block that was just played.
  void runPattern(int left) {
    if (flashesAt(left)) fireAndWait(AnimEffect::darkScreenFlash);
    if (role_ == AnimRole::explode && left == 1) fire(AnimEffect::hideAttackerPic);
    // Four blocks, those with 11, 10, 9 and 8 left, each add a rumble and 15 frames.
    if (role_ == AnimRole::rockslide && left >= 8 && left <= 11) {
      fire(AnimEffect::rumble);
      hold(RUMBLE_FRAMES);
    }
  }

  bool flashesAt(int left) const {
    switch (role_) {
      case AnimRole::flash:
        return true;
      case AnimRole::blizzard:
        // True at 13, 9, 5 and 1 blocks left.
        return left <= 13 && left % 4 == 1;
      case AnimRole::every4:
      case AnimRole::explode:
        // True at 12, 8, 4 and so on, so the last block of an explosion hides the attacker without
        // a flash.
        return left % 4 == 0;
      case AnimRole::every8:
        return left % 8 == 0;
      case AnimRole::rockslide:
        return left == 1;
      default:
        return false;
    }
  }

  const AnimData& data_;
  const std::string& id_;
  const bool byPlayer_;
  const AnimWarning& warn_;
  const AnimRole role_;
  const bool flickers_;
  std::optional<int> shakes_;

  Animation animation_;
  int clock_ = 0;
  AnimSprites slots_, trail_;  // the console's table of sprites, and what it held one note ago
  size_t cursor_ = 0;          // the slot that the next block begins at
  bool exchanged_ = false;     // the flicker's other half
};

}  // namespace

Animation compileAnimation(const AnimData& data, const std::string& id, bool attackerIsPlayer,
                           const AnimOptions& options, const AnimWarning& warn) {
  const AnimData::Script script = data.script(id);
  if (!script.absent()) return AnimCompiler(data, id, attackerIsPlayer, options, warn).compile(script.rows());
  // A missing script is no error: the caller gets an empty animation, and the key handed to the
  // warning names the move.
  warn("move:" + id, formatText("%sAnimPlayer: no animation data for move %s", ModTag::record(id), id));
  return {};
}

}  // namespace kirvane
