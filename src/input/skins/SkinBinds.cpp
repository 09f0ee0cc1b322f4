/*
 * Turns bind texts into what a control presses, and pad areas into eight controls each. `setBind`
 * is the one place where a text is sorted into buttons, hotkeys and keys; `newControl` and
 * `describeBind` both go through it. The two ways of splitting an area share `partOfArea` and
 * differ in geometry: sectors all keep the area's box and are told apart by angle with
 * `sectorHit`, while directional cells get boxes of their own.
 */
#include "input/skins/SkinBinds.h"

#include <algorithm>
#include <map>
#include <numbers>

#include "base/text/Ascii.h"
#include "base/text/Join.h"

namespace kirvane {

namespace {

constexpr double SECTOR_SPAN = std::numbers::pi / 4;
constexpr size_t MOST_BINDS = 32;  // of one control: each is pressed, and a key may save the game

const std::map<std::string, const char*> HOTKEYS{{"overlay_next", skinAction::NEXT_PAGE},
                                                 {"overlay_previous", skinAction::PREVIOUS_PAGE},
                                                 {"menu_toggle", skinAction::MENU},
                                                 {"reset", skinAction::SOFT_RESET},
                                                 {"hold_fast_forward", skinAction::HOLD_FAST_FORWARD},
                                                 {"fast_forward", skinAction::HOLD_FAST_FORWARD},
                                                 {"toggle_fast_forward", skinAction::TOGGLE_FAST_FORWARD},
                                                 {"screenshot", "screenshot"},
                                                 {"pause_toggle", "pause"},
                                                 {"exit_emulator", "quit"}};

// A prefix with nothing behind it names no key.
std::optional<std::string> keyNamedBy(const std::string& piece) {
  for (std::string_view prefix : {"key:", "retrok_"})
    if (piece.starts_with(prefix) && piece.size() > prefix.size()) return piece.substr(prefix.size());
  return std::nullopt;
}

// The part of an area that lies this way from its middle, with nothing of the area's pictures.
SkinControl partOfArea(const SkinControl& base, const BySide<std::string>& names, int right, int down) {
  std::vector<std::string> pressed;
  if (right != 0) pressed.push_back(names[right < 0 ? Button::left : Button::right]);
  if (down != 0) pressed.push_back(names[down < 0 ? Button::up : Button::down]);
  // A side may be named "" to press nothing. To the right and up, the usual names give "right|up";
  // with an empty "up" just "right" is left, and with both empty the part becomes "nul".
  std::erase(pressed, "");
  // `newControl` takes full sizes and halves them, so the ranges are doubled here. `abs` makes a
  // negative range positive.
  SkinControl part = newControl(pressed.empty() ? "nul" : joinedBy("|", pressed), {base.x, base.y},
                                2 * std::abs(base.rangeX), 2 * std::abs(base.rangeY));
  part.rangeMod = base.rangeMod;
  part.alphaMod = base.alphaMod;
  part.pixelCoords = base.pixelCoords;
  part.movable = base.movable;
  part.exclusive = base.exclusive;
  return part;
}

}  // namespace

std::vector<std::string> trimmedPieces(std::string_view text, std::string_view separators) {
  std::vector<std::string> pieces;
  for (size_t from = 0; from < text.size();) {
    const size_t to = std::min(text.find_first_of(separators, from), text.size());
    if (const auto piece = trimmed(text.substr(from, to - from)); !piece.empty()) pieces.emplace_back(piece);
    from = to + 1;
  }
  return pieces;
}

// The text is kept as it was given, while the lists come from its lower-case form. Pieces that
// name nothing are skipped: "A|foo|key:Space" gives button a and key "space". The lists are
// emptied first, so a control can be bound again.
void setBind(SkinControl& control, const std::string& spec) {
  control.spec = spec;
  control.buttons.clear();
  control.hotkeys.clear();
  control.keys.clear();
  for (const std::string& piece : trimmedPieces(lowerCase(spec), "|")) {
    // Counts what was recognized, so unknown pieces don't use up the limit.
    if (control.buttons.size() + control.hotkeys.size() + control.keys.size() == MOST_BINDS) break;
    if (const auto key = keyNamedBy(piece))
      control.keys.push_back(*key);
    else if (const auto button = buttonNamed(piece))
      control.buttons.push_back(*button);
    else if (HOTKEYS.contains(piece))
      control.hotkeys.push_back(HOTKEYS.at(piece));
  }
}

std::string describeBind(const std::string& spec) {
  SkinControl control;
  setBind(control, spec);
  if (control.decorative()) return "decoration";
  std::vector<std::string> parts;
  for (Button button : control.buttons) parts.push_back("GB " + upperCase(buttonName(button)));
  // Hotkeys appear as the action they lead to: "menu_toggle" is described as "menu".
  parts.insert(parts.end(), control.hotkeys.begin(), control.hotkeys.end());
  for (const std::string& key : control.keys) parts.push_back("key " + key);
  return joinedBy(" + ", parts);
}

SkinControl newControl(const std::string& spec, Point middle, double width, double height, SkinControl::Shape shape) {
  SkinControl control{.x = middle.x, .y = middle.y, .rangeX = width / 2, .rangeY = height / 2, .shape = shape};
  setBind(control, spec);
  return control;
}

std::optional<BySide<std::string>> areaDefaults(std::string_view kind) {
  // In the order of `PAD_SIDES`: x is up, b down, y left and a right.
  if (kind == "abxy_area") return BySide<std::string>{"x", "b", "y", "a"};
  if (kind != "dpad_area" && kind != "analog_left" && kind != "analog_right") return std::nullopt;
  return BySide<std::string>{"up", "down", "left", "right"};
}

std::vector<SkinControl> expandSectors(const SkinControl& base, const BySide<std::string>& names) {
  // The order must match the numbers that `sectorHit` works out: y grows downwards, so rising
  // angles run clockwise from the right.
  constexpr std::pair<int, int> WAYS[] = {{1, 0}, {1, 1}, {0, 1}, {-1, 1}, {-1, 0}, {-1, -1}, {0, -1}, {1, -1}};
  std::vector<SkinControl> sectors;
  for (const auto& [right, down] : WAYS) {
    SkinControl& sector = sectors.emplace_back(partOfArea(base, names, right, down));
    sector.sector = static_cast<int>(sectors.size());
    sector.shape = base.shape;
    sector.reach = base.reach;
    sector.areaKind = base.areaKind;
    sector.areaNames = names;
  }
  return sectors;
}

// Each sector is 45 degrees wide and centred on its direction; adding 0.5 before `floor` rounds to
// the nearest one. Straight up, (0, -1), is -2 eighths of a turn, which becomes 6 and so sector 7.
// Straight left can come out as 4 or -4, and both give sector 5.
bool sectorHit(int sector, double dx, double dy) {
  const double turns = std::floor(std::atan2(dy, dx) / SECTOR_SPAN + 0.5);
  return (turns < 0 ? turns + 8 : turns) + 1 == sector;
}

std::vector<SkinControl> expandDirectional(const SkinControl& base, const BySide<std::string>& names) {
  std::vector<SkinControl> cells;
  for (int down = -1; down <= 1; down++) {
    for (int right = -1; right <= 1; right++) {
      if (right == 0 && down == 0) continue;
      SkinControl& cell = cells.emplace_back(partOfArea(base, names, right, down));
      cell.rangeX /= 3;
      cell.rangeY /= 3;
      // Neighbouring middles lie one cell's width apart. An area at x 0.5 with range 0.3 has cells
      // of range 0.1, and the right one, at 0.7, ends at 0.8 like the area.
      cell.x += right * 2 * cell.rangeX;
      cell.y += down * 2 * cell.rangeY;
      // A cell is a third as large, and still reaches as far beyond the area.
      const BySide<bool> outward{down<0, down> 0, right<0, right> 0};
      for (Button side : PAD_SIDES)
        if (outward[side]) cell.reach[side] = 1 + 3 * (base.reach[side] - 1);
    }
  }
  return cells;
}

// Looks at decoded pictures and not at their paths, so it must be asked after they are loaded, and
// a picture that couldn't be loaded counts as none.
bool isBare(const SkinPage& page) {
  return pageOrient(page) && !page.image && std::ranges::none_of(page.controls, [](const SkinControl& each) {
           const auto leads = [&](const char* action) { return std::ranges::count(each.hotkeys, action) > 0; };
           return each.image || leads(skinAction::NEXT_PAGE) || leads(skinAction::PREVIOUS_PAGE);
         });
}

}  // namespace kirvane
