#pragma once
#include "save/Save.h"
#include "ui/widgets/ListMenu.h"

namespace kirvane {

// The lists that the rows of BoxMenu open.

// Monsters of the party or of the active box, one of which is chosen.
class StoredMonsterList : public ListMenu {
 protected:
  StoredMonsterList(Game& game, const std::string& title, const char* kind, const ListOf<Monster>& monsters);
  virtual void choose() = 0;
  virtual void act() = 0;  // once the player has confirmed

  Save save() const;
  Monster chosen() const { return Monster(get("chosen"_n)); }
  std::string chosenName() const;
  void offer(const std::string& verb);  // beside STATS and CANCEL
  void announce() const;                // its cry sounds, and the next text knows its name

 private:
  void rowChosen();
  void showStats();

  ListOf<Monster> monsters_;
};

class BoxWithdrawList : public StoredMonsterList {
 public:
  explicit BoxWithdrawList(Game& game);

 private:
  void choose() override;
  void act() override;
};

class BoxDepositList : public StoredMonsterList {
 public:
  explicit BoxDepositList(Game& game);

 private:
  void choose() override;
  void act() override;
};

class BoxReleaseList : public StoredMonsterList {
 public:
  explicit BoxReleaseList(Game& game);

 private:
  void choose() override;
  void act() override;
  void answered(bool yes);
};

class BoxChangeList : public ListMenu {
 public:
  explicit BoxChangeList(Game& game);

 private:
  void rowChosen(const ListMenuItem& row);
  void answered(bool yes);

  int number_ = 1;  // of the box chosen
};

}  // namespace kirvane
