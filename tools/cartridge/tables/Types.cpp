// The types of data/types.txt: their names, and what each does to the others.
#include "Build.h"

namespace kirvane::cartridge {
namespace {

constexpr size_t LONGEST_TYPE_NAME = 8;
constexpr int END_OF_MATCHUPS = 0xFF;
constexpr std::pair<const char*, int> TENFOLD_EFFECTS[] = {{"double", 20}, {"half", 5}, {"none", 0}};

// Writes a row of attacker, defender and effect in tenths for each type named. "double A B" gives
// two rows that end in 20; a pair that no line names gets no row.
void writeMatchups(Bank& bank, const Section& attacker, const Ids& ids) {
  for (auto [key, effect] : TENFOLD_EFFECTS) {
    for (const Line& line : attacker.all(key)) {
      for (size_t at = 1; at < line.size(); at++) {
        bank.row({ids.typeNumber(attacker.heading, 0), ids.typeNumber(line, at), effect});
      }
    }
  }
}

}  // namespace

void writeTypes(Build& build) {
  std::vector<Section> source = build.sources.read("data/types.txt");
  std::vector<const Section*> types = build.ids.types.match(source);
  Bank& bank = build.cartridge.bank(banks::RULES).table(tables::TYPE_MATCHUPS);
  for (const Section* type : types) {
    type->allowOnly({"name", "double", "half", "none"});
    writeMatchups(bank, *type, build.ids);
  }
  // Closes the rows of all attackers together, which is why the names wait for a second loop over
  // the types.
  bank.byte(END_OF_MATCHUPS);
  for (const Section* type : types) {
    std::string label = labelOf(type->name()) + "TypeName";
    // Each name has a label of its own, and the manifest lists these labels in the order of the
    // types.
    bank.table(label).bytes(build.charmap.name(type->line("name"), 1, LONGEST_TYPE_NAME));
    build.cartridge.section("typeNameLabels").append(label);
    build.cartridge.section("constants.types").set(Value(type->name()), build.ids.typeNumber(type->heading, 0));
  }
}

}  // namespace kirvane::cartridge
