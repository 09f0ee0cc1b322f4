#pragma once
#include "kirvane/gen2/Save.h"

namespace kirvane::gen2 {

// What somebody in the world offers, and wants for it.
class NpcTradeRow : public Record {
 public:
  using Record::Record;
  int id() const { return get("id"_n).integer(); }
  std::string dialog() const { return get("dialog"_n).text(); }  // which set of lines they say
  std::string wanted() const { return get("give"_n).text(); }
  std::optional<std::string> wantedGender() const { return optionalText("gender"_n); }
  std::string offered() const { return get("get"_n).text(); }
  std::optional<std::string> nickname() const { return optionalText("nickname"_n); }
  Table dvBytes() const { return table("dvs"_n); }
  Value item() const { return get("item"_n); }  // an id, or the number of one that the import could not name
  std::optional<std::string> otName() const { return optionalText("otName"_n); }
  std::optional<int> otId() const { return optionalInteger("otId"_n); }
};

// The trades inside the game, each once in a playthrough. Ids count from 0.
struct NpcTrade {
  static constexpr const char *TRADE_GENDER_EITHER = "TRADE_GENDER_EITHER", *TRADE_GENDER_MALE = "TRADE_GENDER_MALE",
                              *TRADE_GENDER_FEMALE = "TRADE_GENDER_FEMALE";
  static constexpr const char *DIALOG_INTRO = "TRADE_DIALOG_INTRO", *DIALOG_CANCEL = "TRADE_DIALOG_CANCEL",
                              *DIALOG_WRONG = "TRADE_DIALOG_WRONG", *DIALOG_COMPLETE = "TRADE_DIALOG_COMPLETE",
                              *DIALOG_AFTER = "TRADE_DIALOG_AFTER";

  static NpcTradeRow row(const Table& eventTables, int id);
  static bool done(const Save& save, int id) { return save.table("tradeFlags"_n).get(id).isTrue(); }
  static void markDone(const Save& save, int id) { save.block("tradeFlags"_n).set(id, true); }

  static StatBlock dvs(const NpcTradeRow& row);
  static std::optional<std::string> item(const Table& data, const NpcTradeRow& row);
  static bool genderOk(const NpcTradeRow& row, const Monster& monster);
  // The line with which it is turned down; nothing when it may go ahead. It does not ask whether that is an egg.
  static std::optional<std::string_view> check(const NpcTradeRow& row, const Monster& picked);

  // The one that is given takes its letter along, and the other joins at the end. The caller marks the trade as done.
  struct Swap {
    Monster given, received;
  };
  static std::optional<Swap> perform(const Table& data, Save save, const NpcTradeRow& row, int partyIndex);
};

}  // namespace kirvane::gen2
