#pragma once
#include "kirvane/gen2/Save.h"

namespace kirvane::gen2 {

// One letter.
class MailEntry : public Record {
 public:
  using Record::Record;
  std::string type() const { return get("type"_n).text(); }  // the item that it is written on
  std::string message() const { return get("message"_n).text(); }
  std::string author() const { return get("author"_n).text(); }
  int authorId() const { return get("authorId"_n).integer(); }
  std::optional<std::string> species() const { return optionalText("species"_n); }
};

// The letters that the party carries, and the PC's mailbox. As in the cartridge they are kept by party position, not
// with the monster: whoever takes a member out of the party calls `removeSlot`, and whoever exchanges two `swapSlots`.
// Lengths count characters. Positions count from 1.
struct Mail {
  static constexpr int MAIL_MSG_LENGTH = 32, MAIL_LINE_LENGTH = 16, AUTHOR_LENGTH = 10;
  static constexpr int MAILBOX_CAPACITY = 10, PARTY_LENGTH = Party::MAX;
  static constexpr std::array<std::string_view, 10> ITEMS{"FERN_MAIL", "TIDE_MAIL", "KITE_MAIL", "POSTCARD",
                                                          "MOTH_MAIL", "RAIL_MAIL", "RUNE_MAIL", "HONEY_MAIL",
                                                          "SNOW_MAIL", "SONG_SHEET"};

  static std::optional<int> indexOf(std::string_view item);  // from 0: which stationery it is
  static bool isMail(std::string_view item) { return indexOf(item).has_value(); }
  static bool monHoldsMail(const Monster& monster) { return isMail(monster.item().value_or("")); }
  static bool anyMonHoldingMail(const Save& save);

  static Table state(const Save& save);  // the save's block, made on first use
  static MailEntry entry(const std::string& item, const std::string& message = "", const std::string& author = "",
                         int authorId = 0, const Value& species = {});  // nothing is trimmed
  static MailEntry get(const Save& save, int slot);                     // to read it
  static bool set(const Save& save, int slot, const MailEntry& letter);
  static void clear(const Save& save, int slot) { set(save, slot, {}); }
  static void removeSlot(const Save& save, int slot);
  static void swapSlots(const Save& save, int first, int second);
  static Monster takeFromParty(const Save& save, int slot);  // its letter goes, and those behind it move up

  // The player's letter, once the member holds the item.
  static bool compose(const Save& save, int slot, const std::string& message, const Monster& monster,
                      const std::string& item);
  // To the last member, as its first owner wrote it. It takes the place of what that one held.
  static bool give(const Save& save, const std::string& item, const std::string& message);

  static std::vector<std::string> characters(std::string_view text);
  static std::string trim(std::string_view message, int length = MAIL_MSG_LENGTH);
  // Mods hear "mail.read" once for a letter that is laid out in every frame, and again when it was picked anew.
  struct Lines {
    std::string top, bottom;
    bool operator==(const Lines&) const = default;
  };
  static Lines lines(const MailEntry& letter);
  static void armRead();

  static ListOf<MailEntry> mailbox(const Save& save);  // to read from it
  static int mailboxCount(const Save& save);
  static bool mailboxFull(const Save& save) { return mailboxCount(save) >= MAILBOX_CAPACITY; }
  static bool sendToPc(const Save& save, int slot);
  static MailEntry deleteFromPc(const Save& save, int index);
  static bool moveFromPcToParty(const Save& save, int index, int slot);  // over whatever the member holds

  // What a script learns when it asks for a letter; with the right one, the member is handed over too.
  enum Delivery { VOSKMAIL_WRONG_MAIL, VOSKMAIL_CORRECT, VOSKMAIL_REFUSED, VOSKMAIL_NO_MAIL, VOSKMAIL_LAST_MON };
  static Delivery checkVoskMail(const Save& save, std::optional<int> picked, std::string_view expected);

  // Drops or trims what no game could have written, and gives a list of {where, slot, why}.
  static Table validate(Save save);
};

}  // namespace kirvane::gen2
