#pragma once
#include "online/gen2/screens/ServiceDesk.h"
#include "ui/gen2/MonPicture.h"
#include "ui/gen2/Panel.h"

namespace kirvane::gen2::wire {

// "Gen2OnlineStarterChoice": the table with a new player's first monster. Options: authority (a ServiceDesk),
// `speciesIds` as numbers, suggestedSpeciesId, onClose. Once the server has given one away it ends the talk itself, and
// only the result stays until the player has read it.
class OnlineStarterChoice : public Panel {
 public:
  static const ObjectClass& type();
  OnlineStarterChoice(Game& game, const Table& options);
  void update(double) override;
  void draw() override;
  void exit() override { picture_ = {}; }

  // Both ask the session at that moment.
  bool authorityClosed() const;       // there is an answer, so the server may have ended the talk
  bool isAuthorityCommitted() const;  // and it will end it

 private:
  ListOf<Value> species() const { return ListOf<Value>(get("speciesIds"_n)); }
  int index() const;
  Species chosen() const;
  const ServiceDesk& desk() const;
  void show(int row);
  void claim(Dialogue& then);

  MonPicture picture_;
  int frame_ = 0;
};

}  // namespace kirvane::gen2::wire
