/*
 * Looks up a trade's row, judges the monster offered for it and swaps the two. `check` and
 * `perform` are separate steps: `perform` does not ask about species or gender, so a caller has to
 * run `check` first.
 */
#include "kirvane/gen2/NpcTrade.h"

#include "core/gen2/Data.h"
#include "kirvane/gen2/Mail.h"
#include "kirvane/gen2/Mon.h"

namespace kirvane::gen2 {

NpcTradeRow NpcTrade::row(const Table& eventTables, int id) {
  // Ids count from 0 but the rows from 1, so id 0 reads row 1. Adding 1.0 makes it a double, which
  // can't overflow.
  return NpcTradeRow(eventTables.table("trades"_n).get(Value(id + 1.0)));
}

StatBlock NpcTrade::dvs(const NpcTradeRow& row) {
  return Mon::dvsOfBytes(row.dvBytes().get(1).integer(), row.dvBytes().get(2).integer());
}

std::optional<std::string> NpcTrade::item(const Table& data, const NpcTradeRow& row) {
  if (row.item().kind() == Kind::text) return row.item().text();
  const int number = row.item().integer();
  if (number == 0) return std::nullopt;
  // A number is first matched against the items' own `index`; the order list serves only when no
  // item has it.
  for (const auto& [id, record] : Data(data).items().entries())
    if (Table(record).get("index"_n).integer() == number) return id.text();
  const Value listed = Data(data).constants().table("itemOrder"_n).get(number);
  return listed.kind() == Kind::text ? std::optional(listed.text()) : std::nullopt;
}

bool NpcTrade::genderOk(const NpcTradeRow& row, const Monster& monster) {
  const std::string wanted = row.wantedGender().value_or(TRADE_GENDER_EITHER);
  // Anything other than either or male asks for a female. A monster of unknown gender passes only
  // when either will do.
  return wanted == TRADE_GENDER_EITHER || monster.gender() == (wanted == TRADE_GENDER_MALE ? MALE : FEMALE);
}

std::optional<std::string_view> NpcTrade::check(const NpcTradeRow& row, const Monster& picked) {
  if (row.absent() || picked.absent()) return DIALOG_CANCEL;
  if (picked.species() != row.wanted() || !genderOk(row, picked)) return DIALOG_WRONG;
  return std::nullopt;
}

std::optional<NpcTrade::Swap> NpcTrade::perform(const Table& data, Save save, const NpcTradeRow& row, int partyIndex) {
  Party party = save.party();
  const Monster given = party.at(partyIndex);
  if (given.absent()) return std::nullopt;
  Monster received = Mon::make(data, row.offered(), given.level(),
                               {.dvs = dvs(row), .item = item(data, row), .nickname = row.nickname()});
  // Nothing in the party has changed up to here, so a failure costs the player nothing.
  if (received.absent()) return std::nullopt;
  received.ot(row.otName());
  received.otName(row.otName());
  received.otId(row.otId());
  // Taking out before appending keeps a full party from growing past its size, and moves the later
  // members up before the new one joins last.
  Mail::takeFromParty(save, partyIndex);
  party.append(received);
  save.markVoskdex(received.species());
  return Swap{given, received};
}

}  // namespace kirvane::gen2
