#pragma once
#include "inventory/Bag.h"
#include "kirvane/Save.h"
#include "map/Overworld.h"
#include "script/ScriptContext.h"

namespace kirvane {

class Sequence;

// A walk, one cell at a time: walkOf({{Direction::down, 2}, {Direction::left}}).
using Walk = std::vector<Direction>;
struct Leg {
  Direction way;
  int cells = 1;
};
Walk walkOf(std::initializer_list<Leg> legs);

// A talk or a hook of a map that is a function, written straight down:
//
//   void gateGuard(Scene& scene) {  // its end is the talk's `done`
//     if (scene.flag("EVENT_GUARDS_HAVE_DRUNK")) return scene.say("_GuardThanksText");
//     scene.say("_GuardThirstyText");
//   }
//
// It goes on within the callback that it waits for, so the player gets no free step between two waits. It is not the
// script runner, which stays idle meanwhile. A failure is logged and ends it, and so does leaving the overworld,
// without a word. Whatever is asked of someone who is absent is skipped.
class Scene {
 public:
  using Body = std::function<void(Scene&)>;
  // Runs until its first wait.
  static void play(Overworld& world, Body body, const Entity& npc = {}, const Function& done = {});

  // As the functions that the maps' scripts hold.
  static Function talk(Body body);                                             // (game, overworld, npc, done)
  static Function hook(std::function<void(Scene&, const Value& third)> body);  // (game, overworld, third)
  // (game, overworld, x, y). One that waits has taken the step or the press, whatever it answers in the end.
  static Function cellHook(std::function<bool(Scene&, Cell)> body);

  Game& game() const;
  Overworld& world() const { return world_; }
  Table data() const;
  Save save() const;
  Bag bag() const { return Bag(save(), data()); }
  Entity player() const { return world_.player(); }
  Entity npc() const { return npc_; }  // whom the player talks to; absent for a sign and in a hook
  Entity npcNamed(const std::string& name) const;

  // Mods hear nothing of these changes; core/Flags.h tells them.
  bool flag(const std::string& name) const;
  void setFlag(const std::string& name);
  void clearFlag(const std::string& name);

  bool has(const std::string& item) const { return bag().count(item) > 0; }
  // Silently, with the item's name left in the string buffer for the next line. False when the bag has no room.
  bool give(const std::string& item, int count = 1);
  void fillBuffer(const std::string& text);  // what {RAM:wStringBuffer} shows

  // Texts are labels, or words as they stand: see script/Lines.h. The options are those of a TextBox.
  std::string line(const std::string& label, const Values& slots = {}) const;
  std::string firstLine(const std::vector<std::string>& labels) const;  // for a line that editions label differently
  std::string pages(const std::vector<std::string>& texts) const;       // as one text
  void say(const std::string& text, const Table& options = {});
  void sayWithJingle(const std::string& text, const std::string& sound);
  bool ask(const std::string& text, const Table& options = {});
  bool yesOrNo();                             // in a box of its own, when the question's has gone
  Table sayAndHold(const std::string& text);  // its box stays up as if opened, and waits for no button

  // A Menu with these options. Gives the place of the choice, counted from 0, and nothing for B.
  std::optional<int> choose(const std::vector<std::string>& labels, const Table& options = {});
  // A screen that stays under what follows, such as a price list. The scene's end closes what is still open.
  void open(const Table& screen);
  void close(const Table& screen);
  // A ListMenu of these rows. One that is opened stays up after each `pick`, which answers like `choose`.
  Table openList(const std::string& title, const Table& items, const Table& options = {});
  std::optional<int> pick(Table list);
  std::optional<int> pickOnce(const std::string& title, const Table& items);  // closed again before it answers
  Monster pickMember();                                                       // of the party; absent for B
  void showScreen(const std::string& id, const Values& arguments = {});       // and waits until it has left the stack

  void walk(const Entity& who, Direction way, int cells = 1);  // through everything
  void walk(const Entity& who, const Walk& steps);
  void startWalk(const Entity& who, const Walk& steps);  // without waiting
  void pushBack(Direction way);                          // the player, by one cell if that is free
  void face(Entity who, Direction way);
  void facePlayer(Entity who);
  void pause(int frames);
  void emote(const Entity& over, int frames, int bubble = 1);
  void waitUntil(const std::function<bool()>& over);  // asked once a step, while the overworld is on top

  // For good, and on any map.
  void show(const std::string& mapId, const std::string& name);
  void hide(const std::string& mapId, const std::string& name);
  void fadeThrough(const std::function<void()>& inTheDark);  // to black and back
  void warp(const std::string& mapId, Cell cell, std::optional<Direction> facing = {}, bool keepMusic = false);

  void sound(const std::string& name);
  void music(const std::string& song);
  void mapMusic();

  bool engage(const Entity& trainer, const Engagement& how = {});  // true when they are beaten afterwards
  // Of a battle's face; gives the result. What follows it on the map (`afterBattle`) is left to the scene.
  std::string fight(const Table& battle);

  // Rows for the runner, which the scene does not wait for. `run` needs it idle.
  bool runnerBusy() const;
  void run(const Table& rows, const Entity& npc = {});
  void runAsTalk(const Table& rows);  // with the scene's npc; the talk ends with them
  void queue(const Table& rows, const Entity& npc = {});
  // A built-in verb that does not wait, called without a runner. Its answer is in the context that comes back.
  ScriptContext verb(const Name& name, const Values& arguments = {});

  // Begins anything else that has a callback, and gives what that is called with.
  Values await(const std::function<void(const Function& done)>& begin);
  void endTalk();  // calls `done` now, for a scene that goes on behind its talk

 private:
  Scene(Overworld& world, Sequence& sequence, const Entity& npc, const Function& done);
  void finish();

  Overworld& world_;
  Sequence& sequence_;
  Entity npc_;
  Function done_;
  std::vector<Table> open_;
};

}  // namespace kirvane
