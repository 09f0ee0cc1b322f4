// The classes of gen2/data/trainers.txt with their trainers, and the third edition's tower.
#include <algorithm>
#include <bit>

#include "Pages.h"
#include "gen2/script/Assembler.h"
#include "gen2/tables/Species.h"

namespace kirvane::cartridge::gen2 {
namespace {

constexpr size_t LONGEST_CLASS_NAME = 12, LONGEST_TRAINER_NAME = 10, PARTY_SIZE = 6, MOVE_SLOTS = 4;
// WITH_MOVES and WITH_ITEMS are bits, so a party with both has the kind 3.
constexpr int PARTY_END = 0xFF, TRAINER_SIDE = 7, WITH_MOVES = 1, WITH_ITEMS = 2;
constexpr int LEVEL_GROUPS = 10, TOWER_DV = 11, TOWER_EFFORT_ROOT = 100, NICKNAME_BYTES = 11;
// The place of a word in this list, and in the next, is the number of its bit in the class
// attributes. Reordering them changes how trainers fight.
const std::vector<std::string> THINKING{"BASIC",       "SETUP",      "TYPES",    "OFFENSIVE", "SMART",
                                        "OPPORTUNIST", "AGGRESSIVE", "CAUTIOUS", "STATUS",    "RISKY"};
const std::vector<std::string> SWITCHING{"OFTEN", "RARELY", "SOMETIMES"};

// "SPECIES [holds ITEM] [knows MOVE ...]", from a word on.
struct Fighter {
  Fighter(const Build& build, const Line& line, size_t at) : species(build.speciesNumber(line, at++)) {
    if (at < line.size() && line.word(at) == "holds") {
      item = build.itemNumber(line, at + 1);
      at += 2;
    }
    // Whatever stands here must be "knows", so an item named after the moves is not taken for one.
    if (at < line.size()) line.choice(at++, {"knows"});
    for (; at < line.size(); at++) moves.push_back(build.moveNumber(line, at));
    if (moves.size() > MOVE_SLOTS) line.fail("more than four moves");
    // Empty slots are filled with 0, which is no move. A first slot of 0 therefore tells
    // writeParty that no moves were named.
    moves.resize(MOVE_SLOTS);
  }
  int species, item = 0;
  Bytes moves;
};

// Goes over the members twice, because the kind is written ahead of them and depends on them all.
void writeParty(const Build& build, Bank& bank, const Line& trainer, std::span<const Line> members) {
  if (members.empty() || members.size() > PARTY_SIZE) trainer.fail("a party has one to six members");
  int kind = 0;
  for (const Line& line : members) {
    const Fighter fighter(build, line, 2);
    // One member with an item is enough to give the whole party item bytes; those without one get
    // 0.
    kind |= (fighter.moves[0] ? WITH_MOVES : 0) | (fighter.item ? WITH_ITEMS : 0);
  }
  bank.bytes(build.charmap.name(trainer, 2, LONGEST_TRAINER_NAME)).byte(kind);
  for (const Line& line : members) {
    const Fighter fighter(build, line, 2);
    // Items can be left at 0, but moves cannot: a member without names would be written with four
    // empty slots.
    if (kind & WITH_MOVES && !fighter.moves[0]) line.fail("where one member has its moves named, all must");
    bank.row({line.number(1, 1, 100), fighter.species});
    if (kind & WITH_ITEMS) bank.byte(fighter.item);
    if (kind & WITH_MOVES) bank.bytes(fighter.moves);
  }
  bank.byte(PARTY_END);
}

// A class without trainers has a single end mark.
void writeParties(const Build& build, Bank& bank, const std::string& id, const Section* described) {
  // Each trainer line owns the unbroken run of "level" lines behind it. Its id joins the manifest
  // in the order the parties are written, so the two must be kept in step. A class that is not
  // described skips the loop and gets the lone end mark.
  bank.label(id + ".parties");
  Table members = build.cartridge.section("constants.trainerClassMembers." + id);
  for (size_t at = 0; described && at < described->lines.size(); at++) {
    const std::span<const Line> rest = std::span(described->lines).subspan(at + 1);
    const Line& trainer = described->lines[at];
    if (trainer.word(0) != "trainer") continue;
    // Class and trainer are measured together, with the space between them, although each has a
    // limit of its own as well.
    if (build.charmap.encode(described->line("name").word(1) + " " + trainer.word(2), trainer).size() >
        size_t{BOX_COLUMNS})
      trainer.fail("with its class this name does not fit into a line");
    const auto end = std::ranges::find_if(rest, [](const Line& line) { return line.word(0) != "level"; });
    writeParty(build, bank, trainer, {rest.begin(), end});
    members.append(trainer.word(1));
  }
  if (members.empty()) bank.byte(PARTY_END);
}

// Writes seven bytes: two items, the money, a word of thinking bits and a word of switching bits.
// "thinks BASIC TYPES" sets bits 0 and 2, which is 5. A key that is missing gives 0, so a class
// without a description comes out as seven zeros.
void writeClassAttributes(const Build& build, Bank& bank, const Section& one) {
  const auto bits = [&](const char* key, const std::vector<std::string>& known) {
    int word = 0;
    for (size_t at = 1; one.find(key) && at < one.line(key).size(); at++) word |= 1 << one.line(key).choice(at, known);
    return word;
  };
  const Line* items = one.find("items");
  for (size_t at : {1, 2}) bank.byte(items && at < items->size() ? build.itemNumber(*items, at) : 0);
  bank.byte(one.find("money") ? one.line("money").number(1) : 0)
      .word(bits("thinks", THINKING))
      .word(bits("switches", SWITCHING));
}

// The high byte goes first: 0x012345 in three bytes is written 01, 23, 45.
void putBigEndian(Bank& bank, int value, int bytes) {
  while (bytes-- > 0) bank.byte(value >> 8 * bytes & 0xFF);
}

// As a member of a party is kept, with every stat worked out.
void writeTowerMonster(const Build& build, Bank& bank, const Line& line, int level, int experience) {
  // Comes to 48 bytes followed by the padded name. The order and the widths are the console's own,
  // so a field can be neither moved nor left out.
  const Fighter fighter(build, line, 0);
  const Section& species = *build.species[fighter.species];
  bank.row({fighter.species, fighter.item}).bytes(fighter.moves).word(0);
  putBigEndian(bank, experience, 3);
  for (int stat = 0; stat < 5; stat++) putBigEndian(bank, TOWER_EFFORT_ROOT * TOWER_EFFORT_ROOT, 2);
  // Times 0x11 puts the same value into both halves of a byte, so 0xBB twice gives 11 to all four
  // stats that have one.
  bank.row({TOWER_DV * 0x11, TOWER_DV * 0x11});
  // Move numbers start at 1, hence the step back into the list of names. An empty slot gets 0.
  for (uint8_t move : fighter.moves)
    bank.byte(move ? build.describing("moves", build.names["moves"].names()[move - 1])->heading.number(5) : 0);
  bank.row({100, 0, 0, 0, level, 0, 0});
  // The effort counts by a quarter of its root, here 25. With a base of 100 at level 50 this is
  // (111 * 2 + 25) * 50 / 100 = 123, and 128 with the 5 added below. The division drops the
  // remainder and has to come last.
  const auto grown = [&](int base, int dv) { return ((base + dv) * 2 + TOWER_EFFORT_ROOT / 4) * level / 100; };
  const std::array<int, 6> base = baseStats(species);
  // Hit points have no value of their own: it is put together from the lowest bits of the other
  // four. 11 is odd, so all four bits are set and make 15. The result is written twice, as the
  // points left and as the most there can be.
  for (int twice = 0; twice < 2; twice++) putBigEndian(bank, grown(base[0], TOWER_DV % 2 * 15) + level + 10, 2);
  for (size_t stat = 1; stat < base.size(); stat++) putBigEndian(bank, grown(base[stat], TOWER_DV) + 5, 2);
  bank.bytes(build.paddedName(species.heading, 0, NICKNAME_BYTES));
}

// The console's loop that draws a number below the ceiling: call for a random byte, mask, compare, try again.
void writeDrawing(Bank& bank, const char* label, int ceiling) {
  // The mask is the next power of two less one: for a ceiling of 70 it is 127, and draws from 70
  // up are thrown away. The nine bytes end in a jump of -9, back to the call, so the jump must
  // change if an instruction is added. The ceiling has to be at least 1 and fit into a byte.
  bank.table(label).row(
      {0xCD, 0, 0, 0xE6, static_cast<int>(std::bit_ceil<unsigned>(ceiling)) - 1, 0xFE, ceiling, 0x30, -9});
}

}  // namespace

void writeTrainers(Build& build) {
  const IdList& ids = build.names["classes"];
  // Has one place for each id, in the same order, and null where a class has no description.
  const std::vector<const Section*> described = ids.match(build.classes(), true);
  const std::vector<Section> colors = build.read("data/colors.txt");
  const Section none;
  // Lets the writers ask an undescribed class for its keys and find none, without testing for
  // null.
  const auto classAt = [&](int at) -> const Section& { return described[at] ? *described[at] : none; };
  for (const Section& one : build.classes())
    one.allowOnly({"name", "money", "music", "items", "thinks", "switches", "colors", "sprite", "trainer", "level"});

  Bank& bank = build.bank(banks::TRAINERS).table("TrainerClassNames");
  // Names, attributes, pictures and parties begin with class 1, while music and palettes also have
  // a row for number 0. The loops differ for that reason.
  for (int at = 1; at < ids.size(); at++)
    bank.bytes(described[at] ? build.charmap.name(classAt(at).line("name"), 1, LONGEST_CLASS_NAME)
                             : Bytes{Charmap::END});
  bank.table("TrainerClassAttributes");
  for (int at = 1; at < ids.size(); at++) writeClassAttributes(build, bank, classAt(at));
  bank.table("TrainerEncounterMusic");
  for (int at = 0; at < ids.size(); at++)
    bank.byte(described[at] ? build.number("songs", classAt(at).line("music"), 1) : 0);
  bank.table("TrainerPalettes");
  for (int at = 0; at < ids.size(); at++)
    putColors(bank, described[at] ? classAt(at).line("colors") : sectionNamed(colors, "pictures").line("PLAYER"), 1, 2);
  bank.table("TrainerPicPointers");
  // Here the id alone counts, so even a class without a description needs its picture.
  for (int at = 1; at < ids.size(); at++)
    bank.bytes(build.putBanked(build.packedPicture("battle/trainers/" + lowerCase(ids.names()[at]), TRAINER_SIDE)));
  if (build.third) {
    bank.table("BTTrainerClassSprites");
    for (int at = 1; at < ids.size() - 1; at++)
      bank.byte(described[at] ? build.number("sprites", classAt(at).line("sprite"), 1) : 1);
  }
  bank.table("TrainerGroups");
  // These are addresses without a bank, so the parties must follow in this same bank.
  for (int at = 1; at < ids.size(); at++) bank.pointer(ids.names()[at] + ".parties");
  bank.table("Trainers");
  for (int at = 1; at < ids.size(); at++) writeParties(build, bank, ids.names()[at], described[at]);
}

void writeTower(Build& build) {
  const std::vector<Section> source = build.read("data/tower.txt"), rules = build.read("data/rules.txt");
  const std::vector<Line>&trainers = linesOf(source, "trainers"), &monsters = linesOf(source, "monsters");
  if (trainers.empty()) return;
  Bank& bank = build.bank(banks::TOWER);
  // The ceilings are the lengths of the two tables below, so lines can be added to the source
  // without touching the drawing.
  writeDrawing(bank, "LoadOpponentTrainerAndKirvane.resample", trainers.size());
  writeDrawing(bank, "LoadRandomBattleTowerMon.resample", monsters.size());
  bank.table("BattleTowerTrainers");
  for (const Line& line : trainers)
    bank.bytes(build.paddedName(line, 1, LONGEST_TRAINER_NAME)).byte(build.number("classes", line, 0));
  bank.table("BattleTowerMons");
  // The whole list of monsters is repeated for levels 10, 20 and so on up to 100. Monster m,
  // counted from 0, at level 50 is record 4 * count + m.
  for (int level = 10; level <= 10 * LEVEL_GROUPS; level += 10) {
    for (const Line& line : monsters)
      writeTowerMonster(build, bank, line, level,
                        experienceAt(rules, *build.species[build.speciesNumber(line, 0)], level));
  }
}

}  // namespace kirvane::cartridge::gen2
