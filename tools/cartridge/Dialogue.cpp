/*
 * Turns pages of source text into the command stream of the cartridge, and keeps the readable
 * words and the slots beside it. Each word is encoded on its own together with its width, in which
 * names and numbers count at their longest. Words are then joined into lines and lines into pages,
 * with a control code and its readable twin at every break. Talk in the box is divided by
 * breakIntoPages(); pages with breaks of their own and those of the catalogue go through
 * laidOutLines().
 */
#include "Dialogue.h"

#include <algorithm>
#include <array>

#include "Pages.h"

namespace kirvane::cartridge {
namespace {

constexpr uint8_t START_CHARACTERS = 0x00, STRING_SLOT = 0x01, MONEY_SLOT = 0x02, NUMBER_SLOT = 0x09, DONE = 0x57;
constexpr int CATALOGUE_LINES = 3;
constexpr std::string_view LINE_BREAK = "|";

struct Token {
  std::string_view start;
  int columns;  // of the longest value
  uint8_t code;
  int operands;  // of a slot: where the console found the value, which no import reads; none for a character
};

// The first that fits counts. The two general buffers hold names of items too.
constexpr std::array<Token, 10> TOKENS{{{"{PLAYER}", 7, Charmap::PLAYER, 0},
                                        {"{RIVAL}", 7, Charmap::RIVAL, 0},
                                        {"{USER}", 16, Charmap::USER, 0},
                                        {"{TARGET}", 16, Charmap::TARGET, 0},
                                        {"{RAM:wStringBuffer", 12, STRING_SLOT, 2},
                                        {"{RAM:wNameBuffer}", 12, STRING_SLOT, 2},
                                        {"{RAM:wBoxNumString}", 2, STRING_SLOT, 2},
                                        {"{RAM:", 10, STRING_SLOT, 2},
                                        {"{BCD", 6, MONEY_SLOT, 3},
                                        {"{NUM", 3, NUMBER_SLOT, 3}}};

// What is never broken across lines.
struct Word {
  // Also used for a whole line while it is being filled.
  Dialogue content;
  // On the screen, not in bytes: {RIVAL} is one byte but takes 7 columns.
  int columns = 0;
};

void append(Dialogue& whole, const Dialogue& part) {
  whole.commands.insert(whole.commands.end(), part.commands.begin(), part.commands.end());
  whole.slots.insert(whole.slots.end(), part.slots.begin(), part.slots.end());
  whole.words += part.words;
}

void addToken(Word& word, std::string_view spelled, const Line& page) {
  for (const Token& token : TOKENS) {
    // The order of TOKENS matters here: "{RAM:" would also match the three longer spellings that
    // stand before it and give them the wrong width.
    if (!spelled.starts_with(token.start) || !spelled.ends_with('}')) continue;
    word.columns += token.columns;
    if (token.operands == 0) return word.content.commands.push_back(token.code);
    // A slot interrupts the characters: END closes their run, the command and its operands follow,
    // and START_CHARACTERS opens the next run. A {NUM token becomes 50 09 00 00 00 00.
    Bytes slot{Charmap::END, token.code};
    slot.resize(slot.size() + token.operands);
    slot.push_back(START_CHARACTERS);
    return append(word.content, {slot, {{token.code, std::string(spelled)}}});
  }
  page.fail(std::string(spelled) + " is no token");
}

Word encodeWord(std::string_view text, const Line& page, const Charmap& charmap) {
  Word word;
  // The word as spelled, tokens included. The parts appended below carry no words, or they would
  // be in twice.
  word.content.words = text;
  while (!text.empty()) {
    bool isToken = text.front() == '{';
    // "{PLAYER}'s" is cut into "{PLAYER}" and "'s". If the brace is never closed, the piece runs
    // to the end of the word and addToken() rejects it.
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

void appendToLine(Word& line, const Word& word) {
  // No space at the start of a line. The test is on the width before the word is added, so the
  // space and the count on the next line agree.
  if (line.columns > 0) append(line.content, {{Charmap::SPACE}, {}, " "});
  line.columns += word.columns + (line.columns > 0);
  append(line.content, word.content);
}

// Where the source breaks a line itself, it has laid out the page.
std::vector<Word> laidOutLines(const Line& page, const Charmap& charmap, Layout layout) {
  std::vector<Word> lines(1);
  // Depends on the line being filled, so it has to be asked again after a line is added.
  auto room = [&] { return layout == Layout::box && lines.size() > 1 ? LOWER_BOX_COLUMNS : BOX_COLUMNS; };
  for (const std::string& spelled : page.words) {
    if (spelled == LINE_BREAK) {
      lines.emplace_back();
      continue;
    }
    const Word word = encodeWord(spelled, page, charmap);
    if (lines.back().columns > 0 && lines.back().columns + 1 + word.columns > room()) {
      // In the box the source has set the breaks, so a line that is too long is an error; in the
      // catalogue the word just moves to the next line.
      if (layout == Layout::box) page.fail("\"" + spelled + "\" no longer fits into its line");
      lines.emplace_back();
    }
    // Asked once more because a new line doesn't help a word that is wider than the line itself.
    if (word.columns > room()) page.fail(spelled + " does not fit into a line");
    appendToLine(lines.back(), word);
  }
  if (layout == Layout::catalogue && lines.size() > CATALOGUE_LINES) page.fail("more than three lines on a page");
  return lines;
}

void appendLines(Dialogue& text, const std::vector<Word>& lines, Layout layout) {
  for (size_t at = 0; at < lines.size(); at++) {
    if (at > 1 && layout == Layout::box) {
      append(text, {{Charmap::SCROLL}, {}, "\v"});
    } else if (at > 0) {
      append(text, {{Charmap::NEXT_LINE}, {}, "\n"});
    }
    append(text, lines[at].content);
  }
}

void appendNewPage(Dialogue& text) {
  append(text, {{Charmap::NEW_PAGE}, {}, "\f"});
}

void appendTalk(Dialogue& text, const Line& said, const Charmap& charmap) {
  std::vector<Word> words;
  std::vector<int> columns;
  for (const std::string& spelled : said.words)
    columns.push_back(words.emplace_back(encodeWord(spelled, said, charmap)).columns);
  // These are indices into words: with 0, 3 and 5 the words 0 to 2 go on the upper line, 3 and 4
  // on the lower. Where lower equals end there is one line only.
  for (const auto& [first, lower, end] : breakIntoPages(said, columns)) {
    // Just between the pages made from this one source line; composeDialogue() separates the
    // source lines.
    if (first > 0) appendNewPage(text);
    std::vector<Word> lines(lower < end ? 2 : 1);
    for (size_t word = first; word < end; word++) appendToLine(lines[word >= lower], words[word]);
    appendLines(text, lines, Layout::box);
  }
}

}  // namespace

Dialogue composeDialogue(const std::vector<Line>& pages, const Charmap& charmap, Layout layout) {
  Dialogue text{{START_CHARACTERS}, {}};
  for (const Line& page : pages) {
    // Compared by address, as two pages may have the same text.
    if (&page != &pages.front()) appendNewPage(text);
    if (layout == Layout::box && page.words.size() > 1 && std::ranges::count(page.text, '"') > 0)
      page.fail("straight quotes are not printed: write “ and ”");
    // The break has to be a word of its own; a "|" inside a word does not count.
    const bool isTalk = layout == Layout::box && std::ranges::find(page.words, LINE_BREAK) == page.words.end();
    isTalk ? appendTalk(text, page, charmap) : appendLines(text, laidOutLines(page, charmap, layout), layout);
  }
  text.commands.push_back(DONE);
  return text;
}

}  // namespace kirvane::cartridge
