#pragma once
#include <memory>

#include "core/gen2/Data.h"
#include "kirvane/gen2/EventFlags.h"
#include "kirvane/gen2/Mon.h"
#include "map/gen2/Overworld.h"
#include "ui/widgets/Sequence.h"

namespace kirvane {
class Input;
}

namespace kirvane::gen2 {

class Battles;
class Calls;
class Encounters;
class EngineFlags;
class Entry;
class Field;
class Follower;
class MapEffects;
class Movements;
class Numbers;
class People;
class Presses;
class Routines;
class ScriptBoxes;
class Scripts;
class Sounds;
class Steps;
class StoneTable;
class Trainers;
class Variables;
class Walking;
class Warps;

// The second generation's overworld. It orders what happens in a logic step; each subject has a class of its own beside
// this one. The game owns it. One that is dropped from inside a step or a callback is released at once, and destroyed
// before the next frame.
class World : public Overworld {
 public:
  explicit World(kirvane::Game& game);
  ~World() override;

  // Where mods of the first generation come in. The two that answer take the place of what they stand for with a true.
  struct Seams {
    std::function<void(World&)> worldTick;  // after each step
    std::function<bool(World&)> interact;
    std::function<bool(World&, const Npc&)> talkTo;
  };
  static Seams& seams();

  // For the game.
  bool load();  // at the save's position, or where a new game begins; after a false the field `status` tells why
  std::string status() const { return get("status"_n).text(); }
  void captureSave(Save save) const;  // all that the save does not hold by itself
  void release();                     // no script, scene or callback goes on
  bool acceptsMenuInput() const;      // the player stands still, and nothing has their buttons
  void pollInput(const Input& input);
  void interact();
  void step();
  void showStep();                          // of a world that a game server plays: only what is seen goes on
  void draw();                              // over the whole playfield
  Value terrainAtlasFor(const Table& map);  // its tiles in their colours, as a canvas; absent without any
  double fitScale() const;
  double zoomScale() const;
  void zoomStep(int delta);
  void zoomCycle();

  int landmark() const override;
  Daytime daytime() const override;
  void playMapMusic() override;
  void keepSong(const std::string& label) override;
  bool startScript(const Value& keyOrRows) override;
  bool continueScript() override;
  void reloadMap(bool withSetup) override;

  // For the classes of this folder.
  using Overworld::get;
  using Overworld::set;
  kirvane::Game& game() const { return game_; }
  Save save() const;
  Data data() const;
  EventFlags events() const { return EventFlags(save()); }
  Daytime timeOfDay() const;         // by the clock, whatever light the map has, but dark where that is
  Mon::CatchSite catchSite() const;  // here and now
  bool isBusy() const;               // a script, a scene, a warp or a battle has the player's buttons

  void contain(const char* what, const std::function<void()>& action);  // a failure is logged, and frees the player
  // A callback for screens. It does nothing once the world is released; what it raises is logged, and frees the player.
  Function later(std::function<void(const Values&)> action);
  // Texts and waits outside the script machine. The player stands still until the last scene has ended.
  void play(Sequence::Body scene);
  // For somebody who waits for what the scene gives. One that fails gives `otherwise`.
  void play(const Function& done, std::function<Values(Sequence&)> scene, Values otherwise = {});
  void wait(Sequence& then, int frames);
  void waitUntil(Sequence& then, std::function<bool()> over);  // asked once in each step of the world
  // Pushes a screen by its id. Each of the callbacks named takes it off the stack, and hands `done` what it was given.
  void open(const std::string& id, Table options, std::initializer_list<Name> endings, const Function& done = {});
  Values visit(Sequence& then, const std::string& id, const Table& options, std::initializer_list<Name> endings);

  Battles& battles() const;
  ScriptBoxes& boxes() const;  // the texts and windows of scripts
  Calls& calls() const;
  MapEffects& effects() const;  // fades, shakes, bubbles and what else is only seen
  Encounters& encounters() const;
  EngineFlags& engineFlags() const;  // by number or name, wherever each lives
  Entry& entry() const;              // loads maps
  Field& field() const;              // moves and items that act on the map
  Movements& movements() const;      // streams of movement bytes
  const Numbers& numbers() const;    // between the numbers of scripts and the ids of the dataset
  Follower& follower() const;
  People& people() const;
  Presses& presses() const;
  Routines& routines() const;  // what the cartridge's routines read and leave
  Scripts& scripts() const;    // the machine
  Sounds& sounds() const;
  Steps& steps() const;
  StoneTable& stoneTable() const;
  Trainers& trainers() const;
  Variables& variables() const;
  Walking& walking() const;
  Warps& warps() const;

 private:
  struct Parts;
  static const ObjectClass& type();
  void showDataset();
  void restore();
  void stepBody();
  void freePlayer();

  kirvane::Game& game_;
  std::unique_ptr<Parts> parts_;
};

}  // namespace kirvane::gen2
