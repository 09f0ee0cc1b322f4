#pragma once
#include <optional>
#include <string>

#include "audio/StartedSound.h"

namespace kirvane {

// Plays sound effects, cries and looping sounds by their labels. `data` is the dataset. Each is built when it is first
// played and kept. A name without a definition plays nothing, and so does everything while there is no sound output.
// Main thread only.
class Sound {
 public:
  // From its start, also when it is sounding. A fanfare pauses the music.
  static StartedSound play(const Table& data, const std::string& name);
  // The same past the second generation's priorities, for its battle animations.
  static StartedSound playStereo(const Table& data, const std::string& name);
  // One row of a move's animation: `sound`, and the modifiers `pitch` and `tempo`.
  static void playMove(const Table& data, const Table& animation);

  // `clip` chooses among the recordings of the species that has any.
  static StartedSound playCry(const Table& data, const std::string& species, int clip = 1);
  static StartedSound playBramCry(const Table& data, int clip = 1);
  static StartedSound playMoveCry(const Table& data, const std::string& species, std::optional<int> tempo);

  static void startLoop(const Table& data, const std::string& name);
  static void stopLoop(const std::string& name);
  static bool isLooping(const std::string& name);

  static std::string resolve(const Table& data, const std::string& name);  // the label that a name plays under
  static bool ducksMusic(const Table& data, const std::string& name);
  static bool isPlaying(const std::string& name);
  static void stop(const std::string& name);
  static void stop();  // all but loops

  // Of the second-generation effect that holds the effect channels. Neither of the last two waits: they free them.
  static bool sfxBusy();
  static void waitSfxDone();
  static void sfxChannelsOff();

  static void setVolumeLevel(int level = 7);      // 0 to 7
  static void setBramVolumeLevel(int level = 7);  // of the follower's voice, on top of the other
  static void applyOptions(const Table& options);

  // Stops and forgets what was built, so that the next play reads its definition again.
  static void invalidate(const std::string& name);
  static void invalidate();
  static void onDeviceReset() { invalidate(); }
};

}  // namespace kirvane
