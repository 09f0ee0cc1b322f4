/*
 * Reads a skin from a table written as Lua source, and writes it back the same way. parseNative
 * walks the pages in order, readPage fills a page before its controls, and readControl takes from
 * that page the modifiers that a control leaves unsaid. toNative goes the other way through
 * pageRecord and controlRecord, leaving out many values that equal the reader's defaults. The two
 * directions therefore have to agree on those defaults: a change in one needs the same change in
 * the other.
 */
#include "input/skins/NativeSkin.h"

#include "base/Tables.h"
#include "base/text/DataText.h"
#include "base/text/Format.h"
#include "import/LuaWriter.h"
#include "input/skins/SkinBinds.h"

namespace kirvane {

namespace {

constexpr BySide<const char*> REACH_KEYS{"reachUp", "reachDown", "reachLeft", "reachRight"};

// A missing key and a value that skinNumber can't read both give the default.
double numberIn(const Table& record, const Value& key, double otherwise) {
  return skinNumber(record.get(key)).value_or(otherwise);
}

// Numbers are accepted as well and taken as they are shown; a value of another kind gives the
// default.
std::string wordIn(const Table& record, const Name& key, const std::string& otherwise) {
  const Value word = record.get(key);
  return word.kind() == Kind::text || word.kind() == Kind::number ? word.shown() : otherwise;
}

// No table gives nullopt, which the caller can tell from a table with gaps: {y = 0.5, h = 0.5}
// reads as 0, 0.5, 1, 0.5.
std::optional<Rect> rectIn(const Table& record) {
  if (record.absent()) return std::nullopt;
  return Rect{numberIn(record, "x", 0), numberIn(record, "y", 0), numberIn(record, "w", 1), numberIn(record, "h", 1)};
}

SkinControl readControl(const Table& record, const SkinPage& page) {
  // The file's w and h are whole sizes, and a negative one loses its sign.
  SkinControl control =
      newControl(wordIn(record, "bind"_n, "nul"), {numberIn(record, "x", 0.5), numberIn(record, "y", 0.5)},
                 std::abs(numberIn(record, "w", 0.1)), std::abs(numberIn(record, "h", 0.1)));
  if (record.get("shape"_n).text() == "radial") control.shape = SkinControl::Shape::radial;
  control.rangeMod = numberIn(record, "rangeMod", page.rangeMod);
  control.alphaMod = numberIn(record, "alphaMod", page.alphaMod);
  for (Button side : PAD_SIDES) control.reach[side] = numberIn(record, REACH_KEYS[side], 1);
  control.imagePath = record.get("image"_n).text();
  control.pressedImagePath = record.get("imagePressed"_n).text();
  // Text is checked first, so a target written as "2" stays text and isn't turned into a position.
  if (const Value target = record.get("nextTarget"_n); target.kind() == Kind::text)
    control.nextTarget = target.text();
  else if (const auto position = skinNumber(target))
    control.nextTarget = *position;
  control.movable = record.get("movable"_n).isTrue();
  control.exclusive = record.get("exclusive"_n).isTrue();
  // The range is checked before the cast, as a double too large for an int has no defined result.
  // 8.5 becomes sector 8, while 0 or 9 leaves the sector as newControl made it.
  if (const double sector = numberIn(record, "sector", 0); sector >= 1 && sector < 9)
    control.sector = static_cast<int>(sector);
  control.areaKind = record.get("areaKind"_n).text();
  if (const Table names = record.table("areaNames"_n); !names.absent()) {
    control.areaNames.emplace();
    for (Button side : PAD_SIDES) (*control.areaNames)[side] = names.get(Value(buttonName(side))).text();
  }
  return control;
}

// A page is full screen unless the key is plainly false, the opposite of the other flags, which
// must be true to count.
SkinPage readPage(const Table& record, int position) {
  SkinPage page{.name = wordIn(record, "name"_n, formatText("page%d", position)),
                .imagePath = record.get("image"_n).text(),
                .fullScreen = !record.get("fullScreen"_n).isFalse(),
                .rangeMod = numberIn(record, "rangeMod", 1),
                .alphaMod = numberIn(record, "alphaMod", 1),
                .aspect = numberIn(record, "aspect", SkinPage::LANDSCAPE_ASPECT),
                .aspectFromCfg = record.get("fitAspect"_n).isTrue(),
                .rect = rectIn(record.table("rect"_n)).value_or(SkinPage::WHOLE),
                .viewport = rectIn(record.table("viewport"_n)),
                .viewportFill = record.table("viewport"_n).get("fill"_n).isTrue(),
                .fitsRemainder = record.get("screenFit"_n).text() == "remainder"};
  // Only these four words are taken; with another one the page keeps the anchor it started with.
  for (const char* anchor : {"top", "bottom", "left", "right"})
    if (record.get("anchor"_n).text() == anchor) page.anchor = anchor;
  // The orientation worked out from the page comes first, and a known word under orient then
  // replaces it.
  page.orient = pageOrient(page);
  for (Orient orient : {Orient::portrait, Orient::landscape, Orient::any})
    if (record.get("orient"_n).text() == orientName(orient)) page.orient = orient;
  for (const Table& control : recordsOf(record.table("controls"_n)))
    page.controls.push_back(readControl(control, page));
  return page;
}

// What is as the reader would have it anyway is left out.
template <class T>
Value unlessUsual(const T& value, const T& usual = {}) {
  // Unless given, the usual value is the empty one of its type: no text, false or 0. Both
  // arguments fix T, so their types must match, which is why a double is compared with 1.0 and not
  // 1.
  return value == usual ? Value() : Value(value);
}

Table rectRecord(const Rect& rect) {
  return Table::make({{"x"_n, rect.x}, {"y"_n, rect.y}, {"w"_n, rect.width}, {"h"_n, rect.height}});
}

Table controlRecord(const SkinControl& control, const SkinPage& page) {
  // The control holds half sizes and the file whole ones: a rangeX of 0.05 is written as w 0.1.
  Table record = with(rectRecord({control.x, control.y, 2 * control.rangeX, 2 * control.rangeY}),
                      {{"bind"_n, control.spec},
                       {"shape"_n, control.shape == SkinControl::Shape::radial ? "radial" : "rect"},
                       {"rangeMod"_n, unlessUsual(control.rangeMod, page.rangeMod)},
                       {"alphaMod"_n, unlessUsual(control.alphaMod, page.alphaMod)},
                       {"image"_n, unlessUsual(control.imagePath)},
                       {"imagePressed"_n, unlessUsual(control.pressedImagePath)},
                       {"movable"_n, unlessUsual(control.movable)},
                       {"exclusive"_n, unlessUsual(control.exclusive)},
                       {"sector"_n, unlessUsual(control.sector)},
                       {"areaKind"_n, unlessUsual(control.areaKind)}});
  // The target is written as the kind it is held as, text or number, so that readControl can tell
  // the two apart again.
  if (control.nextTarget)
    std::visit([&](const auto& target) { record.set("nextTarget"_n, target); }, *control.nextTarget);
  for (Button side : PAD_SIDES) {
    record.set(Value(REACH_KEYS[side]), unlessUsual(control.reach[side], 1.0));
    if (control.areaNames)
      record.ensure("areaNames"_n).set(Value(buttonName(side)), unlessUsual((*control.areaNames)[side]));
  }
  return record;
}

Table pageRecord(const SkinPage& page) {
  Table record = Table::make({{"name"_n, page.name},
                              {"image"_n, unlessUsual(page.imagePath)},
                              {"fullScreen"_n, page.fullScreen},
                              {"rangeMod"_n, page.rangeMod},
                              {"alphaMod"_n, page.alphaMod},
                              {"aspect"_n, page.aspect},
                              {"fitAspect"_n, unlessUsual(page.aspectFromCfg)},
                              {"anchor"_n, unlessUsual(page.anchor)}});
  if (page.fitsRemainder) record.set("screenFit"_n, "remainder");
  // Without an orientation no key is written, and readPage works it out again.
  if (page.orient) record.set("orient"_n, orientName(*page.orient));
  if (page.rect != SkinPage::WHOLE) record.set("rect"_n, rectRecord(page.rect));
  if (page.viewport)
    record.set("viewport"_n, with(rectRecord(*page.viewport), {{"fill"_n, unlessUsual(page.viewportFill)}}));
  Table controls = record.ensure("controls"_n);
  for (const SkinControl& control : page.controls) controls.append(controlRecord(control, page));
  return record;
}

}  // namespace

Result<SkinRecord> NativeSkin::parseNative(std::string_view text) {
  const auto file = DataText::read(text, "skin", {}, "skin.lua must be Lua source, not bytecode");
  if (!file) return Failure{"skin.lua does not parse: " + file.message()};
  SkinRecord skin{.name = wordIn(*file, "name"_n, ""),
                  .author = wordIn(*file, "author"_n, ""),
                  .notes = wordIn(*file, "notes"_n, "")};
  const Table pages = file->table("pages"_n);
  // Positions count from 1 and stop at the first gap: with pages 1, 2 and 4, two are read. An
  // entry that is there but is no table fails the whole skin.
  for (int position = 1; !pages.get(position).absent(); position++) {
    if (pages.table(position).absent()) return Failure{formatText("page %d is not a table", position)};
    // The check comes before the page is added, so exactly MOST_PAGES pages are still accepted.
    if (skin.pages.size() == SkinRecord::MOST_PAGES) return Failure{"skin.lua has too many pages"};
    // A page of the other formats may end with a whole pad area beyond their limit, and is saved with it.
    if (skin.pages.emplace_back(readPage(pages.table(position), position)).controls.size() >
        2 * SkinRecord::MOST_CONTROLS)
      return Failure{formatText("page %d has too many controls", position)};
  }
  if (skin.pages.empty()) return Failure{"skin.lua has no pages"};
  return skin;
}

Table NativeSkin::toNative(const SkinRecord& skin) {
  // A skin without a name is saved under its id, which then comes back as its name.
  Table file = Table::make({{"name"_n, skin.name.empty() ? skin.id : skin.name},
                            {"author"_n, unlessUsual(skin.author)},
                            {"notes"_n, unlessUsual(skin.notes)},
                            {"format"_n, 1}});
  Table pages = file.ensure("pages"_n);
  for (const SkinPage& page : skin.pages) pages.append(pageRecord(page));
  return file;
}

std::string NativeSkin::serialize(const SkinRecord& skin) {
  return LuaWriter::encode(toNative(skin));
}

}  // namespace kirvane
