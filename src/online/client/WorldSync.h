#pragma once
#include "online/client/LegendaryEvents.h"
#include "online/client/OtherPlayers.h"
#include "online/client/movement/LocalPrediction.h"

namespace kirvane::online {

class AuthoritativeClient;

// The one place where the server's snapshots reach the overworld: the map, who is on it, and what has changed there for
// everybody. It goes on under menus and battles.
class WorldSync {
 public:
  explicit WorldSync(AuthoritativeClient& client);

  // Once a step, and again when the player has been drawn setting out into another cell. Raises Error.
  void syncWorld();
  void restart();        // after a welcome: the next snapshot counts in full
  void forgetPlayers();  // the others, on the way to another map or server
  void leave();          // the session is over, and an offline game may follow on the same maps

  LocalPrediction& prediction() { return prediction_; }
  void startPrediction();  // with the input that has just gone out
  bool continueLocalPrediction();
  std::vector<Table> drawPlayers() const;

  // For results, which may be ahead of the snapshots. Whoever loads a map calls the first: cut trees stay cut.
  void mapLoaded();
  void reloadInPlace();  // the people and blocks of this one, after the story has moved on
  void showStoryObject(const std::string& objectId);
  void showFieldStory(const std::map<std::string, bool>& flags);

 private:
  // What holds for everybody on a map, as it was last put there.
  struct WorldProjection {
    std::string zone;
    bool flashLit = false;
    std::vector<Cell> cutCells;
    std::vector<Snapshot::Boulder> boulders;
    std::map<std::string, bool> fieldStoryFlags;
    std::vector<Snapshot::LegendaryEvent> legendaryEvents;
  };
  bool awaitsProjectedLocation(const Snapshot& snapshot, const PlayerState& local);
  void switchMap(OverworldController& world, const Snapshot& snapshot, const PlayerState& local);
  void applyTravels(OverworldController& world, const Snapshot& snapshot, const PlayerState& local);
  void syncWorldProjection(OverworldController& world, const Snapshot& snapshot, bool flashLit, bool mapIsNew);
  void showLocalPlayer(const Snapshot& snapshot, const PlayerState& local);
  void cueSpinner(const PlayerState& local);
  LocalPrediction::MayStep mayPredict() const;
  void putBack(OverworldController& world);
  OverworldController* world() const;  // null before the welcome
  Avatar& localAvatar();

  AuthoritativeClient& client_;
  LocalPrediction prediction_;
  Avatar localAvatar_;
  OtherPlayers others_;
  LegendaryEvents legendaries_{client_};
  std::optional<Tick> lastSynced_, lastCue_;
  std::optional<WorldProjection> worldProjection_;
};

}  // namespace kirvane::online
