/*
 * Keeps the running effects of a battle's picture as fields of heap records, and moves them on by
 * a frame at a time. Starting an effect writes its record, the advance methods count it down, and
 * the drawing code only reads the result. An effect that is absent or has run out reads as no
 * offset, no shades or no motion, so readers need no separate check. Lists in these records count
 * from 1, whereas a shade map starts at 0.
 */
#include "battle/picture/EffectRecords.h"

#include <algorithm>

#include "core/Timing.h"

namespace kirvane {
namespace {

constexpr int WAVE_FRAMES = 255;

// Gives what is left.
int countDown(Table record, const Name& field) {
  // A 3 is stored and returned as 2. At 0 or below nothing is written and 0 is returned, so a
  // finished counter can be counted down again without harm.
  const int left = record.get(field).integer();
  if (left > 0) record.set(field, left - 1);
  return std::max(left, 1) - 1;
}

// Shade 0 stands at index 0.
Table shadeMapRecord(const ShadeMap& map) {
  Table record = Table::make();
  for (int shade = 0; shade < std::ssize(map); shade++) record.set(shade, map[shade]);
  return record;
}

// Mods can write these records, so a missing shade falls back to itself and the rest are held to 0
// to 3. An absent record gives no map at all, which is not the same as an unchanged one.
std::optional<ShadeMap> readShadeMap(const Table& record) {
  if (record.absent()) return std::nullopt;
  ShadeMap map;
  for (int shade = 0; shade < std::ssize(map); shade++) map[shade] = std::clamp(record.get(shade).integer(shade), 0, 3);
  return map;
}

Table shakeRecord(const ShakeProgram& program) {
  Table steps = Table::make();
  for (const ShakeStep& step : program)
    steps.append(Table::make({{"dx"_n, step.dx}, {"dy"_n, step.dy}, {"frames"_n, step.frames}}));
  return steps;
}

// Gives this frame's offset, and takes away a program that has run out.
Point advanceShake(Table fx, const Name& field) {
  // Finished steps are dropped at the start of the next call, not when they reach 0. A step of 2
  // frames thus gives its offset on two calls and is removed on the third, and a step of 0 frames
  // is never seen.
  Table steps = fx.table(field);
  if (steps.absent()) return {};
  while (steps.length() > 0 && steps.table(1).get("frames"_n).integer() <= 0) steps.remove(1);
  const Table step = steps.table(1);
  if (step.absent()) fx.set(field, {});
  countDown(step, "frames"_n);
  return {step.get("dx"_n).finite(), step.get("dy"_n).finite()};
}

// How long a motion runs, and whether the picture stays out of sight once it is over.
struct MotionRow {
  std::string_view kind;
  int frames = 0;
  bool endsHidden = false;
};
// In the order of PicMotion.
constexpr MotionRow MOTIONS[] = {{""},
                                 {"slideOff", 24, true},
                                 {"slideHalf", 19},
                                 {"slideUp", 14},
                                 {"slideDown", 21, true},
                                 {"slideDownHide", 19, true},
                                 {"shakeBF", 96, true},
                                 {"bounce", 105},
                                 {"squish", 24, true},
                                 {"blink", 60}};

// In the order of SlideSlot, which is used as the index.
constexpr Name SLIDE_SLOTS[] = {"foe"_n, "back"_n, "playerMon"_n};
// In the order of Obp: LockedBall turns the value into a key by its position, and back again.
constexpr std::string_view OBP_KEYS[] = {"f0", "f0x", "e4", "e4x", "obp1"};

const Name& slotKey(SlideSlot slot) {
  return SLIDE_SLOTS[static_cast<size_t>(slot)];
}

}  // namespace

// Once a sequence is removed its lookup finds nothing, and the held map shows again.
std::optional<ShadeMap> ScreenFx::activeBgp() const {
  const Table sequence = table("bgpSeq"_n);
  const Table running = sequence.table("steps"_n).table(sequence.get("idx"_n).integer()).table("map"_n);
  return readShadeMap(running.absent() ? table("bgp"_n) : running);
}

// Passing no map clears the held one. A running sequence is left alone and still comes first.
void ScreenFx::holdShades(const std::optional<ShadeMap>& map) {
  set("bgp"_n, map ? shadeMapRecord(*map) : Table());
}

// Needs at least one step, since the first one's length is read with at(), which throws on an
// empty list. A sequence already running is replaced.
void ScreenFx::playShades(const std::vector<ShadeStep>& steps) {
  Table list = Table::make();
  for (const ShadeStep& step : steps)
    list.append(Table::make({{"map"_n, shadeMapRecord(step.map)}, {"frames"_n, step.frames}}));
  set("bgpSeq"_n, Table::make({{"steps"_n, list}, {"idx"_n, 1}, {"left"_n, steps.at(0).frames}}));
}

void ScreenFx::shakeScreen(const ShakeProgram& program) {
  set("shakeProg"_n, shakeRecord(program));
}

void ScreenFx::shakeEnemyHud(const ShakeProgram& program) {
  set("hudShakeProg"_n, shakeRecord(program));
}

void ScreenFx::startWave() {
  set("wavy"_n, Table::make({{"left"_n, WAVE_FRAMES}, {"phase"_n, 0}}));
}

std::optional<int> ScreenFx::wavePhase() const {
  const Table wave = table("wavy"_n);
  return wave.absent() ? std::nullopt : std::optional(wave.get("phase"_n).integer());
}

// There is one blink record for the battle, so a new blink ends that of another battler.
void ScreenFx::startBlink(const Table& battler) {
  set("blink"_n, Table::make({{"target"_n, battler}, {"frames"_n, Timing::BLINK_MON}}));
}

// The record stays after its count has run out, so the count has to be checked as well as the
// battler.
bool ScreenFx::blinks(const Table& battler) const {
  const Table blink = table("blink"_n);
  return blink.get("frames"_n).integer() > 0 && blink.get("target"_n).is(battler);
}

void ScreenFx::startFaint(const Table& battler) {
  set("faint"_n, Table::make({{"battler"_n, battler}, {"frames"_n, Timing::FAINT_SLIDE}}));
}

int ScreenFx::faintFramesLeft(const Table& battler) const {
  const Table faint = table("faint"_n);
  return faint.get("battler"_n).is(battler) ? std::max(0, faint.get("frames"_n).integer()) : 0;
}

// One call is one frame; a second call in the same frame would make the effects run at double
// speed.
void ScreenFx::advance() {
  if (absent()) return;
  countDown(*this, "shake"_n);
  countDown(*this, "flash"_n);
  countDown(table("blink"_n), "frames"_n);
  countDown(table("faint"_n), "frames"_n);
  // The offsets are stored as plain fields for screenOffset and enemyHudOffset, and go back to 0
  // once a program is over. Only the sideways part is kept for the HUD.
  const Point shake = advanceShake(*this, "shakeProg"_n);
  set("shakeX"_n, shake.x);
  set("shakeY"_n, shake.y);
  set("hudShakeX"_n, advanceShake(*this, "hudShakeProg"_n).x);
  advanceShades();
  if (Table wave = table("wavy"_n); !wave.absent()) {
    // The phase goes up as the count goes down, so a full wave shows phases 0 to 254 before its
    // record is taken away.
    wave.set("phase"_n, wave.get("phase"_n).finite() + 1);
    if (countDown(wave, "left"_n) == 0) set("wavy"_n, {});
  }
}

void ScreenFx::advanceShades() {
  Table sequence = table("bgpSeq"_n);
  // A step of 2 frames stays for one call and gives way on the second. One of 0 frames gives way
  // on the first, just as one of 1 does.
  if (sequence.absent() || countDown(sequence, "left"_n) > 0) return;
  const Value index(sequence.get("idx"_n).finite() + 1);
  const Table next = sequence.table("steps"_n).table(index);
  if (next.absent()) return set("bgpSeq"_n, {});
  sequence.set("idx"_n, index);
  sequence.set("left"_n, next.get("frames"_n));
}

PicFx PicFx::make() {
  return PicFx(Table::make({{"ox"_n, 0}, {"oy"_n, 0}}));
}

// No kind reads as empty text and matches the first row; a kind that is not in the table also
// counts as none.
PicMotion PicFx::motion() const {
  const auto* found = std::ranges::find(MOTIONS, get("kind"_n).text(), &MotionRow::kind);
  return found == std::end(MOTIONS) ? PicMotion::none : static_cast<PicMotion>(found - MOTIONS);
}

// Starts again from frame 0 even if a motion is running. The lasting offset is kept, and the new
// motion adds to it.
void PicFx::start(PicMotion motion) {
  if (absent()) return;
  set("kind"_n, MOTIONS[static_cast<size_t>(motion)].kind);
  set("t"_n, 0);
  hidden(false);
}

void PicFx::stop() {
  set("kind"_n, {});
  set("t"_n, {});
}

void PicFx::offset(Point by) {
  set("ox"_n, by.x);
  set("oy"_n, by.y);
}

// The motion is read before stop(), which erases the kind that the last steps depend on.
void PicFx::advance(int outward) {
  constexpr int HALF_OFF = 32;
  const PicMotion running = motion();
  if (running == PicMotion::none) return;
  const MotionRow& row = MOTIONS[static_cast<size_t>(running)];
  // Frames run from 0 to one less than the row's length, so slideHalf with 19 ends after showing
  // frame 18.
  if (elapsed() < row.frames - 1) return set("t"_n, elapsed() + 1);
  stop();
  hidden(row.endsHidden);
  // The same distance as the four tiles that offsetInMotion ends with, kept as an offset because
  // the motion is gone.
  if (running == PicMotion::slideHalf) set("ox"_n, outward * HALF_OFF);
}

Slide Slide::make(int from, int to, int step, std::optional<int> hold) {
  return Slide(Table::make({{"x"_n, from}, {"to"_n, to}, {"step"_n, step}, {"hold"_n, hold ? Value(*hold) : Value()}}));
}

void Slide::advance() {
  if (absent()) return;
  if (const auto hold = optionalInteger("hold"_n)) {
    // With a hold of 3, two calls only count and the third moves the picture and resets the count.
    // Without a hold it moves on every call.
    const double held = get("held"_n).finite() + 1;
    set("held"_n, held < *hold ? held : 0);
    if (held < *hold) return;
  }
  // Works in both directions and never overshoots: from 6 to 0 by 4 it goes to 2, then 0, and
  // stays there.
  const double to = get("to"_n).finite(), step = get("step"_n).finite(USUAL_STEP);
  set("x"_n, x() < to ? std::min(to, x() + step) : std::max(to, x() - step));
}

LockedBall LockedBall::of(const AnimSprites& sprites) {
  LockedBall ball(Table::make());
  for (const AnimSprite& sprite : sprites)
    ball.append(Table::make({{"x"_n, sprite.x},
                             {"y"_n, sprite.y},
                             {"tile"_n, sprite.tile},
                             {"ts"_n, sprite.sheet},
                             {"xf"_n, sprite.xFlip},
                             {"yf"_n, sprite.yFlip},
                             {"obp"_n, OBP_KEYS[static_cast<size_t>(sprite.obp)]}}));
  return ball;
}

AnimSprites LockedBall::sprites() const {
  AnimSprites sprites;
  for (const Table sprite : ListOf<Table>(*this)) {
    // An unknown key is read as f0.
    const auto* key = std::ranges::find(OBP_KEYS, sprite.get("obp"_n).text());
    // The position is cut to eight bits, so 260 would become 4.
    sprites.push_back({static_cast<uint8_t>(sprite.get("x"_n).integer()),
                       static_cast<uint8_t>(sprite.get("y"_n).integer()), sprite.get("tile"_n).integer(),
                       sprite.get("ts"_n).integer(), sprite.get("xf"_n).truthy(), sprite.get("yf"_n).truthy(),
                       key == std::end(OBP_KEYS) ? Obp::f0 : static_cast<Obp>(key - OBP_KEYS)});
  }
  return sprites;
}

// The new record is stored under the battler, so what the caller changes in it is there for later
// frames. Plain picFx only looks and never makes one.
PicFx EffectFields::picFxFor(const Table& battler) {
  if (!battler.absent() && picFx(battler).absent()) ensure("picFx"_n).set(battler, PicFx::make());
  return picFx(battler);
}

std::vector<std::pair<Table, PicFx>> EffectFields::allPicFx() const {
  std::vector<std::pair<Table, PicFx>> all;
  // Entries that do not hold a table are passed over.
  for (const auto& [battler, record] : table("picFx"_n).entries())
    if (record.kind() == Kind::table) all.emplace_back(Table(battler), PicFx(record));
  return all;
}

// Replaces whatever slide the slot had, along with its hold count.
void EffectFields::slidePic(SlideSlot slot, int from, int to, int step, std::optional<int> hold) {
  ensure("picOff"_n).set(slotKey(slot), Slide::make(from, to, step, hold));
}

// An arrived slide keeps its offset until this removes it; after that picOffset gives 0.
void EffectFields::clearSlide(SlideSlot slot) {
  if (Table slides = table("picOff"_n); !slides.absent()) slides.set(slotKey(slot), {});
}

double EffectFields::picOffset(SlideSlot slot) const {
  return Slide(table("picOff"_n).get(slotKey(slot))).x();
}

void EffectFields::advanceSlides() {
  const Table slides = table("picOff"_n);
  // Empty slots need no check, because advance does nothing on an absent record.
  for (const Name& slot : SLIDE_SLOTS) Slide(slides.get(slot)).advance();
}

}  // namespace kirvane
