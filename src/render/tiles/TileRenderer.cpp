#include "render/tiles/TileRenderer.h"

#include <algorithm>
#include <cmath>

#include "base/Method.h"
#include "core/Ladder.h"
#include "render/LazyShader.h"
#include "render/Tile.h"
#include "render/tiles/BorderFill.h"
#include "render/tiles/TileWindow.h"
#include "save/Setting.h"

namespace kirvane {
namespace {

constexpr int BORDER_BLOCKS = 3;  // of the void around a full-colour map, which has its colours too

constexpr const char* KEY_OUT_WHITE = R"(
vec4 effect(vec4 color, sampler2D image, vec2 texture_coords, vec2 screen_coords) {
  vec4 texel = texture2D(image, texture_coords) * color;
  return min(texel.r, min(texel.g, texel.b)) > 0.83 ? vec4(texel.rgb, 0.0) : texel;
}
)";

size_t chosenFill = 0;

const ActsOnSettings BORDER{
    {.keys = {"voidFill"_n},
     .apply = TileRenderer::applyOptions,
     .steps = {[](const Value& fill) {
                 return std::string(TileRenderer::voidFillLabel(nameOn(TileRenderer::VOID_FILLS, fill)));
               },
               [](const Value& fill, int direction) { return nextOn(TileRenderer::VOID_FILLS, fill, direction); }}}};

}  // namespace

struct TileRenderer::Layers {
  TileAtlas atlas;
  bool trueColor = false;
  // Both are made when they are first drawn.
  std::optional<TileWindow> window;
  std::optional<BorderFill> border;
  bool windowIsStale = false;
};

const ObjectClass& TileRenderer::type() {
  static thread_local const ObjectClass shown{{"rebuild"_n, method(&TileRenderer::rebuild)}};
  return shown;
}

TileRenderer::TileRenderer(TileMap map, const Table& data)
    : Object(type()),
      map_(std::move(map)),
      layers_(new Layers{TileAtlas(map_, data), map_.tileset.get("trueColor"_n).truthy()}) {}

TileRenderer::~TileRenderer() = default;

TileRenderer::Layers& TileRenderer::layers() const {
  if (!layers_) throw Error("the renderer of map " + map_.id + " has been released");
  return *layers_;
}

void TileRenderer::drawBorderFill(Point camera, Size view) {
  Layers& all = layers();
  if (!all.border || all.border->choice() != voidFill()) all.border.emplace(map_, all.atlas, voidFill());
  if (all.trueColor && !all.border->black()) PaletteFX::markTrueColor(0, 0, view.width, view.height);
  all.border->draw(camera, view);
}

void TileRenderer::drawMapOnly(Point camera, Size view) {
  drawBody(camera, view, 0);
}

void TileRenderer::draw(Point camera, Size view) {
  drawBody(camera, view, BORDER_BLOCKS);
}

void TileRenderer::drawBody(Point camera, Size view, int ring) {
  Layers& all = layers();
  constexpr double BLOCK = TileMap::BLOCK;
  if (all.trueColor)
    PaletteFX::markTrueColor(-std::floor(camera.x) - BLOCK * ring, -std::floor(camera.y) - BLOCK * ring,
                             BLOCK * (map_.width() + 2 * ring), BLOCK * (map_.height() + 2 * ring));
  if (std::exchange(all.windowIsStale, false) || !all.window) all.window.emplace(map_, all.atlas);
  all.window->draw(camera, view);
}

template <class Each>
void TileRenderer::eachBottomTile(int cx, int cy, Each each) const {
  const int ty = 2 * cy + 1;
  for (const int tx : {2 * cx, 2 * cx + 1}) {
    const int tile = map_.shownTileAt(tx, ty).value_or(-1);
    if (const auto quad = layers().atlas.quad(tile)) each(tile, *quad, Point{double{TILE} * tx, double{TILE} * ty});
  }
}

void TileRenderer::drawCellBottom(int cx, int cy, Point camera) {
  static LazyShader keyShader(KEY_OUT_WHITE);
  const Graphics::Scope scope;
  if (!baked()) Graphics::setShader(keyShader.get());
  drawCellBottomRaw(cx, cy, camera);
}

void TileRenderer::drawCellBottomRaw(int cx, int cy, Point camera) {
  TileAtlas& atlas = layers().atlas;
  eachBottomTile(cx, cy, [&](int tile, const Rect& quad, Point at) {
    const Placement place{at.x - camera.x, at.y - camera.y};
    if (const Image keyed = atlas.keyedTile(tile))
      Graphics::draw(keyed, place);
    else
      Graphics::draw(atlas.image(), quad, place);
  });
}

void TileRenderer::markCellBottomRedraw(int cx, int cy, Point camera, const ShadePalette& colors) {
  eachBottomTile(cx, cy, [&](int, const Rect& quad, Point at) {
    PaletteFX::markSpriteRedraw(
        {layers().atlas.image(), quad, at.x - std::floor(camera.x), at.y - std::floor(camera.y), 1, colors, true});
  });
}

bool TileRenderer::baked() const {
  return layers().atlas.baked();
}

// Not at once: the window may be drawing, and have asked the gate that calls this.
void TileRenderer::rebuild() {
  if (byMod("rebuild"_n)) return;
  if (layers_) layers_->windowIsStale = true;
}

void TileRenderer::release() {
  if (layers_) layers_->atlas.forgetBake();
  layers_.reset();
}

std::string_view TileRenderer::voidFill() {
  return VOID_FILLS[chosenFill];
}

void TileRenderer::setVoidFill(std::string_view mode) {
  const auto found = std::ranges::find(VOID_FILLS, mode);
  chosenFill = found == VOID_FILLS.end() ? 0 : found - VOID_FILLS.begin();
}

std::string_view TileRenderer::cycleVoidFill() {
  chosenFill = (chosenFill + 1) % VOID_FILLS.size();
  return voidFill();
}

std::string_view TileRenderer::voidFillLabel(std::string_view mode) {
  return mode == "water" ? "WATER" : mode == "black" ? "BLACK" : "TREES";
}

void TileRenderer::applyOptions(const Table& options) {
  setVoidFill(options.get("voidFill"_n).text());
}

}  // namespace kirvane
