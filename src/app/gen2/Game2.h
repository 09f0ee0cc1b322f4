#pragma once
#include "app/game/GameOwner.h"
#include "app/gen2/Frame.h"
#include "app/gen2/Gen2Hotkeys.h"
#include "app/gen2/OnlinePlay.h"
#include "map/gen2/Context.h"

namespace kirvane::gen2 {

class World;

// A game of the second generation. Its world is no screen: with an empty stack the player walks. Its face also has the
// fields of map/gen2/Context.h, and phase, status, fontData, joyLatch and frameWorldActive.
class Game2 : public GameOwner {
 public:
  static constexpr const char *BOOT = "boot", *ONLINE = "online", *PLAY = "play", *FAILED = "error";  // its phases

  explicit Game2(bool developer = false, bool withoutOpening = false);
  ~Game2() override;

  // Boot.cpp
  void load(const Table& data) override;
  int generation() const override { return 2; }
  bool startWorld();         // false when it cannot be loaded; the field `status` then tells why
  World& showOnlineWorld();  // an empty one, for a game server to fill
  void applyOptions() override;
  void adoptOptions(const Table& options);  // applies and stores them

  // Cinema.cpp
  void showCopyright();
  void showHarbek();
  void showIntro();
  void showTitle();
  void showMainMenu();
  void showTobrinSpeech();
  void showOptions(const Value& onDone);
  void softReset() override;
  void returnToTitle() override;
  void returnToOpening() override { softReset(); }

  // Saves.cpp
  static bool anchorNewGameClock(const Table& save);  // unless it is set
  void newGame();
  void startNewGame(const Table& options) override;  // {intro = false} goes without the speech
  void continueGame(const Table& save);              // a new one without a save
  // As the player asks for it. Shows him what the load has had to do; `report` is a LoadReport (save/LoadReport.h).
  void continueStored(const Table& save, const Table& report);
  Table snapshotSave() const;

  // Stepping.cpp
  void update(double realSeconds);
  void forgetEnded() override;
  bool inFillBoot() const { return inPhase(BOOT) && stack().count() > 0; }
  bool isWorldFree() const;  // it waits for the player, under whatever is open
  bool isFree() const;       // nothing stands over the world, and it waits for the player
  bool cameraInputAllowed() const;

  // InTheField.cpp
  Table openStartMenu();
  void openStartMenuItem(const std::string& row);
  void useSelectItem();
  bool runDoziriveCall(const Table& call);

  void draw();
  bool writeOptions() override;

  Hotkeys& hotkeys() override { return hotkeys_; }
  bool handsKeysTo(const Table& screen) const override;
  bool takesPress(Point inWindow, int button) override { return onlinePlay_.takesPress(inWindow, button); }
  Function popping(int screens) const;  // as the callback of a screen that has ended
  World* standingWorld() const;         // null unless it shows a map
  const OnlinePlay& onlinePlay() const { return onlinePlay_; }
  bool inPhase(const char* phase) const { return face().get("phase"_n).is(phase); }

 private:
  static const ObjectClass& type();  // Face.cpp
  bool isOnlineLaunch() const override { return onlinePlay_.isRequested(); }
  void closeAuthority() override { onlinePlay_.close(); }
  void endOnlineSession();
  static void provideModules();
  Context context() { return Context(*this); }
  // As a screen's callback, which a mod may keep for longer than the game lives.
  Function whileRunning(std::function<void(Game2&, const Values&)> run) const;

  void readTables(Table data);
  void layModsOver(const Table& data);
  void endOwnServices() override;
  bool storeOptions() override;
  void dropWorld();
  void showInCinema(const char* screenId, const Table& options);
  void takeSave(const Table& save);
  void beginWithBlankSave();
  Table capturedSave() const override;
  bool store(const Table& save) override;
  double speedFactor() const;
  void tick(double seconds);
  bool takeMenuButtons(const World& world);

  std::unique_ptr<World> world_;
  // Until the next frame: a step may be in one of them, and a mod may update the game in there.
  std::vector<std::unique_ptr<World>> dropped_;
  Gen2Hotkeys hotkeys_{*this};
  Frame frame_{*this};
  OnlinePlay onlinePlay_{*this};
  bool withoutOpening_;
};

}  // namespace kirvane::gen2
