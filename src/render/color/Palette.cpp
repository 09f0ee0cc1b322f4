/*
 * Turns the ids of the player's palettes into four-colour ramps and sorts the known palettes for
 * the picker. An "m:" id is calculated from its one colour; a "p:" id is looked up in a catalogue,
 * which is built from the shipped tables at first use and kept until `invalidate`. While it is
 * built, each palette whose colours can be read goes into a category by the spread of its hues.
 * Stored colours run from dark to light, so `ramp` turns them round and `swatch` turns them back.
 */
#include "render/color/Palette.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <map>

#include "base/text/Ascii.h"
#include "base/text/Format.h"
#include "render/color/PaletteTables.h"

namespace kirvane {
namespace {

constexpr std::array MONO_STEPS{1.00, 0.72, 0.38, 0.12};
constexpr int GREY_CHROMA = 12;  // up to here a colour has no hue to speak of
constexpr double HUE_ARC = 50;   // the widest that still looks like one colour
constexpr size_t COLOR_DIGITS = 6;
constexpr std::string_view MONO_PREFIX = "m:", PACK_PREFIX = "p:";

constexpr Rgb rgb(uint32_t value) {
  return {static_cast<uint8_t>(value >> 16), static_cast<uint8_t>(value >> 8), static_cast<uint8_t>(value)};
}

// An empty text is refused, so a bare "m:" does not pass for a colour.
bool allHex(std::string_view digits) {
  return !digits.empty() && std::ranges::all_of(digits, isHexDigit);
}

std::optional<Rgb> colorOf(std::string_view digits) {
  // Both checks come before the parser, which would stop at the first wrong character and accept
  // what stood before it. Six digits always fit into the value.
  if (digits.size() != COLOR_DIGITS || !allHex(digits)) return std::nullopt;
  uint32_t value = 0;
  std::from_chars(digits.data(), digits.data() + digits.size(), value, 16);
  return rgb(value);
}

std::optional<ShadePalette> reversed(std::optional<ShadePalette> colors) {
  if (colors) std::ranges::reverse(*colors);
  return colors;
}

// Lands in 0 up to `period` for negative values too: -30 with a period of 360 gives -30 + 360 =
// 330, where a plain remainder would stay at -30.
double wrapped(double value, double period) {
  return value - period * std::floor(value / period);
}

struct Catalogue {
  std::vector<PaletteCollection> packs;
  std::map<std::string, PaletteEntry, std::less<>> byId;
  std::array<PaletteCategory, 3> categories{
      {{"full", "FULL COLOUR"}, {"single", "SINGLE COLOUR"}, {"grey", "GREYSCALE"}}};

  explicit Catalogue(const Table& collections) {
    for (int at = 1; at <= collections.length(); ++at) add(collections.table(at));
  }

  void add(const Table& record) {
    // The reference stays good because `packs` does not grow again before this method ends.
    PaletteCollection& collection = packs.emplace_back(PaletteCollection{record.get("name"_n).text()});
    const Table entries = record.table("palettes"_n);
    for (int at = 1; at <= entries.length(); ++at) {
      const Table entry = entries.table(at);
      if (entry.get(1).kind() != Kind::text) continue;
      collection.palettes.push_back({entry.get(1).text(), entry.get(2).text()});
      list(collection.name, collection.palettes.back());
    }
  }

  void list(const std::string& collection, const PaletteEntry& entry) {
    const std::string id = Palette::packId(collection, entry.name);
    // Of two entries with the same id the later one is found, though both are listed.
    byId[id] = entry;
    // `find` is not checked for null, so the keys in `categories` and the results of `categoryOf`
    // must stay the same three words. An entry with unreadable colours has an id but no category.
    if (const auto colors = Palette::unhex(entry.colors))
      find(Palette::categoryOf(*colors))->palettes.push_back({entry.name, collection, id});
  }

  PaletteCategory* find(std::string_view key) {
    const auto found = std::ranges::find(categories, key, &PaletteCategory::key);
    return found == categories.end() ? nullptr : &*found;
  }

  const PaletteEntry* entry(std::string_view id) const {
    const auto found = byId.find(id);
    return found == byId.end() ? nullptr : &found->second;
  }
};

std::optional<Catalogue> built;

// `built` is still empty while the constructor runs, so nothing that `add` or `list` calls may
// come back here.
Catalogue& catalogue() {
  return built ? *built : built.emplace(PaletteTables::collections());
}

}  // namespace

const std::array<MonoColour, 18> Palette::MONO_COLOURS{{
    {"GREEN", rgb(0x9BBC0F)},
    {"LIME", rgb(0xA8D838)},
    {"OLIVE", rgb(0xA6AC84)},
    {"AMBER", rgb(0xFFB000)},
    {"ORANGE", rgb(0xFF8030)},
    {"RED", rgb(0xFF5050)},
    {"ROSE", rgb(0xFF90B0)},
    {"MAGENTA", rgb(0xF060D0)},
    {"PURPLE", rgb(0xB070F0)},
    {"INDIGO", rgb(0x8080F0)},
    {"BLUE", rgb(0x50A0FF)},
    {"CYAN", rgb(0x40E0E0)},
    {"TEAL", rgb(0x40C0A0)},
    {"MINT", rgb(0x90E0B0)},
    {"SAND", rgb(0xE0C890)},
    {"BROWN", rgb(0xC09050)},
    {"WHITE", rgb(0xFFFFFF)},
    {"SILVER", rgb(0xD0D8E0)},
}};

std::string Palette::packId(std::string_view collection, std::string_view name) {
  return formatText("p:%s/%s", collection, name);
}

std::string Palette::monoId(Rgb color) {
  return formatText("m:%02x%02x%02x", color.red, color.green, color.blue);
}

std::optional<std::string> Palette::label(std::string_view id) {
  if (id.empty()) return std::nullopt;
  if (id.starts_with(MONO_PREFIX) && allHex(id.substr(MONO_PREFIX.size()))) {
    // Compares colours and not text, so the case of the digits does not matter. With fewer than
    // six digits there is no colour, no row matches, and the label is "MONO".
    const auto color = colorOf(id.substr(MONO_PREFIX.size(), COLOR_DIGITS));
    const auto named = std::ranges::find_if(MONO_COLOURS, [&](const MonoColour& row) { return row.color == color; });
    return std::string(named == MONO_COLOURS.end() ? "MONO" : named->label);
  }
  // The last slash counts, since a collection's name may hold one: "p:A/B/C" gives "C". An id with
  // nothing after it is shown whole.
  const size_t slash = id.rfind('/');
  const bool hasName = id.starts_with(PACK_PREFIX) && slash != id.npos && slash + 1 < id.size();
  return std::string(hasName ? id.substr(slash + 1) : id);
}

std::optional<ShadePalette> Palette::ramp(std::string_view id) {
  if (id.starts_with(MONO_PREFIX)) {
    const auto color = colorOf(id.substr(MONO_PREFIX.size()));
    return color ? std::optional(monoRamp(*color)) : std::nullopt;
  }
  const PaletteEntry* entry = id.starts_with(PACK_PREFIX) ? catalogue().entry(id) : nullptr;
  return entry ? reversed(unhex(entry->colors)) : std::nullopt;
}

std::optional<ShadePalette> Palette::swatch(std::string_view id) {
  return reversed(ramp(id));
}

ShadePalette Palette::monoRamp(Rgb color) {
  ShadePalette steps;
  for (size_t shade = 0; shade < steps.size(); ++shade) {
    // The 0.5 rounds to the nearest step: a part of 155 gives 155, 112 (from 111.6), 59 (from
    // 58.9) and 19 (from 18.6).
    const auto dimmed = [&](uint8_t part) { return static_cast<uint8_t>(part * MONO_STEPS[shade] + 0.5); };
    steps[shade] = {dimmed(color.red), dimmed(color.green), dimmed(color.blue)};
  }
  return steps;
}

const std::vector<PaletteCollection>& Palette::packs() {
  return catalogue().packs;
}

const std::array<PaletteCategory, 3>& Palette::categories() {
  return catalogue().categories;
}

const PaletteCategory* Palette::category(std::string_view key) {
  return catalogue().find(key);
}

const PaletteEntry* Palette::findPack(std::string_view collection, std::string_view name) {
  return catalogue().entry(packId(collection, name));
}

std::optional<Palette::Place> Palette::locate(std::string_view id) {
  for (const PaletteCategory& listed : categories()) {
    const auto found = std::ranges::find(listed.palettes, id, &CatalogueItem::id);
    if (found != listed.palettes.end()) return Place{listed.key, static_cast<int>(found - listed.palettes.begin()) + 1};
  }
  return std::nullopt;
}

// Ends the life of every reference and pointer that `packs`, `categories`, `category` and
// `findPack` gave out; the next call builds the catalogue anew.
void Palette::invalidate() {
  built.reset();
}

std::optional<ShadePalette> Palette::unhex(std::string_view colors) {
  ShadePalette parsed;
  // All or nothing: a wrong length or a single bad digit refuses the whole palette.
  if (colors.size() != parsed.size() * COLOR_DIGITS) return std::nullopt;
  for (size_t at = 0; at < parsed.size(); ++at) {
    const auto color = colorOf(colors.substr(at * COLOR_DIGITS, COLOR_DIGITS));
    if (!color) return std::nullopt;
    parsed[at] = *color;
  }
  return parsed;
}

Palette::HueChroma Palette::hueChroma(Rgb color) {
  const int red = color.red, green = color.green, blue = color.blue;
  const auto [least, most] = std::minmax({red, green, blue});
  const double chroma = most - least;
  // A grey has no hue, and going on would divide by zero.
  if (chroma == 0) return {};
  // Multiplied before it is divided, so that whole degrees come out whole: the arc's limit is exact.
  const double hue = most == red     ? wrapped(60 * (green - blue) / chroma, 360)
                     : most == green ? 60 * (blue - red) / chroma + 120
                                     : 60 * (red - green) / chroma + 240;
  return {hue, most - least};
}

// Takes each hue in turn as the start and measures how far round the circle the others reach. For
// 350, 10 and 20 the start at 350 needs 30 degrees, the others 340 and 350, so the answer is 30;
// highest minus lowest would say 340. An empty list gives 360.
double Palette::hueArc(std::span<const double> hues) {
  double narrowest = 360;
  for (const double from : hues) {
    double widest = 0;
    for (const double to : hues) widest = std::max(widest, wrapped(to - from, 360));
    narrowest = std::min(narrowest, widest);
  }
  return narrowest;
}

// Near-greys have no say, or the black and white ends of a ramp would count as hue 0. The greens
// of `GbcPalette::CLASSIC_SHADES` have hues of about 71.4, 72.6, 120 and 120, an arc of 48.6, and
// so are "single". An arc of exactly 50 still is.
std::string_view Palette::categoryOf(const ShadePalette& colors) {
  std::vector<double> hues;
  for (const Rgb color : colors)
    if (const auto [hue, chroma] = hueChroma(color); chroma > GREY_CHROMA) hues.push_back(hue);
  if (hues.empty()) return "grey";
  return hueArc(hues) <= HUE_ARC ? "single" : "full";
}

}  // namespace kirvane
