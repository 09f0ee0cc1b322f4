#include "Dialogue.h"

#include <array>

namespace kirvane::cartridge {
namespace {

constexpr uint8_t START_CHARACTERS = 0x00, STRING_SLOT = 0x01, MONEY_SLOT = 0x02, NUMBER_SLOT = 0x09, DONE = 0x57;
constexpr int COLUMNS = 18;
constexpr int CATALOGUE_LINES = 3;

struct Token {
  std::string_view start;
  int columns;  // of the longest value
  uint8_t code;
  int operands;  // of a slot: where the console found the value, which no import reads; none for a character
};

// The first that fits counts. The two general buffers hold names of items too.
constexpr std::array<Token, 9> TOKENS{{{"{PLAYER}", 7, Charmap::PLAYER, 0},
                                       {"{RIVAL}", 7, Charmap::RIVAL, 0},
                                       {"{USER}", 16, Charmap::USER, 0},
                                       {"{TARGET}", 16, Charmap::TARGET, 0},
                                       {"{RAM:wStringBuffer", 12, STRING_SLOT, 2},
                                       {"{RAM:wNameBuffer}", 12, STRING_SLOT, 2},
                                       {"{RAM:", 10, STRING_SLOT, 2},
                                       {"{BCD", 6, MONEY_SLOT, 3},
                                       {"{NUM", 3, NUMBER_SLOT, 3}}};

// What is never broken across lines.
struct Word {
  Dialogue content;
  int columns = 0;
};

void append(Dialogue& whole, const Dialogue& part) {
  whole.commands.insert(whole.commands.end(), part.commands.begin(), part.commands.end());
  whole.slots.insert(whole.slots.end(), part.slots.begin(), part.slots.end());
  whole.words += part.words;
}

void addToken(Word& word, std::string_view spelled, const Line& page) {
  for (const Token& token : TOKENS) {
    if (!spelled.starts_with(token.start) || !spelled.ends_with('}')) continue;
    word.columns += token.columns;
    if (token.operands == 0) return word.content.commands.push_back(token.code);
    Bytes slot{Charmap::END, token.code};
    slot.resize(slot.size() + token.operands);
    slot.push_back(START_CHARACTERS);
    return append(word.content, {slot, {{token.code, std::string(spelled)}}});
  }
  page.fail(std::string(spelled) + " is no token");
}

Word encodeWord(std::string_view text, const Line& page, const Charmap& charmap) {
  Word word;
  word.content.words = text;
  while (!text.empty()) {
    bool isToken = text.front() == '{';
    std::string_view piece = text.substr(0, isToken ? std::min(text.find('}'), text.size()) + 1 : text.find('{'));
    text.remove_prefix(piece.size());
    if (isToken) {
      addToken(word, piece, page);
      continue;
    }
    Bytes glyphs = charmap.encode(piece, page);
    word.columns += glyphs.size();
    append(word.content, {glyphs, {}});
  }
  return word;
}

std::vector<Word> linesOf(const Line& page, const Charmap& charmap, Layout layout) {
  std::vector<Word> lines(1);
  // The arrow that asks for a press takes the last column of the box's lower line.
  auto room = [&] { return layout == Layout::box && lines.size() > 1 ? COLUMNS - 1 : COLUMNS; };
  for (const std::string& spelled : page.words) {
    if (spelled == "|") {
      lines.emplace_back();
      continue;
    }
    Word word = encodeWord(spelled, page, charmap);
    if (lines.back().columns > 0 && lines.back().columns + 1 + word.columns > room()) lines.emplace_back();
    if (word.columns > room()) page.fail(spelled + " does not fit into a line");
    Word& line = lines.back();
    if (line.columns > 0) {
      append(line.content, {{Charmap::SPACE}, {}, " "});
      line.columns++;
    }
    append(line.content, word.content);
    line.columns += word.columns;
  }
  if (layout == Layout::catalogue && lines.size() > CATALOGUE_LINES) page.fail("more than three lines on a page");
  return lines;
}

}  // namespace

Dialogue composeDialogue(const std::vector<Line>& pages, const Charmap& charmap, Layout layout) {
  Dialogue text{{START_CHARACTERS}, {}};
  for (const Line& page : pages) {
    if (&page != &pages.front()) append(text, {{Charmap::NEW_PAGE}, {}, "\f"});
    std::vector<Word> lines = linesOf(page, charmap, layout);
    for (size_t at = 0; at < lines.size(); at++) {
      if (at > 1 && layout == Layout::box) {
        append(text, {{Charmap::SCROLL}, {}, "\v"});
      } else if (at > 0) {
        append(text, {{Charmap::NEXT_LINE}, {}, "\n"});
      }
      append(text, lines[at].content);
    }
  }
  text.commands.push_back(DONE);
  return text;
}

}  // namespace kirvane::cartridge
