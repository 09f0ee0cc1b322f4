/*
 * Builds the tables through which mods make widgets and reach the font and the theme. A widget's
 * table is the method table of its C++ class with a constructor laid over it. The font's table
 * mixes functions and constants with values looked up when read, and the theme's consists of such
 * lookups alone. The small functions in between turn mods' values into C++ types and back.
 */
#include "ui/WidgetFaces.h"

#include "base/Merge.h"
#include "base/PlainFunction.h"
#include "base/Tables.h"
#include "core/Game.h"
#include "core/Tokens.h"
#include "render/color/Shades.h"
#include "render/font/Font.h"
#include "ui/BuiltInScreens.h"
#include "ui/NamingScreen.h"
#include "ui/widgets/ChoiceBox.h"
#include "ui/widgets/ListMenu.h"
#include "ui/widgets/Menu.h"
#include "ui/widgets/PicBox.h"
#include "ui/widgets/QuantityBox.h"
#include "ui/widgets/TextBox.h"
#include "ui/widgets/Theme.h"

namespace kirvane {

namespace {

// Taken lists what the widget's constructor takes behind the game. The `new` is laid over the
// class's own method table, so a further call writes into the same table again.
template <class Built, class... Taken>
Table classWithNew() {
  const Table methods = Built::type().methods();
  Merge::layOver(methods, Screens::factoryOf(made<Built, Taken...>));
  return methods;
}

Table soundOptsForMod(const Value& game, const Value& sound, const Table& options) {
  // The game is checked before it is dereferenced below, so a wrong first argument raises an error
  // that the mod can read.
  if (!objectOf<Game>(game)) throw Error("soundOpts needs the game as its first argument");
  return TextBox::soundOpts(*objectOf<Game>(game), sound, options);
}

Table pagesForMod(const std::string& text, const Value& maxCols) {
  // A width of 0 or less is passed on as no width at all, which leaves the choice to paginate.
  const auto columns = maxCols.integer() > 0 ? std::optional(maxCols.integer()) : std::nullopt;
  return Typewriter::pagesRecord(TextBox::paginate(text, columns));
}

// Mods count bytes from 1, and name a span's last one.
Table spansForMod(const Value& text) {
  Table spans = Table::make();
  // A span of the bytes 0 up to but not including 3 becomes from 1, to 3. The excluded end is
  // already the last byte when counting from 1, so only the start is shifted.
  for (const GlyphSpan& span : Font::split(text.shown()))
    spans.append(Table::make({{"from"_n, span.from + 1}, {"to"_n, span.to}, {"code"_n, orAbsent(span.code)}}));
  return spans;
}

size_t spansFittingForMod(const ListOf<Table>& records, double budget) {
  std::vector<GlyphSpan> spans;
  // Only the advance is filled in, and it is worked out from the code again, so a width that a mod
  // wrote into the record has no effect. A record without a code counts as a blank.
  for (const Table& record : records)
    spans.push_back({.advance = Font::advanceOf(record.get("code"_n).integer(Font::BLANK))});
  return Font::spansFitting(spans, budget);
}

void drawBoxForMod(const Values& given) {
  // Going through changedBy clamps each number to between -1024 and 1024, and a missing one keeps
  // the value of a default TileBox.
  const TileBox box = TileBox{}.changedBy(
      Table::make({{"tx"_n, given[0]}, {"ty"_n, given[1]}, {"tw"_n, given[2]}, {"th"_n, given[3]}}));
  Font::drawBox(box.tx, box.ty, box.tw, box.th, readRgb(given[4]));
}

Table borderRecord(const BoxBorder& border) {
  return Table::make({{"tl"_n, border.topLeft},
                      {"h"_n, border.horizontal},
                      {"tr"_n, border.topRight},
                      {"v"_n, border.vertical},
                      {"bl"_n, border.bottomLeft},
                      {"br"_n, border.bottomRight}});
}

// Unlike DEFAULT_BORDER, which font() copies into its table once, this border is read anew each
// time. Other keys give an absent value, as a plain table would.
Value fontValue(const Value& key) {
  return key.is("BORDER") ? borderRecord(Font::BORDER) : Value();
}

Value themeValue(const Value& key) {
  if (key.is("cursor")) return Theme::cursor;
  if (key.is("cursorHollow")) return Theme::cursorHollow;
  if (key.is("moreArrow")) return Theme::moreArrow;
  if (key.is("choiceBox")) return Theme::choiceBox.record();
  if (key.is("trainerSwitchBox")) return Theme::trainerSwitchBox.record();
  if (!key.is("textBox")) return {};
  // The record is flat: maxCols stands beside the box's tx, ty, tw and th. It is made anew at each
  // read, so writing into it does not change the theme.
  const Table record = Table::make({{"maxCols"_n, Theme::textBox.maxCols}});
  Theme::textBox.box.writeTo(record);
  return record;
}

// Font and theme are loaded after the mods' entries have run, so their values are looked up at each read.
Table following(Value (*value)(const Value& key), Table table = Table::make()) {
  // __index is asked only for keys that the table itself lacks, so an entry in the table, or one
  // that a mod writes there, hides the looked-up value. It is given the table first and the key
  // second.
  table.meta(Table::make({{"__index"_n, Function([value](const Values& given) { return Values{value(given[1])}; })}}));
  return table;
}

}  // namespace

Table WidgetFaces::menu() {
  // The types behind the widget are the arguments of `new` after the game, here two tables.
  return classWithNew<Menu, Table, Table>();
}

Table WidgetFaces::listMenu() {
  return classWithNew<ListMenu, std::string, Table, Table>();
}

Table WidgetFaces::choiceBox() {
  return classWithNew<ChoiceBox, Value, Table>();
}

Table WidgetFaces::quantityBox() {
  return classWithNew<QuantityBox, Table>();
}

Table WidgetFaces::namingScreen() {
  return classWithNew<NamingScreen, Table>();
}

Table WidgetFaces::picBox() {
  return classWithNew<PicBox, std::string, Value>();
}

Table WidgetFaces::textBox() {
  // TOKENS is a copy, so a mod that adds or replaces an entry in it does not alter the built-in
  // tokens.
  return with(classWithNew<TextBox, std::string, Value, Table>(),
              {{"TOKENS"_n, Merge::shallowCopy(Tokens::builtIn())},
               {"substitute"_n,
                plainFunction(+[](const Table& game, const std::string& text) { return Tokens::expand(game, text); })},
               {"paginate"_n, plainFunction(pagesForMod)},
               {"soundOpts"_n, plainFunction(soundOptsForMod)}});
}

Table WidgetFaces::font() {
  // The entries listed here are fixed when the table is made. BORDER is left out on purpose:
  // listed, it would hide the lookup and stay at its first value.
  return following(
      fontValue,
      Table::make({{"TTF_BASE"_n, Font::TTF_BASE},
                   {"PLAINPIXEL"_n, Font::PLAINPIXEL},
                   {"PLAINPIXEL_SIZE"_n, Font::PLAINPIXEL_SIZE},
                   {"DEFAULT_BORDER"_n, borderRecord(Font::DEFAULT_BORDER)},
                   {"load"_n, plainFunction(Font::load)},
                   {"invalidate"_n, plainFunction(Font::invalidate)},
                   {"ttfActive"_n, plainFunction(Font::ttfActive)},
                   {"useBattleExtra"_n, plainFunction(Font::useBattleExtra)},
                   {"battleExtraActive"_n, plainFunction(Font::battleExtraActive)},
                   {"setFrame"_n, plainFunction(Font::setFrame)},
                   {"frameIndex"_n, plainFunction(Font::frameIndex)},
                   {"split"_n, plainFunction(spansForMod)},
                   {"spansFitting"_n, plainFunction(spansFittingForMod)},
                   {"encode"_n, plainFunction(+[](const Value& text) { return Typewriter::codesOf(text.shown()); })},
                   {"advanceOf"_n, plainFunction(Font::advanceOf)},
                   {"width"_n, plainFunction(+[](const Value& text) { return Font::width(text.shown()); })},
                   {"drawCode"_n, plainFunction(Font::drawCode)},
                   {"draw"_n, plainFunction(+[](const Value& text, double x, double y) {
                      // A mod may pass a number or another value as the text, since it is turned
                      // into its shown form first. split, encode and width do the same.
                      return Font::draw(text.shown(), x, y);
                    })},
                   {"drawBox"_n, plainFunction(drawBoxForMod)}}));
}

Table WidgetFaces::theme() {
  // The table starts out empty, so each key goes to themeValue until a mod writes one of its own.
  return following(themeValue);
}

}  // namespace kirvane
