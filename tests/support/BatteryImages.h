#pragma once
#include <gmock/gmock.h>

#include <cstring>
#include <random>

#include "core/GameVersion.h"
#include "save/battery/SaveConvert.h"
#include "support/Lua.h"
#include "support/Practice.h"
#include "support/TempFolder.h"

namespace kirvane::battery {

// An image as a test lays it out, by plain offsets and without the codec.
struct HandImage {
  std::string bytes = std::string(0x8000, '\0');

  int at(size_t offset) const { return static_cast<uint8_t>(bytes.at(offset)); }
  std::vector<int> from(size_t offset, size_t count) const {
    std::vector<int> found;
    while (count--) found.push_back(at(offset++));
    return found;
  }
  void put(size_t offset, const std::vector<int>& values) {
    for (const int value : values) bytes.at(offset++) = static_cast<char>(value);
  }
  void name(size_t offset, std::string_view capitals) {
    for (const char letter : capitals) put(offset++, {0x80 + letter - 'A'});
    put(offset, {0x50});
  }
  void sum(size_t first, size_t last, size_t into) {
    int total = 0;
    for (size_t offset = first; offset <= last; offset++) total += at(offset);
    put(into, {~total});
  }
  const std::string& sealed() {
    sum(0x2598, 0x3522, 0x3523);
    for (const size_t bank : {0x4000, 0x6000}) {
      sum(bank, bank + 0x1A4B, bank + 0x1A4C);
      for (size_t box = 0; box < 6; box++) sum(bank + box * 1122, bank + box * 1122 + 1121, bank + 0x1A4D + box);
    }
    return bytes;
  }
};

// Noise with a right main checksum. Full boxes take time, so most images have only a few monsters in each.
inline std::string randomImage(std::mt19937& dice, bool fullBoxes) {
  HandImage image;
  for (size_t at = 0; at < 0x8000; at += 4) {
    const uint32_t noise = dice();
    std::memcpy(&image.bytes[at], &noise, 4);
  }
  for (size_t box = 0; box < 12 && !fullBoxes; box++)
    image.put(0x4000 + box / 6 * 0x2000 + box % 6 * 1122, {dice() % 8 == 0});
  if (!fullBoxes) image.put(0x30C0, {int(dice() % 3)});
  if (dice() % 4) image.put(0x260D, {int(dice() % 8), int(dice() % 8)});
  image.sum(0x2598, 0x3522, 0x3523);
  return image.bytes;
}

inline std::vector<size_t> differences(const std::string& a, const std::string& b) {
  std::vector<size_t> offsets;
  for (size_t at = 0; at < std::max(a.size(), b.size()); at++)
    if (at >= a.size() || at >= b.size() || a[at] != b[at]) offsets.push_back(at);
  return offsets;
}

// As the launcher finds things: every practice edition imported, none mounted, and another one active.
struct LauncherFiles : TempGameFiles {
  LauncherFiles() {
    must(Files::game().mount(practice::cacheFolder(), "", Files::Order::last));
    GameVersion::set("orvo");
    dropTables();
  }
  ~LauncherFiles() {
    GameVersion::set("oxa");
    dropTables();
  }
  static void dropTables() {
    for (const EditionRecord& edition : GameVersion::all()) SaveConvert::dropData(edition.id);
  }
};

}  // namespace kirvane::battery
