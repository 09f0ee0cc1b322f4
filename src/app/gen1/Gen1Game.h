#pragma once
#include "app/game/GameOwner.h"
#include "app/gen1/Frame.h"
#include "app/gen1/Gen1Hotkeys.h"
#include "app/gen1/OnlinePlay.h"
#include "display/Renderer.h"
#include "save/ProgressFile.h"
#include "world/OverworldController.h"

namespace kirvane {

// A game of the first generation: it owns every service of one session, and makes them in the order in which they
// need each other. Its face also has the field saveReport, and those of link/GameLink.h.
class Gen1Game : public GameOwner {
 public:
  explicit Gen1Game(bool developer = false, bool withoutOpening = false);

  // Boot.cpp
  void load(const Table& data) override;
  int generation() const override { return 1; }
  Table bootConfig() const;
  // Reads the dataset and the mods anew, around the same save. False, and nothing done, unless the player stands idle.
  bool hotReload();

  // Opening.cpp
  void startNewGame(const Table& options) override;  // {intro = false} goes without the speech
  Table makeTitleState();
  void returnToTitle() override;
  void returnToOpening() override;
  void softReset() override;
  bool inOpening() const;  // from the splash to the end of the speech

  // Stepping.cpp
  void update(double realSeconds);
  void step(double seconds);
  void breakLink(const std::string& error);  // back to the map, with a word for the player
  int logicSpeed() const;
  int speedOfCategory() const;

  void draw();

  // Saves.cpp
  void continueGame();  // from the stored save, when there is one
  void restoreSave(const ProgressFile::Loaded& loaded, bool freshBoot);
  void restoreCheckpointSave(const Table& loaded);
  void restoreCheckpointBattle(const Table& battle);

  // Options.cpp
  void applyOptions() override { applyOptions(options()); }
  void applyOptions(const Table& options);

  Hotkeys& hotkeys() override { return hotkeys_; }
  bool handsKeysTo(const Table&) const override { return true; }
  const OverworldController& world() const { return world_; }
  const OnlinePlay& onlinePlay() const { return onlinePlay_; }

 private:
  static const ObjectClass& type();  // Face.cpp
  bool isOnlineLaunch() const override { return onlinePlay_.isRequested(); }
  void closeAuthority() override { onlinePlay_.close(); }
  bool stepLinked(double seconds);
  void layModsOver(const Table& data);
  void startServices();
  void lendSkinHotkeys();
  void forgetOwnRecords();
  void endOwnServices() override;
  Table capturedSave() const override;
  bool store(const Table& save) override;
  bool storeOptions() override;
  void beginWithBlankSave(bool atBoot);
  void pushFirstScreen();
  void pushOpening(const std::string& screen);  // the title follows
  std::string bootScreen(const Name& role, const char* otherwise) const;
  void enterWorld(const Table& arrival);

  Renderer ownRenderer_;
  OverworldController world_{*this};
  Gen1Hotkeys hotkeys_{*this};
  OnlinePlay onlinePlay_{*this};
  Table speech_;
  bool withoutOpening_;
};

}  // namespace kirvane
