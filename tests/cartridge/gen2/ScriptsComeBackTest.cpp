// The sources' scripts, held against the rows that the import found by following their pointers.
#include <gmock/gmock.h>

#include <regex>

#include "Imported.h"
#include "art/MapLayout.h"
#include "base/Tables.h"
#include "core/gen2/Opcodes.h"
#include "gen2/Names.h"

namespace kirvane::cartridge::gen2 {
namespace {

// Each page on a single line. A page of the source that fills several boxes is one again; that two of its pages share a
// box is a fault.
std::string comparable(const std::string& markup, const std::string& written) {
  std::string text = markup;
  for (size_t at = 0; at < text.size(); at++) {
    // Both strings are read at the same index, which fits as long as they agree up to there. A box
    // break against a space in the source becomes a space. One that the source has too, or that
    // stands past its end, is kept, so that two pages sharing a box still differ.
    const bool turnedWithinAPage = text[at] == '\f' && at < written.size() && written[at] == ' ';
    if (turnedWithinAPage || text[at] == '\n' || text[at] == '\v') text[at] = ' ';
  }
  return text;
}

// As the import would give the words from one on, were a page a single line.
std::string pageOf(const Line& line, size_t from) {
  // Static, so that the expression is compiled once and not for each page.
  static const std::regex NAME_SLOT(R"(\{RAM:\w+\})");
  std::string page;
  for (const std::string& word : line.from(from)) {
    // A lone bar parts the lines within a page: Dear you, | it rains. becomes Dear you, it rains.
    if (word != "|") page += (page.empty() ? "" : " ") + word;
  }
  // The names of the slots are not compared, as each becomes {STRBUF}. A page without a brace is
  // spared the regex.
  return page.find('{') == page.npos ? page : std::regex_replace(page, NAME_SLOT, "{STRBUF}");
}

// Holds the sources' scripts by name and walks them side by side with the imported rows. follow
// compares one script and goes on into those it leads to, while followMap and the first test
// supply the places to start from. What follow leaves in followed later shows which scripts
// nothing led to.
class ScriptsComeBack : public EachEdition {
 protected:
  ScriptsComeBack() {
    std::vector<Section> sections = sources.readAll("gen2/scripts");
    // Scripts stand in the shared folder and inside the map files, and land in one list. Should a
    // name come twice, the section read last is kept.
    for (const auto& [id, source] : maps) sections.insert(sections.end(), source.begin(), source.end());
    for (const Section& section : sections) {
      if (section.name() == "script" || section.name() == "trainer") scripts[section.heading.word(1)] = section;
    }
  }

  // The texts that stand on a line and below it.
  static std::vector<std::string> textsAt(const std::vector<Line>& lines, size_t& at,
                                          std::optional<std::string> begun) {
    // The caller's at is left on the first line that is no text. If A has begun, the lines > B and
    // >> C make two texts: A and B as two pages of one, and C.
    std::vector<std::string> texts;
    if (begun) texts.push_back(*begun);
    for (; at < lines.size() && lines[at].word(0).starts_with('>'); at++) {
      // With nothing begun yet the first line opens a text whichever mark it has, so texts.back()
      // is never asked of an empty list.
      if (texts.empty() || lines[at].word(0) == ">>") {
        texts.push_back(pageOf(lines[at], 1));
      } else {
        texts.back() += "\f" + pageOf(lines[at], 1);
      }
    }
    return texts;
  }

  void expectTexts(const std::vector<std::string>& written, const Table& row,
                   std::initializer_list<const char*> fields) {
    std::vector<std::string> found;
    for (const char* field : fields) {
      // A field that the row lacks is left out, and each one present is paired with the written
      // text of the same rank. The whole lists are compared afterwards, so missing and surplus
      // texts both show.
      if (const Value key = row.get(Value(field)); !key.absent())
        found.push_back(comparable(imported.module("text").get(key).text(),
                                   found.size() < written.size() ? written[found.size()] : ""));
    }
    EXPECT_EQ(found, written);
  }

  void expectNames(const Line& line, const Table& row) {
    const std::map<std::string, std::pair<const char*, const char*>> named = {
        {"checkevent", {"event", "events"}},    {"setevent", {"event", "events"}},
        {"setflag", {"flag", "flags"}},         {"special", {"id", "specials"}},
        {"playmusic", {"id", "songs"}},         {"playsound", {"id", "sounds"}},
        {"verbosegiveitem", {"item", "items"}}, {"givevosk", {"species", "species"}},
        {"addcellnum", {"phone", "contacts"}}};
    if (!named.contains(line.word(0))) return;
    const auto [field, list] = named.at(line.word(0));
    // -1 for an absent field, so that a missing operand cannot pass for number 0.
    EXPECT_EQ(row.get(Value(field)).integer(-1), names[list].number(line, 1));
  }

  // From a script's start or one of its labels, and on into all that it leads to.
  void follow(const std::string& name, const std::string& label, const Value& key) {
    // Entered before the walk, as a script may lead back to itself. One that is met again, even
    // under another key, is not compared a second time.
    if (!followed.insert(name + label).second) return;
    const std::vector<Line>& lines = scripts.at(name).lines;
    // A label has a line to itself and a colon at its end, so .fell is sought as .fell: among the
    // lines.
    size_t at = label.empty() ? 0 : std::ranges::find(lines, label + ":", &Line::text) - lines.begin();
    textsAt(lines, at, {});  // a trainer's
    const Table rows = imported.module("scripts").table(key);
    // Gives up this call alone; the script that led here goes on.
    ASSERT_FALSE(rows.absent()) << name << label;
    // number counts rows from one and moves only with commands, whereas at also passes over labels
    // and lines of text, which have no row.
    for (int number = 1; at < lines.size();) {
      const Line& line = lines[at++];
      if (line.text.ends_with(':') && line.size() == 1) continue;
      SCOPED_TRACE(line.file + ":" + std::to_string(line.place));
      const Table row = rows.table(number++);
      // Once the commands are out of step no later pair would belong together, so the script is
      // left here.
      ASSERT_EQ(row.absent() ? "" : row.get("op"_n).text(), line.word(0));
      // The place of the first word after the mark, 2 for jumptext > Hello. Without a mark it is
      // one more than the number of words, and so no text has begun on this line.
      const size_t said = std::ranges::find(line.words, ">") - line.words.begin() + 1;
      const auto written = textsAt(lines, at, said <= line.size() ? std::optional(pageOf(line, said)) : std::nullopt);
      // A letter has its words in the row itself and not under a key. It must be a single text,
      // and its box breaks stay, since nothing is given to hold them against.
      if (const Table letter = row.table("mail"_n); !letter.absent())
        EXPECT_THAT(written, testing::ElementsAre(comparable(letter.get("message"_n).text(), "")));
      else
        expectTexts(written, row, {"text", "winText", "lossText"});
      expectNames(line, row);
      const std::string& target = line.words.back();
      // The target is the last word on the line. With a dot in front it is a label of this same
      // script, otherwise another script from its start.
      if (const Value next = row.get("script"_n); !next.absent())
        target.starts_with('.') ? follow(name, target, next) : follow(target, "", next);
      // Here the key is taken from the first row of the queue.
      if (line.word(0) == "writecmdqueue")
        follow(target, "", row.table("queue"_n).table("rows"_n).table(1).get("scriptKey"_n));
      // The import has to stop where the source does; number is already one past the last row.
      // What the section holds below this is compared only if something leads to its labels.
      if (kirvane::gen2::Opcodes::isTerminator(line.word(0))) {
        EXPECT_EQ(rows.length(), number - 1);
        return;
      }
    }
  }

  void followMap(const std::vector<Section>& source) {
    const Table map = imported.module("maps").table(Value(sectionNamed(source, "map").line("id").word(1)));
    const std::map<std::string, const char*> lists = {{"scenes", "sceneScripts"},
                                                      {"callbacks", "callbacks"},
                                                      {"triggers", "coordEvents"},
                                                      {"signs", "bgEvents"},
                                                      {"objects", "objects"}};
    for (const Section& list : source) {
      if (!lists.contains(list.name())) continue;
      // Scenes are counted from zero, the other lists from one. at moves on for lines without a
      // script too, because they have a row as well.
      for (int at = list.name() != "scenes"; const Line& line : list.lines) {
        const Table event = map.table(Value(lists.at(list.name()))).table(at++);
        // The script's name has no fixed place on the line, so the first word that is a known
        // script counts.
        const auto name =
            std::ranges::find_if(line.words, [&](const std::string& word) { return scripts.contains(word); });
        if (name == line.words.end()) continue;
        size_t first = 0;
        // A trainer's section opens with texts that no command says. They are held against the
        // event here, and follow then skips them.
        if (scripts.at(*name).name() == "trainer")
          expectTexts(textsAt(scripts.at(*name).lines, first, {}), event.table("trainer"_n),
                      {"seenText", "winText", "lossText"});
        follow(*name, "", event.get("scriptKey"_n));
      }
    }
  }

  const Names names{sources.read("gen2/ids.txt")};
  const MapSources maps = readMapSources(sources, "gen2/maps");
  std::map<std::string, Section> scripts;
  // Name and label joined; a bare name stands for the script's start.
  std::set<std::string> followed;
};

TEST_P(ScriptsComeBack, CommandForCommandWithTheirTexts) {
  // Three ways in: the events of the maps, the standard scripts and the phone contacts.
  for (const auto& [id, source] : maps) followMap(source);
  for (const auto& [name, entry] : imported.module("std_scripts").table("scripts"_n).entries())
    follow(name.text(), "", Table(entry).get("key"_n));
  const std::vector<Section> tables = sources.read("gen2/data/events.txt");
  for (const Line& row : sectionNamed(tables, "contacts").lines) {
    const Table contact = imported.module("events").table("phone"_n).table(names["contacts"].number(row, 0));
    // Words 4 and 6 of a contact's line name its two scripts.
    follow(row.word(4), "", contact.get("callee"_n));
    follow(row.word(6), "", contact.get("caller"_n));
  }
  for (const auto& [name, section] : scripts) {
    // Scripts from the shared folder are not asked for, so one of them may go unused without a
    // failure.
    if (section.heading.file.starts_with("gen2/maps/")) {
      EXPECT_TRUE(followed.contains(name)) << "nothing leads to " << name;
    }
  }
}

TEST_P(ScriptsComeBack, AndSoDoTheTextsThatHaveALabel) {
  for (const char* folder : {"engine", "named", "trading"}) {
    for (const Section& section : sources.readAll(std::string("gen2/texts/") + folder)) {
      std::string written;
      // Each line here is a whole page without a mark in front, hence from word 0.
      for (const Line& page : section.lines) written += (written.empty() ? "" : "\f") + pageOf(page, 0);
      // Engine and trade texts are found by name at once, whereas a label of the named ones gives
      // only the key into the text module.
      const Value found = folder == std::string("engine") ? imported.at("rom_text." + section.name())
                          : folder == std::string("trading")
                              ? imported.at("events.tradeTexts." + section.name())
                              : imported.module("text").get(imported.at("text.labels." + section.name()));
      EXPECT_EQ(comparable(found.text("absent"), written), written) << section.name();
    }
  }
}

// Judged by shape alone: seven characters, the third a colon, as in 0a:4f21.
bool isKey(const std::string& text) {
  return text.size() == 7 && text[2] == ':';
}

TEST_P(ScriptsComeBack, WithNoKeyThatLeadsNowhere) {
  const Table all = imported.module("scripts");
  int keys = 0;
  // A std::function, since a plain lambda has no name to call itself by.
  const std::function<void(const Table&)> walk = [&](const Table& record) {
    for (const auto& [field, value] : record.entries()) {
      if (field.text() == "menu") continue;  // which is kept where it is used
      walk(Table(value));
      EXPECT_THAT(value.text(), testing::Not(testing::AnyOf("unknown", "truncated")));
      if (!isKey(value.text())) continue;
      keys++;
      // Any one of the three will do: a script, a movement or a text.
      EXPECT_FALSE(all.get(value).absent() && all.table("movements"_n).get(value).absent() &&
                   imported.module("text").get(value).absent())
          << field.text() << " " << value.text();
    }
  };
  for (const char* module : {"maps", "scripts", "std_scripts", "events"}) walk(imported.module(module));
  // A walk that came upon hardly any keys would otherwise pass.
  EXPECT_GT(keys, 200);
}

// All that the side tables lead to, and the maps whose scripts no edition has its own lines in.
TEST(Dialects, GiveTheSameRowsButForTheirKeys) {
  std::vector<std::string> common;
  const Sources third("tools/cartridge", "belmire");
  for (const auto& [id, source] : readMapSources(third, "gen2/maps")) {
    const auto differs = [](const Section& section) {
      return section.heading.marked || (section.name() != "plan" && std::ranges::any_of(section.lines, &Line::marked));
    };
    // One marked section or line is enough to leave a map out, unless the line is in its plan.
    if (std::ranges::none_of(source, differs)) common.push_back(id);
  }
  const auto rowsOf = [&](const char* edition) {
    Imported imported(edition);
    const Table specials(imported.at("constants.specialOrder"));
    std::map<std::string, Table> reached;
    const std::function<void(const Table&)> walk = [&](const Table& record) {
      for (const auto& [field, value] : record.entries()) {
        const Table rows = isKey(value.text()) ? imported.module("scripts").table(value) : Table();
        // emplace succeeds once for each key, and only then are the rows walked. At a second
        // meeting just the key is passed on, which ends circles.
        walk(!rows.absent() && reached.emplace(value.text(), rows).second ? rows : Table(value));
      }
    };
    for (const std::string& id : common) walk(imported.module("maps").table(Value(id)));
    for (const char* module : {"std_scripts", "events"}) walk(imported.module(module));

    const std::regex anyKey(R"("..:....")");
    // A multiset, because scripts that differed only in their keys become equal here, and how many
    // there are should still agree.
    std::multiset<std::string> scripts;
    for (auto [key, rows] : reached) {
      // The third edition has more specials, some of them in between, a second kind of swarm, and two marked lines of
      // the sources.
      for (Table row : recordsOf(rows)) {
        if (row.get("op"_n).text() == "farjumptext") row.set("op"_n, "jumptext");
        // Where a letter or a table of boulders lies.
        if (!row.get("mail"_n).absent()) row.set("args"_n, {});
        if (Table queue = row.table("queue"_n); !queue.absent()) queue.set("address"_n, {});
        // Arguments 1, 1, 5 become 1, 5, without the kind of swarm.
        if (row.get("op"_n).text() == "swarm" && row.table("args"_n).length() == 3) row.table("args"_n).remove(1);
        // The numbers start from zero and the list from one. From here on the id is a name, which
        // does not shift when specials are put in between.
        if (row.get("op"_n).text() == "special") row.set("id"_n, specials.get(1 + row.get("id"_n).integer()));
      }
      // Only after the loop, since the id is compared by the name it was given there.
      if (rows.table(1).get("id"_n).is("SampleTamselBreakCountdown")) rows.remove(1);
      scripts.insert(std::regex_replace(Json::encode(rows), anyKey, "KEY"));
    }
    return scripts;
  };
  const auto ofTheThird = rowsOf("belmire");
  // Two empty sets would be equal as well.
  EXPECT_GT(ofTheThird.size(), 400u);
  EXPECT_THAT(ofTheThird, testing::ContainerEq(rowsOf("orvo")));
}

// Dialects is a plain TEST that names its two editions itself, and does not depend on this.
INSTANTIATE_TEST_SUITE_P(, ScriptsComeBack, SECOND_GENERATION);

}  // namespace
}  // namespace kirvane::cartridge::gen2
