/*
 * Reads an overlay file in two steps: parseConfig flattens the text to a map of keys and values,
 * and ConfigKeys then looks at that map through a prefix. parse takes the overlays in order,
 * readOverlay settles a page's own settings before its descs, and readDesc and addDesc turn a desc
 * into one or more controls. Warnings go to the SkinRecord that is passed along, and reading goes
 * on after them.
 */
#include "input/skins/OverlayConfig.h"

#include <algorithm>

#include "base/Value.h"
#include "base/text/Ascii.h"
#include "base/text/Format.h"
#include "input/skins/SkinBinds.h"

namespace kirvane {

namespace {

// A name is repeated in each warning about its page, and a side of a pad area in each of the area's sectors.
constexpr size_t LONGEST_CONFIG = 4 * 1024 * 1024, LONGEST_VALUE = 1024;

// The keys of a file that begin alike: those of one overlay, or of one desc.
struct ConfigKeys {
  // A reference, so the map must outlive the ConfigKeys made from it; parse holds it for the whole
  // reading.
  const std::map<std::string, std::string>& all;
  std::string prefix;

  ConfigKeys under(const std::string& word, size_t number) const {
    // Prefixes add up: under("overlay", 0) and then under("_desc", 3) give overlay0_desc3. The
    // empty key then names the desc's own line.
    return {all, prefix + word + std::to_string(number)};
  }
  bool has(const std::string& key) const { return all.contains(prefix + key); }
  std::string text(const std::string& key) const { return has(key) ? all.at(prefix + key) : ""; }
  double number(const std::string& key, double otherwise) const { return skinNumber(text(key)).value_or(otherwise); }
  // A negative number counts as 0, as it would not fit an unsigned count.
  size_t count(const std::string& key) const { return static_cast<size_t>(std::max(0.0, number(key, 0))); }
  bool flag(const std::string& key) const {
    const std::string word = lowerCase(trimmed(text(key)));
    return word == "true" || word == "1";
  }
  std::vector<std::string> tokens(const std::string& key) const { return trimmedPieces(text(key), ", \t"); }
  std::optional<Rect> rect(const std::string& key) const {
    // Fewer than four parts make no rect at all, while a part that isn't a number takes its own
    // default: 0 for a position, 1 for a size.
    const auto parts = tokens(key);
    if (parts.size() < 4) return std::nullopt;
    const auto part = [&](int at, double otherwise) { return skinNumber(parts[at]).value_or(otherwise); };
    return Rect{part(0, 0), part(1, 0), part(2, 1), part(3, 1)};
  }
};

std::optional<SkinControl> readDesc(const ConfigKeys& keys, const SkinPage& page) {
  // The parts are bind, x, y, shape and two ranges. The ranges are half sizes and newControl is
  // given whole ones, so 0.05 becomes 0.1.
  const auto tokens = keys.tokens("");
  if (tokens.size() < 6) return std::nullopt;
  const auto number = [&](int at, double otherwise) { return skinNumber(tokens[at]).value_or(otherwise); };
  SkinControl control = newControl(tokens[0], {number(1, 0.5), number(2, 0.5)}, 2 * std::abs(number(4, 0.05)),
                                   2 * std::abs(number(5, 0.05)));
  if (lowerCase(tokens[3]) == "radial") control.shape = SkinControl::Shape::radial;
  control.imagePath = keys.text("_overlay");
  control.pressedImagePath = keys.text("_overlay_pressed");
  control.rangeMod = keys.number("_range_mod", page.rangeMod);
  control.alphaMod = keys.number("_alpha_mod", page.alphaMod);
  // A side's own key wins over the one for its axis, and with neither the reach is 1.
  for (Button side : PAD_SIDES)
    control.reach[side] = keys.number(std::string("_reach_") + buttonName(side),
                                      keys.number(isHorizontal(side) ? "_reach_x" : "_reach_y", 1));
  if (keys.has("_next_target")) control.nextTarget = keys.text("_next_target");
  control.movable = keys.flag("_movable");
  control.exclusive = keys.flag("_exclusive") || keys.flag("_range_mod_exclusive");
  control.pixelCoords = keys.has("_normalized") ? !keys.flag("_normalized") : page.pixelCoords;
  return control;
}

void addDesc(SkinPage& page, SkinControl desc, const ConfigKeys& keys) {
  auto names = areaDefaults(lowerCase(desc.spec));
  if (!names) return page.controls.push_back(std::move(desc));
  for (Button side : PAD_SIDES)
    if (const std::string named(trimmed(keys.text(std::string("_") + buttonName(side)))); !named.empty())
      (*names)[side] = named;
  // The area's pictures go to one extra control bound to nul, put before the sectors, without the
  // area's reach or target. The reference points into page.controls, so it must not be used once
  // the sectors are pushed.
  if (!desc.imagePath.empty() || !desc.pressedImagePath.empty()) {
    SkinControl& picture = page.controls.emplace_back(desc);
    setBind(picture, "nul");
    picture.reach = SkinControl().reach;
    picture.nextTarget.reset();
  }
  desc.areaKind = lowerCase(desc.spec);
  for (SkinControl& sector : expandSectors(desc, *names)) page.controls.push_back(std::move(sector));
}

SkinPage readOverlay(const ConfigKeys& keys, SkinRecord& skin) {
  SkinPage page{.name = keys.has("_name") ? keys.text("_name") : keys.prefix,
                .imagePath = keys.text("_overlay"),
                .fullScreen = keys.flag("_full_screen"),
                .pixelCoords = !keys.flag("_normalized"),
                .rangeMod = keys.number("_range_mod", 1),
                .alphaMod = keys.number("_alpha_mod", 1),
                .rect = keys.rect("_rect").value_or(SkinPage::WHOLE),
                .viewport = keys.rect("_viewport")};
  page.viewportFill = page.viewport && keys.flag("_viewport_fill");
  page.orient = pageOrient(page);
  // A ratio of 0 or less counts as none, and then a name such as "Portrait-1" makes the page
  // portrait.
  page.aspectFromCfg = keys.number("_aspect_ratio", 0) > 0;
  if (page.aspectFromCfg)
    page.aspect = keys.number("_aspect_ratio", 0);
  else if (lowerCase(page.name).find("portrait") != std::string::npos)
    page.aspect = SkinPage::PORTRAIT_ASPECT;
  // This has to be settled before the descs are read, since readDesc copies the page's
  // pixelCoords.
  if (page.pixelCoords && page.imagePath.empty()) {
    page.pixelCoords = false;
    skin.warn(page.name + " has no base image: desc coordinates read as normalized");
  }
  for (size_t number = 0, descs = keys.count("_descs"); number < descs; number++) {
    // Both counts matter: an area adds several controls for one desc, and a missing desc adds no
    // control but still a warning. As the check comes before an area is added, the last one may
    // take the page over the limit.
    if (std::max(number, page.controls.size()) >= SkinRecord::MOST_CONTROLS) {
      skin.warn(page.name + " has too many descs: the rest are left out");
      break;
    }
    const ConfigKeys descKeys = keys.under("_desc", number);
    if (auto desc = readDesc(descKeys, page))
      addDesc(page, std::move(*desc), descKeys);
    else
      skin.warn(formatText("%s is missing desc %d", page.name, number));
  }
  return page;
}

}  // namespace

std::map<std::string, std::string> OverlayConfig::parseConfig(std::string_view text) {
  std::map<std::string, std::string> values;
  for (const std::string_view line : trimmedPieces(text, "\r\n")) {
    const size_t equals = line.find('=');
    if (equals == std::string_view::npos) continue;
    const std::string_view key = trimmed(line.substr(0, equals));
    if (key.empty() || !std::ranges::all_of(key, isNamePart)) continue;
    std::string_view value = trimmed(line.substr(equals + 1));
    // One pair of quotes is removed, and the size check keeps a lone quote from counting as both.
    if (value.size() >= 2 && value.front() == '"' && value.back() == '"') value = value.substr(1, value.size() - 2);
    // A key given twice keeps its last value.
    values[std::string(key)] = value.substr(0, LONGEST_VALUE);
  }
  return values;
}

Result<SkinRecord> OverlayConfig::parse(std::string_view text) {
  if (text.size() > LONGEST_CONFIG) return Failure{"the overlay file is too large"};
  const auto values = parseConfig(text);
  const ConfigKeys keys{values};
  const size_t overlays = keys.count("overlays");
  if (overlays == 0) return Failure{"no overlays"};
  SkinRecord skin{.format = SkinFormat::retroarch};
  if (overlays > SkinRecord::MOST_PAGES) skin.warn("too many overlays: the rest are left out");
  for (size_t number = 0; number < std::min(overlays, SkinRecord::MOST_PAGES); number++)
    skin.pages.push_back(readOverlay(keys.under("overlay", number), skin));
  return skin;
}

}  // namespace kirvane
