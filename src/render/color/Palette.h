#pragma once
#include <span>
#include <string>
#include <string_view>

#include "core/PaletteZone.h"

namespace kirvane {

struct PaletteEntry {
  std::string name;
  std::string colors;  // 24 hexadecimal digits, the darkest colour first
};

struct PaletteCollection {
  std::string name;
  std::vector<PaletteEntry> palettes;
};

struct CatalogueItem {
  std::string name, pack, id;
};

struct PaletteCategory {
  std::string key, name;
  std::vector<CatalogueItem> palettes;
};

struct MonoColour {
  std::string_view label;
  Rgb color;
};

// The four-colour ramps that a player may lay over the whole picture, by the ids that the option `palette` holds:
// "p:" and a collection's name, "/" and a palette's name; or "m:" and one colour, which is darkened in three steps.
class Palette {
 public:
  static const std::array<MonoColour, 18> MONO_COLOURS;

  static std::string packId(std::string_view collection, std::string_view name);
  static std::string monoId(Rgb color);
  static std::optional<std::string> label(std::string_view id);
  static std::optional<ShadePalette> ramp(std::string_view id);    // lightest first
  static std::optional<ShadePalette> swatch(std::string_view id);  // darkest first
  static ShadePalette monoRamp(Rgb color);

  // What the picker lists. These stay good until `invalidate`.
  static const std::vector<PaletteCollection>& packs();
  static const std::array<PaletteCategory, 3>& categories();  // "full", "single" and "grey", also when empty
  static const PaletteCategory* category(std::string_view key);
  static const PaletteEntry* findPack(std::string_view collection, std::string_view name);
  struct Place {
    std::string category;
    int position = 1;  // counted from 1
  };
  static std::optional<Place> locate(std::string_view id);
  static void invalidate();

  // How a palette finds its category.
  struct HueChroma {
    double hue = 0;  // in degrees
    int chroma = 0;
  };
  static std::optional<ShadePalette> unhex(std::string_view colors);  // in the order of the text
  static HueChroma hueChroma(Rgb color);
  static double hueArc(std::span<const double> hues);  // the narrowest that holds them all
  static std::string_view categoryOf(const ShadePalette& colors);
};

}  // namespace kirvane
