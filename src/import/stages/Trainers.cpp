/*
 * Builds a record for each trainer class, with its name, picture, prize money, AI modifiers and
 * parties, and writes the pictures. extractTrainers follows the manifest's order of classes, and
 * two cursors, for modifiers and for money, advance through the ROM alongside it, so each pass
 * must consume exactly its own data. Parties are found through a pointer table instead.
 */
#include "import/stages/Stages.h"

namespace kirvane::stages {

namespace {

constexpr uint8_t OWN_LEVELS = 0xFF;  // in place of the level that a whole party shares

// With a shared level, the bytes 10, 5, 6, 0 are species 5 and 6, both at level 10. With
// OWN_LEVELS in front, 0xFF, 10, 5, 12, 6, 0 puts species 5 at level 10 and species 6 at level 12.
Table party(const RomExtractor& in, RomCursor& cursor) {
  const uint8_t shared = cursor.byte();
  Table members = Table::make();
  for (uint8_t first; (first = cursor.byte()) != 0;) {
    const int level = shared == OWN_LEVELS ? first : shared;
    const int species = shared == OWN_LEVELS ? cursor.byte() : first;
    members.append(Table::make({{"level"_n, level}, {"species"_n, in.species(species)}}));
  }
  return members;
}

// Nothing tells how many parties a class has: they end where the next class's begin.
Table trainerParties(const RomExtractor& in, int at, int classes) {
  const RomPlace pointers = in.symbol(tables::TRAINER_PARTIES);
  // The last class has no successor, so the trainer AI that follows the data marks its end. Only
  // addresses are compared, which takes all of this to be in one bank.
  const int end = at + 1 < classes ? in.rom().pointer(pointers, at + 1).address : in.symbol(tables::TRAINER_AI).address;
  RomCursor cursor{in.rom(), in.rom().pointer(pointers, at)};
  Table parties = Table::make();
  while (cursor.at.address < end) parties.append(party(in, cursor));
  // The loop stops at or past the end; past it means that a party ran into the next class's data.
  require(cursor.at.address == end, formatText("trainer party data overran %02X:%04X", pointers.bank, end));
  return parties;
}

void addVillainDuo(const RomExtractor& in, const Table& trainers) {
  const std::string name = "battle/trainers/veska_dorrin.png";
  in.writeCompressedPic(tables::VILLAIN_DUO_PICTURE, name);
  if (Table boss = trainers.table("OPP_CORVAX"_n); !boss.absent()) boss.set("picVeskaDorrin"_n, assetPath(name));
}

}  // namespace

void extractTrainers(const RomExtractor& in) {
  const auto labels = in.manifest().trainers();
  const auto names = in.readNames(tables::TRAINER_NAMES, labels.size());
  RomCursor modifiers{in.rom(), in.symbol(tables::TRAINER_AI_MODIFIERS)};
  RomCursor money{in.rom(), in.symbol(tables::TRAINER_PICS_AND_MONEY)};
  std::set<std::string> written;
  Table trainers = Table::make();
  for (int at = 0; at < count(labels); at++) {
    const std::string id = "OPP_" + labels[at];
    const Bytes aiMods = in.readTerminated(modifiers.at, 0);
    // Reading the list does not move this cursor, so it skips the modifiers and the zero after
    // them: two modifiers make three bytes.
    modifiers.skip(count(aiMods) + 1);
    const auto pic = in.manifest().trainerPic(at + 1);
    if (pic && written.insert(pic->imageBase()).second)
      in.writeCompressedPic(pic->label(), "battle/trainers/" + pic->imageBase() + ".png");
    Table parties = trainerParties(in, at, count(labels));
    // A class whose pointer equals the next one has no party in the ROM and gets the manifest's as
    // its first.
    if (parties.length() == 0) parties.set(1, in.manifest().partyOverride(id));
    // A money row has five bytes, of which the last three are decimal digits, two to a byte; 00 15
    // 00 reads as 1500 and gives a base of 15.
    trainers.set(Value(id), Table::make({
                                {"id"_n, id},
                                {"index"_n, at + 1},
                                {"name"_n, names[at]},
                                {"source"_n, formatText("ROM:%s", tables::TRAINER_PARTIES)},
                                {"pic"_n, pic ? Value(pic->path()) : Value()},
                                {"baseMoney"_n, Rom::bcd(money.bytes(5).last(3)) / 100},
                                {"aiMods"_n, listOf(aiMods)},
                                {"parties"_n, parties},
                            }));
    in.tick(at + 1, count(labels));
  }
  // Runs after the loop because it looks up a finished record to add the second picture to.
  if (in.hasSymbol(tables::VILLAIN_DUO_PICTURE)) addVillainDuo(in, trainers);
  in.write("trainers", trainers);
}

}  // namespace kirvane::stages
