#pragma once
#include "world/gen2/World.h"

namespace kirvane::gen2 {

// What is heard on the map.
class Sounds {
 public:
  explicit Sounds(World& world) : world_(world) {}

  void play(const std::string& label) const;
  void playNamed(const std::string& label, const Value& otherwise) const;  // that number, where there is no such label
  void playWarp() const;                                                   // by the cell under the player
  void playItemJingle(const std::string& item) const;

  void playSong(const std::string& label, std::optional<int> fade = {}) const;  // one without notes is silence
  void playMapMusic(bool fadingOver = false);
  void restartMapMusic();
  void keepSong(const std::string& label);
  std::string currentMusic() const;

  void onMapEntered(bool fadingOver);
  void onReload();
  void dontRestartMapMusic() { silentReload_ = true; }

 private:
  std::string flaggedSong() const;

  World& world_;
  std::string kept_;
  bool silentReload_ = false;
};

}  // namespace kirvane::gen2
