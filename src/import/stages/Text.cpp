/*
 * Decodes the ROM's texts into strings in which control codes and values from memory appear as
 * tokens in braces. extractText gives each label a TextReader of its own, which runs the command
 * stream, appends glyphs for characters and takes the manifest's tokens for the slots in order.
 * The text pointers and trainer headers come from the manifest alone.
 */
#include "import/stages/Stages.h"

namespace kirvane::stages {

namespace {

// Stops a stream that never reaches an end. It counts commands and not characters, so a long run
// of text costs just one.
constexpr int MOST_COMMANDS = 4096;
enum Command : uint8_t { CHARACTERS = 0x00, STRING_SLOT = 0x01, PACKED_NUMBER_SLOT = 0x02, NUMBER_SLOT = 0x09 };
// Inside a run of characters these end the whole text, whereas Rom::END_OF_TEXT ends only the run
// and a further command follows.
enum Ending : uint8_t { DONE = 0x57, PROMPT = 0x58, END_OF_ENTRY = 0x5F };

const std::map<uint8_t, const char*> TEXT_GLYPH_OVERRIDES = {
    {0x4B, "{_CONT}"}, {0x4C, "{SCROLL}"}, {0x6D, "{COLON}"}, {0xF0, "¥"}};

// The overrides come before the charmap, so 0x6D is "{COLON}" whatever the charmap says. Names in
// angle brackets change to braces: "<PLAYER>" becomes "{PLAYER}".
std::string textGlyph(const Charmap& charmap, uint8_t byte) {
  if (const auto fixed = TEXT_GLYPH_OVERRIDES.find(byte); fixed != TEXT_GLYPH_OVERRIDES.end()) return fixed->second;
  const std::string& glyph = charmap[byte];
  if (glyph.starts_with('<') && glyph.ends_with('>')) return "{" + glyph.substr(1, glyph.size() - 2) + "}";
  return glyph;
}

// A text is a stream of commands. Where one prints something from the handheld's memory, the manifest tells which
// token stands for that.
class TextReader {
 public:
  // Keeps references to the label and the charmap, so both must outlive the reader; extractText's
  // labels do.
  TextReader(const RomExtractor& in, const std::string& label, Table slots)
      : charmap_(in.charmap()), label_(label), slots_(std::move(slots)), cursor_{in.rom(), in.symbol(label)} {}

  std::string read() {
    for (int commands = 0; commands < MOST_COMMANDS; commands++) {
      if (runCommand()) continue;
      // A token left over means that the manifest and the ROM disagree about this text, even
      // though each command found its match.
      require(slotsUsed_ == slots_.length(), label_ + ": unused dynamic text substitutions");
      return text_;
    }
    throw Error(label_ + ": text command stream is too long");
  }

 private:
  // These three give false at the text's end.
  bool runCommand() {
    switch (const uint8_t command = cursor_.byte()) {
      case Rom::END_OF_TEXT:
        return false;
      case CHARACTERS:
        return addCharacters();
      case STRING_SLOT:
        return addSlot(command, 2);
      case PACKED_NUMBER_SLOT:
      case NUMBER_SLOT:
        return addSlot(command, 3);
      default:
        throw Error(formatText("%s: unsupported text command $%02X", label_, command));
    }
  }

  bool addCharacters() {
    for (uint8_t byte; (byte = cursor_.byte()) != Rom::END_OF_TEXT;) {
      if (byte == DONE || byte == PROMPT || byte == END_OF_ENTRY) return false;
      text_ += textGlyph(charmap_, byte);
    }
    return true;
  }

  bool addSlot(uint8_t command, int operandBytes) {
    // Slots are numbered from 1, hence the increment before the lookup. In a slot, field 1 is the
    // command it belongs to and field 2 the token to print.
    const Table slot = slots_.table(++slotsUsed_);
    require(!slot.absent(), label_ + ": missing dynamic text substitution");
    require(slot.get(1).integer() == command, label_ + ": dynamic text command mismatch");
    text_ += slot.get(2).text();
    // The operands say where and how to print from memory, which the token replaces. Left
    // unskipped, they would be run as commands.
    cursor_.skip(operandBytes);
    return true;
  }

  const Charmap& charmap_;
  const std::string& label_;
  Table slots_;
  RomCursor cursor_;
  int slotsUsed_ = 0;
  std::string text_;
};

}  // namespace

void extractText(const RomExtractor& in) {
  const manifest::Texts known = in.manifest().texts();
  const auto labels = known.labels();
  Steps steps(in, count(labels));
  Table texts = Table::make();
  for (const std::string& label : labels) {
    texts.set(Value(label), TextReader(in, label, known.dynamic().table(Value(label))).read());
    steps.step();
  }
  Table headers = Table::make();
  // Only the inner keys are object numbers; the outer ones name maps and stay text.
  for (const auto& [map, byObject] : known.trainerHeaders().entries())
    headers.set(map, withNumberKeys(Table(byObject)));
  in.write("text", texts);
  in.write("text_pointers", known.pointers());
  in.write("trainer_headers", headers);
}

}  // namespace kirvane::stages
