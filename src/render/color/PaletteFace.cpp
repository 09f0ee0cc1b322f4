/*
 * Turns the palette catalogue into plain tables, numbers and strings, so that callers can use it
 * without the C++ types. One table holds a function for each query; its lambdas pass the arguments
 * to Palette and hand the answers to the record builders above them. Colours travel as lists of
 * red, green and blue, and whatever has no answer comes back absent.
 */
#include "render/color/PaletteFace.h"

#include <algorithm>

#include "base/PlainFunction.h"
#include "base/Tables.h"
#include "render/color/Palette.h"

namespace kirvane {

namespace {

// Callers may pass any int, so each channel is brought into range before it is narrowed: 300
// becomes 255, where the bare cast would give 44, and -5 becomes 0.
Rgb channelsOf(int red, int green, int blue) {
  const auto channel = [](int value) { return static_cast<uint8_t>(std::clamp(value, 0, 255)); };
  return {channel(red), channel(green), channel(blue)};
}

// No palette gives an absent table, not an empty one.
Table shadesRecord(const std::optional<ShadePalette>& shades) {
  return shades ? paletteRecord(*shades) : Table();
}

// Null, for a key that Palette does not know, gives an absent record.
Table categoryRecord(const PaletteCategory* category) {
  if (!category) return {};
  Table palettes = Table::make();
  for (const CatalogueItem& item : category->palettes)
    palettes.append(Table::make({{"name"_n, item.name}, {"pack"_n, item.pack}, {"id"_n, item.id}}));
  return Table::make({{"key"_n, category->key}, {"name"_n, category->name}, {"palettes"_n, palettes}});
}

Table categoryRecords() {
  Table all = Table::make();
  for (const PaletteCategory& category : Palette::categories()) all.append(categoryRecord(&category));
  return all;
}

Table tintRecords() {
  Table all = Table::make();
  for (const auto& [label, color] : Palette::MONO_COLOURS)
    all.append(Table::list({label, color.red, color.green, color.blue}));
  return all;
}

}  // namespace

Table paletteRecord(const ShadePalette& colors) {
  Table list = Table::make();
  for (const Rgb& color : colors) list.append(Table::list({color.red, color.green, color.blue}));
  return list;
}

Table paletteFace() {
  using Id = const std::string&;
  const auto category = [](Id key) { return categoryRecord(Palette::category(key)); };
  // Answers with two values, the category and the position in it, or with none at all for an
  // unknown id.
  const auto locate = [](Id id) {
    const auto place = Palette::locate(id);
    return place ? Values{place->category, place->position} : Values{};
  };
  const auto label = [](Id id) { return orAbsent(Palette::label(id)); };
  const auto packId = [](Id collection, Id name) { return Palette::packId(collection, name); };
  const auto monoId = [](int red, int green, int blue) { return Palette::monoId(channelsOf(red, green, blue)); };
  const auto monoRamp = [](int red, int green, int blue) {
    return shadesRecord(Palette::monoRamp(channelsOf(red, green, blue)));
  };
  const auto ramp = [](Id id) { return shadesRecord(Palette::ramp(id)); };
  const auto swatch = [](Id id) { return shadesRecord(Palette::swatch(id)); };
  // Built on a thread's first call and kept for that thread, tint rows included; the unary plus
  // turns each captureless lambda into a function pointer.
  static thread_local const Table face = Table::make({{"MONO_COLOURS"_n, tintRecords()},
                                                      {"categories"_n, plainFunction(categoryRecords)},
                                                      {"category"_n, plainFunction(+category)},
                                                      {"locate"_n, plainFunction(+locate)},
                                                      {"label"_n, plainFunction(+label)},
                                                      {"packId"_n, plainFunction(+packId)},
                                                      {"monoId"_n, plainFunction(+monoId)},
                                                      {"monoRamp"_n, plainFunction(+monoRamp)},
                                                      {"ramp"_n, plainFunction(+ramp)},
                                                      {"swatch"_n, plainFunction(+swatch)}});
  return face;
}

}  // namespace kirvane
