#pragma once
#include <memory>
#include <optional>
#include <string>

#include "base/Value.h"

namespace kirvane {

class Game;
class SoundSource;

// Why and how a song is asked for. An empty text stands for none, here and in every label of the music.
struct MusicCue {
  std::string reason;  // for mods; "direct" when empty
  std::string mapId;
  std::string kind;  // of the battle
  std::string trainerId;
  std::optional<int> tempo;  // in place of the song's own
  std::string start;         // "rival": the second beginning of the rival's theme
  std::optional<int> fade;   // fades the sounding song out first, at this many ticks a level
  bool selected = false;     // mods have been asked already

  static MusicCue from(const Table& record);  // as scripts write it, with the same field names
};

// Decides which song sounds: map themes, battle themes, jingles, and the fades and pauses between them. `data` is the
// dataset. A label without a definition plays nothing, and so does everything while there is no sound output. Main
// thread only.
class Music {
 public:
  static constexpr int MAP_FADE = 10;  // ticks a level, for a change of maps

  // Asking for the song that sounds restarts nothing.
  static void play(const Table& data, const std::string& song, bool loop = true, const MusicCue& cue = {});
  static void stop();
  static void fadeOut(int ticksPerLevel = MAP_FADE);  // through seven levels, then stops
  static void cancelFade();                           // the song goes on at its full volume
  static void reload();                               // stops, and gives songs that failed another try

  // Remembers the map's song (`song`, or else the dataset's) and plays it, or the theme of bicycle or surfing.
  static void playMap(const Table& data, const std::string& mapId, bool onBike = false, bool surfing = false,
                      std::optional<int> fade = {}, const std::string& song = "");
  static void setSurfing(const Table& data, bool surfing);
  static void restoreMap(const Table& data);        // from its beginning
  static void setMapSong(const std::string& song);  // plays nothing

  // Kinds are "wild", "trainer", "gym" and "final".
  static void playBattle(const Table& data, const std::string& kind, const std::string& trainerId = "",
                         const std::string& song = "");
  static bool playVictory(const Table& data, const std::string& kind, const std::string& trainerId = "");

  // A jingle, after which the map's song comes back. False when it did not start: then there is nothing to wait for.
  static bool playOnce(const Table& data, const std::string& song);
  static bool oneShotPlaying();

  static std::string current();
  static std::string mapSong();
  // The song of a scene: "heal", "title", "credits", "hallOfFame", "introBattle", "tobrinRoute", "bike", "surf" or
  // "evolution".
  static std::string special(const Table& data, const std::string& role);

  // Holds the song back for as long as this source plays.
  static void duckForFanfare(std::shared_ptr<SoundSource> fanfare);

  static void setVolumeLevel(int level = 7);  // 0 to 7
  static void setFilterLevel(int level = 0);  // 0 to 3
  static void setPitch(double pitch = 1);     // of this song only
  static void applyOptions(const Table& options);

  // The game in whose overworld the hook "music.volume" finds the player; null before that game goes.
  static void follow(const Game* game);
  static void onDeviceReset();            // a song from a file starts over
  static void update(const Table& data);  // once for each 1/60 s of real time, however fast the game runs
};

}  // namespace kirvane
