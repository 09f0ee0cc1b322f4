/*
 * Writes out the names in a manifest, a section for each kind, with what they mean where that is
 * known. Meanings are gathered first, from word lists, descriptions and the texts themselves, into
 * one map for all kinds. Then the kinds are gone through in order and their names looked up in it.
 * The first meaning found for a name stays, so the order of the readers decides which source
 * counts. The second generation also requires that labels named nowhere else in the manifest are
 * accounted for in gen2/labels.txt.
 */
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
  // The place is both the path where the names are looked up and part of the heading: moves of the
  // first generation stand under [constants.moveOrder moves].
  std::string place, name;
  std::optional<int> first;  // the number of the first, where a page of its own doesn't tell
};
// The sections are written in this order.
const Kind FIRST_GENERATION[] = {{"symbols", "labels"},
                                 {"items", "items"},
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
                                 {"audio.special", "occasions with a song"},
                                 {"audio.battle", "fights with a song"},
                                 {"field", "parts of `field`"},
                                 {"field.emotionBubbles.bubbles.*.name", "bubbles"},
                                 {"field.badgeGates.*.passedFlag", "flags of gates"},
                                 {"field.badgeGates.*.guards.*.passedFlag", "flags of guards"},
                                 {"text.trainerHeaders.*.*.event", "flags of beaten trainers"},
                                 {"text.pointers.*", "texts of people and signs"},
                                 {"text.labels", "texts"}};
// The second generation follows the cartridge's own curves, whatever their names.
constexpr auto GROWTH = "constants.growthRateOrder";
// Beside the lists of gen2/ids.txt.
const Kind SECOND_GENERATION[] = {{"constants.mapOrder", "maps", 1},
                                  {"constants.types", "types"},
                                  {"constants.battleAnimObjectOrder", "objects of battle animations", 0},
                                  {"constants.battleAnimFramesetOrder", "frames of battle animations", 0},
                                  {"constants.battleAnimOamsetOrder", "sprites of battle animations", 0},
                                  {"constants.battleAnimGfxOrder", "sheets of battle animations", 0},
                                  {"opcodes.*.name", "commands of scripts"},
                                  {"text.labels", "texts"},
                                  {"labels.namedTexts", "texts of routines"},
                                  {"labels.tradeTexts", "texts of trades"}};

void explain(Meanings& meanings, const std::string& name, const std::string& words) {
  // A later meaning never replaces an earlier one. Empty words are not entered, which leaves the
  // name open for a later source.
  if (!words.empty()) meanings.try_emplace(name, words);
}

// "NAME what it stands for"; a number between them is its own.
void readList(const Sources& sources, const std::string& path, Meanings& meanings) {
  for (const Section& section : sources.read(path))
    for (const Line& line : section.lines) {
      // "NAME 12 some words" and "NAME some words" both give "some words". So a meaning that
      // begins with a number needs the name's own number before it, or its first word is dropped.
      const bool numbered = line.size() > 1 && line.word(1).find_first_not_of("0123456789") == std::string::npos;
      explain(meanings, line.word(0), joinedBy(" ", line.from(numbered ? 2 : 1)));
    }
}

// What the game itself says of an item or a move stands below its row.
void readDescriptions(const Sources& sources, const std::string& path, Meanings& meanings) {
  // Starts at the second line, as the first has no row above it. Each description belongs to the
  // line directly above, so only the first ">" below a row describes it.
  for (const Section& section : sources.read(path))
    for (size_t at = 1; at < section.lines.size(); at++)
      if (const Line& line = section.lines[at]; line.word(0) == ">")
        explain(meanings, section.lines[at - 1].word(0), joinedBy(" ", line.from(1)));
}

// As far as the first page goes.
std::string spoken(const Table& lines, const std::string& label) {
  std::string words = lines.get(Value(label)).text();
  // Without a page break find() gives the largest number there is, and the whole text stays.
  // "Hi!\nBye\fMore" ends up as "says: Hi! Bye".
  words.resize(std::min(words.size(), words.find('\f')));
  for (char& c : words)
    if (c == '\n' || c == '\v') c = ' ';
  // Nothing is put before an empty text, so that explain() can still tell that it is empty.
  return words.empty() ? words : "says: " + words;
}

void readTexts(const Table& lines, const Table& manifest, Meanings& meanings) {
  // Labels come first, then the constants that point to a text, then the objects of maps, which
  // are merely numbered. An object that already has a meaning keeps it.
  for (const auto& [label, words] : lines.entries()) explain(meanings, label.text(), spoken(lines, label.text()));
  for (const auto& [map, texts] : manifest.table("text"_n).table("pointers"_n).entries())
    for (const auto& [constant, text] : Table(texts).entries())
      explain(meanings, constant.text(), spoken(lines, Table(text).get("text"_n).text()));
  for (const auto& [map, record] : manifest.table("maps"_n).entries()) {
    const Table objects = Table(record).table("objects"_n);
    // Lists of the manifest count from 1, and so do the numbers shown.
    for (int at = 1; at <= objects.length(); at++)
      explain(meanings, objects.table(at).get("name"_n).text(), formatText("number %d on %s", at, map));
  }
}

// The labels that no other part of the manifest names: the import asks for these by names of its own.
std::set<std::string> ownLabels(const Table& manifest) {
  std::set<std::string> labels = namesAt(manifest, "symbols");
  // A std::function, because it calls itself. It goes through values at any depth but not through
  // keys: a label that occurs only as a key still counts as named by nobody.
  const std::function<void(const Value&)> leaveOut = [&](const Value& named) {
    labels.erase(named.text());
    for (const auto& [key, member] : Table(named).entries()) leaveOut(member);
  };
  for (const auto& [key, part] : manifest.entries())
    if (key.text() != "symbols") leaveOut(part);
  return labels;
}

// With what lies at each, as gen2/labels.txt has it.
std::string describedLabels(const Sources& sources, const Table& manifest) {
  const std::set<std::string> there = namesAt(manifest, "symbols");
  // Starts with the labels that need a description and is crossed off below; what remains is an
  // error.
  std::set<std::string> missing = ownLabels(manifest);
  std::string text;
  for (const Section& section : sources.read("gen2/labels.txt")) {
    // The section "nowhere" lists labels that are accounted for but not printed. There each word
    // of a line is a label, while elsewhere only the first is and the rest describes it.
    const bool told = section.name() != "nowhere";
    if (told) text += "# " + joinedBy(" ", section.heading.words) + "\n";
    for (const Line& line : section.lines)
      for (const std::string& label : told ? std::vector{line.word(0)} : line.words) {
        // Holds for "nowhere" too, so a label that the cartridge no longer has must be taken out
        // of the list.
        if (!there.contains(label)) line.fail("the cartridge has no label " + label);
        // A label that the manifest names elsewhere may be described as well; erasing it then does
        // nothing.
        missing.erase(label);
        if (told) text += label + "  " + joinedBy(" ", line.from(1)) + "\n";
      }
  }
  // Names all of them in one error instead of stopping at the first.
  if (!missing.empty()) throw Error("gen2/labels.txt: say what lies at " + joinedBy(", ", missing));
  return text;
}

}  // namespace

std::string glossary(const Sources& sources, const Table& manifest, const std::map<std::string, std::string>& shipped) {
  Meanings meanings;
  std::vector<Kind> kinds;
  if (sources.edition().generation == 1) {
    kinds.assign(std::begin(FIRST_GENERATION), std::end(FIRST_GENERATION));
    // Read before the texts, so that a meaning written by hand goes before what a text says.
    readList(sources, "ids.txt", meanings);
    const auto lines = shipped.find("data/lines_" + sources.edition().id + ".lua");
    // If no lines are shipped for the edition, the table is empty: texts get no meaning, but
    // objects of maps are still numbered.
    readTexts(lines == shipped.end() ? Table() : *DataText::read(lines->second), manifest, meanings);
  } else {
    // Comes first here as well, and so goes before the texts and descriptions read below.
    readList(sources, "gen2/glossary.txt", meanings);
    // The first line of a text is its first page, and no more than that is quoted.
    for (const Section& text : sources.readAll("gen2/texts"))
      if (!text.lines.empty()) explain(meanings, text.name(), "says: " + joinedBy(" ", text.lines[0].words));
    for (const char* path : {"gen2/data/items.txt", "gen2/data/moves.txt"}) readDescriptions(sources, path, meanings);
    // Must follow the readers above, as the name of a list can have a meaning itself, which then
    // names the kind. The third word of the heading is the place under "constants"; a list without
    // one, or with "-", gets no section.
    for (const Section& list : sources.read("gen2/ids.txt"))
      if (list.heading.size() > 2 && list.heading.word(2) != "-")
        kinds.push_back({"constants." + list.heading.word(2),
                         meanings.contains(list.name()) ? meanings[list.name()] : list.name(), list.heading.number(1)});
    kinds.insert(kinds.end(), std::begin(SECOND_GENERATION), std::end(SECOND_GENERATION));
  }
  std::string text;
  // Written ahead of the kinds and by its own function, since SECOND_GENERATION has no entry for
  // symbols.
  if (sources.edition().generation == 2) text = "\n[symbols labels]\n" + describedLabels(sources, manifest);
  for (const Kind& kind : kinds) {
    text += "\n[" + kind.place + " " + kind.name + "]\n";
    // Asks whether there is a number, not whether it differs from zero: a kind that begins at 0
    // gets the line too.
    if (kind.first) text += formatText("# The first has number %d.\n", *kind.first);
    // The heading stays and only the names are left out.
    if (kind.place == GROWTH) continue;
    // A name without a meaning is listed all the same, alone on its line.
    for (const std::string& name : namesAt(manifest, kind.place))
      if (name != "UNUSED") text += name + (meanings.contains(name) ? "  " + meanings[name] : "") + "\n";
  }
  return text;
}

}  // namespace kirvane::cartridge
