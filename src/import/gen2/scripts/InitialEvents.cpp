// What the cartridge's script for a new game sets. It is read straight down, and never run.
#include "base/Tables.h"
#include "import/gen2/Stages.h"

namespace kirvane::gen2::stages {

namespace {

void readInitialEvents(const RomExtractorGen2& in, RomPlace at, const Table& out) {
  constexpr int MOST_COMMANDS = 512;
  RomCursor cursor{in.rom(), at};
  for (int i = 0; i < MOST_COMMANDS; i++) {
    const Opcodes::Row* command = in.opcodes()[cursor.byte()];
    require(command, "a byte that is no command");
    if (Opcodes::isTerminator(command->name)) return;
    const ByteView operands = in.bytes(cursor.skip(command->size), command->size);
    if (command->name == "setevent" || command->name == "setflag") {
      Table flags = out.table(command->name == "setevent" ? "flags"_n : "engineFlags"_n);
      if (!isListed(flags, word(operands, 0))) flags.append(word(operands, 0));
    } else if (command->name == "variablesprite") {
      out.table("sprites"_n).append(Table::make({{"slot"_n, operands[0]}, {"sprite"_n, operands[1]}}));
    }
  }
  throw Error("the script is too long");
}

}  // namespace

void extractInitialEvents(const RomExtractorGen2& in) {
  const std::string label = "InitializeEventsScript";
  Table out = moduleFrom((in.hasSymbol(label) ? "ROM:" : "missing symbol ") + label);
  for (const Name& list : {"flags"_n, "engineFlags"_n, "sprites"_n}) out.ensure(list);
  if (in.hasSymbol(label))
    in.ifReadable(label, [&] {
      readInitialEvents(in, in.symbol(label), out);
      return Value();
    });
  in.write("initial_events", out);
}

}  // namespace kirvane::gen2::stages
