#include "import/gen2/scripts/ScriptWalker.h"

namespace kirvane::gen2::stages {

namespace {

constexpr int MOST_ROWS = 256;
constexpr int LONGEST_GIFT_NAME = 16, LONGEST_STRING = 32;

enum class Operand {
  byte,
  word,
  script,
  farScript,
  text,
  farText,
  movement,
  string,
  giftName,
  menu,
  queue,
  floors,
  givenMail,
  expectedMail,
  // These take no bytes of their own.
  all,
  firstByte,
  stdLabel,
  stdKey,
  decorationName,
};
struct RowField {
  Name name;
  Operand kind = Operand::byte;
};
struct RowForm {
  std::vector<std::string_view> commands;
  std::vector<RowField> fields;  // in the order of the bytes
};

// Every other command keeps its bytes as `args`.
const std::vector<RowField>* fieldsOfCommand(std::string_view command) {
  using enum Operand;
  static const RowForm FORMS[] = {
      {{"writetext", "jumptext", "jumptextfaceplayer"}, {{"text"_n, text}}},
      {{"farwritetext", "farjumptext"}, {{"text"_n, farText}}},
      {{"checkevent", "setevent", "clearevent"}, {{"event"_n, word}}},
      {{"checkflag", "setflag", "clearflag"}, {{"flag"_n, word}}},
      {{"iftrue", "iffalse", "sjump", "scall", "stopandsjump", "sdefer"}, {{"script"_n, script}}},
      {{"ifequal", "ifnotequal", "ifgreater", "ifless"}, {{"value"_n}, {"script"_n, script}}},
      {{"farscall", "farsjump"}, {{"script"_n, farScript}}},
      {{"jumpstd", "callstd"}, {{"id"_n, word}, {"std"_n, stdLabel}, {"script"_n, stdKey}}},
      {{"special", "playmusic", "playsound", "cry"}, {{"id"_n, word}}},
      {{"pause"}, {{"frames"_n}}},
      {{"setscene"}, {{"scene"_n}}},
      {{"setmapscene"}, {{"group"_n}, {"map"_n}, {"scene"_n}}},
      {{"turnobject"}, {{"object"_n}, {"facing"_n}}},
      {{"applymovement"}, {{"object"_n}, {"movement"_n, movement}}},
      {{"applymovementlasttalked"}, {{"movement"_n, movement}}},
      {{"givevosk"},
       {{"species"_n}, {"level"_n}, {"item"_n}, {"trainer"_n}, {"name"_n, giftName}, {"otName"_n, giftName}}},
      {{"voskpic", "disappear"}, {{"species"_n}, {"object"_n, firstByte}, {"args"_n, all}}},
      {{"getmonname"}, {{"species"_n}, {"buffer"_n}}},
      {{"getitemname"}, {{"item"_n}, {"buffer"_n}}},
      {{"getstring"}, {{"string"_n, string}, {"buffer"_n}}},
      {{"givevoskmail"}, {{"mail"_n, givenMail}, {"args"_n, all}}},
      {{"checkvoskmail"}, {{"mail"_n, expectedMail}, {"args"_n, all}}},
      {{"gettrainername"}, {{"group"_n}, {"trainer"_n}, {"buffer"_n}}},
      {{"loadtrainer"}, {{"class"_n}, {"member"_n}}},
      {{"loadwildmon"}, {{"species"_n}, {"level"_n}}},
      {{"winlosstext"}, {{"winText"_n, text}, {"lossText"_n, text}}},
      {{"trainertext"}, {{"index"_n}}},
      {{"trainerflagaction"}, {{"action"_n}}},
      {{"setlasttalked"}, {{"object"_n}}},
      {{"showemote"}, {{"emote"_n}, {"object"_n}, {"frames"_n}}},
      {{"giveitem", "verbosegiveitem"}, {{"item"_n}, {"quantity"_n}}},
      {{"addcellnum", "delcellnum", "checkcellnum"}, {{"phone"_n}}},
      {{"readvar", "writevar"}, {{"var"_n}}},
      {{"follow", "faceobject", "follownotexact"}, {{"a"_n}, {"b"_n}}},
      {{"loadmenu"}, {{"menu"_n, menu}}},
      {{"writecmdqueue"}, {{"queue"_n, queue}}},
      {{"elevator"}, {{"floors"_n, floors}}},
      {{"trade"}, {{"trade"_n}}},
      {{"describedecoration"}, {{"decoration"_n}, {"decorationName"_n, decorationName}}},
  };
  for (const RowForm& form : FORMS)
    if (std::ranges::count(form.commands, command)) return &form.fields;
  return nullptr;
}

// The operands of one command, to be taken in their order.
struct OperandReader {
  const RomExtractorGen2& in;
  ScriptData& data;
  const Table& stdScripts;
  int bank;  // of the script, and so of its near pointers
  ByteView bytes;
  int at = 0;

  int nextByte() { return at < count(bytes) ? bytes[at++] : 0; }
  int nextWord() {
    const int low = nextByte();
    return low + 256 * nextByte();
  }
  RomPlace near() { return {bank, nextWord()}; }
  RomPlace far() { return {nextByte(), nextWord()}; }
  Table stdScript() const {
    return stdScripts.table("scripts"_n).table(stdScripts.table("byId"_n).get(word(bytes, 0)));
  }

  Value take(Operand kind) {
    switch (kind) {
      case Operand::byte:
        return nextByte();
      case Operand::word:
        return nextWord();
      case Operand::script:
        return data.enqueue(near());
      case Operand::farScript:
        return data.enqueue(far());
      case Operand::text:
        return data.ensureText(near());
      case Operand::farText:
        return data.ensureText(far());
      case Operand::movement:
        return data.ensureMovement(near());
      case Operand::string:
        return data.name(near(), LONGEST_STRING);
      case Operand::giftName:
        return at < count(bytes) ? data.name(near(), LONGEST_GIFT_NAME) : Value();
      case Operand::menu:
        return data.menu(near());
      case Operand::queue:
        return data.commandQueue(near());
      case Operand::floors:
        return data.floors(near());
      case Operand::givenMail:
        return data.givenMail(near());
      case Operand::expectedMail:
        return data.expectedMail(near());
      case Operand::all:
        return listOf(bytes);
      case Operand::firstByte:
        return bytes[0];
      case Operand::stdLabel:
        if (stdScript().absent()) in.trace(formatText("standard script %d: there is none", word(bytes, 0)));
        return stdScript().get("id"_n);
      case Operand::stdKey:
        return stdScript().get("key"_n);
      case Operand::decorationName:
        return in.manifest().decorationDescriptions().orderName(bytes[0]);
    }
    return {};
  }

  Table row(std::string_view command) {
    Table made = Table::make({{"op"_n, command}});
    if (const auto* fields = fieldsOfCommand(command))
      for (const RowField& field : *fields) made.set(field.name, take(field.kind));
    else if (!bytes.empty())
      made.set("args"_n, listOf(bytes));
    return made;
  }
};

// A gift that another trainer has owned has two names more.
int operandSize(const RomExtractorGen2& in, const Opcodes::Row& command, RomPlace at) {
  const bool named = command.name == "givevosk" && in.holds(at + 4) && in.byte(at + 4) != 0;
  return named ? 8 : command.size;
}

}  // namespace

Table decodeScript(const RomExtractorGen2& in, RomPlace at, ScriptData& data, const Table& stdScripts) {
  const std::string key = keyOf(at);
  Table rows = Table::make();
  const auto endWith = [&](const Table& row) {
    rows.append(row);
    return rows;
  };
  const auto truncated = [&](const char* reason) {
    in.trace("script " + key + ": it is cut off");
    return endWith(Table::make({{"op"_n, "truncated"}, {"reason"_n, reason}}));
  };
  for (;;) {
    if (!in.holds(at)) return truncated(romAddrOk(at) ? "read" : "pc");
    const Opcodes::Row* command = in.opcodes()[in.byte(at)];
    if (!command) {
      in.trace(formatText("script %s: unknown command %02X", key, in.byte(at)));
      return endWith(Table::make({{"op"_n, "unknown"}, {"code"_n, in.byte(at)}, {"source"_n, "ROM:" + key}}));
    }
    const int size = operandSize(in, *command, at);
    if (!in.holds(at + size)) return truncated("args");
    const bool last = Opcodes::isTerminator(command->name);
    if (!last && rows.length() == MOST_ROWS - 1)
      return endWith(Table::make({{"op"_n, "sjump"}, {"script"_n, data.enqueueAnywhere(at)}}));
    rows.append(OperandReader{in, data, stdScripts, at.bank, in.bytes(at, 1 + size).subspan(1)}.row(command->name));
    if (last) return rows;
    at = at + 1 + size;
  }
}

}  // namespace kirvane::gen2::stages
