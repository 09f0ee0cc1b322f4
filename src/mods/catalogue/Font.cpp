/*
 * Registers the "font" registry, where one set of ids covers three kinds of record: pages of
 * glyphs, rows of the character map and the TrueType settings. The id alone tells the kind, and
 * the check, the reader and the writer all ask the same two predicates. On writing, pages are
 * filed by id under "pages", the TrueType entry goes to "ttf", and rows are gathered into the
 * "charmap" list.
 */
#include "mods/catalogue/Catalogue.h"
#include "mods/content/Registry.h"

namespace kirvane::schema {

namespace {

// "charmap:..." is a row of the character map, "ttf" the TrueType font, and any other id a page of glyphs.
bool fontIsCharmap(const std::string& id) {
  // The prefix has 8 characters and something must follow it: "charmap:A" with 9 is a row, while
  // "charmap:" alone counts as a page.
  constexpr std::string_view PREFIX = "charmap:";
  return id.starts_with(PREFIX) && id.size() > PREFIX.size();
}

bool fontIsTtf(const std::string& id) {
  return id == "ttf";
}

FieldType fontEntry() {
  const FieldType row = rec({{"seq", str}, {"code", integer(0)}});
  const FieldType page = rec({{"image", path},
                              {"base", integer(0)},
                              {"glyphsPerRow", opt(integer(1))},
                              {"advance", opt(integer(1))},
                              {"charmap", opt(list(row))}});
  // With nothing required, an open record would take any table.
  const FieldType trueType = strictRec({{"file", opt(path)},
                                        {"size", opt(integer(1))},
                                        {"spacing", opt(num)},
                                        {"yOffset", opt(num)},
                                        {"bold", opt(boolean)},
                                        {"tiles", opt(anyOf({str, list(str)}))}});
  return anyOf({page, row, trueType});
}

// The shape takes any of the three kinds under any id, so this ties the kind to the id. A page
// under "ttf" fits the shape, for example, and is refused only here.
std::string fontEntryFitsId(const std::string& id, const Value& value) {
  const Table entry(value);
  if (fontIsCharmap(id)) {
    if (entry.get("seq"_n).text().empty()) return "a charmap: entry needs a non-empty seq";
    return entry.get("code"_n).kind() == Kind::number ? "" : "a charmap: entry needs a code";
  }
  const bool image = !entry.get("image"_n).absent(), base = !entry.get("base"_n).absent();
  if (fontIsTtf(id))
    return image || base ? "the \"ttf\" entry takes file/size/spacing/yOffset/bold/tiles, not a page" : "";
  return image && base ? "" : "a font page needs an image and a base";
}

// Rows of the character map sit in a list and are not looked up by id, so a charmap id has no base
// value.
Value fontEntryAt(const Table& node, const std::string& id) {
  if (fontIsCharmap(id)) return {};
  return fontIsTtf(id) ? node.get("ttf"_n) : node.table("pages"_n).get(Value(id));
}

std::vector<std::string> fontPageIds(const Table& node) {
  return textKeys(node.table("pages"_n));
}

// The rows of mods carry their id, so another merge replaces them and leaves the cartridge's own.
ContentProblems writeFont(Table node, const Registry& registry) {
  Table pages = node.ensure("pages"_n), rows = Table::make();
  // Drops the entry of an earlier merge. The loop below sets it again if "ttf" is among the
  // written ids.
  node.set("ttf"_n, {});
  const Table before = node.table("charmap"_n);
  for (int index = 1; index <= before.length(); index++)
    if (before.table(index).get("id"_n).absent()) rows.append(before.get(index));

  ContentProblems problems;
  for (const std::string& id : registry.writtenIds()) {
    const Value value = registry.get(id);
    // Only a value that is present and no plain table is reported, and it is then not written. An
    // absent value goes on to the branches below: it is set as nothing for "ttf" or a page, and
    // adds no row for a charmap id.
    if (!value.absent() && !isPlainTable(value))
      problems.push_back(unplaced(registry, id));
    else if (fontIsTtf(id))
      node.set("ttf"_n, value);
    else if (!fontIsCharmap(id))
      pages.set(Value(id), value);
    else if (const Table row(value); !row.absent())
      rows.append(Table::make({{"id"_n, id}, {"seq"_n, row.get("seq"_n)}, {"code"_n, row.get("code"_n)}}));
  }
  // The list is replaced once it is complete: first the rows kept from before, then those of mods
  // in the order of the written ids.
  node.set("charmap"_n, rows);
  return problems;
}

}  // namespace

void Catalogue::addFont() {
  add("font", {.value = fontEntry(),
               .extra = fontEntryFitsId,
               .baseAt = fontEntryAt,
               .baseIds = fontPageIds,
               .write = writeFont});
}

}  // namespace kirvane::schema
