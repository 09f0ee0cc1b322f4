// Battle animations stay in the cartridge's own form: scripts that set objects going, which show sets of sprites.
#include "import/gen2/Sheets.h"

namespace kirvane::gen2::stages {

namespace {

// The two LONGEST limits count rows, not bytes. They stop the readers when damaged data never
// reaches an ending code.
constexpr int NUM_BATTLE_ANIMS = 278, LONGEST_ANIMATION = 4096, LONGEST_FRAMESET = 64;

// Lower bytes wait for so many frames.
constexpr int FIRST_ANIM_CMD = 0xD0;
// The operand count must be exact: one byte too many or too few would shift the reading of
// everything behind it in the script. A branch address takes two more bytes, after the operands.
struct AnimationCommand {
  const char* name;
  int operands = 0;  // without the address of a branch
  bool branches = false;
};
// clang-format off
constexpr AnimationCommand ANIM_CMDS[0x100 - FIRST_ANIM_CMD] = {
    {"obj", 4},                  {"1gfx", 1},              {"2gfx", 2},               {"3gfx", 3},
    {"4gfx", 4},                 {"5gfx", 5},              {"incobj", 1},             {"setobj", 2},
    {"incbgeffect", 1},          {"battlergfx_2row"},      {"battlergfx_1row"},       {"checkvoskball"},
    {"transform"},               {"raisesub"},             {"dropsub"},               {"resetobp0"},
    {"sound", 2},                {"cry", 1},               {"minimizeopp"},           {"oamon"},
    {"oamoff"},                  {"clearobjs"},            {"beatup"},                {"unknown_e7"},
    {"updateactorpic"},          {"minimize"},             {"unknown_ea"},            {"unknown_eb"},
    {"unknown_ec"},              {"unknown_ed"},           {"if_param_and", 1, true}, {"jumpuntil", 0, true},
    {"bgeffect", 4},             {"bgp", 1},               {"obp0", 1},               {"obp1", 1},
    {"keepsprites"},             {"unknown_f5"},           {"unknown_f6"},            {"unknown_f7"},
    {"if_param_equal", 1, true}, {"setvar", 1},            {"incvar"},                {"if_var_equal", 1, true},
    {"jump", 0, true},           {"loop", 1, true},        {"call", 0, true},         {"ret"},
};
// clang-format on
constexpr int ANIM_JUMP = 0xFC, ANIM_RET = 0xFF;

// The rows behind the moves, which the battle asks for by name.
constexpr int FIRST_ANIM_ID = 0xFF;
// Row 255 of the pointer table is entry 0 here and row 277 is entry 22. A name left out would
// still compile and leave a null pointer at the end, so the list and NUM_BATTLE_ANIMS have to
// change together.
constexpr const char* BATTLE_ANIM_IDS[NUM_BATTLE_ANIMS - FIRST_ANIM_ID] = {"ANIM_SWEET_SCENT_2",
                                                                           "ANIM_THROW_VOSK_BALL",
                                                                           "ANIM_SEND_OUT_MON",
                                                                           "ANIM_RETURN_MON",
                                                                           "ANIM_CONFUSED",
                                                                           "ANIM_SLP",
                                                                           "ANIM_BRN",
                                                                           "ANIM_PSN",
                                                                           "ANIM_SAP",
                                                                           "ANIM_FRZ",
                                                                           "ANIM_PAR",
                                                                           "ANIM_IN_LOVE",
                                                                           "ANIM_IN_SANDSTORM",
                                                                           "ANIM_IN_NIGHTMARE",
                                                                           "ANIM_IN_WHIRLPOOL",
                                                                           "ANIM_MISS",
                                                                           "ANIM_ENEMY_DAMAGE",
                                                                           "ANIM_ENEMY_STAT_DOWN",
                                                                           "ANIM_PLAYER_STAT_DOWN",
                                                                           "ANIM_PLAYER_DAMAGE",
                                                                           "ANIM_WOBBLE",
                                                                           "ANIM_SHAKE",
                                                                           "ANIM_HIT_CONFUSION"};

// The bank is not part of the key, since a script and all its branches share one bank. 0x4A10
// becomes "4a10".
std::string animationKey(int address) {
  return formatText("%04x", address);
}

// Reads one straight run of commands, up to and including the first jump or ret. Calls, loops and
// conditional branches do not end it, because control can come back or fall through to the next
// row. Each branch address is added to `targets` for the caller to follow, and nothing is followed
// here.
Table readAnimationRows(const RomExtractorGen2& in, RomPlace at, std::vector<int>& targets) {
  RomCursor cursor{in.rom(), at};
  Table rows = Table::make();
  for (int code = 0; code != ANIM_JUMP && code != ANIM_RET && rows.length() < LONGEST_ANIMATION;) {
    code = cursor.byte();
    if (code < FIRST_ANIM_CMD) {
      rows.append(Table::list({"wait", code}));
      continue;
    }
    // The table has one entry for each code from 0xD0 to 0xFF, so a byte that passed the test
    // above is always inside it.
    const AnimationCommand& command = ANIM_CMDS[code - FIRST_ANIM_CMD];
    Table row = Table::list({command.name});
    for (int i = 0; i < command.operands; i++) row.append(cursor.byte());
    // The address is stored as a number for the caller and as a key in the row. Code 0xFD with
    // operand 3 and address 0x4A10 gives {"loop", 3, "4a10"}.
    if (command.branches) row.append(animationKey(targets.emplace_back(cursor.word())));
    rows.append(row);
  }
  return rows;
}

// With all that it branches to, depth first. A damaged cartridge may chain more of them than the stack would hold.
std::string readBattleAnimScript(const RomExtractorGen2& in, RomPlace at, Table pool, Table order) {
  // `open` holds addresses still to be read. One may be in it several times, as it is checked only
  // when taken out.
  for (std::vector<int> open{at.address}; !open.empty();) {
    const int address = open.back();
    open.pop_back();
    const Value key = animationKey(address);
    // The pool doubles as the list of visited places. That ends loops which branch back to their
    // own script, and lets animations share a common part that is read once.
    if (!pool.get(key).absent()) continue;
    std::vector<int> targets;
    pool.set(key, readAnimationRows(in, {at.bank, address}, targets));
    order.append(key);
    // The targets go in reversed, so that the first branch of the script is on top and is read
    // next. This fixes the sequence of keys in `order`.
    open.insert(open.end(), targets.rbegin(), targets.rend());
  }
  return animationKey(at.address);
}

// The last four bytes are numbers into lists of the manifest and are stored as names. Framesets
// and sheets are keyed by the names of those same lists in readNamedRows, which is how an object
// finds them.
Table readAnimationObject(const RomExtractorGen2& in, RomPlace table, const Order::Entry& object) {
  const ByteView row = in.row(table, object.number, 6);
  return Table::make({{"flags"_n, row[0]},
                      {"fixY"_n, row[1]},
                      {"frameset"_n, in.manifest().animationFramesets()[row[2]]},
                      {"func"_n, in.manifest().animationFunctions()[row[3]]},
                      {"palette"_n, in.manifest().animationPalettes()[row[4]]},
                      {"gfx"_n, in.manifest().animationSheets()[row[5]]}});
}

Table readFrameset(const RomExtractorGen2& in, RomPlace table, const Order::Entry& frameset) {
  enum Code { DELETE = 0xFC, WAIT, RESTART, END };  // a lower one is a set of sprites
  RomCursor cursor{in.rom(), in.rom().pointer(table, frameset.number)};
  Table rows = Table::make();
  while (rows.length() < LONGEST_FRAMESET) {
    const int code = cursor.byte();
    // These three codes have no second byte and end the frameset. Reading a time first would take
    // a byte that belongs to whatever follows.
    if (code >= DELETE && code != WAIT) {
      rows.append(Table::list({code == DELETE ? "delete" : code == RESTART ? "restart" : "end"}));
      break;
    }
    const int time = cursor.byte();  // and in its two highest bits, how the sprites are flipped
    // A wait keeps its whole byte, while a frame keeps six bits of time. The flip bits move down
    // by one to where the handheld's sprite attributes have them, 0x40 for vertical and 0x20 for
    // horizontal: 0x88 gives time 8 and flip 0x40.
    rows.append(code == WAIT ? Table::list({"wait", time})
                             : Table::list({"frame", in.manifest().animationSpriteSets()[code], time & 0x3F,
                                            (time & 0xC0) >> 1}));
  }
  return rows;
}

// A row holds the first tile, the number of sprites and a two-byte address without a bank, so the
// sprites are looked for in the bank of the table itself.
Table readSpriteSet(const RomExtractorGen2& in, RomPlace table, const Order::Entry& set) {
  const ByteView row = in.row(table, set.number, 4);
  Table sprites = Table::make();
  for (int i = 0; i < row[1]; i++) {
    const ByteView sprite = in.row({table.bank, word(row, 2)}, i, 4);
    sprites.append(Table::make({{"y"_n, sprite[0]}, {"x"_n, sprite[1]}, {"tile"_n, sprite[2]}, {"attr"_n, sprite[3]}}));
  }
  return Table::make({{"vtile"_n, row[0]}, {"sprites"_n, sprites}});
}

Table readAnimationSheet(const RomExtractorGen2& in, RomPlace table, const Order::Entry& sheet) {
  const ByteView row = in.row(table, sheet.number, 4);
  const int tiles = row[0], wide = std::min(tiles, 8);
  // With no tiles the width would be 0 as well, which drawSheet refuses with an error.
  if (tiles == 0) return {};
  Bytes stream;
  // The bytes leave through `stream`, because ifReadable passes on only a Value. The `true` merely
  // tells success from the absent value of a failure.
  const auto unpack = [&] {
    stream = in.decompress(farPointer(row, 1));
    return true;
  };
  if (in.ifReadable("animation sheet " + sheet.name, unpack).absent()) return {};
  const std::string file = "battle_anims/" + lowerCase(sheet.name) + ".png";
  // Drawing and saving stay outside ifReadable, so an error there is not swallowed. The picture
  // has whole rows and may exceed `tiles`: 20 tiles at 8 wide make 3 rows, the last four cells
  // empty.
  return Table::make(
      {{"tiles"_n, tiles}, {"wide"_n, wide}, {"image"_n, writeSheet(in, stream, {file, wide, tiles, SEE_THROUGH})}});
}

// The manifest's list decides which rows are read: an entry's number picks the row and its name
// becomes the key.
Table readNamedRows(const RomExtractorGen2& in, const std::string& label, const Order& order,
                    Table (*read)(const RomExtractorGen2&, RomPlace, const Order::Entry&)) {
  const RomPlace table = in.symbol(label);
  Table records = Table::make();
  for (const Order::Entry& entry : order.entries()) records.set(Value(entry.name), read(in, table, entry));
  return records;
}

}  // namespace

void extractBattleAnims(const RomExtractorGen2& in) {
  const Manifest& manifest = in.manifest();
  const RomPlace pointers = in.symbol("BattleAnimations");
  Table out = moduleFrom("ROM:BattleAnimations + data/battle_anims/*");
  Table moves = out.ensure("moves"_n), ids = out.ensure("ids"_n);
  for (int row = 0; row < NUM_BATTLE_ANIMS; row++) {
    // Every row adds to the same two tables, so a script reached from several animations is stored
    // once and each of them gets its key.
    const std::string key =
        readBattleAnimScript(in, in.rom().pointer(pointers, row), out.ensure("scripts"_n), out.ensure("scriptOrder"_n));
    // A row without a move in use still has its script read above; it only gets no entry under
    // `moves`.
    const Order::Entry move{row, manifest.moves().find(row).text()};
    if (!move.name.empty() && move.used()) moves.set(Value(move.name), key);
    if (row >= FIRST_ANIM_ID) ids.set(Value(BATTLE_ANIM_IDS[row - FIRST_ANIM_ID]), key);
    if ((row + 1) % 40 == 0) in.tick(row + 1, NUM_BATTLE_ANIMS);
  }
  // The bank is noted once for the whole module, since the script keys hold addresses alone.
  add(out, {{"bank"_n, pointers.bank},
            {"objects"_n, readNamedRows(in, "BattleAnimObjects", manifest.animationObjects(), readAnimationObject)},
            {"framesets"_n, readNamedRows(in, "BattleAnimFrameData", manifest.animationFramesets(), readFrameset)},
            {"oamsets"_n, readNamedRows(in, "BattleAnimOAMData", manifest.animationSpriteSets(), readSpriteSet)},
            {"gfx"_n, readNamedRows(in, "AnimObjGFX", manifest.animationSheets(), readAnimationSheet)}});
  in.write("battle_anims", out);
  // The loop last ticks at row 240, so this one brings the progress to its end, after the file is
  // written.
  in.tick(NUM_BATTLE_ANIMS, NUM_BATTLE_ANIMS);
}

}  // namespace kirvane::gen2::stages
