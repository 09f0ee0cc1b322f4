#pragma once
#include "ui/field/party/PartyMenu.h"

namespace kirvane {

class OnlineRequests;
class Overworld;

// The rows of the party menu for moves that have a use outside a battle. A refusal leaves the menu as it is; a move
// that goes ahead is the overworld's, and closes the menu and the START menu beneath. Online the server decides.
class FieldMoves {
 public:
  // In the order of its moves, whatever its HP and the player's badges.
  static Table rowsOf(const Table& data, const Monster& member);

  FieldMoves(Game& game, PartyMenu& menu, Monster member);
  bool perform(const PartyAction& row);  // false when it is no field move's
  void receiveHealthFrom(const Monster& user);

 private:
  void fly();
  void flash();
  void surf();
  void cut();
  void strength();
  void escape(bool teleports);

  void request(OnlineRequests& server, const std::string& action, const std::string& move);
  void askWhereToFly(const std::function<void(Game&, const std::string& mapId)>& fly) const;

  bool hasBadgeFor(const char* move) const;  // refuses when it hasn't
  void refuse(const char* label, std::string_view wording, const Value& onDone = {}) const;
  Function backToMap() const;

  Game& game_;
  PartyMenu& menu_;
  Monster member_;
  Overworld* overworld_;
};

}  // namespace kirvane
