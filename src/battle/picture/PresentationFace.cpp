// What mods and the frame ask of a battle's picture, and how their arguments are read.
#include "base/Tables.h"
#include "battle/picture/BattleFrame.h"
#include "battle/picture/BattleHud.h"
#include "battle/picture/BattlePictures.h"
#include "battle/picture/PicPlacement.h"
#include "battle/picture/Presentation.h"
#include "display/ZoneBlit.h"
#include "host/GeometryValues.h"

namespace kirvane {
namespace {

// Turns a function on a presentation into a method of a battle's face. What the function returns,
// be it nothing, one value or several, is made into `Values` by `callWith`.
template <class Run>
ObjectClass::Method onPresentation(Run run) {
  // The cast is unchecked, so these methods may be called only on an object that is a
  // `BattleState`.
  return [run](Object& object, const Values& given) {
    Presentation& presentation = static_cast<BattleState&>(object).presentation();
    return callWith<Values>(given, [&](const Values& all) { return run(presentation, all); });
  };
}

// Takes a pointer to one of the layout's yes-or-no questions, so that each of them needs just one
// line in the table below.
ObjectClass::Method layoutQuery(bool (BattleLayout::*query)() const) {
  return onPresentation([query](Presentation& shown, const Values&) { return (shown.layout().*query)(); });
}

// Gives a table with the palette's name and its colours, each a list of red, green and blue in
// that order. Without a palette the result is an absent value, not an empty table.
Value paletteForMods(const std::optional<PicPalette>& palette) {
  if (!palette) return {};
  Table colors = Table::make();
  for (const Rgb& color : palette->colors) colors.append(Table::list({color.red, color.green, color.blue}));
  return Table::make({{"name"_n, palette->name}, {"colors"_n, colors}});
}

// They belong to the class, and are called without a battle.
void addPictureFunctions(const Table& methods) {
  using Given = const Values&;
  using Pictures = BattlePictures;
  // Unlike `onPresentation`, this passes no object on: the first argument of the call is already
  // `given[0]`.
  const auto plain = [](auto run) { return Function([run](Given given) { return callWith<Values>(given, run); }); };
  with(methods,
       {{"BATTLE_SCALE_DEFAULT"_n,
         Table::make({{"front"_n, PicPlacement::FRONT_SCALE}, {"back"_n, PicPlacement::BACK_SCALE}})},
        {"invalidate"_n, plain([](Given) { Pictures::invalidate(); })},
        {"trainerPalette"_n,
         plain([](Given given) { return paletteForMods(Pictures::trainerPalette(Table(given[0]), Table(given[1]))); })},
        {"trainerPicPath"_n, plain([](Given given) {
           // The fourth argument falls back to 1, and a path that is not found reaches the caller
           // as an absent value.
           return orAbsent(
               Pictures::trainerPicPath(Table(given[0]), Table(given[1]), given[2].text(), given[3].integer(1)));
         })},
        {"trainerTrueColor"_n,
         plain([](Given given) { return Pictures::trainerTrueColor(Table(given[0]), Table(given[1])); })},
        {"trainerSprite"_n, plain([](Given given) {
           return Pictures::trainerSprite(Table(given[0]), Table(given[1]), given[2].text(), given[3].integer(1));
         })},
        {"imageBattleScale"_n,
         plain([](Given given) { return orAbsent(PicPlacement::imageBattleScale(Table(given[0]), given[1].text())); })},
        {"resolveBattleScale"_n, plain([](Given given) {
           // Only the exact text "back" picks the back; other text is taken as the front.
           const Side side = given[1].text() == "back" ? Side::back : Side::front;
           return PicPlacement::resolveBattleScale(Table(given[0]), side, given[2].text(), given[3].text());
         })},
        {"backPlacement"_n, plain([](Given given) {
           // The height, bottom padding, left padding and scale are read from the second to the
           // fifth argument.
           const double scale = given[4].finite(PicPlacement::BACK_SCALE);
           // The scale is returned behind x and y, so that a caller who left it out learns which
           // one was used. A height of 32 without padding or scale gives 8, 32 and 2.
           return argumentsOf(
               PicPlacement::backPlacement(given[1].integer(), given[2].integer(), given[3].integer(), scale), scale);
         })},
        {"frontPlacement"_n, plain([](Given given) {
           const double scale = given[4].finite(PicPlacement::FRONT_SCALE);
           // The first two arguments are the unscaled corner, the next two the size. A picture of
           // 56 by 56 at 96, 0 with scale 0.5 gives 110, 28 and 0.5: it shrinks towards the middle
           // of its lower edge.
           return argumentsOf(
               PicPlacement::frontPlacement(pointAt(given, 0), {given[2].integer(), given[3].integer()}, scale), scale);
         })}});
}

}  // namespace

const ObjectClass& Presentation::type() {
  using Given = const Values&;
  // Each thread builds its own class on its first call here and keeps it, so the tables of methods
  // are not shared between threads. What is not listed comes from `Screen::type()`.
  static thread_local const ObjectClass shown(
      {{"isWideBattleLayout"_n, layoutQuery(&BattleLayout::isWideBattleLayout)},
       {"wideLayout"_n, layoutQuery(&BattleLayout::wideLayout)},
       {"wantsFillScale"_n, layoutQuery(&BattleLayout::wantsFillScale)},
       {"extendedHUD"_n, layoutQuery(&BattleLayout::extendedHUD)},
       {"extendedWorldHUD"_n, layoutQuery(&BattleLayout::extendedWorldHUD)},
       {"extendedBlackHUD"_n, layoutQuery(&BattleLayout::extendedBlackHUD)},
       {"bottomUIVisible"_n, layoutQuery(&BattleLayout::bottomUIVisible)},
       {"statusHUDVisible"_n, layoutQuery(&BattleLayout::statusHUDVisible)},
       {"caughtMarkerVisible"_n, layoutQuery(&BattleLayout::caughtMarkerVisible)},
       {"moveGridNavigation"_n, layoutQuery(&BattleLayout::moveGridNavigation)},
       {"bgMode"_n, onPresentation([](Presentation& own, Given) { return nameOf(own.layout().bgMode()); })},
       {"uiSize"_n, onPresentation([](Presentation& own, Given) {
          // Width and height go out as two separate values, not as a table.
          const Size size = own.layout().uiSize();
          return Values{size.width, size.height};
        })},
       {"sgbPalettes"_n, onPresentation([](Presentation& own, Given) { return zonesRecord(own.zones()); })},
       {"lowHealthAlarmActive"_n,
        onPresentation([](Presentation& own, Given) { return own.alarm().lowHealthAlarmActive(); })},
       {"drawClassic"_n, onPresentation([](Presentation& own, Given) { own.frame().drawClassic(); })},
       {"drawVRSpatialLayer"_n,
        onPresentation([](Presentation& own, Given given) { own.frame().drawVRSpatialLayer(given[0].text()); })},
       {"drawBallRow"_n, onPresentation([](Presentation&, Given given) {
          // The presentation is not needed: the row is drawn from the arguments alone, with the
          // place in the second and third.
          BattleHud::drawBalls(Table(given[0]), pointAt(given, 1), given[3].finite());
        })}},
      &Screen::type());
  // `invalidate` stands for the whole group here. If it were no longer among the functions added,
  // every call of `type` would add the group again.
  if (shown.methods().get("invalidate"_n).absent()) addPictureFunctions(shown.methods());
  return shown;
}

}  // namespace kirvane
