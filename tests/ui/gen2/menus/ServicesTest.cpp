/*
 * Runs the storage PCs, the marts and the smaller services through whole visits and compares
 * boxes, items, money and flags with the sums worked out beside them. One visit often spans
 * several `choose` calls, and each of these starts from the row and the amounts the previous one
 * left. Where a case could pass on the answer of an earlier one, `answer` or `endings` is reset.
 * Many refusals end the screen by themselves, which the count of endings confirms.
 */
#include "core/gen2/FlagNames.h"
#include "host/Files.h"
#include "inventory/gen2/PcItems.h"
#include "kirvane/gen2/Boxes.h"
#include "kirvane/gen2/Breeding.h"
#include "kirvane/gen2/NpcTrade.h"
#include "save/gen2/Decorations.h"
#include "ui/gen2/menus/MenusTest.h"

namespace kirvane::gen2 {
namespace {

using testing::HasSubstr;
using Gen2Storage = MenusTest;
using Gen2Mart = MenusTest;
using Gen2Services = MenusTest;

TEST_F(Gen2Storage, DepositsMovesAndWithdraws) {
  visit("Gen2CenterPcMenu");
  choose("A dA AA B");
  EXPECT_EQ(Boxes::box(save(), 1).at(1).species(), "FERNYX");
  // Picks FERNYX up from box 1 and sets it down two boxes to the right, in box 3. The steps below
  // name that box and make it the current one, because withdrawing looks in the current box.
  choose("ddA AA rrA B");
  EXPECT_EQ(Boxes::count(save(), 1), 0);
  choose("uA ddA dA ASA AA");
  EXPECT_EQ(Boxes::name(save(), 3), "A");
  EXPECT_EQ(Boxes::current(save()), 3);
  choose("uuA AA BBB");
  // A withdrawn monster joins at the end, so FERNYX comes back in slot 3 and not in its old slot
  // 1.
  EXPECT_EQ(member(3).species(), "FERNYX");
  EXPECT_EQ(endings, 1);
}

TEST_F(Gen2Storage, NeitherTheLastWhoCanFightNorAnEggNorALettersBearerIsReleased) {
  member(2).makeEgg(5);
  // With the egg and the third member at 0 HP, the first is the only one left who can fight. The
  // third can still be released later, since the first remains.
  member(2).hp(0);
  member(3).hp(0);
  giveLetter(3, "KEEP");
  visit("Gen2BoxMenu", record("mode = 'deposit'"));
  EXPECT_THAT(choose("AddA"), HasSubstr("your last"));
  EXPECT_THAT(choose("dAddA"), HasSubstr("EGGS"));
  EXPECT_THAT(choose("dAddA"), HasSubstr("MAIL"));
  member(3).item(std::nullopt);
  choose("AddA A");
  EXPECT_EQ(save().party().length(), 3) << "the question begins on NO";
  choose("AddA uA");
  EXPECT_EQ(save().party().length(), 2);
}

TEST_F(Gen2Storage, NobodyIsMovedWhileALetterIsCarried) {
  giveLetter(2, "KEEP");
  visit("Gen2PcMenu");
  EXPECT_THAT(choose("dddA"), HasSubstr("MAIL"));
  EXPECT_EQ(topId(), "Gen2PcMenu");
}

TEST_F(Gen2Storage, AModsRowActsAndWithoutOptionsTheMenuLeavesByItself) {
  wrap("ui.pc.items", R"(function(next, game, rows)
    table.insert(rows, 1, {label = "POST", onSelect = function() tell("post", #rows) end}) return rows end)");
  // Opened without `visit`, so no ending callback exists and the menu has to pop itself. The count
  // of 6 is its five own rows and the added one.
  open("Gen2PcMenu", {});
  choose("AB");
  EXPECT_THAT(told(), HasSubstr("post 6"));
  EXPECT_EQ(game.stack().count(), 0);
}

TEST_F(Gen2Storage, ItemsGoInAndOutWhereThereIsRoom) {
  bag().add("POTION", 5);
  PcItems stored(save(), game.data());
  visit("Gen2ItemPcMenu");
  choose("dA AuuA B");
  EXPECT_EQ(stored.count("POTION"), 3);
  // 2 were left after 3 of the 5 went in, so this makes 98: taking two would pass the limit of 99,
  // taking one just reaches it.
  bag().add("POTION", 96);
  EXPECT_THAT(choose("uA AuA"), HasSubstr("no room"));
  choose("AA");
  EXPECT_EQ(bag().count("POTION"), 99);
  choose("B ddA AuA uA");
  EXPECT_TRUE(save().pcItems().empty());

  // Full stacks of 99 in every place leave no room for a different item, though the POTIONs were
  // all tossed.
  ASSERT_TRUE(stored.add("BERRY", 99 * PcItems::PC_ITEM_CAPACITY));
  EXPECT_THAT(choose("uA AA"), HasSubstr("no room"));
  EXPECT_EQ(bag().count("POTION"), 99);
}

TEST_F(Gen2Storage, TheMailboxHandsALetterOnlyToEmptyHands) {
  giveLetter(1, "ONE");
  Mail::sendToPc(save(), 1);
  giveLetter(1, "TWO", "KITE_MAIL");
  Mail::sendToPc(save(), 1);
  member(1).item("BERRY");
  visit("Gen2MailboxMenu");
  EXPECT_THAT(choose("AddA A"), HasSubstr("already"));
  choose("dA");
  EXPECT_EQ(Mail::get(save(), 2).message(), "ONE");
  // KITE_MAIL was the last letter, and the emptied mailbox closes without a B.
  choose("AdA uA");
  EXPECT_EQ(bag().count("KITE_MAIL"), 1);
  EXPECT_EQ(endings, 1);
}

TEST_F(Gen2Storage, ADollThatIsSetUpTurnsThePcOffAndStandsOnOneSideOnly) {
  constexpr int DOLL = 35;
  Decorations(game.data()).give(EventFlags(save()), DOLL);
  for (const char* side : {"A", "dA"}) {
    visit("Gen2ItemPcMenu", record("home = true"));
    choose(std::string("ddddA AA") + side + "B");
    // Emptying `answer` keeps the second round from passing on the result of the first.
    EXPECT_TRUE(std::exchange(answer, {}).isTrue());
  }
  // The first side offered is the right one and the second the left, so the second round moves the
  // doll and must clear where it stood.
  EXPECT_EQ(Decorations::state(save()).in(Decorations::Slot::leftOrnament), DOLL);
  EXPECT_EQ(Decorations::state(save()).in(Decorations::Slot::rightOrnament), 0);
}

TEST_F(Gen2Mart, SellsWhatCanBePaidAndCarriedAndBuysAtHalfThePrice) {
  const int price = context.data().items().table("VOSK_BALL"_n).get("price"_n).integer();
  save().player().money(3 * price);
  visit("Gen2MartMenu", record("martType = 0, martId = 0"));
  // Two of the three prices are spent. The next try at two fails for money, and after filling up
  // to 99 a single one fails for room, with the last price untouched by both.
  choose("A AuAA");
  EXPECT_EQ(bag().count("VOSK_BALL"), 2);
  EXPECT_THAT(choose("AuAA"), HasSubstr("short"));
  bag().add("VOSK_BALL", 97);
  EXPECT_THAT(choose("AAA"), HasSubstr("won't fit"));
  EXPECT_EQ(save().player().money(), price);

  bag().add("BICYCLE");
  choose("B dA r AuuAA");
  // Three are sold from the 99. The product is halved as a whole: 3 * price / 2 in integers.
  EXPECT_EQ(save().player().money(), price + 3 * price / 2);
  EXPECT_EQ(bag().count("VOSK_BALL"), 96);
  EXPECT_THAT(choose("rA"), HasSubstr("couldn't take"));
  choose("BB");
  EXPECT_EQ(endings, 1);
}

TEST_F(Gen2Mart, ABargainIsSoldOnceAndClosesTheStallForTheDay) {
  const Table offer = game.data().table("gen2Marts"_n).table("bargain"_n).table(1);
  const int closed = *FlagNames::read(Files::game())->engineFlag("ENGINE_MERCHANT_CLOSED");
  save().player().money(50000);
  visit("Gen2MartMenu", record("martType = 2"));
  // Looking at the offer and declining leaves the flag clear; only a purchase sets it.
  choose("AB");
  EXPECT_FALSE(save().engineFlag(closed));
  EXPECT_THAT(choose("AA A"), HasSubstr("One of each"));
  EXPECT_EQ(bag().count(offer.get("item"_n).text()), 1);
  EXPECT_EQ(save().player().money(), 50000 - offer.get("price"_n).integer());
  EXPECT_TRUE(save().engineFlag(closed));
}

// Without flags the cursor stops at the last row: from 2, two downs give 3. With 0xA0 an up from
// the first row wraps to the third, and with 0x81 B is ignored. In the grid, down adds a row of
// three, 1 to 4, and right makes 5. A header without items answers 0 before any button.
TEST_F(Gen2Services, AScriptsMenuAnswersAsItsHeaderSays) {
  const struct {
    const char *options, *buttons;
    int choice;
  } CASES[] = {
      {"header = {items = {'A', 'B', 'C'}, cursor = 2}", "ddA", 3},
      {"header = {items = {'A', 'B', 'C'}, dataFlags = 0xA0}", "uA", 3},
      {"header = {items = {'A', 'B'}}", "dB", 0},
      {"header = {items = {'A', 'B'}, dataFlags = 0x81}", "BA", 1},
      {"style = '2d', header = {gridItems = {1, 2, 3, 4, 5, 6}, grid = {rows = 2, cols = 3, spacing = 4}}", "drA", 5},
      {"header = {address = 0x4000}", "", 0}};
  for (const auto& [options, buttons, choice] : CASES) {
    visit("Gen2ScriptMenu", record(options));
    choose(buttons);
    EXPECT_TRUE(std::exchange(answer, {}).is(choice)) << options;
  }
}

TEST_F(Gen2Services, SmallQuestionsGiveTheirAnswers) {
  const char* lift = "currentMap = 'B', floors = {{destMap = 'A', floorId = 1}, {destMap = 'B', floorId = 2}}";
  // The lift starts on the current floor, and choosing that one gives nothing. The bank amount
  // starts at 000 on the last digit: down turns 0 into 9 without a borrow, then two lefts and two
  // ups give 209. Password answers count from 0, prizes from 1.
  const struct {
    const char *id, *options, *buttons, *answer;
  } CASES[] = {{"Gen2ElevatorMenu", lift, "uA", "A"},
               {"Gen2ElevatorMenu", lift, "A", "nil"},
               {"Gen2ElevatorMenu", lift, "dA", "nil"},
               {"Gen2BankOfMom", "", "dlluuA", "209"},
               {"Gen2BankOfMom", "", "uB", "0"},
               {"Gen2MarivelPassword", "mode = 'password', words = {'A', 'B', 'C'}", "A", "0"},
               {"Gen2MarivelPassword", "mode = 'password', words = {'A', 'B', 'C'}", "B", "nil"},
               {"Gen2MarivelPassword", "mode = 'prize', prizes = {{name = 'A'}, {name = 'B'}}", "dA", "2"},
               {"Gen2BattleTowerMenu", "rows = {{group = 1, level = 10}, {group = 2, level = 20}}", "AdA", "2"}};
  for (const auto& [id, options, buttons, expected] : CASES) {
    endings = 0;
    visit(id, record(options));
    choose(buttons);
    // A lift answers with a table, read by its `destMap`; the other answers have none and fall
    // back to their shown form.
    EXPECT_EQ(Table(answer).get("destMap"_n).text(answer.shown()), expected) << id << " " << buttons;
    EXPECT_EQ(endings, 1) << id << " " << buttons;
  }
}

TEST_F(Gen2Services, TheDayCareTakesOneInAndHandsItBackForMoney) {
  giveLetter(1, "STAY");
  visit("Gen2DayCareMenu", record("side = 'lady'"));
  EXPECT_THAT(choose("AA"), HasSubstr("MAIL"));
  visit("Gen2DayCareMenu", record("side = 'lady'"));
  choose("AdA");
  Monster guest = Breeding::side(save(), "lady").mon();
  ASSERT_EQ(guest.species(), "NIBBIN");

  // Writes through to the guest in the day care. Two levels gained, 12 to 14, cost 100 + 2 * 100 =
  // 300, so 299 is one short.
  guest.experience(Mon::experienceForLevel(Mon::growthOf(game.data(), guest), 14));
  save().player().money(299);
  visit("Gen2DayCareMenu", record("side = 'lady'"));
  EXPECT_THAT(choose("AA"), AllOf(HasSubstr("¥300"), HasSubstr("enough")));
  save().player().money(300);
  visit("Gen2DayCareMenu", record("side = 'lady'"));
  choose("AA");
  // NIBBIN left slot 2 and returns behind PECKIT, in slot 3.
  EXPECT_EQ(member(3).level(), 14);
  EXPECT_EQ(endings, 4);
}

TEST_F(Gen2Services, AnEggWaitsForRoomAndIsGoneWhenDeclined) {
  const auto offerEgg = [&](const char* buttons) {
    DayCareRecord dayCare = Breeding::dayCare(save());
    dayCare.egg(monster("ZIPPET"));
    dayCare.egg().makeEgg(10);
    dayCare.hasEgg(true);
    visit("Gen2DayCareMenu", record("side = 'outside'"));
    choose(buttons);
    return std::tuple(answer.integer(-1), dayCare.hasEgg(), save().party().length());
  };
  EXPECT_EQ(offerEgg("B"), std::tuple(0, false, 3));
  // The party grows from 3 to its limit of 6. The next egg is refused with a 1 and stays in the
  // day care, whereas a declined one is gone.
  for (int count : {4, 5, 6}) EXPECT_EQ(offerEgg("A"), std::tuple(0, false, count));
  EXPECT_EQ(offerEgg("A"), std::tuple(1, true, 6));
}

TEST_F(Gen2Services, ATraderTakesWhatWasAskedForOnceAndNoEgg) {
  // Stands in for the animation and reports its end at the first update, so the trade completes
  // without playing it.
  game.data().set("screens"_n,
                  record("Gen2TradeAnim = function(game, it) return {update = function() it.onDone() end} end"));
  save().party().append(monster("NIBBIN"));
  member(2).makeEgg(5);
  visit("Gen2TradeMenu", record("trade = 0"));
  EXPECT_THAT(choose("AdA"), HasSubstr("no NIBBIN"));
  visit("Gen2TradeMenu", record("trade = 0"));
  // The cursor is remembered on slot 2, where the egg was refused, so two downs reach the NIBBIN
  // in slot 4.
  EXPECT_THAT(choose("AddA"), HasSubstr("BUBBIT"));
  EXPECT_EQ(member(4).nickname(), "DIBS");
  EXPECT_TRUE(NpcTrade::done(save(), 0));
  visit("Gen2TradeMenu", record("trade = 0"));
  EXPECT_EQ(endings, 3);
}

}  // namespace
}  // namespace kirvane::gen2
