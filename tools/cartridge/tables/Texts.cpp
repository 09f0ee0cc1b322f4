// The texts of texts/, and which of them each person and sign of a map says.
#include "Build.h"

namespace kirvane::cartridge {
namespace {

constexpr std::string_view CONSTANT_PREFIX = "TEXT_";
constexpr int FARTHEST_SIGHT = 5;

// TEXT_CRESS_LANE_SIGN gives _CressLaneSignText.
std::string textLabel(std::string_view constant, const std::string& part = "") {
  // The constant must begin with TEXT_, because its first five characters are cut off unread. The
  // part goes in before the closing "Text", so "Won" turns the example above into
  // _CressLaneSignWonText.
  return "_" + labelOf(constant.substr(CONSTANT_PREFIX.size())) + part + "Text";
}

// The headings [TEXT_ONE TEXT_OTHER role ...] by each of their constants.
class Talks {
 public:
  explicit Talks(Build& build) : build_(build) {}

  // Puts a section's lines once, under the label of its name, and files the same talk under each
  // constant of its heading, so that bind finds it by whichever constant a map uses.
  void add(const Section& section) {
    Talk talk{section.heading, section.lines.empty() ? "" : textLabel(section.name())};
    if (!section.lines.empty()) build_.putText(talk.label, section.lines);
    std::vector<std::string>& words = talk.role.words;
    // [TEXT_A TEXT_B mart X] splits at "mart": both constants go to a list of their own, and
    // erasing them leaves "mart" as word 0 of the role, where the other methods look for it.
    auto role = std::ranges::find_if(words, [](const std::string& word) { return !word.starts_with(CONSTANT_PREFIX); });
    std::vector<std::string> constants(words.begin(), role);
    words.erase(words.begin(), role);
    if (words.empty() && section.lines.empty()) section.heading.fail("nothing is said here");
    for (const std::string& constant : constants) {
      if (!talks_.emplace(constant, talk).second) section.heading.fail(constant + " is written twice");
    }
  }

  // Every sign, and every object without an item, must have a talk, or find throws. Objects with
  // an item are passed over before the lookup.
  void bind(const MapLayout& map) {
    Table pointers = build_.cartridge.section("text.pointers." + labelOf(map.id));
    for (const Sign& sign : map.signs) pointers.set(Value(sign.text), pointerEntry(find(sign.text)));
    for (size_t at = 0; at < map.objects.size(); at++) {
      const MapObject& object = map.objects[at];
      if (!object.item.empty()) continue;
      const Talk& talk = find(object.text);
      pointers.set(Value(object.text), pointerEntry(talk));
      if (talk.role.size() == 0 || talk.role.word(0) != "trainer") continue;
      // Objects are numbered from 1, and those with items count too: a trainer that comes after
      // one item gets the key "2".
      build_.cartridge.section("text.trainerHeaders." + labelOf(map.id))
          .set(Value(std::to_string(at + 1)), trainerHeader(talk, object.text));
    }
  }

 private:
  struct Talk {
    Line role;          // what the heading holds behind its constants
    std::string label;  // empty where the role alone speaks
  };

  const Talk& find(const std::string& constant) const {
    auto found = talks_.find(constant);
    if (found == talks_.end()) throw Error("texts/: a map needs [" + constant + "]");
    return found->second;
  }

  Table pointerEntry(const Talk& talk) const {
    Table entry = Table::make();
    if (!talk.label.empty()) entry.set("text"_n, talk.label);
    if (talk.role.size() == 0) return entry;
    talk.role.choice(0, {"script", "nurse", "pc", "cableClub", "mart", "trainer"});
    const std::string& role = talk.role.word(0);
    if (role == "mart") {
      // The number itself is dropped here; the manifest gets the item's word.
      for (const std::string& item : talk.role.from(1)) build_.ids.itemNumber(item, talk.role);
      entry.set("mart"_n, listOf(talk.role.from(1)));
    } else if (role != "trainer") {
      // A script is entered as "asm", the other roles under their own names. A trainer adds no
      // key, as bind gives it a header elsewhere.
      entry.set(Value(role == "script" ? "asm" : role), true);
    }
    return entry;
  }

  // "trainer", the flag of its defeat, and how far it sees.
  Table trainerHeader(const Talk& talk, const std::string& constant) const {
    build_.ids.flags.number(talk.role, 1);
    std::string won = textLabel(constant, "Won"), after = textLabel(constant, "After");
    // The texts are looked up in the cartridge, so all sections must have been put there before
    // the first map is bound.
    for (const std::string& label : {textLabel(constant), won, after}) {
      if (!build_.cartridge.has(label)) talk.role.fail("this trainer needs the text " + label);
    }
    return Table::make({{"event"_n, talk.role.word(1)},
                        {"range"_n, talk.role.number(2, 0, FARTHEST_SIGHT)},
                        {"battle"_n, talk.label},
                        {"won"_n, won},
                        {"after"_n, after}});
  }

  Build& build_;
  std::map<std::string, Talk> talks_;
};

}  // namespace

void writeTexts(Build& build) {
  Talks talks(build);
  for (const Section& section : build.sources.readAll("texts")) {
    if (section.name().starts_with(CONSTANT_PREFIX)) {
      talks.add(section);
      continue;
    }
    if (section.lines.empty()) section.heading.fail("nothing is said here");
    // A section without the prefix is not filed in talks, and its name is used as the label just
    // as it stands.
    build.putText(section.name(), section.lines);
  }
  build.cartridge.section("text.trainerHeaders");
  for (const auto& [id, map] : build.art.maps) talks.bind(map);
  build.manifest.set("charmap"_n, build.charmap.byByte());
  build.manifest.set("fontCharmap"_n, build.charmap.fontRows());
}

}  // namespace kirvane::cartridge
