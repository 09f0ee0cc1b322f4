/*
 * Builds the table of script commands for one edition, in which a command's position is its byte.
 * forEdition joins fixed runs of rows with one run that the manifest puts in order, so the
 * sequence of its steps is the numbering itself. describedRows accepts that run only when it names
 * each expected command exactly once, because one row too few or too many would shift the bytes of
 * all commands behind it. Afterwards operator[] goes from byte to row and byteOf from name to
 * byte.
 */
#include "core/gen2/Opcodes.h"

#include <algorithm>

#include "base/text/Format.h"

namespace kirvane::gen2 {
namespace {

// UNREAD is negative because 0 is a real size, that of a command without operands. The upper limit
// is checked for the manifest's commands only; the fixed rows need at most 5 bytes.
constexpr int UNREAD = -1, MOST_OPERAND_BYTES = 8;

// From 0x00.
constexpr Opcodes::Row OPENING_COMMANDS[] = {
    {"scall", 2},      {"farscall", 3},   {"memcall", 2},       {"sjump", 2},       {"farsjump", 3},
    {"memjump", 2},    {"ifequal", 3},    {"ifnotequal", 3},    {"iffalse", 2},     {"iftrue", 2},
    {"ifgreater", 3},  {"ifless", 3},     {"jumpstd", 2},       {"callstd", 2},     {"callasm", 3},
    {"special", 2},    {"memcallasm", 2}, {"checkmapscene", 2}, {"setmapscene", 3}, {"checkscene", 0},
    {"setscene", 1},   {"setval", 1},     {"addval", 1},        {"random", 1},      {"checkver", 0},
    {"readmem", 2},    {"writemem", 2},   {"loadmem", 3},       {"readvar", 1},     {"writevar", 1},
    {"loadvar", 2},    {"giveitem", 2},   {"takeitem", 2},      {"checkitem", 1},   {"givemoney", 4},
    {"takemoney", 4},  {"checkmoney", 4}, {"givecoins", 2},     {"takecoins", 2},   {"checkcoins", 2},
    {"addcellnum", 1}, {"delcellnum", 1}, {"checkcellnum", 1},  {"checktime", 1},   {"checkvosk", 1}};

// From 0x2d, in an order that the manifest tells.
constexpr Opcodes::Row DESCRIBED_COMMANDS[] = {{"givevosk", 4},
                                               {"giveegg", 2},
                                               {"givevoskmail", 2},
                                               {"checkvoskmail", 2},
                                               {"checkevent", 2},
                                               {"setevent", 2},
                                               {"clearevent", 2},
                                               {"checkflag", 2},
                                               {"setflag", 2},
                                               {"clearflag", 2},
                                               {"writetext", 2},
                                               {"farwritetext", 3},
                                               {"jumptextfaceplayer", 2},
                                               {"repeattext", 2},
                                               {"getmonname", 2},
                                               {"getitemname", 2},
                                               {"getstring", 3},
                                               {"gettrainername", 3},
                                               {"getcurlandmarkname", 1},
                                               {"getnum", 1},
                                               {"getmoney", 2},
                                               {"warp", 4},
                                               {"warpmod", 3},
                                               {"blackoutmod", 2},
                                               {"loadmenu", 2},
                                               {"xycompare", 2},
                                               {"writeunusedbyte", 1},
                                               {"opentext", UNREAD},
                                               {"closetext", UNREAD},
                                               {"reanchormap", UNREAD},
                                               {"yesorno", UNREAD},
                                               {"getcoins", UNREAD},
                                               {"itemnotify", UNREAD},
                                               {"pocketisfull", UNREAD},
                                               {"wildon", UNREAD},
                                               {"wildoff", UNREAD},
                                               {"closewindow", UNREAD}};

// From 0x52, or one later in the third edition.
constexpr Opcodes::Row CLOSING_COMMANDS[] = {{"jumptext", 2},
                                             {"waitbutton", 0},
                                             {"promptbutton", 0},
                                             {"voskpic", 1},
                                             {"closevoskpic", 0},
                                             {"_2dmenu", 0},
                                             {"verticalmenu", 0},
                                             {"loadbramblitdata", 0},
                                             {"randomwildmon", 0},
                                             {"loadtemptrainer", 0},
                                             {"loadwildmon", 2},
                                             {"loadtrainer", 2},
                                             {"startbattle", 0},
                                             {"reloadmapafterbattle", 0},
                                             {"catchtutorial", 1},
                                             {"trainertext", 1},
                                             {"trainerflagaction", 1},
                                             {"winlosstext", 4},
                                             {"scripttalkafter", 0},
                                             {"endifjustbattled", 0},
                                             {"checkjustbattled", 0},
                                             {"setlasttalked", 1},
                                             {"applymovement", 3},
                                             {"applymovementlasttalked", 2},
                                             {"faceplayer", 0},
                                             {"faceobject", 2},
                                             {"variablesprite", 2},
                                             {"disappear", 1},
                                             {"appear", 1},
                                             {"follow", 2},
                                             {"stopfollow", 0},
                                             {"moveobject", 3},
                                             {"writeobjectxy", 1},
                                             {"loademote", 1},
                                             {"showemote", 3},
                                             {"turnobject", 2},
                                             {"follownotexact", 2},
                                             {"earthquake", 1},
                                             {"changemapblocks", 3},
                                             {"changeblock", 3},
                                             {"reloadmap", 0},
                                             {"refreshmap", 0},
                                             {"writecmdqueue", 2},
                                             {"delcmdqueue", 1},
                                             {"playmusic", 2},
                                             {"encountermusic", 0},
                                             {"musicfadeout", 3},
                                             {"playmapmusic", 0},
                                             {"dontrestartmapmusic", 0},
                                             {"cry", 2},
                                             {"playsound", 2},
                                             {"waitsfx", 0},
                                             {"warpsound", 0},
                                             {"specialsound", 0},
                                             {"autoinput", 3},
                                             {"newloadmap", 1},
                                             {"pause", 1},
                                             {"deactivatefacing", 1},
                                             {"sdefer", 2},
                                             {"warpcheck", 0},
                                             {"stopandsjump", 2},
                                             {"endcallback", 0},
                                             {"end", 0},
                                             {"reloadend", 1},
                                             {"endall", 0},
                                             {"voskmart", 3},
                                             {"elevator", 2},
                                             {"trade", 1},
                                             {"askforphonenumber", 1},
                                             {"phonecall", 2},
                                             {"hangup", 0},
                                             {"describedecoration", 1},
                                             {"fruittree", 1},
                                             {"specialphonecall", 2},
                                             {"checkphonecall", 0},
                                             {"verbosegiveitem", 2},
                                             {"verbosegiveitemvar", 2},
                                             {"swarm", 2},
                                             {"halloffame", 0},
                                             {"credits", 0}};

// Takes byte 0x52 in the third edition, which is why "jumptext" is at 0x52 in the first dialect
// and at 0x53 in the third.
constexpr Opcodes::Row FAR_JUMP_TEXT = {"farjumptext", 3};
// These come behind "credits", at 0xA3 to 0xA9, so they move no other command.
constexpr Opcodes::Row THIRD_EDITION_COMMANDS[] = {
    {"warpfacing", 5}, {"battletowertext", 1}, {"getlandmarkname", 2}, {"gettrainerclassname", 2}, {"getname", 3},
    {"wait", 1},       {"checksave", 0}};

// Gives the described commands in the manifest's order. Each entry moves one row from `left` to
// `rows`, so at the end `rows` is a rearrangement of DESCRIBED_COMMANDS, or an Error has been
// raised.
std::vector<Opcodes::Row> describedRows(const Table& described) {
  std::vector<Opcodes::Row> left(std::begin(DESCRIBED_COMMANDS), std::end(DESCRIBED_COMMANDS)), rows;
  // Lists in a Table count from 1. Without a manifest list the loop does not run, and the check
  // after it raises the Error.
  for (int at = 1; !described.absent() && at <= described.length(); at++) {
    const Table entry = described.table(at);
    // An entry that is no record gets the empty name, which no row has, so it fails like an
    // unknown command.
    const std::string name = entry.absent() ? "" : entry.get("name"_n).text();
    // Rows that were used are gone from `left`, so a second mention of a name is not found either.
    // One check covers both cases.
    const auto found = std::ranges::find(left, name, &Opcodes::Row::name);
    if (found == left.end()) throw Error(formatText("manifest opcodes: %s is unknown or listed twice", name));
    // The row is copied before the erase, which invalidates `found`. The reference stays good to
    // the end of this turn, since `rows` grows only in the next one.
    Opcodes::Row& row = rows.emplace_back(*found);
    left.erase(found);
    // The manifest's size counts only where the table has none: "warp" keeps its 4 whatever the
    // entry says, while "opentext" takes the entry's. If that is lacking too, the size stays
    // UNREAD and the next check refuses it.
    if (row.size == UNREAD) row.size = entry.get("size"_n).integer(UNREAD);
    // Sizes from 0 to 8 pass. A wrong size would make a reader of scripts take operands for
    // commands.
    if (row.size < 0 || row.size > MOST_OPERAND_BYTES)
      throw Error(formatText("manifest opcodes: %s needs a size", name));
  }
  // Every entry was a known name used once, so a row left here means that the list was too short.
  // The message names just the first of them, in the order of DESCRIBED_COMMANDS.
  if (!left.empty()) throw Error(formatText("manifest opcodes: %s is missing", left.front().name));
  return rows;
}

}  // namespace

// Goes by name because bytes differ between the editions. Conditional jumps such as "iffalse" and
// calls such as "scall" are not in the list, as the run can go on behind them.
bool Opcodes::isTerminator(std::string_view name) {
  return std::ranges::find(TERMINATORS, name) != TERMINATORS.end();
}

std::string Opcodes::key(int bank, int address) {
  // Lower case and padded with zeros: bank 5 and address 0x4a3 give "05:04a3". Whoever stores and
  // whoever looks up must both use this spelling, or the keys do not meet.
  return formatText("%02x:%04x", bank, address);
}

Opcodes Opcodes::forEdition(std::string_view edition, const Table& described) {
  // Only this exact spelling selects the third edition; an unknown id raises nothing.
  const bool third = edition == "belmire";
  Opcodes dialect;
  // Appending gives each row the next free byte. The lambda is generic because it takes arrays of
  // several lengths and a vector.
  const auto add = [&](const auto& rows) {
    dialect.rows_.insert(dialect.rows_.end(), std::begin(rows), std::end(rows));
  };
  // These 45 rows fill 0x00 to 0x2c, so the described ones begin at 0x2d.
  add(OPENING_COMMANDS);
  // Always 37 rows, up to 0x51, so the manifest's order can change bytes within this run but none
  // after it.
  add(describedRows(described));
  if (third) dialect.rows_.push_back(FAR_JUMP_TEXT);
  add(CLOSING_COMMANDS);
  // The first dialect is complete here with 162 commands, the last at 0xA1. The third goes on to
  // 170.
  if (!third) return dialect;
  add(THIRD_EDITION_COMMANDS);
  // Looked up by name, since the extra row has moved it from 0x9F to 0xA0. CLOSING_COMMANDS has it
  // in both dialects, so the result is not empty. Its operands grow from 2 bytes to 3 in this
  // dialect's copy, and the shared table stays as it is.
  dialect.rows_[*dialect.byteOf("swarm")].size++;  // it has two kinds of swarm
  return dialect;
}

// Takes any int, so a byte from a script needs no check before. The pointer leads into `rows_` and
// must not outlive this object.
const Opcodes::Row* Opcodes::operator[](int byte) const {
  return byte >= 0 && byte < count() ? &rows_[byte] : nullptr;
}

// The inverse of operator[], by a search through the rows. A command that this edition lacks gives
// nullopt, as "checksave" does in the first dialect.
std::optional<int> Opcodes::byteOf(std::string_view name) const {
  const auto found = std::ranges::find(rows_, name, &Row::name);
  if (found == rows_.end()) return {};
  return static_cast<int>(found - rows_.begin());
}

}  // namespace kirvane::gen2
