/*
 * Keeps letters in a block of the save, as a table by party slot and a list for the PC, and moves
 * them between the two while keeping the holders' items in step. New letters go through
 * writeLetter, which stores first and then tells mods. Reading has state of its own: get and
 * mailbox forget the letter last announced, and lines announces one that differs from it. validate
 * rebuilds both halves from what a loaded save holds.
 */
#include "kirvane/gen2/Mail.h"

#include <algorithm>

#include "base/Numbers.h"
#include "base/Tables.h"
#include "hooks/Runtime.h"

namespace kirvane::gen2 {

namespace {

constexpr Name MAIL_BLOCK{"mail"}, PARTY_LETTERS{"party"}, MAILBOX{"box"};

thread_local MailEntry letterBeingRead;

Table partyLetters(const Save& save) {
  return Mail::state(save).ensure(PARTY_LETTERS);
}

ListOf<MailEntry> boxedLetters(const Save& save) {
  return ListOf<MailEntry>(Mail::state(save).ensure(MAILBOX));
}

bool isLetterSlot(int slot) {
  return slot >= 1 && slot <= Mail::PARTY_LENGTH;
}

bool writeLetter(const Save& save, int slot, const Monster& monster, const MailEntry& letter, const char* source) {
  if (!Mail::set(save, slot, letter)) return false;
  if (Runtime::wants("mail.written"_n))
    Runtime::emit("mail.written"_n, Table::make({{"entry"_n, letter},
                                                 {"slot"_n, slot},
                                                 {"mon"_n, monster},
                                                 {"message"_n, letter.message()},
                                                 {"author"_n, letter.author()},
                                                 {"source"_n, source}}));
  return true;
}

void tellRead(const MailEntry& letter, const Mail::Lines& lines) {
  if (letter.absent()) return;
  // With nobody listening the letter is forgotten, so a mod that starts to listen while it is on
  // screen still hears of it.
  if (!Runtime::wants("mail.read"_n)) return Mail::armRead();
  // Stored before the event goes out, so a handler that lays out the same letter does not set off
  // another.
  if (std::exchange(letterBeingRead, letter).is(letter)) return;
  Runtime::emit("mail.read"_n, Table::make({{"entry"_n, letter},
                                            {"message"_n, letter.message()},
                                            {"author"_n, letter.author()},
                                            {"top"_n, lines.top},
                                            {"bottom"_n, lines.bottom}}));
}

// Reads the letters of a loaded save, and notes what it has to drop or trim.
class LetterCheck {
 public:
  Table findings = Table::make();

  Table recordOrNone(const Value& stored, const char* where) {
    if (!stored.absent() && stored.kind() != Kind::table) note(where, {}, "not a table");
    return Table(stored);
  }

  Table party(const Table& stored) {
    Table kept = Table::make();
    // Sorting settles which of two keys for one slot wins, whatever order the table gives them in.
    for (const auto& [key, letter] : sortedEntries(stored)) {
      // Of 2 and "2" the second finds its place taken.
      const auto slot = wholeNumber(key, 1, Mail::PARTY_LENGTH);
      if (!slot || !kept.get(*slot).absent()) {
        note("party", key, "slot out of range");
      } else if (isSound(letter, "party", *slot)) {
        kept.set(*slot, cleaned(Table(letter), "party", *slot));
      }
    }
    return kept;
  }

  Table box(const Table& stored) {
    Table kept = Table::make();
    // Stops at the first gap. Positions are those in the list being kept: if the second of three
    // is dropped, the third becomes 2 and its notes say 2. Once ten are kept, each further sound
    // letter is noted with slot 11 and left out.
    for (int at = 1; !stored.get(at).absent(); at++) {
      const int slot = kept.length() + 1;
      if (!isSound(stored.get(at), "box", slot)) continue;
      slot > Mail::MAILBOX_CAPACITY ? note("box", slot, "MAILBOX full")
                                    : kept.append(cleaned(stored.table(at), "box", slot));
    }
    return kept;
  }

 private:
  void note(const char* where, const Value& slot, const char* why) {
    findings.append(Table::make({{"where"_n, where}, {"slot"_n, slot}, {"why"_n, why}}));
  }

  bool isSound(const Value& stored, const char* where, int slot) {
    if (Mail::isMail(MailEntry(stored).type())) return true;
    note(where, slot, stored.kind() == Kind::table ? "not a MAIL item" : "not a struct");
    return false;
  }

  MailEntry cleaned(const Table& letter, const char* where, int slot) {
    const auto textOf = [&](const Name& key) { return letter.get(key).truthy() ? letter.get(key).shown() : ""; };
    const std::string message = Mail::trim(textOf("message"_n));
    // Only a shortened message is noted; a long author is cut and an unusable authorId becomes 0
    // without a note. The letter is built anew, so fields other than these five are lost.
    if (message != textOf("message"_n)) note(where, slot, "message trimmed");
    return Mail::entry(textOf("type"_n), message, Mail::trim(textOf("author"_n), Mail::AUTHOR_LENGTH),
                       wholeNumber(letter.get("authorId"_n), 0, Save::MAX_TRAINER_ID).value_or(0),
                       letter.get("species"_n));
  }
};

}  // namespace

std::optional<int> Mail::indexOf(std::string_view item) {
  const auto found = std::ranges::find(ITEMS, item);
  return found == ITEMS.end() ? std::nullopt : std::optional<int>(found - ITEMS.begin());
}

bool Mail::anyMonHoldingMail(const Save& save) {
  return std::ranges::any_of(recordsOf<Monster>(save.party()), monHoldsMail);
}

// A half of the wrong kind stays for `validate` to tell of.
Table Mail::state(const Save& save) {
  Table block = save.block(MAIL_BLOCK);
  for (const Name& half : {PARTY_LETTERS, MAILBOX})
    if (block.get(half).absent()) block.ensure(half);
  return block;
}

MailEntry Mail::entry(const std::string& item, const std::string& message, const std::string& author, int authorId,
                      const Value& species) {
  return MailEntry(Table::make({{"type"_n, item},
                                {"message"_n, message},
                                {"author"_n, author},
                                {"authorId"_n, authorId},
                                {"species"_n, species}}));
}

MailEntry Mail::get(const Save& save, int slot) {
  // Picking a letter this way lets lines announce it again. sendToPc, which only moves one, reads
  // partyLetters instead.
  armRead();
  return MailEntry(partyLetters(save).get(slot));
}

bool Mail::set(const Save& save, int slot, const MailEntry& letter) {
  if (save.absent() || !isLetterSlot(slot)) return false;
  partyLetters(save).set(slot, letter);
  return true;
}

void Mail::removeSlot(const Save& save, int slot) {
  if (!isLetterSlot(slot)) return;
  Table letters = partyLetters(save);
  // Each letter moves up by one and gaps are kept: removing 2 with letters at 3 and 5 leaves them
  // at 2 and 4. The last slot has nothing behind it and is emptied afterwards.
  for (; slot < PARTY_LENGTH; slot++) letters.set(slot, letters.get(slot + 1));
  letters.set(PARTY_LENGTH, {});
}

void Mail::swapSlots(const Save& save, int first, int second) {
  if (!isLetterSlot(first) || !isLetterSlot(second)) return;
  Table letters = partyLetters(save);
  const Value moved = letters.get(first);
  letters.set(first, letters.get(second));
  letters.set(second, moved);
}

Monster Mail::takeFromParty(const Save& save, int slot) {
  const Monster monster = save.party().at(slot);
  if (monster.absent()) return {};
  save.party().remove(slot);
  // Members and letters move up from the same slot; doing just one would leave those behind it
  // with a neighbour's letter.
  removeSlot(save, slot);
  return monster;
}

bool Mail::compose(const Save& save, int slot, const std::string& message, const Monster& monster,
                   const std::string& item) {
  if (item.empty()) return false;
  const Save::Player player = save.player();
  const MailEntry letter = entry(item, trim(message), trim(player.name().value_or(""), AUTHOR_LENGTH),
                                 player.id().value_or(0), orAbsent(monster.species()));
  return writeLetter(save, slot, monster, letter, "compose");
}

bool Mail::give(const Save& save, const std::string& item, const std::string& message) {
  // The length is the last member's position, and 0 for an empty party, which is refused. The item
  // is written only after the checks below, so a refusal leaves the member as it was.
  const int slot = save.party().length();
  Monster monster = save.party().at(slot);
  if (monster.absent() || !isMail(item) || !isLetterSlot(slot)) return false;
  monster.item(item);
  const std::string owner = monster.otName().value_or(monster.ot().value_or(""));
  const MailEntry letter =
      entry(item, trim(message), trim(owner, AUTHOR_LENGTH), monster.otId().value_or(0), orAbsent(monster.species()));
  return writeLetter(save, slot, monster, letter, "script");
}

// By the first byte alone, so that a damaged text is still cut the same way everywhere.
std::vector<std::string> Mail::characters(std::string_view text) {
  std::vector<std::string> split;
  while (!text.empty()) {
    const auto lead = static_cast<unsigned char>(text[0]);
    // substr clips a character that is cut off at the end, and the size really taken is what gets
    // removed, so the loop ends with the text. A stray continuation byte counts as one character.
    split.emplace_back(text.substr(0, lead >= 0xF0 ? 4 : lead >= 0xE0 ? 3 : lead >= 0xC0 ? 2 : 1));
    text.remove_prefix(split.back().size());
  }
  return split;
}

std::string Mail::trim(std::string_view message, int length) {
  std::string kept;
  // A character has at most 4 bytes, so the first 4 * length bytes hold all that can be kept: 64
  // for a line of 16. That bounds the work on a long text.
  for (const std::string& character : characters(message.substr(0, 4 * length)))
    if (length-- > 0) kept += character;
  return kept;
}

Mail::Lines Mail::lines(const MailEntry& letter) {
  const std::string message = letter.message();
  const size_t lineBreak = message.find('\n');
  // A line break decides the split, however long the first line is; without one the first 16
  // characters go on top. The break itself is skipped: "HELLO\nWORLD" has a top of 5 bytes, and
  // the bottom starts at 6.
  Lines lines{lineBreak == message.npos ? trim(message, MAIL_LINE_LENGTH) : message.substr(0, lineBreak)};
  lines.bottom = message.substr(lines.top.size() + (lineBreak != message.npos));
  tellRead(letter, lines);
  return lines;
}

void Mail::armRead() {
  letterBeingRead = {};
}

ListOf<MailEntry> Mail::mailbox(const Save& save) {
  armRead();
  return boxedLetters(save);
}

int Mail::mailboxCount(const Save& save) {
  // Does not go through mailbox, so that counting does not arm another "mail.read".
  return boxedLetters(save).length();
}

bool Mail::sendToPc(const Save& save, int slot) {
  Monster monster = save.party().at(slot);
  if (!monHoldsMail(monster) || mailboxFull(save)) return false;
  const MailEntry letter(partyLetters(save).get(slot));
  // An item without a stored letter goes as a blank one, so the stationery is not lost. The slot
  // is then cleared, not removed, since the member stays in the party.
  boxedLetters(save).append(letter.absent() ? entry(*monster.item(), "", "", 0, orAbsent(monster.species())) : letter);
  clear(save, slot);
  monster.item(std::nullopt);
  return true;
}

MailEntry Mail::deleteFromPc(const Save& save, int index) {
  ListOf<MailEntry> letters = boxedLetters(save);
  return letters.at(index).absent() ? MailEntry() : MailEntry(letters.remove(index));
}

bool Mail::moveFromPcToParty(const Save& save, int index, int slot) {
  const MailEntry letter = boxedLetters(save).at(index);
  Monster monster = save.party().at(slot);
  // set refuses a bad slot before anything is changed, and the letter leaves the box only once the
  // party has it.
  if (letter.absent() || monster.absent() || !set(save, slot, letter)) return false;
  monster.item(letter.type());
  deleteFromPc(save, index);
  return true;
}

Mail::Delivery Mail::checkVoskMail(const Save& save, std::optional<int> picked, std::string_view expected) {
  if (!picked) return VOSKMAIL_REFUSED;
  const Monster monster = save.party().at(*picked);
  if (!monHoldsMail(monster)) return VOSKMAIL_NO_MAIL;
  // Only the start has to match: "HI" accepts "HI THERE". An empty expectation would match every
  // text and is turned down.
  if (!get(save, *picked).message().starts_with(expected) || expected.empty()) return VOSKMAIL_WRONG_MAIL;
  if (!monster.isFainted() && save.party().healthyCount(*picked) == 0) return VOSKMAIL_LAST_MON;
  takeFromParty(save, *picked);
  return VOSKMAIL_CORRECT;
}

Table Mail::validate(Save save) {
  LetterCheck check;
  if (save.absent()) return check.findings;
  // Read with get and not through state, which would fill in missing halves before they were
  // checked.
  const Table stored = check.recordOrNone(save.get(MAIL_BLOCK), "mail");
  const Table party = check.party(check.recordOrNone(stored.get(PARTY_LETTERS), "party"));
  const Table box = check.box(check.recordOrNone(stored.get(MAILBOX), "box"));
  Table block = save.block(MAIL_BLOCK);
  block.set(PARTY_LETTERS, party);
  block.set(MAILBOX, box);
  return check.findings;
}

}  // namespace kirvane::gen2
