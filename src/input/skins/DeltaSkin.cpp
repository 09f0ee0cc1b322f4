/*
 * Reads the info.json of a Delta skin into a SkinRecord with a page for each orientation that it
 * describes. `parse` cleans and decodes the text, checks the system, then picks a representation
 * per orientation and has `buildPage` turn it into picture, viewport and controls. Frames are
 * given in units of the page's mapping and leave here as fractions of it. What can't be used at
 * all is a Failure; what can be got round becomes a warning on the record.
 */
#include "input/skins/DeltaSkin.h"

#include <algorithm>
#include <map>

#include "base/Tables.h"
#include "base/text/Ascii.h"
#include "base/text/Join.h"
#include "base/text/Json.h"
#include "input/skins/SkinBinds.h"
#include "input/skins/SkinFiles.h"

namespace kirvane {

namespace {

constexpr const char* DEVICE_ORDER[] = {"iphone", "ipad", "tv"};
constexpr const char* DISPLAY_ORDER[] = {"edgeToEdge", "standard", "splitView"};
constexpr Point UNKNOWN_MAPPING{320, 240};
constexpr double TRANSLUCENT = 0.7;

// Packages in the wild spell their keys in any case.
Value member(const Value& object, std::string_view key) {
  const Table table(object);
  // The exact spelling wins over one that differs in case. A missing key gives an absent value,
  // which lets lookups be nested without a check at each level.
  if (Value exact = table.get(Value(key)); !exact.absent()) return exact;
  const std::string wanted = lowerCase(key);
  for (const auto& [name, value] : table.entries())
    if (lowerCase(name.text()) == wanted) return value;
  return {};
}

double measure(const Value& object, std::string_view key) {
  // Missing sizes count as 0, which makes a frame empty and a mapping unknown further on.
  return skinNumber(member(object, key)).value_or(0);
}

// In fractions of the mapping; none unless it has a size.
std::optional<Rect> frameOf(const Value& object, Point mapping) {
  // With a mapping 320 wide, x 80 and width 160 become 0.25 and 0.5. The mapping must not be 0 in
  // either direction; `buildPage` sees to that.
  const Rect frame{measure(object, "x") / mapping.x, measure(object, "y") / mapping.y,
                   measure(object, "width") / mapping.x, measure(object, "height") / mapping.y};
  return frame.empty() ? std::nullopt : std::optional(frame);
}

// Takes the first match by device, then by display. A device may also hold the orientation
// directly, without a display in between; that counts if it has items or a mappingSize, and it
// still comes before the next device.
Table representation(const Table& tree, Orient orient) {
  for (const char* deviceName : DEVICE_ORDER) {
    const Value device = member(tree, deviceName);
    for (const char* display : DISPLAY_ORDER)
      if (Table found(member(member(device, display), orientName(orient))); !found.absent()) return found;
    const Table direct(member(device, orientName(orient)));
    if (!member(direct, "items").absent() || !member(direct, "mappingSize").absent()) return direct;
  }
  return {};
}

std::string resolveName(const std::string& given, const DeltaSkin::Reading& reading) {
  // A name that `inside` turns down ends up empty, and the page then has no such picture.
  std::string name = SkinFiles::inside(given).value_or("");
  if (name.empty()) return name;
  // Compares without case but returns the spelling of the package's own list, as file names may be
  // case-sensitive. An unlisted name is kept as given.
  const auto listed = std::ranges::find(reading.names, lowerCase(name), lowerCase);
  return reading.prefix + (listed == reading.names.end() ? name : *listed);
}

void pickAsset(const Value& assets, const DeltaSkin::Reading& reading, SkinPage& page, SkinRecord& skin) {
  const Value medium = member(assets, "medium");
  // Ordered by rising width, on which the choice below depends.
  const std::pair<Value, double> ladder[] = {{member(assets, "small"), 640},
                                             {medium.kind() == Kind::text ? medium : member(assets, "normal"), 750},
                                             {member(assets, "large"), 1080},
                                             {member(assets, "resizable"), 1080}};
  std::string raster, document;
  bool wideEnough = false;
  // Each picture replaces the one before until one is wide enough. For a target of 700, "small" is
  // taken at first, then "medium" at 750 ends the search; for 2000 the last one present stays.
  // PDFs are noted on the skin even when a picture is found, but a page uses one only if there is
  // none.
  for (const auto& [candidate, width] : ladder) {
    const std::string name = candidate.text();
    if (lowerCase(name).ends_with(".pdf")) {
      skin.pdfFiles.push_back(document = name);
    } else if (!name.empty() && !wideEnough) {
      raster = name;
      wideEnough = width >= reading.targetWidth;
    }
  }
  if (raster.empty())
    page.pdfPath = resolveName(document, reading);
  else
    page.imagePath = resolveName(raster, reading);
}

// Empty for an input that the handheld doesn't have.
std::string bindOfInput(const Value& input) {
  static const std::map<std::string, std::string> INPUTS{
      {"menu", "menu_toggle"}, {"fastforward", "hold_fast_forward"}, {"togglefastforward", "toggle_fast_forward"}};
  const std::string name = lowerCase(input.text());
  // Buttons keep their own names, and only the other inputs need translating.
  return buttonNamed(name) ? name : INPUTS.contains(name) ? INPUTS.at(name) : "";
}

std::optional<BySide<std::string>> directionalInputs(const Value& inputs) {
  BySide<std::string> names;
  for (Button side : PAD_SIDES) {
    const Value input = member(inputs, buttonName(side));
    names[side] = bindOfInput(input);
    // Also accepts longer names that contain the side, so "stickUp" under "up" counts as up.
    if (names[side].empty() && lowerCase(input.text()).find(buttonName(side)) != std::string::npos)
      names[side] = buttonName(side);
  }
  // Two recognized sides are enough to make it directional; with fewer, it is treated as an
  // ordinary button.
  return std::ranges::count(names, "") <= 2 ? std::optional(names) : std::nullopt;
}

// Inputs may be a single text or a table of them. A table with "a" and "b" gives "a|b", so one
// control presses both; if nothing is recognized, the control stays but is bound to "nul".
std::string specFor(const Value& inputs) {
  std::vector<std::string> binds{bindOfInput(inputs)};
  for (const auto& [key, input] : sortedEntries(Table(inputs))) binds.push_back(bindOfInput(input));
  std::erase(binds, "");
  return binds.empty() ? "nul" : joinedBy("|", binds);
}

void addItem(SkinPage& page, const Table& item, const BySide<double>& usualEdges, Point mapping) {
  const auto frame = frameOf(member(item, "frame"), mapping);
  if (!frame) return;
  const Value inputs = member(item, "inputs"), edges = member(item, "extendedEdges");
  // Controls are placed by their centre, while the frame gives its top left corner.
  SkinControl control = newControl(specFor(inputs), {frame->x + frame->width / 2, frame->y + frame->height / 2},
                                   frame->width, frame->height);
  control.alphaMod = page.alphaMod;
  for (Button side : PAD_SIDES) {
    const char* edge = DeltaSkin::EDGES[side];
    // An edge that the item names itself wins, even when it is 0; the page's edges fill in for the
    // others.
    const double extension = member(edges, edge).absent() ? usualEdges[side] : measure(edges, edge);
    // The extension is in mapping units and reach is relative to the control's range. With a range
    // of 0.1 and a mapping of 320, the range is 32 units, so an extension of 16 adds 0.5.
    control.reach[side] += extension / (isHorizontal(side) ? control.rangeX * mapping.x : control.rangeY * mapping.y);
  }
  // The cells are made from the control, so its alpha and reach have to be set before this. They
  // take its place, and the mask isn't looked at for them.
  if (const auto names = directionalInputs(inputs)) {
    for (SkinControl& cell : expandDirectional(control, *names)) page.controls.push_back(std::move(cell));
    return;
  }
  if (lowerCase(member(item, "mask").text()) == "circle") control.shape = SkinControl::Shape::radial;
  page.controls.push_back(std::move(control));
}

std::optional<Rect> screenRect(const Table& described, Point mapping) {
  // The first screen's outputFrame is preferred, and gameScreenFrame serves where that is no
  // table.
  const Value output = member(Table(member(described, "screens")).get(1), "outputFrame");
  return frameOf(output.kind() == Kind::table ? output : member(described, "gameScreenFrame"), mapping);
}

SkinPage buildPage(const Table& described, Orient orient, const DeltaSkin::Reading& reading, SkinRecord& skin) {
  SkinPage page{.name = orientName(orient), .orient = orient};
  const Value size = member(described, "mappingSize");
  Point mapping{measure(size, "width"), measure(size, "height")};
  // Has to come before any frame is read, since all of them are divided by the mapping.
  if (mapping.x <= 0 || mapping.y <= 0) {
    mapping = UNKNOWN_MAPPING;
    skin.warn(page.name + " has no mappingSize; assuming 320x240");
  }
  pickAsset(member(described, "assets"), reading, page, skin);
  if (member(described, "translucent").isTrue()) page.alphaMod = TRANSLUCENT;
  page.aspect = mapping.x / mapping.y;
  page.viewport = screenRect(described, mapping);
  // Without a frame for the game, the picture is fitted into what the page leaves over.
  if (!page.viewport) {
    page.aspectFromCfg = page.fitsRemainder = true;
    if (orient == Orient::portrait) page.anchor = "bottom";
  }
  BySide<double> edges;
  for (Button side : PAD_SIDES) edges[side] = measure(member(described, "extendedEdges"), DeltaSkin::EDGES[side]);
  for (const Table& item : recordsOf(Table(member(described, "items")))) {
    if (page.controls.size() >= SkinRecord::MOST_CONTROLS) {
      skin.warn(page.name + " has too many items: the rest are left out");
      break;
    }
    addItem(page, item, edges, mapping);
  }
  return page;
}

Result<std::string> systemOf(const std::string& gameType) {
  const std::string legacy = DeltaSkin::LEGACY_MESSAGE;
  if (gameType.empty()) return Failure{legacy + ": info.json has no gameTypeIdentifier"};
  // Looked for first, so that such a skin gets the legacy message and not the one for unknown
  // types.
  if (lowerCase(gameType).find("gba4ios") != std::string::npos) return Failure{legacy};
  // What follows the known prefix is the system, in lower case: an ending of "GBC" gives "gbc".
  for (const std::string_view kind : {DeltaSkin::GAME_TYPE, DeltaSkin::PUBLIC_GAME_TYPE})
    if (const size_t at = gameType.find(kind); at != gameType.npos) return lowerCase(gameType.substr(at + kind.size()));
  return Failure{"not a Delta skin: unknown gameTypeIdentifier " + gameType};
}

// The app for which these are made reads lists that end with a comma.
std::string withoutTrailingCommas(std::string_view text) {
  std::string kept;
  bool quoted = false;
  for (size_t at = 0; at < text.size(); at++) {
    if (quoted && text[at] == '\\') {
      // Copies the backslash here and the character after it below, so an escaped quote doesn't
      // end the string. The check of `at` below is for a text that ends with the backslash.
      kept += text[at++];
    } else if (text[at] == '"') {
      quoted = !quoted;
    } else if (!quoted && text[at] == ',') {
      // The part searched is a view of the same characters, so the difference is a position in the
      // whole text. It equals the size when only spaces follow, and the comma stays.
      const size_t next = std::ranges::find_if_not(text.substr(at + 1), isSpace) - text.begin();
      if (next < text.size() && (text[next] == ']' || text[next] == '}')) continue;
    }
    if (at < text.size()) kept += text[at];
  }
  return kept;
}

}  // namespace

Result<SkinRecord> DeltaSkin::parse(std::string_view text, const Reading& reading) {
  // Cutting one byte past the limit spares the comma pass a huge text, yet still lets the decoder
  // notice one that is too long.
  const auto decoded = Json::decode(withoutTrailingCommas(text.substr(0, MAX_INFO_BYTES + 1)), MAX_INFO_BYTES);
  const Table info(decoded.valueOr({}));
  if (info.absent()) return Failure{"info.json does not parse: " + (decoded ? "it is no object" : decoded.message())};
  const auto system = systemOf(info.get("gameTypeIdentifier"_n).text());
  if (!system) return system.failure();
  SkinRecord skin{.name = info.get("name"_n).text(),
                  .author = info.get("author"_n).text(),
                  .notes = info.get("notes"_n).text(),
                  .format = SkinFormat::delta};
  // Another system is no failure: the skin is still read.
  if (*system != "gb" && *system != "gbc") skin.warn("this skin is for " + *system + ", not Game Boy");
  const Table tree = info.table("representations"_n);
  if (tree.absent()) return Failure{"info.json has no representations"};
  for (Orient orient : ORIENTATIONS)
    if (const Table described = representation(tree, orient); !described.absent())
      skin.pages.push_back(buildPage(described, orient, reading, skin));
  if (skin.pages.empty()) return Failure{"info.json has no usable representation"};
  return skin;
}

// True only if there are PDFs and not a single page has a picture; one page with a picture is
// enough to do without.
bool DeltaSkin::needsConversion(const SkinRecord& skin) {
  const auto hasPicture = [](const SkinPage& page) { return !page.imagePath.empty() || !page.rasterData.empty(); };
  return !skin.pdfFiles.empty() && std::ranges::none_of(skin.pages, hasPicture);
}

}  // namespace kirvane
