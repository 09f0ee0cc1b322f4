// The operands that are more than a name of one list.
#include <algorithm>
#include <cctype>

#include "gen2/script/Assembler.h"

namespace kirvane::cartridge::gen2 {
namespace {

constexpr int LAST_TALKED = 0xFE, ITEM_FROM_VALUE = 0xFF, END_OF_LIST = 0xFF, STEP_END = 0x47;
// The closing STEP_END is not counted among the 64 steps.
constexpr size_t LONGEST_MOVEMENT = 64, LONGEST_STRING = 20, LONGEST_LETTER = 32;
constexpr int MENU_KEEPS_TILES = 0x40, MENU_HAS_CURSOR = 0x80;

// Gives the place of the first line with that name, from 0. As 0 is a valid place, a missing name
// is told by nullopt.
std::optional<int> positionAmong(const std::vector<Line>& lines, size_t column, const std::string& name) {
  const auto found = std::ranges::find(lines, name, [&](const Line& line) { return line.word(column); });
  return found == lines.end() ? std::nullopt : std::optional<int>(found - lines.begin());
}

// Whether the last page, which stays under YES and NO, has the whole of the question that ends it.
bool asksOnItsLastPage(std::string_view said) {
  constexpr std::string_view DOTS = "…";
  said.remove_suffix(1);
  const size_t turn = said.rfind('\f'), end = said.find_last_of(".!?"), dots = said.rfind(DOTS);
  // With the last character gone, the last mark left ends the sentence before the question, and
  // the question starts behind it. Without a mark it starts at 0, since npos + 1 is 0. The dots
  // are searched as a string because they take several bytes.
  const size_t question = std::max(end + 1, dots == said.npos ? 0 : dots + DOTS.size());
  // "Hello.\fGo on?" has its question from 6 and the page turn at 6, so it passes. "Do you\fgo?"
  // starts at 0, before the turn at 6, and does not.
  return turn == said.npos || question >= turn;
}

}  // namespace

// The kinds found here go before lists of the same name. The comparison std::less<> lets operand()
// search with a string_view.
const std::map<std::string, Assembler::Operand, std::less<>> Assembler::OPERANDS = {
    {"script", &Assembler::nearScript},
    {"farScript", &Assembler::farScript},
    {"text", &Assembler::nearText},
    {"farText", &Assembler::farText},
    {"optionalText", &Assembler::optionalText},
    {"value", &Assembler::value},
    {"count", &Assembler::count},
    {"money", &Assembler::money},
    {"item", &Assembler::item},
    {"object", &Assembler::object},
    {"scene", &Assembler::ownScene},
    {"mapAndScene", &Assembler::mapAndScene},
    {"variable", &Assembler::variable},
    {"variableSprite", &Assembler::variableSprite},
    {"block", &Assembler::block},
    {"mapBlocks", &Assembler::mapBlocks},
    {"routine", &Assembler::routine},
    {"gift", &Assembler::gift},
    {"string", &Assembler::string},
    {"mail", &Assembler::mail},
    {"movement", &Assembler::movement},
    {"menu", &Assembler::menu},
    {"floors", &Assembler::floors},
    {"stones", &Assembler::stones}};

// A scene's number is its place among the lines of [scenes], so moving a line there renumbers the
// scenes.
int Assembler::scene(const Unit& unit, const Line& user, size_t word) {
  const std::optional<int> position = positionAmong(linesOf(unit, "scenes"), 0, user.word(word));
  if (!position) user.fail("the map has no scene " + user.word(word));
  return *position;
}

int Assembler::sprite(const Build& build, const Line& user, size_t word) {
  // A name in both lists is taken as the variable one.
  return build.number(build.names["variableSprites"].has(user.word(word)) ? "variableSprites" : "sprites", user, word);
}

const Assembler::Unit& Assembler::unitOfMap(size_t word) const {
  for (const Unit* unit : units_) {
    const Section* head = findSection(*unit, "map");
    if (head && head->line("id").word(1) == line_->word(word)) return *unit;
  }
  line_->fail("nobody has drawn the map " + line_->word(word));
}

// The player is 0, and 1 is kept for whoever was talked to last.
int Assembler::objectNumber() {
  const std::string& name = line_->word(word_++);
  if (name == "PLAYER") return 0;
  if (name == "LAST_TALKED") return LAST_TALKED;
  const std::optional<int> position = positionAmong(linesOf(*unit_, "objects"), 2, name);
  if (!position) line_->fail("the map has no object " + name);
  // The first line of [objects] is number 2 and the third is 4, so the order of the lines matters
  // here too.
  return *position + 2;
}

std::string Assembler::target(bool far) {
  const std::string& name = line_->word(word_++);
  if (name.starts_with('.')) {
    // A label must exist in the same script, but may stand further down. The result has the
    // script's name in front, as assembleScript sets it.
    if (!section_->find(name + ":")) line_->fail("this script has no label " + name);
    return section_->heading.word(1) + name;
  }
  // A near target goes through script(), which refuses those of other units. A far one may be in
  // any unit, and reaches script() only to be blamed when nobody has it.
  return far && owners_.contains(name) ? name : script(*unit_, *line_, word_ - 1);
}

// The first page may stand on the command's own line, behind a ">".
std::vector<Line> Assembler::pages() {
  std::vector<Line> found;
  if (hasWords() && peek() == ">") {
    found.push_back(*line_);
    // The copy remains the same source line with fewer words, so complaints about the text still
    // point there.
    found.back().words = line_->from(word_ + 1);
    word_ = line_->size();
    // A line with ">>" begins the second text of a command. Reading on would take it into this
    // one.
    if (nextLine_ < section_->lines.size() && section_->lines[nextLine_].word(0) == ">>") return found;
  }
  // This moves nextLine_ behind the pages, so that it stands at the next command.
  std::ranges::copy(takePages(section_->lines, nextLine_), std::back_inserter(found));
  return found;
}

Bytes Assembler::spokenText() {
  const std::vector<Line> said = pages();
  if (said.empty()) line_->fail("a text must follow, on lines that begin with >");
  const Dialogue text = composeDialogue(said, build_.charmap);
  // Only a "yesorno" right behind the text makes it a question.
  const bool isAsked = nextLine_ < section_->lines.size() && section_->lines[nextLine_].word(0) == "yesorno";
  if (isAsked && !asksOnItsLastPage(text.words))
    said.back().fail("reword this, or only the end of the question stands under YES and NO");
  // A set, since the same name may come twice in one text. It is the different ones that would
  // need more than one buffer.
  std::set<std::string> names;
  for (const Dialogue::Slot& slot : text.slots) {
    if (slot.token.starts_with("{RAM:")) names.insert(slot.token);
  }
  if (names.size() > 1) said.front().fail("scripts have one buffer, so a text cannot hold two different names");
  return build_.text(said);
}

void Assembler::nearScript() {
  bank_->pointer(target(false));
}

void Assembler::farScript() {
  const std::string label = target(true);
  bank_->bankOf(label).farPointer(label);
}

void Assembler::nearText() {
  bank_->pointer(later(spokenText()));
}

void Assembler::farText() {
  const Bytes text = spokenText();
  // The text is written at once and not queued, since it may go to any bank that has room for its
  // size. Its place is noted before the bytes are added, and needs no label.
  const Location place = build_.room(text.size()).here();
  build_.bank(place.bank).bytes(text);
  bank_->byte(place.bank).word(place.address);
}

void Assembler::optionalText() {
  const bool follows = nextLine_ < section_->lines.size() && section_->lines[nextLine_].word(0) == ">>";
  // A zero in place of the pointer says that there is no text.
  follows ? nearText() : void(bank_->word(0));
}

void Assembler::value() {
  const std::string& word = line_->word(word_++);
  // What does not begin with a letter is a number, and may be negative down to -128.
  if (!std::isalpha(static_cast<unsigned char>(word[0]))) return void(bank_->byte(line_->numberIn(word, -128)));
  std::optional<int> named = build_.names.value(word);
  // The first list that has the name wins, and the values of ids.txt go before all of them.
  for (const char* list : {"species", "items", "specialCalls", "contacts", "landmarks", "environments"}) {
    if (!named && build_.names[list].has(word)) named = build_.names[list].number(word);
  }
  // Scenes come last. If several maps have a scene of that name, the first unit decides, whichever
  // map the script is on.
  for (size_t at = 0; !named && at < units_.size(); at++)
    named = positionAmong(linesOf(*units_[at], "scenes"), 0, word);
  if (!named) line_->fail("no value is called " + word);
  bank_->byte(*named);
}

void Assembler::count() {
  // A missing count means one.
  bank_->byte(hasWords() ? line_->number(word_++, 1, 99) : 1);
}

void Assembler::money() {
  const int amount = line_->number(word_++, 0, 999999);
  // Three bytes, the highest first: 3000 is 0x000BB8 and gives 00, 0B, B8.
  bank_->row({amount >> 16, amount >> 8 & 0xFF, amount & 0xFF});
}

void Assembler::item() {
  bank_->byte(peek() == "ITEM_FROM_MEM" ? ITEM_FROM_VALUE : build_.itemNumber(*line_, word_));
  word_++;
}

void Assembler::object() {
  bank_->byte(objectNumber());
}

void Assembler::ownScene() {
  bank_->byte(scene(*unit_, *line_, word_++));
}

void Assembler::mapAndScene() {
  // The scene is looked up on the map that the line names, not on the script's own. The same word
  // is read twice, so word_ moves on only afterwards.
  bank_->bytes(build_.mapBytes(*line_, word_)).byte(scene(unitOfMap(word_), *line_, word_ + 1));
  word_ += 2;
}

void Assembler::variable() {
  bank_->byte(numberAmong(kirvane::gen2::SCRIPT_VARIABLES, *line_, word_++));
}

void Assembler::variableSprite() {
  const IdList& slots = build_.names["variableSprites"];
  // The slot is written as counted from 0, whatever number its list starts with.
  bank_->row({slots.number(*line_, word_) - slots.first(), build_.number("sprites", *line_, word_ + 1)});
  word_ += 2;
}

void Assembler::block() {
  // Blocks are known only once nameBlock() was called for them, which must come before assemble().
  if (!blocks_.contains(peek())) line_->fail("no tileset names a block " + peek());
  bank_->byte(blocks_.at(line_->word(word_++)));
}

void Assembler::mapBlocks() {
  // Only checks that the map exists. Its blocks may lie in another bank, so the bank is written
  // too.
  unitOfMap(word_);
  const std::string label = line_->word(word_++) + ".blocks";
  bank_->bankOf(label).farPointer(label);
}

// The bank and address of code, which the engine recognises and never runs.
void Assembler::routine() {
  bank_->byte(line_->number(word_)).word(line_->number(word_ + 1, 0, 0x7FFF));
  word_ += 2;
}

// SPECIES LEVEL [ITEM | - ["NICKNAME" "TRAINER"]]
void Assembler::gift() {
  bank_->row({build_.speciesNumber(*line_, word_), line_->number(word_ + 1, 1, 100)});
  word_ += 2;
  // The order counts: the first byte takes the word of the item, and only then does the second say
  // whether names follow. "- "A" "B"" gives 0 and 1, while a lone "-" or nothing gives 0 and 0.
  bank_->byte(hasWords() && line_->word(word_++) != "-" ? build_.itemNumber(*line_, word_ - 1) : 0).byte(hasWords());
  if (!hasWords()) return;
  string();
  string();
}

void Assembler::string() {
  bank_->pointer(later(build_.charmap.name(*line_, word_++, LONGEST_STRING)));
}

void Assembler::mail() {
  Bytes letter;
  // Only the giving command has an item in front of the letter; the checking one goes straight to
  // the message.
  if (line_->word(0) == "givevoskmail") letter.push_back(build_.itemNumber(*line_, word_++));
  const std::vector<Line> said = pages();
  if (said.size() != 1) line_->fail("a letter is one page");
  const Bytes message = build_.paragraph(said[0], 0, 2);
  // The message may be one byte longer than the longest letter.
  if (message.size() > LONGEST_LETTER + 1) line_->fail("this letter is too long");
  letter.insert(letter.end(), message.begin(), message.end());
  bank_->pointer(later(letter));
}

// Names of steps, each perhaps with "*3" behind it.
void Assembler::movement() {
  Bytes steps;
  // At least one step is needed, as the first word is read without asking.
  do {
    const std::string& word = line_->word(word_++);
    const size_t star = word.find('*');
    // "*3" puts the same step in three times, so it counts as three of the 64.
    steps.insert(steps.end(), star == word.npos ? 1 : line_->numberIn(word.substr(star + 1), 1),
                 build_.names["steps"].number(word.substr(0, star), *line_));
  } while (hasWords());
  if (steps.size() > LONGEST_MOVEMENT) line_->fail("a movement has 64 steps at most");
  steps.push_back(STEP_END);
  bank_->pointer(later(steps));
}

// LEFT TOP RIGHT BOTTOM [grid ROWS COLUMNS SPACING] "ROW" ...
void Assembler::menu() {
  // The queued functions run when line_ has long moved on, so they hold the line itself, which
  // lives as long as its unit.
  const Line& line = *line_;
  const bool isGrid = line.word(5) == "grid";
  // With a grid, the words 5 to 8 are "grid" and its three numbers.
  const size_t first = isGrid ? 9 : 5;
  Bytes rows;
  for (word_ = first; hasWords(); word_++)
    std::ranges::copy(build_.charmap.name(line, word_, LONGEST_STRING), std::back_inserter(rows));
  const int count = line.size() - first;
  // A grid must be filled exactly: 2 rows of 3 columns need 6 names. A plain menu may have up to
  // 16.
  if (isGrid ? count != line.number(6, 1, 15) * line.number(7, 1, 15) : count > 16)
    line.fail("the menu has no room for these rows");
  // A grid reaches its names through a bank and a pointer, so they are queued apart. In a plain
  // menu they follow the count directly.
  const std::string strings = isGrid ? later(rows) : "";
  const std::string data = later([=, this, &line] {
    bank_->byte(MENU_HAS_CURSOR);
    if (!isGrid) return void(bank_->byte(count).bytes(rows));
    // Rows and columns share a byte, which is why each is at most 15: 2 rows of 3 columns are
    // 0x23.
    bank_->row({line.number(6) << 4 | line.number(7), line.number(8)}).bankOf(strings).pointer(strings);
  });
  bank_->pointer(later([=, this, &line] {
    // The engine wants top before left and bottom before right, so the words are swapped in pairs.
    // The limits are those of a screen of 20 by 18 tiles.
    bank_->row(
        {MENU_KEEPS_TILES, line.number(2, 0, 17), line.number(1, 0, 19), line.number(4, 0, 17), line.number(3, 0, 19)});
    bank_->pointer(data).byte(1);
  }));
}

// FLOOR MAP WARP, for each.
void Assembler::floors() {
  // The first byte counts the floors and grows with each turn of the loop.
  Bytes list(1);
  for (; hasWords(); word_ += 3, list[0]++) {
    const Bytes map = build_.mapBytes(*line_, word_ + 1);
    list.push_back(build_.number("floors", *line_, word_));
    // The warp goes before the map's bytes, though the source names the map first.
    list.push_back(line_->number(word_ + 2, 1));
    list.insert(list.end(), map.begin(), map.end());
  }
  list.push_back(END_OF_LIST);
  bank_->pointer(later(list));
}

// WARP OBJECT SCRIPT, for each boulder that may fall.
void Assembler::stones() {
  std::vector<std::tuple<int, int, std::string>> rows;
  while (hasWords()) {
    const int warp = line_->number(word_++, 1), boulder = objectNumber();
    // The label is worked out now, while section_ is still this script; when the table is written
    // it would be another.
    rows.emplace_back(warp, boulder, target(false));
  }
  const std::string table = later([this, rows] {
    for (const auto& [warp, boulder, label] : rows) bank_->row({warp, boulder}).pointer(label);
    bank_->byte(END_OF_LIST);
  });
  // The queue entry holds a pointer to the table, and the command in turn a pointer to the entry.
  bank_->pointer(later([this, table] {
    bank_->byte(build_.names["queues"].number("CMDQUEUE_STONETABLE")).pointer(table).row({0, 0, 0});
  }));
}

}  // namespace kirvane::cartridge::gen2
