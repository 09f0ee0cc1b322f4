#pragma once
#include <span>
#include <string_view>

#include "render/color/Shades.h"

namespace kirvane {

// The second generation's colour. Its sheets are grey as well, but each draw is coloured at once, through a shader that
// holds four colours:
//
//   const GbcPalette::With colors(palette);
//   Graphics::draw(sheet, quad, at);
//
// The player's colour mode, their own ramp and the palette byte of an effect change what a palette draws as. All three
// last for the process. Main thread only.
class GbcPalette {
 public:
  static constexpr ShadePalette DMG_SHADES{{{255, 255, 255}, {170, 170, 170}, {85, 85, 85}, {0, 0, 0}}};
  static constexpr ShadePalette CLASSIC_SHADES{{{155, 188, 15}, {139, 172, 15}, {48, 98, 48}, {15, 56, 15}}};

  // Modes, by the ids that the option `color` holds.
  static constexpr std::array<std::string_view, 3> MODES{"gbc", "dmg", "classic"};
  static constexpr std::string_view CUSTOM_MODE = "custom";  // not in the cycle
  static std::string_view mode();
  static std::string_view setMode(std::string_view id);  // an unknown one means "gbc"
  static std::string_view cycle(int step = 1);           // and no more ramp
  static std::string_view modeLabel(std::string_view id = mode());
  static std::string_view applyOptions(const Table& options);
  static bool showsTrueColor() { return mode() == MODES[0]; }

  static const std::optional<ShadePalette>& customRamp();  // replaces every palette, in every mode
  static void setCustomRamp(const std::optional<ShadePalette>& ramp);
  // Counts the changes of mode and ramp. Whoever keeps baked colours bakes anew when it has moved on.
  static unsigned revision();

  static ShadePalette resolve(const ShadePalette& palette);  // by the ramp and the mode
  static std::optional<ShadePalette> presentColors();        // what the finished frame goes through

  // The palette byte: two bits for each colour, the first lowest, that say which shade it shows.
  static constexpr uint8_t BGP_IDENTITY = 0xE4;
  static ShadeMap bgpShades(uint8_t byte = BGP_IDENTITY);
  static ShadePalette remap(const ShadePalette& palette, uint8_t byte);
  static uint8_t setBgp(uint8_t byte);  // gives the one before, which the caller puts back
  // The same for a scope.
  class Byte {
   public:
    explicit Byte(uint8_t byte) : before_(setBgp(byte)) {}
    ~Byte() { setBgp(before_); }
    Byte(const Byte&) = delete;

   private:
    uint8_t before_;
  };

  // For fills beside the shader: what a shade, from 0 to 3, draws as now.
  static Rgb color(const ShadePalette& palette, int shade);

  // All of these are false where shaders cannot be built; sheets then stay grey.
  static bool available();
  static bool use(const ShadePalette& palette);     // with the ramp, the mode and the byte
  static bool useRaw(const ShadePalette& palette);  // as it is
  static void clear();

  // Binds a palette for a scope, and then brings back the shader before it, with its colours.
  class With {
   public:
    enum Kind { resolved, raw };
    explicit With(const ShadePalette& palette, Kind kind = resolved);
    ~With();
    With(const With&) = delete;

   private:
    Shader before_;
    ShadePalette colorsBefore_;
  };

  // A palette byte for a finished picture, which has colours and no shades any more. A colour that two palettes share
  // follows the earlier one; those of objects stay.
  static constexpr size_t REMAP_MAX = 32;
  static constexpr float REMAP_TOLERANCE = (3 / 255.f) * (3 / 255.f);
  struct RemapTable {
    std::array<Rgb, REMAP_MAX> from{}, to{};
    int count = 0;
    int ambiguous = 0;  // colours that a later palette would have sent elsewhere
  };
  using Palettes = std::span<const ShadePalette>;
  static RemapTable remapTable(Palettes backgrounds, uint8_t byte, Palettes objects);
  static std::optional<int> useRemap(Palettes backgrounds, uint8_t byte, Palettes objects);  // gives `ambiguous`
};

}  // namespace kirvane
