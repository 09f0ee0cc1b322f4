// The moves of gen2/data/moves.txt, and the types of both games with what gen2/data/types.txt adds.
#include "gen2/Build.h"

namespace kirvane::cartridge::gen2 {
namespace {

// MOVE_BYTES must equal the number of values in a row of Moves, as it fills the place of a move
// without a description.
constexpr size_t LONGEST_MOVE_NAME = 12, LONGEST_TYPE_NAME = 8, MOVE_BYTES = 7;
constexpr int IDENTIFIED_FROM_HERE = 0xFE, END_OF_MATCHUPS = 0xFF;

// Scales to 255 and rounds to the nearest: 100 gives 255, 50 gives 128, 30 gives 77.
int percentByte(int percent) {
  return (percent * 255 + 50) / 100;
}

// Writes attacker, defender and tenths for each type that the key's lines name. Types in the
// "unless-identified" line of but are left out, as writeTypes lists them behind a mark of their
// own.
void writeMatchups(const Build& build, Bank& bank, const Section& attacker, const char* key, int tenths,
                   const Section* but) {
  const Line* lifted = but ? but->find("unless-identified") : nullptr;
  for (const Line& line : attacker.all(key)) {
    for (size_t at = 1; at < line.size(); at++) {
      if (lifted && std::ranges::count(lifted->words, line.word(at))) continue;
      bank.row({build.number("types", attacker.heading, 0), build.number("types", line, at), tenths});
    }
  }
}

void writeTypes(Build& build, Bank& bank) {
  const IdList& types = build.names["types"];
  const std::vector<Section> older = build.sources.read("data/types.txt"), newer = build.read("data/types.txt");
  const std::vector<const Section*> shared = types.match(older, true), own = types.match(newer, true);
  bank.table("TypeMatchups");
  for (int id = 0; id < types.size(); id++) {
    if (own[id]) own[id]->allowOnly({"name", "double", "half", "none", "unless-identified"});
    // The game's own section is passed along for the shared one too, so its "unless-identified"
    // line also removes matchups that come from the shared file.
    for (const Section* type : {shared[id], own[id]}) {
      for (auto [key, tenths] : {std::pair{"double", 20}, {"half", 5}, {"none", 0}}) {
        if (type) writeMatchups(build, bank, *type, key, tenths, own[id]);
      }
    }
  }
  // Whoever stops reading at this mark misses the matchups behind it, and whoever reads on to the
  // end finds them with the factor 0.
  bank.byte(IDENTIFIED_FROM_HERE);
  // No exceptions are passed here: with its own section as but, each of these lines would remove
  // itself.
  for (const Section& type : newer) writeMatchups(build, bank, type, "unless-identified", 0, nullptr);
  bank.byte(END_OF_MATCHUPS).table("TypeNames");
  // An unused type has a zero word for a pointer, and the loop below places no label for it.
  for (const std::string& id : types.names()) id == UNUSED ? bank.word(0) : bank.pointer(id + ".typeName");
  for (int id = 0; id < types.size(); id++) {
    const std::string& name = types.names()[id];
    if (name == UNUSED) continue;
    if (!shared[id] && !own[id]) types.heading().fail(name + " is not described");
    // Where both files describe a type, the name comes from the shared one.
    bank.label(name + ".typeName")
        .bytes(build.charmap.name((shared[id] ? shared[id] : own[id])->line("name"), 1, LONGEST_TYPE_NAME));
    build.cartridge.section("constants.types").set(Value(name), id);
  }
}

}  // namespace

void writeMoves(Build& build) {
  enum Column { ID, NAME, TYPE, POWER, ACCURACY, PP, EFFECT, CHANCE };
  const IdList& ids = build.names["moves"];
  build.setOrder("moveOrder", ids, [&](const std::string& id) { return build.describing("moves", id); });
  Bank& bank = build.bank(banks::MOVES).table("Moves");
  for (const std::string& id : ids.names()) {
    const Section* move = build.describing("moves", id);
    // Zeros keep the moves behind this one at their number's place.
    if (!move) {
      bank.bytes(Bytes(MOVE_BYTES));
      continue;
    }
    const Line& row = move->heading;
    // The order differs from the source's columns. An accuracy of 95 is stored as 242, and a row
    // that ends before its chance gets 0.
    bank.row({ids.number(id), build.names["effects"].number("EFFECT_" + row.word(EFFECT), row), row.number(POWER),
              build.number("types", row, TYPE), percentByte(row.number(ACCURACY, 1, 100)), row.number(PP, 1, 40),
              row.size() > CHANCE ? percentByte(row.number(CHANCE, 1, 100)) : 0});
  }
  bank.table("MoveNames");
  for (const std::string& id : ids.names()) {
    const Section* move = build.describing("moves", id);
    bank.bytes(move ? build.charmap.name(move->heading, NAME, LONGEST_MOVE_NAME) : Bytes{Charmap::END});
  }
  bank.table("MoveDescriptions");
  // Moves without a description share one empty text, so its label is placed just once, below.
  for (const std::string& id : ids.names())
    bank.pointer(build.describing("moves", id) ? id + ".does" : "NoMoveDescription");
  bank.label("NoMoveDescription").byte(Charmap::END);
  for (const std::string& id : ids.names()) {
    if (const Section* move = build.describing("moves", id))
      bank.label(id + ".does").bytes(build.paragraph(move->lines[0], 0, 2));
  }
  writeTypes(build, bank);
}

}  // namespace kirvane::cartridge::gen2
