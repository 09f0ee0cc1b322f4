// The tables by which battery saves number flags, objects, hidden items and letters.
#include "Build.h"
#include "base/text/Format.h"
#include "base/text/SaveSerializer.h"
#include "base/text/Utf8.h"
#include "core/GameVersion.h"
#include "save/battery/NamedFlags.h"

namespace kirvane::cartridge {
namespace {

using battery::OFFSETS;

// The position of a row is its bit, so a list can be no longer than its field has bits. With a
// field of 2 bytes the row at index 16, the seventeenth, is the one reported.
void requireBits(const Section& list, battery::Field bits) {
  if (list.lines.size() > bits.size * 8)
    list.lines[bits.size * 8].fail(formatText("a battery save has only %d bits for this list", bits.size * 8));
}

Table eventFlagTable(const Section& list) {
  requireBits(list, OFFSETS.eventFlags);
  Table byBit = Table::make(), byName = Table::make();
  for (int bit = 0; bit < std::ssize(list.lines); bit++) {
    const std::string& flag = list.lines[bit].word(0);
    // A flag that has a name of its own elsewhere is left out of both tables but still uses up its
    // bit, so the flags after it keep their numbers.
    if (std::ranges::count(battery::NAMED_FLAGS, flag, &battery::NamedFlag::name) > 0) continue;
    const Value name(flag == battery::VOUCHER_IN_SCRIPTS ? battery::VOUCHER_IN_TABLE : flag);
    byBit.set(bit, name);
    byName.set(name, bit);
  }
  return Table::make({{"byBit"_n, byBit}, {"byName"_n, byName}});
}

// One table serves all editions, so a row may name an object that this one lacks.
Table toggleTable(const Build& build, const Section& list) {
  requireBits(list, OFFSETS.toggleObjectFlags);
  std::map<std::pair<std::string, std::string>, const Line*> rows;
  Table byBit = Table::make();
  for (const Line& row : list.lines) {
    build.ids.maps.number(row, 0);
    if (row.marked) row.fail("all editions share this list");
    if (row.size() > 2) row.choice(2, {"hidden"});
    // The size before the insertion is the row's bit, so this must come before try_emplace(). The
    // third value is true for an object that is visible at first, which is a row without "hidden".
    byBit.set(rows.size(), Table::list({row.word(0), row.word(1), row.size() == 2}));
    if (!rows.try_emplace({row.word(0), row.word(1)}, &row).second) row.fail(row.word(1) + " is listed twice");
  }
  // The check runs from the maps to the list. A listed object must agree with its map about being
  // hidden, and an unlisted one is an error only if it is hidden or holds an item or a species.
  for (const auto& [id, map] : build.art.maps) {
    for (const MapObject& object : map.objects) {
      const auto row = rows.find({id, object.name});
      const std::string wanted = id + " " + object.name + (object.hidden ? " hidden" : "");
      if (row != rows.end() && object.hidden != (row->second->size() > 2)) row->second->fail("the map says " + wanted);
      if (row == rows.end() && (object.hidden || !object.item.empty() || !object.species.empty()))
        list.heading.fail("add to the end of this list: " + wanted);
    }
  }
  return Table::make({{"byBit"_n, byBit}});
}

Table hiddenItemList(const Build& build, const Section& list) {
  requireBits(list, OFFSETS.hiddenItemFlags);
  std::set<std::string> places;
  Table rows = Table::make();
  for (const Line& row : list.lines) {
    build.ids.maps.number(row, 0);
    // Map and both coordinates together make the key, so one map can hold many items, but only one
    // at a place.
    if (!places.insert(formatText("%s %d %d", row.word(0), row.number(1), row.number(2))).second)
      row.fail("this place is listed twice");
    rows.append(Table::list({row.word(0), row.number(1), row.number(2)}));
  }
  // A missing place has to go to the end of the list, because a row put in between would shift the
  // bits of all that follow.
  for (const auto& [id, map] : build.art.maps) {
    for (const HiddenItem& item : map.hiddenItems)
      if (const std::string place = formatText("%s %d %d", id, item.x, item.y); !places.contains(place))
        list.heading.fail("add to the end of this list: " + place);
  }
  return rows;
}

// A text is one character or a token. The fixed codes go before glyphs that no name can hold.
Table batteryCharmap(const std::vector<Section>& source) {
  Table byByte = Table::make(), byToken = Table::make();
  for (const char* heading : {"glyphs", "codes in battery saves"}) {
    for (const Line& line : sectionNamed(source, heading).lines) {
      // The number is the code of the first glyph and the others count on from it: 128 followed by
      // A B C gives 128, 129 and 130. Where both sections name a code, the second one wins.
      int code = line.number(0);
      for (const std::string& glyph : line.from(1)) {
        size_t end = 0;
        // This moves the end past one character. If more is left and the glyph is not already a
        // token, it is put in angle brackets: "ab" becomes "<ab>".
        nextCharacter(glyph, end);
        byByte.set(code++, end == glyph.size() || glyph.starts_with('<') ? glyph : "<" + glyph + ">");
      }
    }
  }
  // Going down from 255 lets the lowest code win when several bytes show the same text.
  for (int code = UINT8_MAX; code >= 0; code--)
    if (const Value text = byByte.get(code); !text.absent()) byToken.set(text, code);
  return Table::make({{"byByte"_n, byByte}, {"byToken"_n, byToken}});
}

}  // namespace

std::map<std::string, std::string> batteryTables(const Build& build, const std::vector<Section>& lists) {
  // With this ending the third edition's flags and hidden items get files of their own beside the
  // first edition's. Its toggles and charmap are checked but not shipped.
  const std::string own = build.isThirdEdition() ? "_corsel" : "";
  std::map<std::string, Table> tables{
      {"event_flags" + own, eventFlagTable(sectionNamed(lists, "flags"))},
      {"hidden_items" + own, hiddenItemList(build, sectionNamed(lists, "hidden items"))},
      {"toggle_objects", toggleTable(build, sectionNamed(lists, "toggles"))},
      {"charmap", batteryCharmap(build.sources.read("charmap.txt"))}};
  // Every edition is held to the lists, but what they share is the first one's to ship.
  const bool first = build.sources.edition().id == GameVersion::all().front().id;
  std::map<std::string, std::string> files;
  for (const auto& [name, table] : tables)
    if (first || name.ends_with("_corsel"))
      files["src/save_convert/data/" + name + ".lua"] = SaveSerializer::encode(table);
  return files;
}

}  // namespace kirvane::cartridge
