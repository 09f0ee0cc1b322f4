#include "Glossary.h"

#include <map>

#include "base/text/DataText.h"
#include "base/text/Format.h"
#include "base/text/Join.h"
#include "core/GameVersion.h"
#include "core/NamesAt.h"

namespace kirvane::cartridge {
namespace {

using Meanings = std::map<std::string, std::string>;

struct Kind {
  std::string place, name;
};
const Kind FIRST_GENERATION[] = {{"items", "items"},
                                 {"constants.moveOrder", "moves"},
                                 {"constants.speciesOrder", "species"},
                                 {"trainers", "trainer classes"},
                                 {"constants.mapOrder", "maps"},
                                 {"maps.*.objects.*.name", "objects of maps"},
                                 {"constants.tilesetOrder", "tilesets"},
                                 {"constants.spriteOrder", "sprites"},
                                 {"constants.types", "types"},
                                 {"moveEffects", "effects of moves"},
                                 {"growthRates", "growth rates"},
                                 {"iconOrder", "icons"},
                                 {"paletteOrder", "palettes"},
                                 {"tileAnimations", "tile animations"},
                                 {"battleAnimations.specialEffects.*", "effects of battle animations"},
                                 {"battleAnimations.subanimTypes", "ways to turn a battle animation"},
                                 {"battleAnimations.miscAnimations", "battle animations"},
                                 {"audio.musicHeaders", "songs"},
                                 {"audio.sfxOrder", "sounds"},
                                 {"text.pointers.*", "texts of people and signs"},
                                 {"text.labels", "texts"}};

void explain(Meanings& meanings, const std::string& name, const std::string& words) {
  if (!words.empty()) meanings.try_emplace(name, words);
}

// "NAME what it stands for"; a number between them is its own.
void readList(const Sources& sources, const std::string& path, Meanings& meanings) {
  for (const Section& section : sources.read(path))
    for (const Line& line : section.lines) {
      const bool numbered = line.size() > 1 && line.word(1).find_first_not_of("0123456789") == std::string::npos;
      explain(meanings, line.word(0), joinedBy(" ", line.from(numbered ? 2 : 1)));
    }
}

// What the game itself says of an item or a move stands below its row.
void readDescriptions(const Sources& sources, const std::string& path, Meanings& meanings) {
  for (const Section& section : sources.read(path))
    for (size_t at = 1; at < section.lines.size(); at++)
      if (const Line& line = section.lines[at]; line.word(0) == ">")
        explain(meanings, section.lines[at - 1].word(0), joinedBy(" ", line.from(1)));
}

// As far as the first page goes.
std::string spoken(const Table& lines, const std::string& label) {
  std::string words = lines.get(Value(label)).text();
  words.resize(std::min(words.size(), words.find('\f')));
  for (char& c : words)
    if (c == '\n' || c == '\v') c = ' ';
  return words.empty() ? words : "says: " + words;
}

void readTexts(const Table& lines, const Table& manifest, Meanings& meanings) {
  for (const auto& [label, words] : lines.entries()) explain(meanings, label.text(), spoken(lines, label.text()));
  for (const auto& [map, texts] : manifest.table("text"_n).table("pointers"_n).entries())
    for (const auto& [constant, text] : Table(texts).entries())
      explain(meanings, constant.text(), spoken(lines, Table(text).get("text"_n).text()));
  for (const auto& [map, record] : manifest.table("maps"_n).entries()) {
    const Table objects = Table(record).table("objects"_n);
    for (int at = 1; at <= objects.length(); at++)
      explain(meanings, objects.table(at).get("name"_n).text(), formatText("number %d on %s", at, map));
  }
}

}  // namespace

std::string glossary(const Sources& sources, const Table& manifest, const std::map<std::string, std::string>& shipped) {
  Meanings meanings;
  std::vector<Kind> kinds;
  if (sources.edition().generation == 1) {
    kinds.assign(std::begin(FIRST_GENERATION), std::end(FIRST_GENERATION));
    readList(sources, "ids.txt", meanings);
    const auto lines = shipped.find("data/lines_" + sources.edition().id + ".lua");
    readTexts(lines == shipped.end() ? Table() : *DataText::read(lines->second), manifest, meanings);
  } else {
    readList(sources, "gen2/glossary.txt", meanings);
    for (const char* path : {"gen2/data/items.txt", "gen2/data/moves.txt"}) readDescriptions(sources, path, meanings);
    // Growth follows the cartridge's own curves, whatever their names.
    for (const Section& list : sources.read("gen2/ids.txt"))
      if (list.heading.size() > 2 && list.heading.word(2) != "-" && list.name() != "growth")
        kinds.push_back({"constants." + list.heading.word(2), list.name()});
    kinds.push_back({"constants.mapOrder", "maps"});
    kinds.push_back({"constants.types", "types"});
  }
  std::string text;
  for (const Kind& kind : kinds) {
    text += "\n[" + kind.place + " " + kind.name + "]\n";
    for (const std::string& name : namesAt(manifest, kind.place))
      if (name != "UNUSED") text += name + (meanings.contains(name) ? "  " + meanings[name] : "") + "\n";
  }
  return text;
}

}  // namespace kirvane::cartridge
