#pragma once
#include "app/GameOwner.h"
#include "app/gen1/Controls.h"
#include "app/gen1/Frame.h"
#include "app/gen1/Hotkeys.h"
#include "app/gen1/Pointers.h"
#include "app/gen1/SaveSync.h"
#include "core/FixedStep.h"
#include "core/StateStack.h"
#include "display/Renderer.h"
#include "input/Input.h"
#include "input/touch/TouchControls.h"
#include "save/ProgressFile.h"
#include "world/OverworldController.h"

namespace kirvane {

class Loader;

// A game of the first generation: it owns every service of one session, and makes them in the order in which they
// need each other. Its face has the fields of core/Game.h, and fixedStep, sessionStartedAt, speedOverride, audioAccum,
// touchControls, saveReport, mods, modStatus, modPointers and capturePath.
class Gen1Game : public GameOwner {
 public:
  explicit Gen1Game(bool developer = false, bool withoutOpening = false);
  ~Gen1Game() override;

  // Boot.cpp
  void load(const Table& data) override;
  void reset() override;
  int generation() const override { return 1; }
  Table bootConfig() const;
  void restartWithMods() override;
  bool isDeveloper() const { return developer_; }
  // Reads the dataset and the mods anew, around the same save. False, and nothing done, unless the player stands idle.
  bool hotReload();

  // Opening.cpp
  void startNewGame(const Table& options) override;  // {intro = false} goes without the speech
  Table makeTitleState();
  void returnToTitle() override;
  void returnToOpening() override;
  bool inOpening() const;  // from the splash to the end of the speech

  // Stepping.cpp
  void update(double realSeconds);
  void step(double seconds);
  int logicSpeed() const;
  int speedOfCategory() const;

  void draw();

  // Attention.cpp
  void focus(bool focused);
  void visible(bool shown);
  void onResume();
  void recoverInput(const std::string& event, const Value& joystick);
  void joystickadded(const Value& joystick) { recoverInput("joystickadded", joystick); }
  void joystickremoved(const Value& joystick);
  void softReset();

  // Saves.cpp
  void adoptSave(Table save, bool seedBuckets = false) const;
  bool writeSave() override;
  void continueGame();  // from the stored save, when there is one
  void restoreSave(const ProgressFile::Loaded& loaded, bool freshBoot);
  void restoreCheckpointSave(const Table& loaded);
  void restoreCheckpointBattle(const Table& battle);

  // Options.cpp
  bool writeOptions() override;
  void applyOptions() override { applyOptions(options()); }
  void applyOptions(const Table& options);

  const OverworldController& world() const { return world_; }

 private:
  static const ObjectClass& type();  // Face.cpp
  void layModsOver(const Table& data);
  void readLooksAndWords();
  void forgetMods();
  void startServices();
  void loadMods();
  Table activeMods() const;
  Save capturedSave() const;  // the live one, with where the player is and which mods run
  void beginWithBlankSave(bool atBoot);
  void pushFirstScreen();
  std::string bootScreen(const Name& role, const char* otherwise) const;
  void enterWorld(const Table& arrival);
  void advanceMusic(double realSeconds);

  Input ownInput_;
  TouchControls touchControls_;
  Renderer ownRenderer_;
  StateStack ownStack_;
  FixedStep fixedStep_;
  OverworldController world_{*this};
  Hotkeys hotkeys_{*this};
  Pointers pointers_{*this, touchControls_};
  Controls controls_{*this, hotkeys_, pointers_, touchControls_};
  bool playing_ = false;  // otherwise the save is a blank one, or one that was given up
  SaveSync saveSync_{*this, playing_};
  Table speech_;
  bool developer_, withoutOpening_;
  std::unique_ptr<Loader> mods_;
};

}  // namespace kirvane
