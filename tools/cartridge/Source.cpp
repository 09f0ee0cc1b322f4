/*
 * Turns source text into sections of words as one edition sees them. parseSource cuts off the
 * comment, takes the mark, splits the rest into words and hands the line to the open section, or
 * drops it if the mark rules the edition out. Sources does this for files under its root. Each
 * Line keeps its file and place, so that a mistake found much later, by a reader asking for a
 * word, number or choice, still raises an Error that points at it.
 */
#include "Source.h"

#include <algorithm>
#include <charconv>
#include <filesystem>

#include "base/Value.h"
#include "base/text/Ascii.h"
#include "core/GameVersion.h"
#include "host/DiskFiles.h"

namespace kirvane::cartridge {
namespace {

constexpr std::string_view SPACES = " \t\r";

// A "#" with ink on either side is a pixel of a picture or the sharp of a note.
std::string_view withoutComment(std::string_view text) {
  bool quoted = false;
  for (size_t at = 0; at < text.size(); at++) {
    if (text[at] == '"') quoted = !quoted;
    if (quoted || text[at] != '#') continue;
    if ((at == 0 || text[at - 1] == ' ') && (at + 1 == text.size() || text[at + 1] == ' ')) return text.substr(0, at);
  }
  return text;
}

std::vector<std::string> wordsOf(std::string_view text) {
  std::vector<std::string> words;
  // Relies on trimmed taking all of SPACES off the front: a space left there would give an empty
  // word, and the loop would not move on.
  for (text = trimmed(text); !text.empty(); text = trimmed(text)) {
    // A quote without a partner finds no end and falls through to the plain case, where it stays
    // part of the word. Two quotes side by side give an empty word.
    size_t closing = text.front() == '"' ? text.find('"', 1) : text.npos;
    if (closing != text.npos) {
      words.emplace_back(text.substr(1, closing - 1));
      text.remove_prefix(closing + 1);
      continue;
    }
    words.emplace_back(text.substr(0, text.find_first_of(SPACES)));
    text.remove_prefix(words.back().size());
  }
  return words;
}

const EditionRecord& editionNamed(std::string_view id) {
  const EditionRecord* edition = GameVersion::info(id);
  if (!edition) throw Error("there is no edition " + std::string(id));
  return *edition;
}

// Without its "@". A row of a plan may begin with one too, but has no space.
std::string_view takeMark(std::string_view& text) {
  // The text must not be empty, which parseSource has checked. "@oxa,tulm size 3" gives "oxa,tulm"
  // and leaves "size 3".
  const size_t end = text.find(' ');
  if (text.front() != '@' || end == text.npos) return {};
  const std::string_view mark = text.substr(1, end - 1);
  text = trimmed(text.substr(end));
  return mark;
}

// A leading "-" turns the whole list around: "-oxa,tulm" is false for both and true for the rest.
// Names are checked even after a match, so a misspelled one fails whichever edition is built.
bool isMarkedFor(std::string_view mark, const EditionRecord& edition, const Line& user) {
  const bool allBut = mark.starts_with('-');
  bool named = false;
  for (mark.remove_prefix(allBut); !mark.empty();) {
    const std::string name(mark.substr(0, mark.find(',')));
    mark.remove_prefix(std::min(mark.size(), name.size() + 1));
    if (name != "gen1" && name != "gen2" && !GameVersion::info(name)) user.fail("there is no edition " + name);
    named = named || name == edition.id || name == "gen" + std::to_string(edition.generation);
  }
  return named != allBut;
}

// A replaced section keeps its position but loses its lines. Without a mark, a repeated heading is
// added beside the first. The reference holds until the list grows again.
Section& sectionFor(std::vector<Section>& sections, const Line& heading) {
  for (Section& earlier : sections) {
    if (heading.marked && earlier.heading.words == heading.words) return earlier = {heading, {}};
  }
  return sections.emplace_back(heading);
}

}  // namespace

void Line::fail(const std::string& why) const {
  throw Error(file + (place > 0 ? ":" + std::to_string(place) : "") + ": " + why);
}

const std::string& Line::word(size_t at) const {
  if (at >= words.size()) fail("expected at least " + std::to_string(at + 1) + " words");
  return words[at];
}

int Line::number(size_t at, int lowest, int highest) const {
  return numberIn(word(at), lowest, highest);
}

int Line::numberIn(std::string_view spelled, int lowest, int highest) const {
  // from_chars does not take these prefixes itself. "$1F" is read from its second character in
  // base 16 and gives 31.
  size_t prefix = spelled.starts_with('$') ? 1 : spelled.starts_with("0x") ? 2 : 0;
  const char* end = spelled.data() + spelled.size();
  int value = 0;
  auto [stop, problem] = std::from_chars(spelled.data() + prefix, end, value, prefix ? 16 : 10);
  // Digits that overflow an int are still consumed and leave value at 0, so problem has to be
  // looked at as well as stop. "12a" is refused because stop falls short of the end.
  if (problem != std::errc() || stop != end || value < lowest || value > highest) {
    fail(std::string(spelled) + " is no number from " + std::to_string(lowest) + " to " + std::to_string(highest));
  }
  return value;
}

std::vector<std::string> Line::from(size_t at) const {
  return {words.begin() + std::min(at, words.size()), words.end()};
}

int Line::choice(size_t at, const std::vector<std::string>& choices) const {
  auto found = std::ranges::find(choices, word(at));
  if (found != choices.end()) return found - choices.begin();
  std::string known;
  for (const std::string& one : choices) known += " " + one;
  fail(word(at) + " is none of:" + known);
}

// The first marked line with the key wins, or else the first unmarked one. A parsed line has at
// least one word, so words[0] exists.
const Line* Section::find(std::string_view key) const {
  const Line* found = nullptr;
  for (const Line& one : lines) {
    if (one.words[0] == key && (!found || (one.marked && !found->marked))) found = &one;
  }
  return found;
}

const Line& Section::line(std::string_view key) const {
  const Line* found = find(key);
  if (!found) heading.fail("[" + heading.text + "] needs a line \"" + std::string(key) + "\"");
  return *found;
}

std::vector<Line> Section::all(std::string_view key) const {
  std::vector<Line> found;
  for (const Line& one : lines) {
    if (one.words[0] == key) found.push_back(one);
  }
  return found;
}

void Section::allowOnly(const std::vector<std::string>& keys) const {
  for (const Line& one : lines) one.choice(0, keys);
}

std::vector<Section> parseSource(const std::string& file, std::string_view content, std::string_view edition) {
  std::vector<Section> sections;
  // Takes the lines under a heading meant for other editions; they are dropped with it.
  Section leftOut;
  Section* open = nullptr;
  for (int place = 1; !content.empty(); place++) {
    std::string_view whole = content.substr(0, content.find('\n'));
    content.remove_prefix(std::min(content.size(), whole.size() + 1));
    std::string_view text = trimmed(withoutComment(whole));
    if (text.empty()) continue;
    Line line{file, place};
    const std::string_view mark = takeMark(text);
    line.marked = !mark.empty();
    const bool seen = !line.marked || isMarkedFor(mark, editionNamed(edition), line);
    // Without a mark the bracket has to be the very first character of the line, so an indented
    // "[...]" stays an ordinary line.
    const bool isHeading = (line.marked ? text : whole).front() == '[' && text.back() == ']';
    line.text = isHeading ? text.substr(1, text.size() - 2) : text;
    line.words = wordsOf(line.text);
    if (isHeading) {
      open = seen ? &sectionFor(sections, line) : &leftOut;
    } else if (seen) {
      if (!open) open = &sections.emplace_back(Line{file, place});
      open->lines.push_back(std::move(line));
    }
  }
  return sections;
}

Sources::Sources(std::string root, std::string_view edition)
    : root_(std::move(root)), edition_(editionNamed(edition)) {}

std::string Sources::content(const std::string& path) const {
  const Result<std::string> bytes = readMachineFile(root_ + "/" + path);
  if (!bytes) throw Error(path + " cannot be read: " + bytes.message());
  return *bytes;
}

std::vector<Section> Sources::read(const std::string& path) const {
  return parseSource(path, content(path), edition_.id);
}

std::vector<std::string> Sources::list(const std::string& folder, std::string_view ending) const {
  std::vector<std::string> paths;
  if (!std::filesystem::exists(root_ + "/" + folder)) return paths;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(root_ + "/" + folder)) {
    if (entry.path().extension() == ending) paths.push_back(entry.path().lexically_relative(root_).generic_string());
  }
  // Directory order is unspecified, and readAll passes this order on to its sections.
  std::ranges::sort(paths);
  return paths;
}

// Files are parsed one at a time, so a marked section replaces one in its own file and not one
// from another.
std::vector<Section> Sources::readAll(const std::string& folder) const {
  std::vector<Section> sections;
  for (const std::string& path : list(folder)) {
    for (Section& section : read(path)) sections.push_back(std::move(section));
  }
  return sections;
}

const Section& sectionNamed(const std::vector<Section>& sections, std::string_view heading) {
  for (const Section& section : sections) {
    if (section.heading.text == heading) return section;
  }
  std::string file = sections.empty() ? "an empty source" : sections.front().heading.file;
  throw Error(file + ": [" + std::string(heading) + "] is missing");
}

}  // namespace kirvane::cartridge
