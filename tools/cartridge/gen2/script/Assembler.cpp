// The assembler's way through units, scripts and commands. What each kind of operand becomes is in Operands.cpp.
#include "gen2/script/Assembler.h"

#include <algorithm>

#include "core/GameVersion.h"
#include "gen2/script/Forms.h"

namespace kirvane::cartridge::gen2 {
namespace {

using kirvane::gen2::Opcodes;

bool isScript(const Section& section) {
  return section.name() == "script" || section.name() == "trainer";
}

}  // namespace

// The whole text of the heading is compared, not just its first word, and the first match wins.
// The pointer leads into the given vector and lives no longer than that.
const Section* findSection(const std::vector<Section>& sections, std::string_view name) {
  const auto found = std::ranges::find(sections, name, [](const Section& one) { return one.heading.text; });
  return found == sections.end() ? nullptr : &*found;
}

const std::vector<Line>& linesOf(const std::vector<Section>& sections, std::string_view name) {
  // The result is a reference, so the empty list must outlive the call.
  static const std::vector<Line> none;
  const Section* found = findSection(sections, name);
  return found ? found->lines : none;
}

Assembler::Assembler(const Build& build, std::vector<const Unit*> units)
    : build_(build),
      opcodes_(Opcodes::forEdition(build.sources.edition().id, build.names.opcodes())),
      units_(std::move(units)) {
  // Every script is entered with its unit before any is assembled, so a command can name one that
  // comes later or stands elsewhere. Names are therefore unique across all units.
  for (const Unit* unit : units_) {
    for (const Section& section : *unit) {
      if (isScript(section) && !owners_.emplace(section.heading.word(1), unit).second)
        section.heading.fail("another script is called " + section.heading.word(1));
    }
  }
}

const std::string& Assembler::script(const Unit& unit, const Line& user, size_t word) const {
  const std::string& name = user.word(word);
  const auto owner = owners_.find(name);
  if (owner == owners_.end()) user.fail("there is no script " + name);
  // Units are told apart by address, so callers must pass the very objects that the constructor
  // was given.
  if (owner->second != &unit) user.fail(name + " stands in another file, which only a far command reaches");
  return name;
}

void Assembler::assemble(const Unit& unit, Bank& bank) {
  unit_ = &unit;
  bank_ = &bank;
  for (const Section& section : unit) {
    if (isScript(section)) assembleScript(section);
  }
  // Texts, movements and menus were queued while the commands were written, and now follow behind
  // them, where no script runs into them. The queue is empty again before the next unit changes
  // the bank.
  for (; !later_.empty(); later_.pop_front()) later_.front()();
}

void Assembler::assembleScript(const Section& section) {
  section_ = &section;
  nextLine_ = 0;
  line_ = &section.heading;
  bank_->label(section.heading.word(1));
  if (section.name() == "trainer") trainerHeader();
  bool ended = false;
  // A command may take the lines of text below it and move nextLine_ on, so the place is read anew
  // each time.
  while (nextLine_ < section.lines.size()) {
    line_ = &section.lines[nextLine_++];
    const std::string& first = line_->word(0);
    const bool isLabel = first.starts_with('.') && first.ends_with(':');
    // Behind a terminator only a label can be reached. A label clears the mark, since a jump may
    // lead there.
    if (!isLabel && ended) line_->fail("nothing leads to this command");
    ended = !isLabel && Opcodes::isTerminator(command());
    if (!isLabel) continue;
    // ".loop:" in the script Guard becomes "Guard.loop", so other scripts can have a .loop too.
    const std::string label = section.heading.word(1) + first.substr(0, first.size() - 1);
    if (build_.cartridge.has(label) || line_->size() > 1) line_->fail("a label is set once, on a line of its own");
    bank_->label(label);
  }
  // An empty script fails here as well, and so does one whose last line is a label.
  if (!ended) line_->fail(section.heading.word(1) + " runs off its end");
}

// "[trainer NAME MEMBER FLAG]", the texts for being seen, beaten and perhaps winning, then what is said afterwards.
void Assembler::trainerHeader() {
  const std::string after = line_->word(1) + ".after";
  bank_->word(build_.number("events", *line_, 3)).bytes(build_.trainerBytes(*line_, 2));
  // The words of the heading count as used up, so the texts are taken from the lines below it.
  word_ = line_->size();
  nearText();
  nearText();
  optionalText();
  // This pointer leads to the place right behind itself, where assembleScript puts the commands.
  bank_->pointer(after).label(after);
}

std::string_view Assembler::command() {
  const std::string& name = line_->word(0);
  const std::optional<int> byte = opcodes_.byteOf(name);
  if (!byte) line_->fail(name.starts_with('>') ? "no command takes this text" : "this edition has no command " + name);
  // The size leaves out the opcode's own byte, so the count starts behind it.
  const int start = bank_->byte(*byte).here().address, size = opcodes_[*byte]->size;
  word_ = 1;
  std::string_view form = formOf(name);
  // Operands that nobody reads are filled with zeros up to the size in the opcodes.
  if (form.empty()) bank_->bytes(Bytes(size));
  while (!form.empty()) {
    const std::string_view kind = form.substr(0, form.find(' '));
    // The last kind has no space behind it, and the minimum keeps the cut within the form: "value
    // script" leaves "script", then nothing.
    form.remove_prefix(std::min(form.size(), kind.size() + 1));
    operand(kind);
  }
  if (hasWords()) line_->fail(name + " has no use for " + peek());
  const int written = bank_->here().address - start;
  // A gift with its two names takes 8 bytes in place of 4. Queued data is not written yet and does
  // not count.
  if (written != size && !(name == "givevosk" && written == 2 * size))
    line_->fail("the assembler is wrong about " + name);
  return name;
}

void Assembler::operand(std::string_view kind) {
  if (const auto known = OPERANDS.find(kind); known != OPERANDS.end()) return (this->*known->second)();
  if (kind == "word") {
    bank_->word(line_->number(word_++, 0, 0xFFFF));
  } else if (kind == "lastText") {
    bank_->word(0xFFFF);
  } else if (kind == "buffer") {
    bank_->byte(0);
  } else if (kind == "swarm") {
    // Only the third edition has this byte. Elsewhere no word is read for it, and the line goes on
    // with the map.
    if (build_.third) value();
  } else if (kind == "map") {
    // Called for its check alone: a map that no unit has is blamed on this line.
    unitOfMap(word_);
    bank_->bytes(build_.mapBytes(*line_, word_++));
  } else if (kind == "trainer") {
    bank_->bytes(build_.trainerBytes(*line_, word_++));
  } else {
    // The rest are names of lists: "events2" looks in "events" and writes a word, "emotes" writes
    // one byte.
    const bool isWord = kind.ends_with('2');
    const std::string list(kind.substr(0, kind.size() - isWord));
    const int number = list == "species" ? build_.speciesNumber(*line_, word_++) : build_.number(list, *line_, word_++);
    isWord ? bank_->word(number) : bank_->byte(number);
  }
}

std::string Assembler::later(std::function<void()> write) {
  // The count is never set back, so labels stay unique across all units of this assembler.
  const std::string label = "Operand" + std::to_string(laterCount_++);
  later_.push_back([this, label, write = std::move(write)] {
    bank_->label(label);
    write();
  });
  return label;
}

std::string Assembler::later(const Bytes& bytes) {
  return later([this, bytes] { bank_->bytes(bytes); });
}

}  // namespace kirvane::cartridge::gen2
