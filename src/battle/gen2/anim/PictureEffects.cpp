#include "battle/gen2/anim/BgEffects.h"

namespace kirvane::gen2::bgEffects {

namespace {

void endAtOnce(BgEffects&, BgEffect& it) {
  it.end();
}

void hideMon(BgEffects& pool, BgEffect& it) {
  if (it.jt == 0 || it.jt == 4) pool.hidden[pool.sideKey(it)] = it.jt == 0;
  if (it.jt == 4) return it.end();
  if (it.jt < 4) it.jt++;
}

// The steps are the player's sizes, each held for four frames; the enemy's come three later.
constexpr int GONE = -1;
void runPicResize(BgEffects& pool, BgEffect& it, std::initializer_list<int> steps) {
  const Camp side = pool.sideKey(it);
  if (it.jt == 4 || (it.jt == 0 && it.param >= steps.size())) {
    pool.picSize[side].reset();
    return it.end();
  }
  if (it.jt == 0) {
    const int size = steps.begin()[it.param++];
    pool.hidden[side] = size == GONE;
    pool.picSize[side] = size == GONE ? std::nullopt : std::optional(size + (side == Camp::enemy ? 3 : 0));
    pool.liftedRows[side].reset();
  }
  if (it.jt < 4) it.jt = (it.jt + 1) % 4;
}

void showMon(BgEffects& pool, BgEffect& it) {
  pool.flyDig(it) ? it.end() : runPicResize(pool, it, {0});
}

void enterMon(BgEffects& pool, BgEffect& it) {
  runPicResize(pool, it, {2, 1, 0});
}

void returnMon(BgEffects& pool, BgEffect& it) {
  runPicResize(pool, it, {0, 1, 2, GONE});
}

// Off to its own edge, a tile every four frames.
void removeMon(BgEffects& pool, BgEffect& it) {
  const Camp side = pool.sideKey(it);
  if (it.jt == 0) it.param = side == Camp::player ? 9 : 8;
  if (it.jt == 1) pool.slide[side] += side == Camp::player ? -8 : 8, it.param--;
  if (it.jt < 4) return void(it.jt++);
  if (it.jt > 4) return;
  if (it.param != 0) return void(it.jt = 1);
  pool.slide[side] = 0;
  pool.hidden[side] = true;
  it.end();
}

// The rows of a monster that lie on the other's lines become an object, and so stand still while those scroll.
template <int ROWS>
void battlerObj(BgEffects& pool, BgEffect& it) {
  if (it.jt == 5 || (it.jt == 0 && pool.flyDig(it))) return it.end();
  const bool player = pool.playerSide(it);
  if (it.jt == 0) {
    const std::string object = player ? "BATTLE_ANIM_OBJ_PLAYERHEAD_" : "BATTLE_ANIM_OBJ_ENEMYFEET_";
    pool.spawns.push_back({object + std::to_string(ROWS) + "ROW", player ? 48 : 132, 64, 0});
  }
  if (it.jt == 1) pool.liftedRows[pool.sideKey(it)] = {player ? 0 : 7 - ROWS, ROWS};
  if (it.jt < 5) it.jt++;
}

}  // namespace

std::span<const Row> ofPictures() {
  static constexpr Row OF_PICTURES[] = {
      {"END", endAtOnce},
      {"HIDE_MON", hideMon},
      {"SHOW_MON", showMon},
      {"ENTER_MON", enterMon},
      {"RETURN_MON", returnMon},
      {"REMOVE_MON", removeMon},
      {"BATTLEROBJ_1ROW", battlerObj<1>},
      {"BATTLEROBJ_2ROW", battlerObj<2>},
  };
  return OF_PICTURES;
}

}  // namespace kirvane::gen2::bgEffects
