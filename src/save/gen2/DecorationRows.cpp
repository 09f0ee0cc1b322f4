// What there is to furnish a bedroom with.
#include "base/Tables.h"
#include "save/gen2/Decorations.h"

namespace kirvane::gen2 {

namespace {

using enum Decorations::Type;

struct DecorationRow {
  // Not the category: BLEEP BOX is a PLANT here, yet its id lies in the range of GAME CONSOLE.
  // CATEGORIES sorts by id alone.
  Decorations::Type type;
  // Not unique: BRAMBLIT is a poster with id 17 and a doll with id 30.
  const char* name;
  const char* action = "";
  // CANCEL and the rows that put something away leave both at 0.
  int flag = 0, sprite = 0;
};

constexpr const char* PUT_IT_AWAY = "PUT IT AWAY";

// A row's place is its id, counted from 0: CANCEL is 0, PUT_AWAY_BED is 1, QUILTED is 2. The
// ranges in GIVEN_IN_ORDER and CATEGORIES rest on these places, so a row that is added, removed or
// moved shifts every id behind it, and both must follow.
constexpr DecorationRow ATTRIBUTES[] = {
    {PLANT, "CANCEL"},

    {PLANT, PUT_IT_AWAY, "PUT_AWAY_BED"},
    {BED, "QUILTED", "SET_UP_BED", 676, 0x1b},
    {BED, "STRIPED", "SET_UP_BED", 677, 0x1c},
    {BED, "STARRY", "SET_UP_BED", 678, 0x1d},
    {BED, "MOSSY", "SET_UP_BED", 679, 0x1e},

    {PLANT, PUT_IT_AWAY, "PUT_AWAY_CARPET"},
    {CARPET, "ROWAN", "SET_UP_CARPET", 680, 0x08},
    {CARPET, "TARN", "SET_UP_CARPET", 681, 0x0b},
    {CARPET, "BARLEY", "SET_UP_CARPET", 682, 0x0e},
    {CARPET, "CLOVER", "SET_UP_CARPET", 683, 0x11},

    {PLANT, PUT_IT_AWAY, "PUT_AWAY_PLANT"},
    {PLANT, "POTTED FERN", "SET_UP_PLANT", 684, 0x20},
    {PLANT, "DWARF BIRCH", "SET_UP_PLANT", 685, 0x21},
    {PLANT, "NIGHT LILY", "SET_UP_PLANT", 686, 0x22},

    {PLANT, PUT_IT_AWAY, "PUT_AWAY_POSTER"},
    {PLANT, "MAP OF NEVRA", "SET_UP_POSTER", 687, 0x1f},
    {POSTER, "BRAMBLIT", "SET_UP_POSTER", 688, 0x23},
    {POSTER, "BUBBIT", "SET_UP_POSTER", 689, 0x24},
    {POSTER, "GLUBBO", "SET_UP_POSTER", 690, 0x25},

    {PLANT, PUT_IT_AWAY, "PUT_AWAY_CONSOLE"},
    {PLANT, "BLEEP BOX", "SET_UP_CONSOLE", 691, 0x5c},
    {PLANT, "BLEEP BOX TWO", "SET_UP_CONSOLE", 692, 0x5b},
    {PLANT, "TWIDDLER", "SET_UP_CONSOLE", 693, 0x51},
    {PLANT, "PEEP-O-SCOPE", "SET_UP_CONSOLE", 694, 0x57},

    {PLANT, PUT_IT_AWAY, "PUT_AWAY_BIG_DOLL"},
    {BIGDOLL, "DOZMUND", "SET_UP_BIG_DOLL", 719, 0x33},
    {BIGDOLL, "TARNWARD", "SET_UP_BIG_DOLL", 720, 0x50},
    {BIGDOLL, "OSMIRA", "SET_UP_BIG_DOLL", 721, 0x47},

    {PLANT, PUT_IT_AWAY, "PUT_AWAY_DOLL"},
    {DOLL, "BRAMBLIT", "SET_UP_DOLL", 695, 0x8e},
    {PLANT, "BATHING DOLL", "SET_UP_DOLL", 696, 0x34},
    {DOLL, "BRAMBOLT", "SET_UP_DOLL", 697, 0x8f},
    {DOLL, "FRONDYX", "SET_UP_DOLL", 698, 0x94},
    {DOLL, "DOZMUND", "SET_UP_DOLL", 699, 0x93},
    {DOLL, "SCUTTLOR", "SET_UP_DOLL", 700, 0x90},
    {DOLL, "GLUBBO", "SET_UP_DOLL", 701, 0x89},
    {DOLL, "PEBBREL", "SET_UP_DOLL", 702, 0x8d},
    {DOLL, "ZIPPET", "SET_UP_DOLL", 703, 0x8c},
    {DOLL, "NUBBET", "SET_UP_DOLL", 704, 0x92},
    {DOLL, "BUBBIT", "SET_UP_DOLL", 705, 0x88},
    {DOLL, "EMBLAMB", "SET_UP_DOLL", 706, 0x85},
    {DOLL, "TARNLET", "SET_UP_DOLL", 707, 0x86},
    {DOLL, "FERNYX", "SET_UP_DOLL", 708, 0x84},
    {DOLL, "SMOLDEWE", "SET_UP_DOLL", 709, 0x95},
    {DOLL, "CINDRAKE", "SET_UP_DOLL", 710, 0x9b},
    {DOLL, "FINNOCK", "SET_UP_DOLL", 711, 0x83},
    {DOLL, "PECKIT", "SET_UP_DOLL", 712, 0x80},
    {DOLL, "GUSTREL", "SET_UP_DOLL", 713, 0x81},
    {DOLL, "STORMARE", "SET_UP_DOLL", 714, 0x9a},
    {DOLL, "CINDERAM", "SET_UP_DOLL", 715, 0x98},
    {PLANT, "COPPER CUP", "SET_UP_DOLL", 717, 0x5e},
    {PLANT, "PEWTER CUP", "SET_UP_DOLL", 718, 0x5f},
};

// The first and the last id of each run, in the order in which givers count them.
constexpr std::pair<int, int> GIVEN_IN_ORDER[] = {{2, 5},   {7, 10},  {12, 14}, {16, 19},
                                                  {21, 24}, {30, 50}, {26, 28}, {51, 52}};

}  // namespace

// The leading number is the id of the row that puts this kind away, and the last two are the first
// and last id to choose from: BED has 1, then 2 to 5. ORNAMENT runs through from 30 to 52, though
// givers count its last two apart.
const std::array<Decorations::Category, 7> Decorations::CATEGORIES{{
    {1, Strings::source("BED"), 2, 5},
    {6, Strings::source("CARPET"), 7, 10},
    {11, Strings::source("PLANT"), 12, 14},
    {15, Strings::source("POSTER"), 16, 19},
    {20, Strings::source("GAME CONSOLE"), 21, 24},
    {29, Strings::source("ORNAMENT"), 30, 52},
    {25, Strings::source("BIG DOLL"), 26, 28},
}};

const std::array<Decorations::Described, 5> Decorations::DESC_SLOTS{{
    {"DECODESC_POSTER", Slot::poster, false},
    {"DECODESC_LEFT_DOLL", Slot::leftOrnament, true},
    {"DECODESC_RIGHT_DOLL", Slot::rightOrnament, true},
    {"DECODESC_BIG_DOLL", Slot::bigDoll, false},
    {"DECODESC_CONSOLE", Slot::console, true},
}};

// Built on the first call in each thread and kept until that thread ends, so the reference must
// not outlive it or be handed to another thread that may. Ids are given out in the order of the
// rows.
const BuiltInRecords& Decorations::builtIn() {
  static thread_local const BuiltInRecords records = [] {
    BuiltInRecords all;
    for (int id = 0; const DecorationRow& row : ATTRIBUTES)
      all.add(idFor(id++), Table::make({{"type"_n, int{row.type}},
                                        {"name"_n, row.name},
                                        {"action"_n, orAbsent(row.action)},
                                        {"flag"_n, row.flag},
                                        {"sprite"_n, row.sprite}}));
    return all;
  }();
  return records;
}

// Walks the runs and takes off the length of each one passed: 9 less 4 beds and 4 carpets is 1,
// which falls in 12 to 14 and gives 13, DWARF BIRCH. The count goes from 0 to 44, and anything
// else gives nothing. It is not the row's flag less a fixed number: 39 gives id 50 with flag 715,
// but 40 gives id 26 with flag 719.
std::optional<int> Decorations::idForFlag(int decoFlag) {
  for (const auto& [first, last] : GIVEN_IN_ORDER) {
    // Without this a negative number would fit the first run, and -1 would give id 1, which is no
    // decoration but PUT IT AWAY.
    if (decoFlag < 0) break;
    if (decoFlag <= last - first) return first + decoFlag;
    decoFlag -= last - first + 1;
  }
  return std::nullopt;
}

}  // namespace kirvane::gen2
