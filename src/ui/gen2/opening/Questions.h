#pragma once
#include "ui/gen2/show/PlayerPicture.h"
#include "ui/gen2/talk/Conversation.h"

namespace kirvane::gen2 {

// What a new player is asked. None of these can be left without an answer.

// Options: data (the speech's record), onDone(gender).
class GenderSelect : public Conversation {
 public:
  GenderSelect(Game& game, const Table& options);
  void draw() override;

 private:
  Value converse(Dialogue& then) override;
  PlayerPicture boy_, girl_;
};

// Sets the clock of `save` to an hour and a minute, or with `weekday` to a day, which `onDone` is then given.
class InitClock : public Conversation {
 public:
  InitClock(Game& game, const Table& options) : Conversation(game, options, "onDone"_n) {}

 private:
  Value converse(Dialogue& then) override;
  int askWeekday(Dialogue& then);
  void askTime(Dialogue& then);
};

// Options: save, onDone(name).
class NamePick : public Conversation {
 public:
  NamePick(Game& game, const Table& options) : Conversation(game, options, "onDone"_n) {}

 private:
  Value converse(Dialogue& then) override;
};

}  // namespace kirvane::gen2
