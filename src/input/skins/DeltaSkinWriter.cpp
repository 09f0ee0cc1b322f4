/*
 * Turns a SkinRecord into the description table of a Delta package and lists the picture files
 * that must go beside it. build picks one page for each orientation and has buildRepresentation
 * describe it, which asks outputInputs what a control presses and itemObject where it lies. Frames
 * are placed in a fixed mapping size, upright or wide, and rounded to whole units. Assets and
 * warnings gather in the one Built that is handed down.
 */
#include <algorithm>
#include <map>

#include "base/text/Ascii.h"
#include "input/skins/DeltaSkin.h"
#include "input/skins/SkinBinds.h"
#include "input/skins/SkinGeometry.h"

namespace kirvane {

namespace {

constexpr Rect UPRIGHT_MAPPING{0, 0, 1080, 1920}, WIDE_MAPPING{0, 0, 1920, 1080}, HANDHELD_SCREEN{0, 0, 160, 144};

// Halves go up on both sides of zero, 2.5 to 3 and -2.5 to -2, where std::round would give -3.
double nearestWhole(double number) {
  return std::floor(number + 0.5);
}

Table frameObject(const Rect& frame) {
  return Table::make({{"x"_n, nearestWhole(frame.x)},
                      {"y"_n, nearestWhole(frame.y)},
                      {"width"_n, nearestWhole(frame.width)},
                      {"height"_n, nearestWhole(frame.height)}});
}

// Empty for what a package can't hold. An area's first sector stands for all of it.
Table outputInputs(const SkinControl& control) {
  static const std::map<std::string, const char*> OUTPUT_HOTKEYS{
      {skinAction::MENU, "menu"},
      {skinAction::HOLD_FAST_FORWARD, "fastForward"},
      {skinAction::TOGGLE_FAST_FORWARD, "toggleFastForward"}};
  Table inputs = Table::make();
  // The later sectors give an empty table, which makes buildRepresentation leave them out.
  if (control.sector > 1) return inputs;
  // An area gives a table keyed by side, a plain control a list. A side whose name is no button is
  // left out.
  if (control.sector && control.areaNames) {
    for (Button side : PAD_SIDES)
      if (const auto button = buttonNamed(lowerCase((*control.areaNames)[side])))
        inputs.set(Value(buttonName(side)), buttonName(*button));
    return inputs;
  }
  for (Button button : control.buttons) inputs.append(buttonName(button));
  for (const std::string& action : control.hotkeys)
    if (OUTPUT_HOTKEYS.contains(action)) inputs.append(OUTPUT_HOTKEYS.at(action));
  return inputs;
}

Table itemObject(const SkinControl& control, const Table& inputs, const Rect& mapping) {
  const Rect frame = placedIn(mapping, control.bounds());
  Table item = Table::make({{"inputs"_n, inputs}, {"frame"_n, frameObject(frame)}});
  if (control.shape == SkinControl::Shape::radial) item.set("mask"_n, "circle");
  for (Button side : PAD_SIDES) {
    // Reach scales half the frame: 1.5 on a frame 200 wide extends that edge by (1.5 - 1) * 100 =
    // 50. A reach of 1 adds no key.
    const double half = (isHorizontal(side) ? frame.width : frame.height) / 2;
    if (control.reach[side] != 1)
      item.ensure("extendedEdges"_n).set(Value(DeltaSkin::EDGES[side]), nearestWhole((control.reach[side] - 1) * half));
  }
  return item;
}

Table buildRepresentation(const SkinPage& page, Orient orient, DeltaSkin::Built& built) {
  const Rect& mapping = orient == Orient::portrait ? UPRIGHT_MAPPING : WIDE_MAPPING;
  Table described =
      Table::make({{"mappingSize"_n, Table::make({{"width"_n, mapping.width}, {"height"_n, mapping.height}})},
                   {"translucent"_n, false}});
  for (const char* edge : DeltaSkin::EDGES) described.ensure("extendedEdges"_n).set(Value(edge), 0);
  Table items = described.ensure("items"_n);
  for (const SkinControl& control : page.controls) {
    // A control without inputs is dropped, with a warning if it had its own picture. The warning
    // is assigned, not appended, so it appears once however many controls cause it.
    if (const Table inputs = outputInputs(control); !inputs.empty())
      items.append(itemObject(control, inputs, mapping));
    else if (!control.imagePath.empty())
      built.warnings = {"per-button art is dropped: Delta keeps all art in one image"};
  }
  if (const std::string& path = page.imagePath; !path.empty()) {
    described.set("assets"_n, Table::make({{"small"_n, path}, {"medium"_n, path}, {"large"_n, path}}));
    // Pages may share a picture, which is listed once.
    if (std::ranges::count(built.assets, path) == 0) built.assets.push_back(path);
  }
  if (page.viewport)
    described.set("screens"_n,
                  Table::list({Table::make({{"inputFrame"_n, frameObject(HANDHELD_SCREEN)},
                                            {"outputFrame"_n, frameObject(placedIn(mapping, *page.viewport))}})}));
  return described;
}

}  // namespace

Result<DeltaSkin::Built> DeltaSkin::build(const SkinRecord& skin) {
  if (skin.pages.empty()) return Failure{"skin has no pages"};
  Built built;
  Table pages = Table::make();
  for (const SkinPage& page : skin.pages) {
    // An aspect of exactly 1 counts as landscape.
    const Orient orient = pageOrient(page).value_or(page.aspect < 1 ? Orient::portrait : Orient::landscape);
    // The first page of an orientation is the one used. Later ones are not built at all, so their
    // pictures and warnings stay out of the result.
    if (const Value name = orientName(orient); pages.get(name).absent())
      pages.set(name, buildRepresentation(page, orient, built));
  }
  const std::string id = skin.id.empty() ? "skin" : skin.id;
  const Table phone = Table::make({{"standard"_n, pages}, {"edgeToEdge"_n, pages}});
  built.info = Table::make({{"identifier"_n, "com.dravelin.skin." + id},
                            {"name"_n, skin.name.empty() ? id : skin.name},
                            {"gameTypeIdentifier"_n, std::string("com.quillendor") + GAME_TYPE + "gbc"},
                            {"debug"_n, false},
                            {"representations"_n, Table::make({{"iphone"_n, phone}})}});
  return built;
}

}  // namespace kirvane
