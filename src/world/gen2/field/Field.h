#pragma once
#include "map/gen2/FieldActions.h"
#include "world/gen2/Place.h"
#include "world/gen2/World.h"
#include "world/gen2/field/FieldMoves.h"
#include "world/gen2/field/FieldShow.h"
#include "world/gen2/fights/Encounters.h"

namespace kirvane::gen2 {

// Field moves and the items that act on the map: whether one can be used here, and what it then does. They are asked
// for by a menu, by SELECT, by a press on what they are for, and by mods.
class Field : public FieldActions {
 public:
  using Id = FieldMoves::Id;
  enum class Verdict { available, badgeRequired, invalidState, noTarget, blocked };

  explicit Field(World& world) : world_(world) {}
  FieldShow& show() { return show_; }

  Verdict verdict(Id id) const;  // by the place and the badges, whoever would do it
  // Those that the party or the pack could do now, without those that need a second monster. `use` takes one of them.
  std::vector<Id> available() const;
  void use(Id id);

  bool isFieldMove(std::string_view move) const override;
  void useMove(const std::string& move, int slot) override;
  bool useItem(const std::string& item) override;
  ItemUse useSelectItem() override;
  void retireFromContest() override;

  // For a press of A: offers the move that the thing is for. False when there is nothing to say.
  bool offerFor(const Npc& npc);
  bool offerFor(int collisionByte);

  void fly(Sequence& then, const Place& place, const Monster& flyer);
  void takeToWater(const Monster& swimmer);  // and a step into it, without a word

 private:
  // Field.cpp
  int ahead() const;
  Verdict verdictOfPlace(Id id) const;
  std::string refusal(Id id, Verdict why) const;
  bool offer(Id id, const char* question, const char* otherwise);
  void begin(Id id, const Monster& user);
  void perform(Sequence& then, Id id, const Monster& user);
  void tellUse(Sequence& then, Id id, const Monster& user) const;

  // Moves.cpp
  std::optional<int> clearedBlockAhead() const;
  void clearAhead(Sequence& then, Id id);
  void climb(Sequence& then);
  void smash(Sequence& then);
  void battleOrSay(Sequence& then, const Encounters::Foe& foe, const char* nobody);
  Table flyRows() const;
  void pickWhereToFly(const Monster& flyer);

  // Tools.cpp
  std::optional<ItemUse> tryItem(const std::string& item);  // none for one that is no concern of the map's
  ItemUse useRepel(const std::string& item, int steps);
  void water();
  void toggleBike(Sequence& then);
  void findItems(Sequence& then);
  void fish(Sequence& then, const std::string& rod);

  World& world_;
  FieldShow show_{world_};
};

}  // namespace kirvane::gen2
