/*
 * Runs the pool of background effects, and holds the routines with which their handlers bend
 * screen lines and walk palette lists. An effect is queued into the first free slot, where its
 * handler is looked up by name. Each frame the handlers then run in slot order and change the
 * shared picture state. The line routines work on lyBackup, mostly between lyStart and lyEnd, so a
 * handler has to set its window before it calls them.
 */
#include "battle/gen2/anim/BgEffects.h"

#include <algorithm>

namespace kirvane::gen2 {

namespace {

// For an id of no family the slot gets no handler, and the next playFrame frees it.
const bgEffects::Row* bgEffectNamed(std::string_view id) {
  constexpr std::string_view PREFIX = "BATTLE_BG_EFFECT_";
  if (!id.starts_with(PREFIX)) return nullptr;
  for (const auto family : {bgEffects::ofShades(), bgEffects::ofLines(), bgEffects::ofPictures()})
    if (const bgEffects::Row* row = rowWithId(family, id.substr(PREFIX.size()))) return row;
  return nullptr;
}

// The cartridge counts lines down in a byte, so that none are 256.
int timesOfByte(int count) {
  return u8(count) == 0 ? 256 : u8(count);
}

std::optional<uint8_t> paletteAt(BgEffect& it, BgEffects::PaletteList list, size_t position) {
  if (position >= list.size() || list[position] == BgEffects::LIST_END) return std::nullopt;
  // The restart leaves param at 0 and not 1, so the first entry comes twice: a, b, LIST_AGAIN
  // gives a, b, a, a, b.
  if (list[position] != BgEffects::LIST_AGAIN) return list[position];
  it.param = 0;
  return list[0];
}

}  // namespace

BgEffects::BgEffects(const Table& constants, const AnimEnv& shared)
    : env(shared), order_(constants.table("battleBgEffectOrder"_n)) {}

void BgEffects::reset() {
  // Assigns through the base, since env is a reference and the pool as a whole can't be assigned.
  // order_ is kept.
  static_cast<BgState&>(*this) = {};
  effects.fill({});
  surfWave.reset();
  spawns.clear();
  rolloutYOffset.reset();
}

BgEffect* BgEffects::slotOf(const std::string& id) {
  const auto found = std::ranges::find(effects, id, &BgEffect::func);
  return found == effects.end() ? nullptr : &*found;
}

BgEffect* BgEffects::queue(const Value& effectId, int jumptableIndex, int turn, int param) {
  BgEffect* const slot = slotOf("");
  const std::string id = nameInOrder(order_, effectId);
  if (!slot || id.empty()) return nullptr;
  *slot = {id, u8(jumptableIndex), u8(turn), u8(param)};
  slot->firstAim = sideKey(*slot);
  if (const bgEffects::Row* known = bgEffectNamed(id)) slot->run = known->run;
  return slot;
}

BgEffect* BgEffects::incEffect(const Value& effectId) {
  const std::string id = nameInOrder(order_, effectId);
  BgEffect* const slot = id.empty() ? nullptr : slotOf(id);
  if (slot) slot->jt++;
  return slot;
}

void BgEffects::playFrame() {
  for (BgEffect& it : effects) it.run ? it.run(*this, it) : it.end();
}

int BgEffects::activeCount() const {
  return NUM_EFFECTS - std::ranges::count(effects, "", &BgEffect::func);
}

void BgEffects::row(int line, int value) {
  // The buffer has one entry more than the screen has lines, so 0x90 is still a legal index.
  // Callers may run past it.
  if (line >= 0 && line <= SCREEN_ROWS) lyBackup[line] = u8(value);
}

void BgEffects::setLCDStatCustoms1(Register overridden, const BgEffect& it) {
  playerSide(it) ? setWindow(overridden, 0x2F, 0x5E) : setWindow(overridden, 0x00, 0x36);
}

void BgEffects::closeWindow() {
  setWindow(Register::none, 0, 0);
  clearLYOverrides();
}

void BgEffects::resetLCDStatCustom(BgEffect& it) {
  closeWindow();
  it.end();
}

void BgEffects::resetVideoHRAM() {
  closeWindow();
  bgp = obp1 = NORMAL_PAL;
}

void BgEffects::fillLY(int value) {
  for (int line = 0; line < timesOfByte(span()); line++) row(lyStart + line, value);
}

void BgEffects::displaceLY(int depth) {
  const int blank = timesOfByte(depth), sunken = timesOfByte(span() - depth);
  for (int line = 0; line < blank + sunken; line++) row(lyStart + line, line < blank ? BLANK_LINE : 0xFF - depth);
}

void BgEffects::deformScreen(int amplitude, int offset) {
  for (int line = lyStart + 1; line <= std::min<int>(lyEnd, 0x7F); line++) row(line, sine(line * offset, amplitude));
}

void BgEffects::wavyScreenFX() {
  // Kept aside because the loop overwrites it. It goes in at the bottom, so that the wave runs
  // round.
  const uint8_t first = row(lyStart);
  for (int line = lyStart; line < lyStart + span(); line++) row(line, row(line + 1));
  row(lyStart + span(), first);
}

void BgEffects::initSurfWaves(int amplitude, int offset) {
  auto& ring = surfWave.emplace();
  for (int at = 0; at < SURF_WAVE_LENGTH; at++) ring[at] = sine(at * offset, amplitude);
}

void BgEffects::rotateSurfWave() {
  if (!surfWave) return;
  std::ranges::rotate(*surfWave, surfWave->begin() + 1);
  for (int line = 0; line <= 0x5E; line++) row(line, line <= lyStart ? 0 : (*surfWave)[line % SURF_WAVE_LENGTH]);
}

void BgEffects::deformWater(int count, int amplitude, int offset, int progress) {
  const int middle = lyStart + progress;
  for (int away = 0; away < u8(count); away++) {
    const uint8_t height = sine(offset + 4 * away, amplitude);
    if (middle + away <= lyEnd) row(middle + away, height);
    if (middle - away > lyStart) row(middle - away, height);
  }
}

std::optional<uint8_t> BgEffects::nextPal(BgEffect& it, PaletteList list) {
  // param is raised before paletteAt runs, so a restart there still leaves it at 0.
  return paletteAt(it, list, it.param++);
}

std::optional<uint8_t> BgEffects::nthPal(BgEffect& it, PaletteList list) {
  if (it.jt != 0) {
    // nextPal has already moved param on, so the wait shows the coming entry. With turn 2 and jt 0
    // at first, list[0] lasts one frame and list[1] three.
    it.jt--;
    return paletteAt(it, list, it.param);
  }
  it.jt = it.turn;
  return nextPal(it, list);
}

}  // namespace kirvane::gen2
