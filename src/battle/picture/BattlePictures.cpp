/*
 * Finds the picture files of monsters, trainers and the player, colours them, and keeps the
 * results. The sprite methods choose a path and a palette and pass both to getImage, which hands
 * out a handle around a baked picture. When it is time to draw, of() gets that picture back from
 * the handle, and the fade, grey and black methods ask the same cache for another colouring of its
 * file. The cache is emptied when assets are invalidated or the colours' revision changes;
 * pictures still held elsewhere live on through their shared pointers.
 */
#include "battle/picture/BattlePictures.h"

#include <algorithm>
#include <unordered_map>

#include "base/Logger.h"
#include "base/Method.h"
#include "battle/records/Trainer.h"
#include "core/Assets.h"
#include "core/Data.h"
#include "kirvane/Monster.h"
#include "render/ImageHandle.h"
#include "render/color/PaletteFX.h"

namespace kirvane {
namespace {

// As records hold a picture. To mods it is one like any other.
class BakedHandle : public ImageHandle {
 public:
  // The base class is built before the member, so `baked` is still whole when its image is read,
  // although the member then moves it away.
  explicit BakedHandle(BattlePictures::Picture baked) : ImageHandle(baked->image), picture(std::move(baked)) {}
  const BattlePictures::Picture picture;
};

Trainer baseOf(const Table& data, const Trainer& trainer) {
  return Trainer(Data(data).trainers().get(Value(trainer.basePic())));
}

// An imported picture has blank room round it, and stands on the ground only without.
void measureMargins(const PixelData& pixels, BakedPicture& picture) {
  // The margins start at the full size, which is what a wholly transparent picture keeps. Each row
  // is read up to its first visible pixel: the last row that has one sets the bottom margin, and
  // the leftmost such pixel sets the left one. In a picture 56 high whose lowest visible row is
  // 50, `padBottom` is 56 - 1 - 50 = 5.
  picture.padBottom = pixels.height();
  picture.padLeft = pixels.width();
  for (int y = 0; y < pixels.height(); y++) {
    for (int x = 0; x < pixels.width(); x++) {
      if (pixels.at(x, y).alpha == 0) continue;
      picture.padBottom = pixels.height() - 1 - y;
      picture.padLeft = std::min(picture.padLeft, x);
      break;
    }
  }
}

BattlePictures::Picture bake(BakedPicture picture) try {
  PixelData pixels = Assets::imageData(picture.path);
  if (picture.colors) pixels = recolored(std::move(pixels), *picture.colors);
  const std::string resolved = Assets::resolve(picture.path);
  // The resolved path decides, as that is where the file really comes from. For other files
  // nothing is measured.
  if (resolved.starts_with("assets/generated/") || resolved.starts_with("save/mod-derived/"))
    measureMargins(pixels, picture);
  // Before there is a window the picture is kept without an image; get() throws such builds out
  // and bakes anew once graphics are ready.
  if (Graphics::ready()) picture.image = Image(pixels);
  return std::make_shared<const BakedPicture>(std::move(picture));
} catch (const Error& error) {
  Logger::warn("a battle goes without its picture %s: %s", picture.path, error.what());
  return nullptr;
}

// By path, and then by the colours themselves: one name stands for other colours in another mode, and a running battle
// keeps the old ones.
class BakedPictures {
 public:
  static BakedPictures& all() {
    static BakedPictures pictures;
    return pictures;
  }

  BattlePictures::Picture get(const std::string& path, const std::optional<ShadePalette>& colors, bool trueColor) {
    // This both stores the new revision and compares the old one with it. It has to come before
    // the reference below is taken, since clearing the map would leave that dangling.
    if (std::exchange(colorsRevision_, PaletteFX::colorsRevision()) != PaletteFX::colorsRevision()) clear();
    OfPath& known = byPath_[path];
    // A file that failed is not read again, in whatever colours, until the cache is cleared. So
    // the warning comes once and not with every frame.
    if (known.unreadable) return nullptr;
    // Those from before the window, or from one that is gone.
    if (Graphics::ready()) std::erase_if(known.builds, [](const auto& build) { return !build->image; });
    // `trueColor` is a part of the key although it does not change the pixels: variantOf goes by
    // it to leave such a picture alone.
    for (const auto& build : known.builds)
      if (build->colors == colors && build->trueColor == trueColor) return build;
    const auto made = bake({.path = path, .colors = colors, .trueColor = trueColor});
    known.unreadable = !made;
    if (made) known.builds.push_back(made);
    return made;
  }

  void clear() { byPath_.clear(); }

 private:
  struct OfPath {
    std::vector<BattlePictures::Picture> builds;
    bool unreadable = false;
  };
  BakedPictures() {
    // Registered on the first use, and only once, as there is a single instance.
    Assets::registerCache({.invalidate = BattlePictures::invalidate, .release = BattlePictures::invalidate});
  }
  std::unordered_map<std::string, OfPath> byPath_;
  unsigned colorsRevision_ = 0;
};

BattlePictures::Picture variantOf(const BattlePictures::Picture& picture, const std::optional<ShadePalette>& colors) {
  // Without a path there is no file to bake from, and true colours are not to be replaced; both
  // come back as they are.
  if (picture->path.empty() || picture->trueColor || picture->colors == colors) return picture;
  const auto variant = BakedPictures::all().get(picture->path, colors, false);
  // If the other colouring cannot be made, the picture stays in the colours it has.
  return variant ? variant : picture;
}

std::optional<PicPalette> paletteOfPack(const std::string& name, const std::optional<ShadePalette>& colors) {
  if (!colors) return std::nullopt;
  return PicPalette{PaletteFX::usesGbcPack() ? "oxapp:" + name : name, *colors};
}

Side sideSeen(bool playerSide) {
  return playerSide ? Side::back : Side::front;
}

}  // namespace

Value BattlePictures::getImage(const std::optional<std::string>& path, const std::optional<PicPalette>& palette,
                               bool trueColor) {
  if (!path) return {};
  // If the colour mode does not honour true colours, the flag is dropped and the palette applies
  // after all. Where it stays, the palette is ignored.
  trueColor = trueColor && PaletteFX::honorsTrueColor();
  const Picture picture =
      BakedPictures::all().get(*path, palette && !trueColor ? std::optional(palette->colors) : std::nullopt, trueColor);
  return picture ? Held<BakedHandle>::make(picture).face() : Value();
}

void BattlePictures::invalidate() {
  BakedPictures::all().clear();
}

Value BattlePictures::monsterSprite(const Table& data, const Table& monster, bool playerSide) {
  const std::string species = Monster(monster).species();
  const SpritePath found = Sprites::path(data, species, sideSeen(playerSide), "battle", monster);
  return getImage(found.path, monPalette(data, species), found.trueColor);
}

Value BattlePictures::speciesSprite(const Table& data, const std::string& species, bool playerSide) {
  // A species that the data does not know gives nil before a path is looked for.
  if (Data(data).species().get(Value(species)).absent()) return {};
  const SpritePath found = Sprites::path(data, species, sideSeen(playerSide));
  const auto gray = paletteOfPack(PaletteFX::monPalName(data, species, true), PaletteFX::monPal(data, species, true));
  return getImage(found.path, gray, found.trueColor);
}

Value BattlePictures::playerSprite(const Table& data, Side side, const PlayerPicOptions& options) {
  const SpritePath found = Sprites::playerPath(data, side, options);
  return getImage(found.path, namedPalette(data, PALETTE_OF_PEOPLE), found.trueColor);
}

Value BattlePictures::trainerSprite(const Table& data, const Table& trainer, const std::string& oppClass,
                                    int partyIndex) {
  return getImage(trainerPicPath(data, trainer, oppClass, partyIndex), trainerPalette(data, trainer),
                  trainerTrueColor(data, trainer));
}

std::optional<PicPalette> BattlePictures::monPalette(const Table& data, const std::string& species) {
  return paletteOfPack(PaletteFX::monPalName(data, species), PaletteFX::monPal(data, species));
}

std::optional<PicPalette> BattlePictures::namedPalette(const Table& data, const std::string& name) {
  return paletteOfPack(name, PaletteFX::pal(data, name));
}

// A mod's trainer may wear the colours of its walker on the map.
std::optional<PicPalette> BattlePictures::trainerPalette(const Table& data, const Table& trainer) {
  const Value source = Trainer(trainer).paletteSource();
  if (source.truthy())
    if (const auto own = PaletteFX::spriteObp(Table::make({{"paletteSource"_n, source}}), Trainer(trainer).id()))
      return PicPalette{formatText("trainer:%s:%s", source.shown(), own->group), own->colors};
  return namedPalette(data, PALETTE_OF_PEOPLE);
}

std::optional<std::string> BattlePictures::trainerPicPath(const Table& data, const Table& trainer,
                                                          const std::string& oppClass, int partyIndex) {
  // The third edition's pair of villains share the class of their team, but not its picture.
  constexpr int FIRST_PARTY_OF_DUO = 42;
  // Party 41 of this class still shows the class's own picture, party 42 and those after it the
  // pair's.
  const bool duo = oppClass == "OPP_CORVAX" && partyIndex >= FIRST_PARTY_OF_DUO;
  const Trainer own(trainer);
  // The first path that is not empty wins: the pair's, then the trainer's own, then that of the
  // trainer whose picture it is based on.
  for (const std::string& path : {duo ? own.picVeskaDorrin() : "", own.pic(), baseOf(data, own).pic()})
    if (!path.empty()) return path;
  return std::nullopt;
}

bool BattlePictures::trainerTrueColor(const Table& data, const Table& trainer) {
  const Trainer own(trainer);
  // Only a missing flag is looked up in the base; a trainer's own false stands.
  return (own.trueColor().absent() ? baseOf(data, own) : own).trueColor().truthy();
}

BattlePictures::Picture BattlePictures::of(const Value& handle) {
  const Image image = ImageHandle::imageOf(handle);
  if (!image) return nullptr;
  const auto* ours = objectOf<BakedHandle>(handle);
  // An image that was not baked here is wrapped without a path or colours, and so the methods
  // below give it back unchanged.
  return ours ? ours->picture : std::make_shared<const BakedPicture>(BakedPicture{image});
}

BattlePictures::Picture BattlePictures::fadeImage(const Picture& picture, const std::optional<ShadeMap>& map) {
  // The map is applied to the colours that the picture has now, or to the greys if it has none.
  // Fading therefore has to start from the unfaded picture each time, or the maps would add up.
  return map ? variantOf(picture, PaletteFX::permute(picture->colors.value_or(PaletteFX::GRAYS), map)) : picture;
}

BattlePictures::Picture BattlePictures::grayImage(const Picture& picture) {
  // No colours means the file's own pixels, as bake() then skips the recolouring.
  return variantOf(picture, std::nullopt);
}

BattlePictures::Picture BattlePictures::blackImage(const Table& data, const Picture& picture) {
  const auto black = blackoutColors(data);
  return black ? variantOf(picture, black) : picture;
}

std::optional<ShadePalette> BattlePictures::packColors(const Table& data, std::string_view name) {
  const auto own = readPalette(PaletteFX::pack(data).table("palettes"_n).get(Value(name)));
  // In this mode the pack's entry is final. In others the mode's colours come first, and the
  // pack's serve only where the mode has none.
  if (PaletteFX::usesCorselCgb()) return own;
  const auto ofMode = PaletteFX::pal(data, name);
  return ofMode ? ofMode : own;
}

std::optional<ShadePalette> BattlePictures::blackoutColors(const Table& data) {
  // Checked in the pack itself, because packColors could otherwise answer with the mode's colours
  // for a pack that has no such entry. Without one, blackImage leaves the picture as it is.
  if (PaletteFX::pack(data).table("palettes"_n).get("BLACK"_n).absent()) return std::nullopt;
  return packColors(data, "BLACK");
}

}  // namespace kirvane
