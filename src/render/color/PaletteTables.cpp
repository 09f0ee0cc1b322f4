/*
 * Reads the shipped palette tables on demand and caches them by file name. The accessors go
 * through one lookup, which reads a file once and then answers from the map until forget empties
 * it.
 */
#include "render/color/PaletteTables.h"

#include <map>

#include "base/Logger.h"
#include "base/text/DataText.h"
#include "core/Assets.h"

namespace kirvane {
namespace {

// The hook that empties the map is registered together with its first use. Keys are views, so
// names must outlive the map, as the literals below do.
std::map<std::string_view, Table>& tables() {
  static auto all = [] {
    Assets::registerCache({.otherStore = PaletteTables::forget});
    return std::map<std::string_view, Table>();
  }();
  return all;
}

Table read(const std::string& path) {
  const DataSource source = DataText::readFile(Assets::files(), path);
  if (source.status == DataSource::Status::unavailable) return {};
  const auto table =
      source.status == DataSource::Status::ok ? DataText::read(source.text, path) : Failure{source.message};
  if (!table) Logger::warn("palettes: %s", table.message());
  return table.valueOr({});
}

Table shipped(std::string_view name) {
  // The entry exists before the read, so a failure is remembered as absent and not tried again.
  const auto [entry, isNew] = tables().try_emplace(name);
  if (isNew) entry->second = read("data/" + std::string(name) + ".lua");
  return entry->second;
}

}  // namespace

Table PaletteTables::collections() {
  return shipped("gb_palettes");
}

Table PaletteTables::gbcPack() {
  return shipped("palettes_gbc");
}

Table PaletteTables::corselPack() {
  return shipped("palettes_corsel");
}

Table PaletteTables::gbcCorselPack() {
  return shipped("palettes_gbc_corsel");
}

void PaletteTables::forget() {
  tables().clear();
}

}  // namespace kirvane
