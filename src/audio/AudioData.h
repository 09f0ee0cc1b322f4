#pragma once
#include <string>

#include "base/Value.h"

namespace kirvane {

// The dataset's songs, effects and cries, with what mods have added. A dataset without any reads as empty.
class AudioData {
 public:
  enum class Kind { song, sfx, cry };
  explicit AudioData(const Table& data) : audio_(data.table("audio"_n)) {}

  bool secondGeneration() const { return audio_.get("generation"_n).integer() == 2; }
  // A record, or for effects and cries also the path of a file; absent when there is none.
  Value definition(Kind kind, const std::string& label) const;
  bool has(Kind kind, const std::string& label) const { return !definition(kind, label).absent(); }
  // Logs it, and tells the mod manager when a mod made it. `key` is what was played: a label and maybe more.
  void reportBad(Kind kind, const std::string& label, const std::string& key, const std::string& why) const;

  std::string mapSong(const std::string& mapId) const { return labelIn("mapSongs"_n, mapId); }
  std::string sceneSong(const std::string& role) const;
  bool hasBattleSongs() const { return !audio_.table("battle"_n).absent(); }
  std::string battleSong(const std::string& kind) const { return labelIn("battle"_n, kind); }
  bool yieldsToRiding(const std::string& song) const;  // whether the themes of bicycle and surfing replace it

  bool listsAsFanfare(const std::string& label) const;
  Table sfxOrder() const { return audio_.table("sfxOrder"_n); }
  int voiceClips() const { return audio_.get("bramCries"_n).integer(); }

 private:
  std::string labelIn(const Name& table, const std::string& key) const;
  Table audio_;
};

}  // namespace kirvane
