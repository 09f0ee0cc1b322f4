#pragma once
#include "kirvane/gen2/Monster.h"

namespace kirvane::gen2 {

// Whom the player fights. A battle uses up its party and its items, so each needs a record of its own.
class TrainerRecord : public Record {
 public:
  using Record::Record;
  // Of the dataset's class and one of its members, by id or by number; absent when either is missing. The rival has no
  // name in the cartridge, and takes the one given.
  static TrainerRecord of(const Table& data, const std::string& classId, const Value& member,
                          const std::string& rivalName = "");

  // By its id: the `class` of one from the tower is a number.
  std::string trainerClass() const { return get("class"_n).text(get("classId"_n).text()); }
  Value classId() const;   // as mods are told of it
  Value memberId() const;  // likewise
  std::string nameOr(std::string_view otherwise) const { return get("name"_n).text(otherwise); }
  Party party() const { return Party(get("party"_n)); }
  Value baseMoney() const { return get("baseMoney"_n); }
  Table attributes() const { return table("attributes"_n); }
  Table items() const { return table("items"_n); }
  std::string winText() const { return get("winText"_n).text(); }  // when the player has won
  std::string lossText() const { return get("lossText"_n).text(); }
  void texts(const std::string& win, const std::string& loss) { set("winText"_n, win), set("lossText"_n, loss); }
};

// The classes that count as leaders: those of both regions' gyms, the league, and who waits on the mountain.
bool isGymLeader(std::string_view trainerClass);
bool isAmbrelGymLeader(std::string_view trainerClass);

}  // namespace kirvane::gen2
