#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "render/color/Shades.h"

namespace kirvane {

class StateStack;

// Which canvas is being filled. What is marked in neither is dropped.
enum class Pass { none, ui, world };

// Something to draw again over the coloured canvas, so that it keeps colours of its own.
struct SpriteRedraw {
  Image image;
  std::optional<Rect> quad;  // a part of the picture, or all of it
  double x = 0, y = 0;
  double scaleX = 1;                   // -1 mirrors it, and x is then its right edge
  std::optional<ShadePalette> colors;  // to remap it through; without, it shows as it is
  bool keyed = false;                  // its lightest shade is see-through
};

// The colours that a sprite sheet is baked with, and a name that no other such colours have.
struct ObjectPalette {
  ShadePalette colors;
  std::string group;
};

// Cells of one block that share a tile with others, but not its colours: they draw a copy in a spare slot of the atlas.
struct TileAlias {
  int block = 0;
  std::vector<int> cells;
  int tile = 0, alias = 0, group = 0;
};

using GroupColors = std::array<ShadePalette, 8>;

// The first generation's colour. Screens draw in four greys and name rectangles with a palette each, their zones; the
// frame is coloured when it is composed. This holds the player's colour mode, finds palettes by name, and keeps what a
// frame has marked. `data` is the dataset, which may be absent. Main thread only.
class PaletteFX {
 public:
  static constexpr ShadePalette GRAYS{{{255, 255, 255}, {170, 170, 170}, {85, 85, 85}, {0, 0, 0}}};
  static constexpr ShadePalette CLASSIC{{{155, 188, 15}, {139, 172, 15}, {48, 98, 48}, {15, 56, 15}}};
  static constexpr ShadePalette GBC_BG{{{255, 255, 255}, {255, 132, 132}, {148, 58, 58}, {0, 0, 0}}};
  static constexpr ShadePalette GBC_BG_TULM{{{255, 255, 255}, {99, 165, 255}, {0, 0, 255}, {0, 0, 0}}};
  static constexpr ShadePalette GBC_OBJ{{{255, 255, 255}, {123, 255, 49}, {0, 132, 0}, {0, 0, 0}}};
  static constexpr ShadePalette GBC_OBJ_TULM = GBC_BG;
  static constexpr ShadePalette OBP0_SHADES{{{255, 255, 255}, {255, 255, 255}, {170, 170, 170}, {0, 0, 0}}};
  static constexpr ShadeMap INV_MAP{3, 2, 1, 0}, DARK_BGP{2, 3, 3, 3};

  // A session tells where to look for the palette picker. Its end, which Assets::releaseSession brings about, forgets
  // that, the darkness and what was marked; the mode and the ramp stay.
  static void beginSession(const StateStack& stack);
  static void endSession();

  // Modes, by the ids that the option `colors` holds.
  static constexpr std::array<std::string_view, 7> MODES{"ogoxa", "gbc", "oxapp", "og", "og_inv", "gbc_inv", "classic"};
  static std::string_view mode();
  static void setMode(std::string_view id);  // an unknown one means "gbc"
  static std::string_view cycleMode();
  static std::string modeLabel(std::string_view id = mode());
  static bool usesGbcPack(std::string_view id = mode());    // ADVANCED: colours are baked for each tile and sprite
  static bool usesCorselCgb(std::string_view id = mode());  // the third edition's own hardware palettes
  static bool usesSpriteObp(std::string_view id = mode());  // all sprites wear one hardware palette
  static bool honorsTrueColor();
  static void applyOptions(const Table& options);

  // The player's own four colours, which replace every palette except while the picker is on top.
  static std::optional<ShadePalette> customRamp();
  static void setCustomRamp(const std::optional<ShadePalette>& ramp);
  static bool forcesRawGrays();
  static bool pickerActive();
  // The finished frame goes through one ramp, so whatever is drawn must stay grey until then.
  static bool forcesMono();
  // Counts the changes of mode, ramp and darkness. Whoever keeps baked colours bakes anew when it has moved on.
  static unsigned colorsRevision();

  // What a palette becomes on screen: the mode or the ramp, then this frame's shade map.
  static ShadePalette effectiveColors(const ShadePalette& colors);
  static ShadePalette permute(const ShadePalette& colors, const std::optional<ShadeMap>& map);
  static void setShadeMap(const std::optional<ShadeMap>& map);
  static std::optional<ShadeMap> shadeMap();
  static Color paperShade(const Table& data);

  // Palettes by name, as the edition and the mode have them.
  static Table pack(const Table& data);
  static std::optional<ShadePalette> pal(const Table& data, std::string_view name);
  static ShadePalette ogBg();
  static std::optional<ShadePalette> monPal(const Table& data, std::string_view species, bool transformed = false);
  static std::string monPalName(const Table& data, std::string_view species, bool transformed = false);
  static constexpr int FULL_BAR = 48, GREEN_FROM = 27, YELLOW_FROM = 10;  // an HP bar, in pixels
  static std::string_view barPalName(double hp, double maxHp, std::optional<double> pixels = std::nullopt);

  // Zones, from the first tile to the last one, both included. Without a palette there is no zone.
  static PaletteZone zone(const ShadePalette& colors, int tx1, int ty1, int tx2, int ty2);
  static std::optional<PaletteZone> zone(const std::optional<ShadePalette>& colors, int tx1, int ty1, int tx2, int ty2);
  static PaletteZone trueColorZone(int tx1, int ty1, int tx2, int ty2);
  static PaletteZone whole(const ShadePalette& colors);
  static std::optional<PaletteZones> wholeNamed(const Table& data, std::string_view name);
  // The modes of one colour need a zone to act on: a frame without any gets a grey one of 160 by 144 in them.
  static std::optional<PaletteZones> ensureZones(std::optional<PaletteZones> zones);

  // Turn the four greys into the colours last sent; the keyed one makes the lightest see-through. None where shaders
  // cannot be built.
  static Shader shader();
  static Shader keyedShader();
  static void sendColors(Shader shader, const ShadePalette& colors);  // as they become on screen
  static void sendShades(Shader shader, const ShadePalette& colors);  // as they are, for what is coloured again later

  // What one frame marks while it is drawn.
  static void setPass(Pass pass);
  static void setMarkOffset(double dx);  // added to the marks of the interface
  static void markTrueColor(double x, double y, double width, double height);
  static void clearTrueColor();  // and the offset
  static const PaletteZones& trueColorRects(Pass pass);
  static bool spriteRedrawPassActive();
  static void markSpriteRedraw(SpriteRedraw redraw);
  static void markUiSpriteRedraw(const Image& image, const std::optional<Rect>& quad, double x, double y);
  static void clearSpriteRedraws();
  static const std::vector<SpriteRedraw>& spriteRedraws();
  static const std::vector<SpriteRedraw>& uiSpriteRedraws();

  // Baked colours, which no shade map reaches: on a dark map they are darkened here. None of these asks for the mode.
  static bool setDarkWorld(bool on);  // true when that is a change
  static bool darkWorld();
  static std::string darkKey();
  static ObjectPalette darkObp(ObjectPalette palette);
  static constexpr int ROOF_GROUP = 6, TEXT_GROUP = 7;
  static bool hasWorldTileset(std::string_view tileset);
  static std::optional<int> worldGroupAt(std::string_view tileset, std::string_view mapId, int tile);
  static std::optional<GroupColors> worldGroupColors(const Table& data, std::string_view tileset,
                                                     std::string_view mapId,
                                                     std::optional<int> playerCellY = std::nullopt);
  static std::vector<TileAlias> tileAliases(std::string_view mapId);
  // The seed picks the colours of a sheet that has none of its own, the same ones each time.
  static std::optional<ObjectPalette> spriteObp(const Table& spriteDef, std::string_view seed);
  static ObjectPalette ogObj();
  static ObjectPalette dmgObj();
};

}  // namespace kirvane
