#pragma once
#include <map>

#include "kirvane/Monster.h"
#include "ui/widgets/Page.h"
#include "ui/widgets/Portrait.h"

namespace kirvane {

// Shows the teams of the hall of fame, one member for each press of A, from the oldest of the last fifty on. B, or A on
// the very last member, closes it and calls `onDone`. Its fields: teams, teamIndex, monIndex.
class LeaguePC : public Page {
 public:
  static constexpr int CAPACITY = 50;

  LeaguePC(Game& game, const Value& onDone);
  void update(double) override;
  void draw() override;
  std::optional<PaletteZones> sgbPalettes(Game& game) override;

  Monster currentMon() const;  // {species, level, nickname}, or absent
  void loadMon();
  void close();

 private:
  static const ObjectClass& type();
  ListOf<ListOf<Monster>> teams() const { return ListOf<ListOf<Monster>>(get("teams"_n)); }
  int teamIndex() const;
  int monIndex() const;
  void show(int team, int member);

  std::map<std::string, Portrait> portraits_;  // by species
};

}  // namespace kirvane
