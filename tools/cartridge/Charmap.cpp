/*
 * Reads which glyph has which code, turns text into those codes, and lists them for the manifest.
 * All of it works on one list kept in the order of the source.
 */
#include "Charmap.h"

namespace kirvane::cartridge {

Charmap::Charmap(const std::vector<Section>& source) {
  for (const Line& line : sectionNamed(source, "glyphs").lines) {
    // A line gives the code of its first glyph and the others count on from there: 128 with A B C
    // makes C 130.
    int code = line.number(0);
    for (const std::string& glyph : line.from(1)) {
      if (code > 0xFF) line.fail("no code is left for " + glyph);
      glyphs_.emplace_back(glyph, code++);
    }
  }
}

Bytes Charmap::encode(std::string_view text, const Line& user) const {
  Bytes bytes;
  while (!text.empty()) {
    size_t longest = 0;
    uint8_t found = 0;
    for (const auto& [glyph, code] : glyphs_) {
      // The longest glyph wins, whatever the order: if both ' and 's have one, 's becomes a single
      // byte. Glyphs may be several bytes long themselves, so whole strings are compared.
      if (glyph[0] != text[0] || glyph.size() <= longest || !text.starts_with(glyph)) continue;
      longest = glyph.size();
      found = code;
    }
    if (longest == 0) user.fail("the font has no glyph for the start of \"" + std::string(text) + "\"");
    bytes.push_back(found);
    text.remove_prefix(longest);
  }
  return bytes;
}

Bytes Charmap::name(const Line& user, size_t word, size_t longest) const {
  Bytes bytes = encode(user.word(word), user);
  // Counted in codes, not in the bytes of the source, and without END.
  if (bytes.size() > longest) user.fail(user.word(word) + " is longer than " + std::to_string(longest) + " letters");
  bytes.push_back(END);
  return bytes;
}

Table Charmap::byByte() const {
  Table texts = Table::make();
  auto add = [&](int code, const std::string& text) { texts.set(Value(std::to_string(code)), text); };
  for (const auto& [glyph, code] : glyphs_) add(code, glyph);
  // Set after the glyphs, so these meanings win where a code is used twice.
  add(NEXT_LINE, "\n");
  add(SCROLL, "\v");
  add(NEW_PAGE, "\f");
  add(PLAYER, "<PLAYER>");
  add(RIVAL, "<RIVAL>");
  add(TARGET, "<TARGET>");
  add(USER, "<USER>");
  return texts;
}

Table Charmap::fontRows() const {
  Table rows = Table::make();
  for (const auto& [glyph, code] : glyphs_) rows.append(Table::make({{"seq"_n, glyph}, {"code"_n, code}}));
  return rows;
}

}  // namespace kirvane::cartridge
