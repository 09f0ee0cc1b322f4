// The places of gen2/data/places.txt: landmarks of the region's map, and where the player may reappear.
#include "gen2/Build.h"

namespace kirvane::cartridge::gen2 {
namespace {

constexpr uint8_t BREAKING_SPACE = 0x1F, NOWHERE = 0xFF;
// Hardware objects are positioned from a point 8 pixels left of the screen and 16 above it, so the
// map's 0, 0 is stored as 8, 16.
constexpr int SCREEN_LEFT = 8, SCREEN_TOP = 16;
constexpr size_t HEADER_ROWS = 2, HEADER_COLUMNS = 12;  // over the region's map

// Each word behind the position is a row of the name.
Bytes landmarkName(const Build& build, const Line* row) {
  Bytes name;
  // The id and the position take three words, so five are the most.
  if (row && row->size() > 3 + HEADER_ROWS) row->fail("a name has at most two rows");
  for (size_t at = 3; row && at < row->size(); at++) {
    // The end mark of the row before turns into the breaking space, which leaves a single end mark
    // behind the last row.
    if (at > 3) name.back() = BREAKING_SPACE;
    std::ranges::copy(build.charmap.name(*row, at, HEADER_COLUMNS), std::back_inserter(name));
  }
  if (name.empty()) name.push_back(Charmap::END);
  return name;
}

}  // namespace

void writeLandmarks(Build& build) {
  const std::vector<Section> source = build.read("data/places.txt");
  const Section &landmarks = sectionNamed(source, "landmarks"), &spawns = sectionNamed(source, "spawns");
  const std::vector<std::string>& ids = build.names["landmarks"].names();
  landmarks.allowOnly(ids);
  Bank& bank = build.bank(banks::WORLD).table("Landmarks");
  // An id without a row still gets an entry, at 8, 16 with an empty name, so that the entries stay
  // in step with the ids.
  for (const std::string& id : ids) {
    const Line* row = landmarks.find(id);
    bank.row({SCREEN_LEFT + (row ? row->number(1, 0, 159) : 0), SCREEN_TOP + (row ? row->number(2, 0, 143) : 0)})
        .pointer(id);
  }
  for (const std::string& id : ids) bank.label(id).bytes(landmarkName(build, landmarks.find(id)));
  build.cartridge.section("charmap").set(Value(std::to_string(BREAKING_SPACE)), "<BSP>");

  spawns.allowOnly(build.names["spawns"].names());
  bank.table("SpawnPoints");
  for (const std::string& id : build.names["spawns"].names()) {
    const Line* row = spawns.find(id);
    // Either way four bytes: the map's two and the two coordinates, or 0xFF throughout for a spawn
    // that is not described.
    row ? bank.bytes(build.mapBytes(*row, 1)).row({row->number(2), row->number(3)}) : bank.bytes(Bytes(4, NOWHERE));
  }
}

}  // namespace kirvane::cartridge::gen2
