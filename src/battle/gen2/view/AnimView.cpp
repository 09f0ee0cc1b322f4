/*
 * Runs a battle animation and turns its register-like state into pictures and sounds. start looks
 * up a script and builds a runner for it, step moves that runner on by a frame, and the drawing
 * methods read whatever state it has reached. The background is either shifted as a whole or, when
 * the script changes registers by line, put together from a canvas line by line. Sprites go on top
 * in a separate call, so present comes before drawObjects in each frame. A runner that has
 * finished is kept, because its remaining sprites are still drawn.
 */
#include "battle/gen2/view/AnimView.h"

#include <algorithm>
#include <ranges>
#include <set>

#include "audio/Sound.h"
#include "base/Logger.h"
#include "core/gen2/Data.h"
#include "ui/gen2/Chrome.h"
#include "ui/gen2/Fit.h"
#include "ui/gen2/TileSheet.h"

namespace kirvane::gen2 {

// Whatever played before is dropped first, even if no script is found. The id is looked up among
// the named animations before it is tried as a move. The sound hooks hold this view, so it must
// stay in place while the runner lives.
bool AnimView::start(const Cue& cue) {
  clear();
  const Table animations = data_.table("gen2BattleAnims"_n), constants = Data(data_).constants();
  Value script = animations.table("ids"_n).get(Value(cue.id));
  if (script.absent()) script = AnimRunner::scriptForMove(animations, cue.id);
  if (script.absent()) return false;

  const auto sound = [this](const std::string& name, int, int, int) { Sound::playStereo(data_, name); };
  const auto cry = [this, species = cue.species](Camp side, int, int longer) {
    Sound::playMoveCry(data_, species[side], 0x80 + longer / 4);
  };
  runner_ = std::make_shared<AnimRunner>(AnimRunner::Options{.data = animations,
                                                             .constants = constants,
                                                             .sfxOrder = constants.table("sfxOrder"_n),
                                                             .env = {.battleTurn = cue.user == Camp::enemy,
                                                                     .animId = cue.id,
                                                                     .ballPalette = cue.ballPalette,
                                                                     .flying = cue.flying},
                                                             .param = cue.param,
                                                             .hooks = {sound, cry, cue.ballWobble}});
  // Set right after the start, so the monsters are already hidden when the first frame is drawn.
  runner_->start(script).bg.hidden = cue.hidden;
  return true;
}

// False can mean two things for the runner: one that ended by itself stays for its last sprites,
// while one that threw or reached 1800 frames is cleared away.
bool AnimView::step() {
  if (!playing()) return false;
  const auto runner = runner_;  // a mod that hears its sounds may end the battle
  try {
    if (!runner->step()) return false;
    if (runner->frames() < LONGEST) return true;
    Logger::error("battle animation %s never ends", runner->env.animId);
  } catch (const std::exception& error) {
    Logger::error("battle animation %s failed: %s", runner->env.animId, error.what());
  }
  clear();
  return false;
}

void AnimView::clear() {
  runner_.reset();
}

std::optional<PicState> AnimView::picState(Camp side) const {
  if (!playing()) return std::nullopt;
  const BgState& bg = runner_->bg;
  return PicState{bg.hidden[side] || runner_->env.flying[side], bg.slide[side], bg.picSize[side], bg.monShade[side],
                  bg.liftedRows[side]};
}

PicOverride AnimView::picOverride(Camp side) const {
  return playing() ? runner_->picOverride()[side] : PicOverride{};
}

// The scroll bytes are signed and move the view, so the picture goes the other way: a scx of 0xFE
// is -2 and shifts it 2 pixels to the right.
Point AnimView::shake() const {
  return playing() ? Point{-1.0 * s8(runner_->bg.scx), -1.0 * s8(runner_->bg.scy)} : Point{};
}

// While an object keeps a window of lines, that one counts. The windows end a line above the floor of their monster,
// which goes along all the same.
AnimView::Line AnimView::lineAt(int line) const {
  using enum BgState::Register;
  const BgState& bg = runner_->bg;
  const auto& own = runner_->objects.lyOverride;
  const int first = own ? own->first : bg.lyStart, last = own ? own->last : bg.lyEnd;
  const auto isFloorOf = [&](Camp side) { return line + 1 == Figure::placeOf(side).bottom() && last <= line; };
  const int entry = line - (isFloorOf(Camp::player) || isFloorOf(Camp::enemy));
  // An object's window stands for vertical scroll only; otherwise lcdc tells which register the
  // entries replace. Lines outside the window, and the other registers, keep their plain value.
  const auto value = [&](BgState::Register which, uint8_t otherwise) {
    return entry >= first && entry <= last && (own ? SCY : bg.lcdc) == which ? bg.lyBackup[entry] : otherwise;
  };
  return {-s8(value(SCX, bg.scx)), u8(line + value(SCY, bg.scy)), value(BGP, bg.bgp)};
}

void AnimView::presentLines(const std::function<void()>& background) {
  std::array<Line, Fit::HEIGHT> lines;
  std::set<uint8_t> palettes;
  for (int line = 0; line < Fit::HEIGHT; line++) palettes.insert((lines[line] = lineAt(line)).bgp);
  if (!canvas_) canvas_ = Canvas(Fit::WIDTH, Fit::HEIGHT);

  // The palette byte is bound while the background is drawn, so the background is drawn once for
  // each distinct byte, and the callback must bear being called several times in a frame.
  for (const uint8_t bgp : palettes) {
    const GbcPalette::Byte shades(bgp);
    {
      // The scope ends before the lines are copied, which returns drawing to the former target
      // with its transform and scissor.
      const Graphics::Scope scope;
      Graphics::setTarget(canvas_);
      Graphics::setTransform({});
      Graphics::setScissor(std::nullopt);
      Chrome::clear();
      background();
    }
    for (int line = 0; line < Fit::HEIGHT; line++)
      if (lines[line].bgp == bgp) Chrome::fill({0, 1.0 * line, Fit::WIDTH, 1});
    for (int line = 0; line < Fit::HEIGHT; line++)
      if (const Line& shown = lines[line]; shown.bgp == bgp && shown.source < Fit::HEIGHT)
        Graphics::draw(canvas_, {0, 1.0 * shown.source, Fit::WIDTH, 1}, {1.0 * shown.left, 1.0 * line});
  }
}

void AnimView::present(const std::function<void()>& background) {
  const Chrome::Clip screen;
  if (playing() && (runner_->bg.lcdc != BgState::Register::none || runner_->objects.lyOverride))
    return presentLines(background);
  std::optional<GbcPalette::Byte> shades;
  if (playing()) shades.emplace(bgp());
  // The paper is filled before the shift, so the edges bared by a shake aren't left with old
  // pixels.
  Chrome::clear();
  const Graphics::Scope scope;
  Graphics::translate(shake().x, shake().y);
  background();
}

ShadePalette AnimView::paletteNamed(const std::string& name, const PerCamp<Figure>& figures) const {
  if (name == "PAL_BATTLE_OB_PLAYER") return figures.player.picture.colors();
  if (name == "PAL_BATTLE_OB_ENEMY") return figures.enemy.picture.colors();
  return Chrome::palette(data_.table("gen2Palettes"_n).table("battleObjects"_n).get(Value(name)));
}

void AnimView::drawSprite(const AnimSprite& sprite, const PerCamp<Figure>& figures) const {
  // Searched from the latest load back, so a later one wins where tile ranges overlap. A sprite
  // whose tile no load covers isn't drawn.
  const auto loads = runner_->loaded() | std::views::reverse;
  const auto load = std::ranges::find_if(loads, [&](const AnimRunner::Load& one) {
    return sprite.tile >= one.tile && sprite.tile < one.tile + one.tiles;
  });
  if (load == loads.end()) return;
  const int tile = sprite.tile - load->tile;
  // Sprite coordinates follow the Game Boy's offset: (8, 16) is the top left corner of the screen.
  const Point at{sprite.x - 8.0, sprite.y - 16.0};

  if (const auto side = load->battler) {
    const GbcPalette::Byte shades(runner_->bg.monShade[*side] == BgState::NORMAL_PAL ? bgp()
                                                                                     : runner_->bg.monShade[*side]);
    // Tiles of a monster are numbered down the columns. The enemy's rows are counted from the
    // bottom of its 7: with 2 rows, tile 5 is column 2, row 6, where the player's would be row 1.
    const int firstRow = side == Camp::player ? 0 : 7 - load->rows;
    if (playing() && !picState(*side)->hidden)
      figures[*side].drawTile(tile / load->rows, firstRow + tile % load->rows, at);
    return;
  }
  const GbcPalette::Byte shades(sprite.attr & AnimObjects::OAM_PAL1 ? runner_->bg.obp1
                                                                    : runner_->objects.obp0.value_or(runner_->bg.obp0));
  const Chrome::Colors colors(paletteNamed(sprite.palette, figures));
  const int flip = (sprite.attr & AnimObjects::OAM_XFLIP ? TileSheet::mirrored : 0) |
                   (sprite.attr & AnimObjects::OAM_YFLIP ? TileSheet::upsideDown : 0);
  const Table sheet = data_.table("gen2BattleAnims"_n).table("gfx"_n).table(Value(load->gfx));
  TileSheet(sheet.get("image"_n)).draw(tile, at.x / TileBox::SIDE, at.y / TileBox::SIDE, TileSheet::Flip(flip));
}

// An earlier sprite covers a later one, and the monsters cover those that ask to be behind them.
void AnimView::drawObjects(const PerCamp<Figure>& figures) const {
  if (!runner_) return;
  const Chrome::Clip screen;
  const auto drawAll = [&](bool behind) {
    for (const AnimSprite& sprite : runner_->oam() | std::views::reverse) {
      if (bool(sprite.attr & AnimObjects::OAM_PRIO) != behind) continue;
      drawSprite(sprite, figures);
      // Each sprite that goes behind is followed by both monsters, clipped to its cell, so they
      // cover it without being painted anew elsewhere. That needs picState, which is empty once
      // nothing plays.
      if (!behind || !playing()) continue;
      const Chrome::Clip cell({sprite.x - 8.0, sprite.y - 16.0, TileBox::SIDE, TileBox::SIDE});
      for (const Camp side : BOTH_CAMPS) figures[side].draw(*picState(side));
    }
  };
  drawAll(true);
  drawAll(false);
}

}  // namespace kirvane::gen2
