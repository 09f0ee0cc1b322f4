#pragma once
#include <set>

#include "art/Picture.h"

namespace kirvane::cartridge::gen2 {

// The sections of these names, from a folder of the first generation. Files that have none of them are not parsed.
std::map<std::string, Section> borrowSections(const Sources& sources, const std::string& folder,
                                              const std::vector<Line>& wanted);

// The pictures of gen2/pictures, and those that its section [shared] takes from the first generation. A species
// that is not drawn there is modelled.
class Gallery {
 public:
  explicit Gallery(const Sources& sources);

  bool has(const std::string& name) const { return sections_.contains(name) || modelled_.contains(name); }
  Picture drawn(const std::string& name);  // raises when it is not
  // Sizes count tiles. One that is not drawn yet is made of numbered tiles, since blanks would hide a wrong order. A
  // picture that is drawn as a column of as many tiles is laid into rows.
  Picture sheet(const std::string& name, int across, int down);
  // Raises when a picture was never asked for: its name is misspelled, most likely.
  void requireAllUsed() const;

 private:
  Picture asDrawn(const std::string& name);
  Picture posesOf(const std::string& species);  // the standing one, and below it those of "battle/anim/..."

  std::map<std::string, Section> sections_;
  Pictures modelled_;
  std::set<std::string> used_;
};

// Each tile shows its number in two hexadecimal digits, counted row by row.
Picture numberedTiles(int across, int down);
void paste(Picture& into, const Picture& part, int x, int y);

}  // namespace kirvane::cartridge::gen2
