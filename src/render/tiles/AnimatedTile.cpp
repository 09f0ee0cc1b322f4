/*
 * Turns a tileset's declaration into a set of textures and a rule for choosing among them. `from`
 * reads the tiles and the period, hands over to the method for the declared kind, and then checks
 * that the result can be drawn. Shifted and framed tiles step through a sequence by the shared
 * animation frame, while toggled ones ask a gate. The textures come from one picture cache that
 * all instances share, so a cache key has to name whatever changes the pixels.
 */
#include "render/tiles/AnimatedTile.h"

#include <algorithm>

#include "core/Assets.h"
#include "render/PictureCache.h"
#include "render/Tile.h"
#include "render/tiles/TileAnimation.h"

namespace kirvane {
namespace {

PictureCache& pictures() {
  static PictureCache cache;
  return cache;
}

// What is no number reads as -1, which names no tile and no texture.
std::vector<int> numbersOf(const Table& list) {
  std::vector<int> numbers;
  for (int at = 1; at <= list.length(); ++at) numbers.push_back(std::max(-1, list.get(at).integer(-1)));
  return numbers;
}

// Columns pushed out on the right come back on the left: in a tile 8 pixels wide, a roll by 3
// takes column 6 to column 1.
PixelData rolledRight(const PixelData& tile, int by) {
  PixelData rolled(TILE, TILE);
  for (int y = 0; y < TILE; ++y)
    for (int x = 0; x < TILE; ++x) rolled.set((x + by) % TILE, y, tile.at(x, y));
  return rolled;
}

PixelData patchedAtlas(const TileAtlas& atlas, const PixelData& strip, const Table& stripOffsets) {
  PixelData patched = atlas.pixels();
  for (const auto& [tile, offset] : stripOffsets.entries()) {
    // The offset counts tiles along the strip. Entries that are no number, lie beyond the strip or
    // name a tile that the atlas lacks leave the copy as it was.
    const int place = offset.integer(-1);
    if (const auto quad = atlas.quad(tile.integer(-1)); quad && place >= 0 && place < strip.width() / TILE)
      pasteTile(patched, cutTile(strip, {1.0 * place * TILE, 0}), *quad);
  }
  return patched;
}

// One missing texture rejects the whole set. Equal sizes matter because `partFor` measures only
// the first.
bool alike(const std::vector<Image>& textures) {
  return !textures.empty() && std::ranges::all_of(textures, [&](const Image& texture) {
    return texture && texture.width() == textures[0].width() && texture.height() == textures[0].height();
  });
}

}  // namespace

std::optional<AnimatedTile> AnimatedTile::from(const Table& declaration, const TileAtlas& atlas) {
  AnimatedTile made;
  const Table listed = declaration.table("tiles"_n);
  made.tiles_ = numbersOf(listed.absent() ? Table::list({declaration.get("tile"_n)}) : listed);
  // This comes before the textures are made, because the methods below read `tiles_[0]` and need
  // at least one tile.
  std::erase_if(made.tiles_, [&](int tile) { return !atlas.quad(tile); });
  if (made.tiles_.empty()) return std::nullopt;
  const int period = declaration.get("period"_n).integer();
  // A period below 1 is replaced, since `textureNow` divides by it.
  made.period_ = period >= 1 ? period : TileAnimation::ANIM_PERIOD;

  const std::string kind = declaration.get("kind"_n).text();
  if (kind == "hshift") made.shifted(declaration, atlas);
  if (kind == "frames") made.framed(declaration, atlas);
  if (kind == "toggle") made.toggled(declaration, atlas);
  // An empty sequence is allowed only with a gate; otherwise `textureNow` would take a remainder
  // by zero. An unknown kind has no textures and ends here too.
  if (!alike(made.textures_) || (made.sequence_.empty() && !made.gate_)) return std::nullopt;
  return made;
}

void AnimatedTile::shifted(const Table& declaration, const TileAtlas& atlas) {
  sequence_ = numbersOf(declaration.table("offsets"_n));
  const std::string key = atlas.path() + "#" + std::to_string(tiles_[0]) + atlas.colorKey() + ">";
  std::optional<PixelData> tile;
  for (int by = 0; by < TILE; ++by) {
    // Every shift gets a texture, whatever the offsets, so that an offset is directly the index of
    // its texture.
    textures_.push_back(pictures().tryGet(key + std::to_string(by), [&] {
      // The tile is cut once, for the first texture that has to be made, and reused for the
      // others.
      if (!tile) tile = atlas.coloredTile(tiles_[0]);
      Image texture(rolledRight(*tile, by));
      texture.setWrap(Wrap::repeat);  // a sea is one of them, over and over
      return texture;
    }));
  }
}

void AnimatedTile::framed(const Table& declaration, const TileAtlas& atlas) {
  // Declarations count pictures from 1 and `textures_` from 0. What was no number becomes -2,
  // which `textureNow` also turns into no image.
  for (const int number : numbersOf(declaration.table("sequence"_n))) sequence_.push_back(number - 1);
  const Table paths = declaration.table("images"_n);
  const auto colors = atlas.colorsOf(tiles_[0]);
  const std::string colorKey = "#" + std::to_string(tiles_[0]) + atlas.colorKey();
  for (int at = 1; at <= paths.length(); ++at) {
    const std::string path = paths.get(at).text();
    const auto bake = [&] { return Image(recolored(Assets::imageData(path), *colors)); };
    // The key carries tile and colours because one picture can be baked in several ways. `bake`
    // needs colours, so without them the plain file is used.
    textures_.push_back(colors ? pictures().tryGet(path + colorKey, bake) : pictures().optionalFile(path));
  }
}

void AnimatedTile::toggled(const Table& declaration, const TileAtlas& atlas) {
  const Table stripOffsets = declaration.table("stripOffsets"_n);
  // The strip is grey, and would show so among baked colours.
  if (atlas.baked() || stripOffsets.absent()) return;
  gate_ = declaration.get("gate"_n).text();
  const std::string strip = declaration.get("image"_n).text();
  // Tilesets share pictures and strips, yet have their arrows in different places.
  std::string key = atlas.path() + "#" + strip;
  for (const int tile : tiles_) key += "," + std::to_string(tile) + ":" + stripOffsets.get(tile).shown();
  // A single texture, a whole copy of the atlas with the listed tiles replaced. That is why
  // `partFor` gives back the tile's own place in the atlas.
  textures_.push_back(
      pictures().tryGet(key, [&] { return Image(patchedAtlas(atlas, Assets::imageData(strip), stripOffsets)); }));
}

Image AnimatedTile::textureNow() const {
  if (gate_) return TileAnimation::gateOpen(*gate_) ? textures_[0] : Image();
  // With a period of 10 and 8 steps, frame 35 is in step 3 and frame 80 is back at step 0.
  const int number = sequence_[TileAnimation::animFrame() / period_ % sequence_.size()];
  return number >= 0 && number < std::ssize(textures_) ? textures_[number] : Image();
}

Rect AnimatedTile::partFor(const Rect& quad) const {
  return gate_ ? quad : Rect{0, 0, 1.0 * textures_[0].width(), 1.0 * textures_[0].height()};
}

}  // namespace kirvane
