/*
 * Builds a trainer's record out of the dataset: it finds the class, then the member, and makes
 * every monster of the party anew. The record gets deep copies of the attributes and items, so
 * using them up leaves the dataset whole. The two getters for mods fall back from one key to
 * another, because records made elsewhere may carry only some of them.
 */
#include "battle/gen2/records/TrainerRecord.h"

#include "base/Merge.h"
#include "base/Tables.h"
#include "battle/gen2/records/BattleWords.h"
#include "core/gen2/Data.h"
#include "kirvane/gen2/Mon.h"

namespace kirvane::gen2 {

namespace {

constexpr const char* NAMED_BY_THE_PLAYER = "?";

// The same DVs every time, so that a second try meets the same monsters.
Monster trainedMonster(const Table& data, const Table& row) {
  MonOptions options{.dvs = Mon::dvsOfBytes(0x98, 0x88)};
  if (const Value item = row.get("item"_n); item.kind() == Kind::text) options.item = item.text();
  // A row without moves leaves `options.moves` unset, rather than handing over an empty list.
  if (const ListOf<Value> moves(row.get("moves"_n)); moves.length() > 0) {
    options.moves = MoveList(Table::make());
    for (const Value& move : moves) options.moves.push(MoveEntry::fresh(Data(data).moves(), move.text()));
  }
  return Mon::make(data, row.get("species"_n).text(), row.get("level"_n).integer(1), options);
}

Table memberOfClass(const Table& trainerClass, const Value& member) {
  const Table members = trainerClass.table("trainers"_n);
  // A number is looked up directly in the list; only a text is searched for among the ids.
  if (member.kind() != Kind::text) return members.table(member.integer());
  for (const Table& row : recordsOf(members))
    if (row.get("id"_n).is(member)) return row;
  return {};
}

}  // namespace

TrainerRecord TrainerRecord::of(const Table& data, const std::string& classId, const Value& member,
                                const std::string& rivalName) {
  const Table trainerClass = Data(data).trainers().table("classes"_n).table(Value(classId));
  const Table row = memberOfClass(trainerClass, member);
  // A missing class has no members either, so this one test covers both.
  if (row.absent()) return {};
  Table party = make();
  // A monster that could not be made is left out, so the party may be shorter than the row's, or
  // empty.
  for (const Table& each : recordsOf(row.table("party"_n)))
    if (const Monster monster = trainedMonster(data, each); !monster.absent()) party.append(monster);

  const std::string title = trainerClass.get("name"_n).text(), own = row.get("name"_n).text();
  const std::string name = own == NAMED_BY_THE_PLAYER ? rivalName : own;
  // The space goes in only between two names that are both there: a title "LEADER" with an empty
  // name stays "LEADER". A rival for whom no name was given is likewise left with the title alone.
  return TrainerRecord(make({{"class"_n, classId},
                             {"classId"_n, classId},
                             {"memberId"_n, row.get("id"_n)},
                             {"index"_n, row.get("index"_n)},
                             {"name"_n, title.empty() || name.empty() ? title + name : title + " " + name},
                             {"party"_n, party},
                             {"baseMoney"_n, trainerClass.get("baseMoney"_n)},
                             {"attributes"_n, Merge::deepCopy(trainerClass.get("attributes"_n))},
                             {"items"_n, Merge::deepCopy(trainerClass.get("items"_n))}}));
}

Value TrainerRecord::classId() const {
  const Value id = get("classId"_n);
  return id.truthy() ? id : get("class"_n);
}

Value TrainerRecord::memberId() const {
  const Value id = get("memberId"_n);
  // With neither an id nor an index, the member counts as number 1.
  return id.truthy() ? id : Value(get("index"_n).integer(1));
}

bool isAmbrelGymLeader(std::string_view trainerClass) {
  return isAmong(trainerClass, {"ROWDEN", "MARISSE", "VOLLEN", "IVERNE", "NOXLEY", "SEREVA", "ASHGAR", "TULM"});
}

bool isGymLeader(std::string_view trainerClass) {
  return isAmbrelGymLeader(trainerClass) ||
         isAmong(trainerClass, {"KESTROW", "MELLIS", "BRIDIE", "MORWEN", "TORVALD", "FERRIN", "HALVARD", "WYRNA",
                                "ISMELDE", "BRUGOR", "OMBRINE", "DRAYVEN", "CHAMPION", "OXA"});
}

}  // namespace kirvane::gen2
