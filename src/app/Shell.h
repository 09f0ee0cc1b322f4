#pragma once
#include <memory>

#include "app/Configuration.h"
#include "app/EmergencyQuit.h"
#include "app/Mode.h"
#include "base/Object.h"
#include "launcher/ProductGames.h"

namespace kirvane {

// Holds the one active mode, hands it what the run loop brings, and decides what closing the window does. Its face
// has the callbacks of `vannor`.
class Shell : public Object {
 public:
  // In the save folder: tells the next process to pass over the launch options, once.
  static constexpr const char* RELAUNCH_MARKER = "relaunch_to_launcher.txt";

  explicit Shell(Configuration configuration);

  const Configuration& configuration() const { return configuration_; }
  const ProductGames& games() const { return games_; }

  // A mode may ask for its successor: it lives until its own call has come back.
  void enter(std::unique_ptr<Mode> mode);
  // Every way into a game. The edition is imported, and no other game runs. Raises what the boot raises.
  void bootGame(const EditionRecord& edition, const std::string& cartId = "");
  // Ends the game, if one runs. It opens on this edition's tab, or else on the one played last.
  void openLauncher(const std::string& pendingTab = "");
  // The launcher is parked while a tool has the window, and comes back as it was.
  void openTool(std::unique_ptr<Mode> tool);
  void closeTool();
  void launchIntent(std::string_view edition);  // a shortcut of the system; what can't be played is ignored
  Mode* mode() const { return mode_.get(); }
  void end(int status);  // of the process, and nobody is asked

  void handle(const Event& event);
  void update(double seconds);
  void draw();
  bool mayQuit(const event::Quit& quit);  // false when this one has been turned into something else

  bool launchedIntoGame = false;  // no launcher stands behind the game
  bool rayWasDown = false;        // a headset's trigger in the launcher's last frame; it outlasts a launcher

 private:
  static const ObjectClass& type();
  void advance(double seconds);
  bool holdsQuitBack();
  bool closesToLauncher() const;

  Configuration configuration_;
  ProductGames games_;
  EmergencyQuit emergencyQuit_;
  std::shared_ptr<Mode> mode_, parked_;
  bool quitting_ = false;
  bool quitWaits_ = false;  // only then may a mod's call of `quit` do anything
};

}  // namespace kirvane
