/*
 * Turns the texts of the cartridge into strings with the markup of the text box. decodeGen2Text
 * walks the bytes with a cursor and switches between two modes: inside a string a byte is a
 * character for printed(), outside it is a command, which commanded() handles together with its
 * operands. Jumps to far texts and names from memory are dealt with in the loop itself. Mail has
 * no commands, so readMailMessage looks its bytes up in the charmap directly.
 */
#include "import/gen2/scripts/TextStream.h"

namespace kirvane::gen2::stages {

namespace {

constexpr int LONGEST_STREAM = 4096, MOST_HOPS = 8, LONGEST_MAIL = 32;

enum TextByte : uint8_t {
  TX_START = 0x00,
  TX_RAM = 0x01,
  TX_WAIT = 0x06,
  TX_DECIMAL = 0x09,
  TX_DOTS = 0x0C,
  TX_BUFFER = 0x14,  // among characters, the third edition's name of the player
  TX_FAR = 0x16,
  TX_NEXT = 0x4E,
  TX_LINE = 0x4F,
  TX_END = Rom::END_OF_TEXT,
  TX_ELLIPSIS = 0x56,
  TX_DONE = 0x57,
  TX_PROMPT = 0x58,
};
// Boxes, pauses and jingles.
constexpr uint8_t SILENT_COMMANDS[] = {0x05, 0x07, 0x0A, 0x0B, 0x0D, 0x0E, 0x0F, 0x10, 0x11, 0x12, 0x13, 0x15};
constexpr std::pair<uint8_t, const char*> FIXED_MARKUP[] = {
    {TX_WAIT, ""},      {TX_NEXT, "\n"},   {TX_LINE, "\n"}, {0x51, "\f"},
    {0x52, "{PLAYER}"}, {0x53, "{RIVAL}"}, {0x54, "VOSK"},  {0x55, "\v"},
};

struct StringBuffer {
  const char* name;
  int address, thirdEditionAddress;
};
constexpr StringBuffer STRING_BUFFERS[] = {
    {"wMonOrItemNameBuffer", 0xCF48, 0xD050},
    {"wStringBuffer1", 0xCF6B, 0xD073},
    {"wStringBuffer2", 0xCF7E, 0xD086},
    {"wStringBuffer3", 0xCF91, 0xD099},
    {"wStringBuffer4", 0xCFA4, 0xD0AC},
    {"wStringBuffer5", 0xCFB7, 0xD0BF},
    {"wPlayerTrademonSpeciesName", 0xC5D1, 0xC6D1},
    {"wPlayerTrademonSenderName", 0xC5E7, 0xC6E7},
    {"wOTTrademonSpeciesName", 0xC602, 0xC703},
    {"wOTTrademonSenderName", 0xC618, 0xC719},
};

Value bufferName(const RomExtractorGen2& in, int address) {
  for (const StringBuffer& buffer : STRING_BUFFERS)
    if (address == (in.thirdEdition() ? buffer.thirdEditionAddress : buffer.address)) return buffer.name;
  // An address that is not in the list is given as a number, so the caller's list still gets an
  // entry for it.
  return address;
}

bool isControlGlyph(const std::string& glyph) {
  return glyph.starts_with('<');
}

std::string printed(const RomExtractorGen2& in, uint8_t byte) {
  for (const auto& [code, markup] : FIXED_MARKUP)
    if (byte == code) return markup;
  if (byte == TX_BUFFER && in.thirdEdition()) return "{PLAYER}";
  const std::string& glyph = in.charmap()[byte];
  // The charmap may have a glyph of its own for TX_ELLIPSIS, which then stands. The dots replace
  // it only where the charmap has a control name or a {BYTE: placeholder.
  if (glyph == "<……>" || (byte == TX_ELLIPSIS && (isControlGlyph(glyph) || glyph.starts_with("{BYTE:")))) return "……";
  if (glyph == "<USER>" || glyph == "<TARGET>" || glyph == "<ENEMY>")
    return "{" + glyph.substr(1, glyph.size() - 2) + "}";
  return isControlGlyph(glyph) ? "" : glyph;
}

// What a command prints, with its operands passed over. Characters may stand among the commands too.
std::string commanded(const RomExtractorGen2& in, uint8_t byte, RomCursor& cursor) {
  // Operands left unread would be taken for commands or characters. Byte 14 has an operand only
  // here, outside a string; inside one, printed() gets it.
  switch (byte) {
    case TX_DECIMAL:
      cursor.skip(3);
      return "{NUM}";
    case TX_DOTS:
      cursor.skip(1);
      return "";
    case TX_BUFFER:
      cursor.skip(1);
      return "{STRBUF}";
    default:
      return std::ranges::count(SILENT_COMMANDS, byte) ? "" : printed(in, byte);
  }
}

}  // namespace

std::string decodeGen2Text(const RomExtractorGen2& in, RomPlace at, Table buffers) {
  RomCursor cursor{in.rom(), at};
  std::string text;
  bool inString = false;
  // The length counts from `at`, which moves with every far jump, so each stretch has 4096 bytes
  // of its own. The limit on hops ends texts that jump in a circle: the ninth jump stops the loop,
  // and what was read so far is kept.
  for (int hops = 0; cursor.at.address - at.address < LONGEST_STREAM;) {
    const uint8_t byte = cursor.byte();
    // Inside a string TX_END closes only the string and the commands go on; a TX_END among the
    // commands ends the text.
    if (byte == TX_DONE || byte == TX_PROMPT || (byte == TX_END && !inString)) break;
    if (byte == TX_START || byte == TX_END) {
      inString = byte == TX_START;
    } else if (byte == TX_RAM) {
      const RomPlace operand = cursor.skip(2);
      if (!buffers.absent()) buffers.append(bufferName(in, in.rom().word(operand)));
      text += "{STRBUF}";
    } else if (inString) {
      text += printed(in, byte);
    } else if (byte == TX_FAR) {
      // It never comes back: the far text's end is the end.
      at.address = cursor.word();
      at.bank = cursor.byte();
      if (++hops > MOST_HOPS || at.bank == 0 || !romAddrOk(at)) break;
      cursor.at = at;
    } else {
      text += commanded(in, byte, cursor);
    }
  }
  return text;
}

std::string readMailMessage(const RomExtractorGen2& in, RomPlace at) {
  std::string message;
  in.ifReadable("mail " + keyOf(at), [&] {
    // The message may fill all 32 places without an end mark, hence the limit. It is built outside
    // the lambda, so characters read before a failure are kept.
    for (int i = 0, byte; i < LONGEST_MAIL && (byte = in.byte(at + i)) != TX_END; i++) {
      const std::string& glyph = in.charmap()[byte];
      message += byte == TX_NEXT || byte == TX_LINE ? "\n" : isControlGlyph(glyph) ? "" : glyph;
    }
    return Value();
  });
  return message;
}

}  // namespace kirvane::gen2::stages
