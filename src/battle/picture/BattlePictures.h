#pragma once
#include <memory>
#include <optional>
#include <string>

#include "base/Value.h"
#include "host/graphics/Image.h"
#include "kirvane/Sprites.h"
#include "render/color/Shades.h"

namespace kirvane {

struct PicPalette {
  std::string name;
  ShadePalette colors;
};

// A monster's or a trainer's picture with its colours baked in. It remembers what it was made of, so that its variants
// can be made for as long as anybody holds it.
struct BakedPicture {
  Image image;
  std::string path;  // as it was asked for; empty for a picture that a mod has made
  std::optional<ShadePalette> colors;
  bool trueColor = false;
  int padBottom = 0, padLeft = 0;  // the blank rows and columns round an imported picture
};

// The pictures of battles, kept from one to the next. They are given as a battle's records hold them: a handle, or
// absent where there is no path or the file cannot be read, which is logged once. No window is needed to ask for one.
class BattlePictures {
 public:
  static constexpr const char* PALETTE_OF_PEOPLE = "ZEZADIR";

  static Value getImage(const std::optional<std::string>& path, const std::optional<PicPalette>& palette,
                        bool trueColor = false);
  static void invalidate();  // which a change of the colours or of the mods brings about by itself

  // The back on the player's side, the front on the enemy's.
  static Value monsterSprite(const Table& data, const Table& monster, bool playerSide);
  // In grey, for one that has taken this species' shape.
  static Value speciesSprite(const Table& data, const std::string& species, bool playerSide);
  static Value playerSprite(const Table& data, Side side, const PlayerPicOptions& options);
  static Value trainerSprite(const Table& data, const Table& trainer, const std::string& oppClass, int partyIndex = 1);

  static std::optional<PicPalette> monPalette(const Table& data, const std::string& species);
  static std::optional<PicPalette> namedPalette(const Table& data, const std::string& name);
  static std::optional<PicPalette> trainerPalette(const Table& data, const Table& trainer);
  static std::optional<std::string> trainerPicPath(const Table& data, const Table& trainer, const std::string& oppClass,
                                                   int partyIndex = 1);
  static bool trainerTrueColor(const Table& data, const Table& trainer);

  // For drawing. Null for what is no picture, or one that is gone.
  using Picture = std::shared_ptr<const BakedPicture>;
  static Picture of(const Value& handle);
  // Each gives the picture itself where it has no such variant.
  static Picture fadeImage(const Picture& picture, const std::optional<ShadeMap>& map);
  static Picture grayImage(const Picture& picture);
  static Picture blackImage(const Table& data, const Picture& picture);

  // A palette of the pack as battles take it: as the mode has it, except in the third edition's hardware colours.
  static std::optional<ShadePalette> packColors(const Table& data, std::string_view name);
  static std::optional<ShadePalette> blackoutColors(const Table& data);  // none where the pack has none
};

}  // namespace kirvane
