#pragma once
#include <array>
#include <memory>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "host/Geometry.h"
#include "host/graphics/Image.h"
#include "input/Button.h"

// A controller skin dresses the window as a controller: pages, each a picture with regions to touch and a place for the
// game. All three file formats are read into these structs. Places and sizes on a page are fractions of its box, and an
// empty text is one that isn't there. A copy of a skin shares only the decoded pictures with it.

namespace kirvane {

class Value;

struct SkinImage : Image {
  SkinImage(const Image& image, bool opaque) : Image(image), opaque(opaque) {}
  bool opaque;  // nothing shows through it anywhere
};
using SkinPicture = std::shared_ptr<const SkinImage>;

// The first four buttons are the directions, and index what is kept for each side.
inline constexpr Button PAD_SIDES[] = {Button::up, Button::down, Button::left, Button::right};
template <class T>
struct BySide : std::array<T, 4> {
  T& operator[](Button side) { return this->at(static_cast<size_t>(side)); }
  const T& operator[](Button side) const { return this->at(static_cast<size_t>(side)); }
};
constexpr bool isHorizontal(Button side) {
  return side == Button::left || side == Button::right;
}

enum class Orient { portrait, landscape, any };
inline constexpr Orient ORIENTATIONS[] = {Orient::portrait, Orient::landscape};
const char* orientName(Orient orient);
constexpr Orient orientOf(double width, double height) {
  return width > height ? Orient::landscape : Orient::portrait;
}

struct SkinControl {
  enum class Shape { rect, radial };
  using Target = std::variant<std::string, double>;  // a page's name, or its position

  bool decorative() const { return buttons.empty() && hotkeys.empty() && keys.empty(); }
  Rect bounds() const { return {x - rangeX, y - rangeY, 2 * rangeX, 2 * rangeY}; }

  std::string spec = "nul";  // the bind text; `setBind` makes the three lists of it
  std::vector<Button> buttons;
  std::vector<std::string> hotkeys, keys;

  double x = 0.5, y = 0.5;  // of its middle
  double rangeX = 0.05, rangeY = 0.05;
  Shape shape = Shape::rect;
  double rangeMod = 1;  // widens it once it is held
  double alphaMod = 1;  // of its picture while it is held, unless it has one for that
  BySide<double> reach{1, 1, 1, 1};
  std::string imagePath, pressedImagePath;
  SkinPicture image, pressedImage;
  std::optional<Target> nextTarget;
  bool movable = false, exclusive = false;  // mean nothing to us, and are kept for the programs that know them

  int sector = 0;  // from 1 to 8 when it is one direction of a pad area
  std::string areaKind;
  std::optional<BySide<std::string>> areaNames;
  bool pixelCoords = false;  // of the page's picture; only until the skin is loaded
};

struct SkinPage {
  static constexpr double PORTRAIT_ASPECT = 9.0 / 16, LANDSCAPE_ASPECT = 16.0 / 9;
  static constexpr Rect WHOLE{0, 0, 1, 1};

  bool placesGame() const { return viewport || fitsRemainder; }

  std::string name;
  std::string imagePath;
  SkinPicture image;
  std::string pdfPath, rasterData, rasterName;  // artwork that came as a document, and the picture found in it

  bool fullScreen = true;
  bool pixelCoords = false;
  double rangeMod = 1, alphaMod = 1;
  double aspect = LANDSCAPE_ASPECT;
  bool aspectFromCfg = false, aspectFromImage = false;
  std::optional<Orient> orient;
  std::string anchor;  // "top", "bottom", "left" or "right"
  Rect rect = WHOLE;   // the part of the fitted box that is the page

  std::optional<Rect> viewport;
  bool viewportFill = false;
  bool fitsRemainder = false;  // the game takes the largest strip beside the page
  std::vector<SkinControl> controls;
};

enum class SkinFormat { native, retroarch, delta };
enum class SkinSource { user, bundled };

struct SkinRecord {
  // No file may ask for more; a page's count includes what its pad areas become.
  static constexpr size_t MOST_PAGES = 64, MOST_CONTROLS = 512;

  void warn(const std::string& text);  // each text once

  std::string id, name, author, notes;
  std::string root, configPath;
  SkinFormat format = SkinFormat::native;
  std::vector<SkinPage> pages;
  std::vector<std::string> warnings;
  std::vector<std::string> pdfFiles;
};

// One blank page, with the game in its upper half.
SkinRecord newSkin(const std::string& id = "new_skin");

// The way of holding the window that a page is for: what it says, else what its name says. Never `any`.
std::optional<Orient> pageOrient(const SkinPage& page);
bool hasOrientPair(const SkinRecord& skin);

// Every picture that it names, once.
std::vector<std::string> assetPaths(const SkinRecord& skin);

// A number of a skin's file, which may be spelled as a text. What is too large to reckon with is absent and what is too
// small is 0, so that all we make of them stays finite and can be written again.
std::optional<double> skinNumber(const Value& value);

}  // namespace kirvane
