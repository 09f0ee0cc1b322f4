#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace kirvane {
struct EditionRecord;
}

// The readable files that a practice cartridge is made from: lines of words, under [headings].
// A comment begins with "#" and a space, at the start of a line or behind a space. Quotes keep words together.
// A mark in front of a line or a heading keeps it to some editions: "@corsel", "@oxa,tulm", "@gen2", or "@-corsel" for
// all but that one.
namespace kirvane::cartridge {

// One line that is neither empty nor a comment. Whatever is wrong with it raises Error with "file:line: " in front.
struct Line {
  std::string file;
  int place = 0;     // from 1; 0 blames the whole file
  std::string text;  // as written, without its comment and the spaces around it
  std::vector<std::string> words;
  bool marked = false;  // for the edition that is being built

  [[noreturn]] void fail(const std::string& why) const;
  size_t size() const { return words.size(); }
  const std::string& word(size_t at) const;
  // Decimal, or hexadecimal behind "$" or "0x".
  int number(size_t at, int lowest = 0, int highest = 255) const;
  int numberIn(std::string_view spelled, int lowest = 0, int highest = 255) const;
  std::vector<std::string> from(size_t at) const;
  // The position of a word among the choices.
  int choice(size_t at, const std::vector<std::string>& choices) const;
};

struct Section {
  Line heading;  // the words between the brackets; none for the lines above a file's first heading
  std::vector<Line> lines;

  const std::string& name() const { return heading.word(0); }
  // The lines whose first word is the key. Where one is asked for, a marked one goes before the others.
  const Line* find(std::string_view key) const;
  const Line& line(std::string_view key) const;
  std::vector<Line> all(std::string_view key) const;
  // A misspelled key would otherwise be dropped without a word.
  void allowOnly(const std::vector<std::string>& keys) const;
};

// What the edition sees of a file. A marked section takes the place of an earlier one with the same heading.
std::vector<Section> parseSource(const std::string& file, std::string_view content, std::string_view edition = "oxa");

// The folder of all sources, as one edition sees it. Paths are relative to it.
class Sources {
 public:
  explicit Sources(std::string root, std::string_view edition = "oxa");
  const EditionRecord& edition() const { return edition_; }
  std::string content(const std::string& path) const;
  std::vector<Section> read(const std::string& path) const;
  // The paths of the files in a folder and below it, sorted, and the sections of all its .txt files.
  std::vector<std::string> list(const std::string& folder, std::string_view ending = ".txt") const;
  std::vector<Section> readAll(const std::string& folder) const;

 private:
  std::string root_;
  const EditionRecord& edition_;
};

// The section whose heading reads so.
const Section& sectionNamed(const std::vector<Section>& sections, std::string_view heading);

}  // namespace kirvane::cartridge
