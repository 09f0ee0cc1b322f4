#pragma once
#include "kirvane/Monster.h"
#include "ui/widgets/Widget.h"

namespace kirvane {

// Asks which of four moves a monster gives up for a new one. Opened by its id with (monster, move, onDone, options); it
// has left the stack when `onDone(learned)` comes. The options are the name of a sound, or a record:
//
//   learnedSound = "Get_Item1"
//   requestOnly   nothing is replaced: onDone(true, row) comes as soon as a move is chosen
class MoveLearnMenu : public Widget {
 public:
  MoveLearnMenu(Game& game, const Monster& monster, const std::string& newMoveId, const Value& onDone,
                const Value& options);
  void enter(const Values&) override;
  void update(double) override;
  void draw() override;

  std::string monName() const;
  void confirmAbandon();
  void finish(bool learned);

 private:
  static const ObjectClass& type();
  Monster monster() const { return Monster(get("mon"_n)); }
  int index() const { return get("index"_n).integer(1); }
  std::string moveName(const Value& id) const;
  void prompt();
  void answerPrompt(bool yes);
  void answerAbandon(bool yes);
  void choose();
  bool onVRPointer(double x, double y);
};

}  // namespace kirvane
