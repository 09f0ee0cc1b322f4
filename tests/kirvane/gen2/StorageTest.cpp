// What takes a monster out of the party, and what becomes of its letter.
#include "Menagerie.h"
#include "kirvane/gen2/Boxes.h"
#include "kirvane/gen2/Mail.h"
#include "kirvane/gen2/NpcTrade.h"

namespace kirvane::gen2 {
namespace {

// A save whose party, letters and boxes the tests change and then compare as short strings, one
// character for each party slot, so that a letter left behind by its holder shows at once.
struct Gen2Storage : Menagerie {
  // Each holds a letter that says its nickname, but for the dots.
  void partyOf(std::string_view names) {
    for (const char name : names) {
      join(changed(make("PUP"), std::string("nickname = '") + name + "'"));
      // No slot is passed: the letter goes to the last monster of the party, so joining has to
      // come first.
      if (name != '.') Mail::give(save, "FERN_MAIL", std::string(1, name));
    }
  }
  std::string letters() {
    std::string told;
    for (int slot = 1; slot <= 6; slot++) told += Mail::get(save, slot).get("message"_n).text(".");
    return told;
  }
  // Empty tables are enough to take up room. The loop relies on isFull turning true, so it must be
  // given a box that exists.
  void fill(int box) {
    while (!Boxes::isFull(save, box)) Boxes::box(save, box).append(Table::make());
  }
};

TEST_F(Gen2Storage, ThePcRefusesInItsOrderAndChangesNothing) {
  EXPECT_EQ(Boxes::canUsePc(save).message(), "You'll need a\nKIRVANE to call\nwith.");
  partyOf("abcdef");
  // This leaves slot 1 as the last one able to fight, which the refusal to deposit it depends on.
  for (int slot = 2; slot <= 6; slot++) save.party().at(slot).hp(0);
  fill(2);
  Boxes::box(save, 1).append(make("EEL"));
  const std::string before = spelled(save), nobody = "There is no KIRVANE there.", full = "The BOX is full.";
  EXPECT_EQ(Boxes::deposit({}, 1).message(), "No save.");
  // From here the order of the checks shows: slot 7 is empty and box 2 is full, and the empty slot
  // is reported first.
  EXPECT_EQ(Boxes::deposit(save, 7, 2).message(), nobody);
  EXPECT_EQ(Boxes::deposit(save, 1, 2).message(), full);
  // A box number out of range is answered like a full box, here 15 and further down 0.
  EXPECT_EQ(Boxes::deposit(save, 1, 15).message(), full);
  EXPECT_EQ(Boxes::deposit(save, 1).message(), "You can't deposit\nthe last KIRVANE!");
  EXPECT_EQ(Boxes::deposit(save, 2).message(), "Remove MAIL.");
  EXPECT_EQ(Boxes::withdraw(save, 1, 2).message(), nobody);
  EXPECT_EQ(Boxes::withdraw(save, {}, 1).message(), "You can't take\nany more KIRVANE.");
  // Index 9 is empty too, but the missing target means the current box, 1, and being there already
  // is checked before the index.
  EXPECT_EQ(Boxes::move(save, 1, 9, {}).message(), "It's already there.");
  EXPECT_EQ(Boxes::move(save, 1, 9, 2).message(), nobody);
  EXPECT_EQ(Boxes::move(save, 1, 1, 2).message(), full);
  EXPECT_EQ(Boxes::move(save, 1, 1, 0).message(), full);
  EXPECT_EQ(Boxes::release(save, 1, 0).message(), nobody);
  EXPECT_EQ(Boxes::releaseFromParty(save, 0).message(), nobody);
  EXPECT_FALSE(Boxes::rename(save, 15, "X") || Boxes::setCurrent(save, 0));
  // Compares the whole save as text, so a refusal that had already moved or healed something would
  // fail here.
  EXPECT_EQ(spelled(save), before);
}

TEST_F(Gen2Storage, ABoxHealsAndLettersMoveUpWithTheirHolders) {
  partyOf("a..def");
  // The handles share their records with the save, so they still show what happens to the monsters
  // after they have left the party.
  const Monster hurt = changed(save.party().at(2), "hp = 0, status = 'burn', moves = {{id = 'A', pp = 0, maxPp = 47}}");
  const Monster egg = changed(save.party().at(3), "isEgg = true");
  // Both deposits name slot 2, because the egg moves up from slot 3 once the first is gone. The
  // chain stops at the first failure, and later steps count on earlier ones.
  EXPECT_TRUE(Boxes::setCurrent(save, 14) && Boxes::deposit(save, 2) && Boxes::deposit(save, 2, 3));
  EXPECT_EQ(letters(), "adef..");
  // The box restores HP, status and PP to the hurt one, while the egg is at 0 HP there and stays
  // so when withdrawn.
  EXPECT_TRUE(hurt.hp() == 20 && !hurt.status() && hurt.moves().at(1).pp() == 47 && egg.hp() == 0);
  // Slot 3 is now e, since the party has shrunk to a, d, e, f. The egg then goes from box 3 to the
  // current box 14, behind the hurt one, which makes it number 2 there.
  EXPECT_TRUE(Boxes::releaseFromParty(save, 3) && Boxes::move(save, 3, 1, {}));
  EXPECT_TRUE(Boxes::withdraw(save, 14, 2)->is(egg) && save.party().at(4).is(egg) && egg.hp() == 0);
  Mail::swapSlots(save, 1, 4);
  EXPECT_EQ(letters(), ".dfa..");
  EXPECT_TRUE(Boxes::release(save, {}, 1)->is(hurt) && Boxes::count(save) == 0);
  EXPECT_TRUE(Boxes::rename(save, 3, "EGGS") && Boxes::rename(save, 14, ""));
  EXPECT_EQ(Boxes::name(save, 3) + Boxes::name(save, 14), "EGGSBOX14");
}

TEST_F(Gen2Storage, OneThatMustNotBeLostAlwaysFindsABox) {
  Boxes::setCurrent(save, 13);
  for (const int next : {14, 1}) {
    // The first round fills 13, so the monster lands in 14; the second fills 14 as well, and the
    // search wraps round to 1.
    fill(next == 1 ? 14 : 13);
    EXPECT_EQ(Boxes::depositAnywhere(save, make("PUP")), next);
  }
  for (int box = 1; box <= 12; box++) fill(box);
  // With all fourteen full, the current box takes one more than it has room for: 20 and 1 make the
  // 21 below.
  EXPECT_EQ(Boxes::depositAnywhere(save, make("PUP")), 13);
  EXPECT_EQ(Boxes::count(save), 21);
}

TEST_F(Gen2Storage, LettersAreCutAndLaidOutByCharacters) {
  listen("mail.written");
  // Each of these letters takes two bytes in UTF-8, so a cut that counted bytes would come too
  // early or split one.
  const std::string accents = "éééééééééééééééé";
  save.player().name("ÉLÉONORE-ANNE");
  EXPECT_FALSE(Mail::compose(save, 7, "LOST", {}, "POSTCARD") || Mail::give(save, "POSTCARD", "TO NOBODY"));
  // The monster joins while the arguments are evaluated, so slot 1 is filled by the time compose
  // runs. The player is the writer here, with the name cut to ten characters.
  EXPECT_TRUE(Mail::compose(save, 1, accents + accents + "TOO MUCH", join(make("PUP")), "POSTCARD"));
  join(changed(make("EEL"), "ot = 'HOB', otId = 3, item = 'BELL'"));
  EXPECT_FALSE(Mail::give(save, "AIR_MAIL", "NO"));
  // A given letter is signed with the original trainer of its holder instead, and its stationery
  // replaces the BELL.
  EXPECT_TRUE(Mail::give(save, "SONG_SHEET", "LA\nLA\nLA"));
  EXPECT_EQ(spelled(Mail::get(save, 1)), spelled(Mail::entry("POSTCARD", accents + accents, "ÉLÉONORE-A", 7, "PUP")));
  EXPECT_EQ(spelled(Mail::get(save, 2)), spelled(Mail::entry("SONG_SHEET", "LA\nLA\nLA", "HOB", 3, "EEL")));
  // The two refused calls before raised no event. Composing also leaves the item alone, which is
  // why the first is nil.
  EXPECT_EQ(each(heard, "source"_n) + " " + each(save.party(), "item"_n), "compose script nil SONG_SHEET");
  EXPECT_EQ(Mail::lines(Mail::get(save, 1)), (Mail::Lines{accents, accents}));
  // Lines part at the first line break, and the second keeps the rest with its own breaks.
  EXPECT_EQ(Mail::lines(Mail::get(save, 2)), (Mail::Lines{"LA", "LA\nLA"}));
  // Broken UTF-8 is kept: a stray continuation byte is a character of its own, and so is a
  // sequence cut short at the end.
  EXPECT_THAT(Mail::characters("\x80…\xF0\x9F"), testing::ElementsAre("\x80", "…", "\xF0\x9F"));
}

TEST_F(Gen2Storage, ModsHearOfALetterOnceEachTimeItIsOpened) {
  partyOf("ab");
  const MailEntry first = Mail::get(save, 1), second = Mail::get(save, 2);
  Mail::lines(first);
  listen("mail.read");
  for (const MailEntry& drawn : {first, first, MailEntry(), first, second}) Mail::lines(drawn);
  // Fetching the same letter anew counts as opening it again, hence the second b, though drawing
  // one entry twice in a row is not told twice.
  Mail::lines(Mail::get(save, 2));
  EXPECT_EQ(each(heard, "top"_n), "a b b");
}

TEST_F(Gen2Storage, TheMailboxTakesLetterAndStationeryTogether) {
  partyOf("a.c");
  EXPECT_FALSE(Mail::sendToPc(save, 2));
  // Stationery without a letter can be sent as well and becomes an entry with no text.
  save.party().at(2).item("POSTCARD");
  EXPECT_TRUE(Mail::sendToPc(save, 1) && Mail::sendToPc(save, 2));
  EXPECT_EQ(spelled(Mail::mailbox(save).at(2)), spelled(Mail::entry("POSTCARD", "", "", 0, "PUP")));
  // Neither a third letter nor a fourth monster exists, and both calls must leave the mailbox as
  // it was for the next one.
  EXPECT_FALSE(Mail::moveFromPcToParty(save, 3, 2) || Mail::moveFromPcToParty(save, 1, 4));
  EXPECT_TRUE(Mail::moveFromPcToParty(save, 1, 2));
  EXPECT_EQ(letters() + each(save.party(), "item"_n) + each(Mail::mailbox(save), "type"_n),
            ".ac...nil FERN_MAIL FERN_MAILPOSTCARD");
  while (Mail::mailboxCount(save) < 10) Mail::mailbox(save).append(Mail::entry("POSTCARD"));
  // Ten letters fill the mailbox; the refused one stays with its holder.
  EXPECT_FALSE(Mail::sendToPc(save, 3));
  EXPECT_EQ(letters(), ".ac...");
}

TEST_F(Gen2Storage, AScriptTakesTheRightLetterWithItsHolderUnlessThatIsTheLast) {
  partyOf(".bc");
  Mail::compose(save, 2, "bees and more", {}, "FERN_MAIL");
  // The others can still fight, so b may be taken, after which c is the last one able to.
  save.party().at(1).hp(0);
  // Answers are 2 for no choice made, 3 for no letter, 0 for the wrong text, 4 for the last one
  // able to fight and 1 for a letter taken along with its holder.
  EXPECT_EQ(Mail::checkVoskMail(save, {}, "bees"), 2);
  EXPECT_EQ(Mail::checkVoskMail(save, 1, ""), 3);
  EXPECT_EQ(Mail::checkVoskMail(save, 2, ""), 0);
  EXPECT_EQ(Mail::checkVoskMail(save, 3, "bees"), 0);
  // The words need not be the whole letter: "bees" is enough for "bees and more".
  EXPECT_EQ(Mail::checkVoskMail(save, 2, "bees"), 1);
  EXPECT_EQ(Mail::checkVoskMail(save, 2, "c"), 4);
  // Once c has fainted, taking it no longer costs the party its last fighter, so the same question
  // now succeeds.
  save.party().at(2).hp(0);
  EXPECT_EQ(Mail::checkVoskMail(save, 2, "c"), 1);
  EXPECT_EQ(save.party().length(), 1);
}

TEST_F(Gen2Storage, ATradeTakesTheWantedOneAndItsLetterAndGivesTheRowsOwn) {
  const Table tables = literal(R"({trades = {{give = 'PUP', get = 'GONE'}, {give = 'PUP', gender = 'TRADE_GENDER_MALE',
    get = 'DOG', nickname = 'REX', dvs = {0x5A, 0x3C}, item = 3, otName = 'HOB', otId = 513}}})");
  // Rows count from 0, so this is the second trade, and row 2 does not exist.
  const NpcTradeRow row = NpcTrade::row(tables, 1);
  EXPECT_EQ(NpcTrade::check(row, {}), "TRADE_DIALOG_CANCEL");
  EXPECT_EQ(NpcTrade::check(NpcTrade::row(tables, 2), make("PUP")), "TRADE_DIALOG_CANCEL");
  EXPECT_EQ(NpcTrade::check(row, make("DOG", 5, 0xF000)), "TRADE_DIALOG_WRONG");
  EXPECT_EQ(NpcTrade::check(row, make("PUP")), "TRADE_DIALOG_WRONG");
  // No value means that the monster will do. The DVs decide its gender, and those that make gives
  // by default were refused above.
  EXPECT_EQ(NpcTrade::check(row, make("PUP", 5, 0xF000)), std::nullopt);

  partyOf("abc");
  save.party().at(2).level(30);
  // Row 0 offers a species that the data lacks, and the party has no slot 4. Neither failure may
  // take anything, as slot 2 must still hold b.
  EXPECT_FALSE(NpcTrade::perform(data, save, NpcTrade::row(tables, 0), 2) || NpcTrade::perform(data, save, row, 4));
  EXPECT_EQ(NpcTrade::perform(data, save, row, 2)->given.nickname(), "b");
  EXPECT_EQ(letters() + each(save.party(), "nickname"_n), "ac....a c REX");
  // The new one joins at the end with the level of the one given. The bytes 0x5A and 0x3C split
  // into 5, 10, 3 and 12, and the HP value gathers their lowest bits: 8 + 0 + 2 + 0 = 10.
  expect(
      {{"local m = save.party[3] return m.level, m.item, m.ot, m.otName, m.otId, m.dvs, save.voskdex.caught",
        "30, 'BERRY', 'HOB', 'HOB', 513, {attack = 5, defense = 10, speed = 3, special = 12, hp = 10}, {DOG = true}"}});
}

}  // namespace
}  // namespace kirvane::gen2
