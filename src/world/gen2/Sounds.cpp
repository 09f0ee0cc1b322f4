/*
 * Turns labels and the state of the map into sound effects and music. The map's music is chosen
 * anew each time in playMapMusic: a song set by keepSong comes first, then the contest's while one
 * is active, and only then the map's own. The kept song lasts until a map is entered. An empty
 * label and "Music_Nothing" both count as silence.
 */
#include "world/gen2/Sounds.h"

#include "audio/AudioData.h"
#include "audio/Music.h"
#include "audio/Sound.h"
#include "core/Game.h"
#include "inventory/Bag.h"
#include "systems/gen2/BugContest.h"
#include "world/gen2/Numbers.h"

namespace kirvane::gen2 {

namespace {

bool isSilence(const std::string& song) {
  return song.empty() || song == "Music_Nothing";
}

}  // namespace

void Sounds::play(const std::string& label) const {
  Sound::play(world_.game().data(), label);
}

void Sounds::playNamed(const std::string& label, const Value& otherwise) const {
  play(AudioData(world_.game().data()).has(AudioData::Kind::sfx, label) ? label : world_.numbers().sound(otherwise));
}

void Sounds::playWarp() const {
  // The sound depends on where the player stands now, so this has to be called before the player
  // is moved to the other side.
  const int underfoot = world_.map().cellCollision(world_.player().cell());
  play(underfoot == collision("DOOR")         ? "Sfx_EnterDoor"
       : underfoot == collision("WARP_PANEL") ? "Sfx_Warp"
                                              : "Sfx_ExitBuilding");
}

void Sounds::playItemJingle(const std::string& item) const {
  play(Bag(world_.save(), world_.game().data()).pocketOf(item) == "TM_HM" ? "Sfx_Machine" : "Sfx_Item");
}

void Sounds::playSong(const std::string& label, std::optional<int> fade) const {
  // Silence with a fade lets the music die away; silence without one stops it at once.
  if (!isSilence(label))
    Music::play(world_.game().data(), label, true, {.reason = "script", .fade = fade});
  else if (fade)
    Music::fadeOut(*fade);
  else
    Music::stop();
}

void Sounds::playMapMusic(bool fadingOver) {
  constexpr int TICKS_A_LEVEL = 4;
  const std::optional<int> fade = fadingOver ? std::optional(TICKS_A_LEVEL) : std::nullopt;
  // With nothing kept and no contest this is the empty string, which below means that the map's
  // own song plays.
  const std::string instead = kept_.empty() && BugContest(world_.save()).isActive() ? "Music_Contest" : kept_;
  const bool own = instead.empty();
  // When another song takes the place of the map's, both flags go in as false, so cycling and
  // surfing have no part in the choice.
  Music::playMap(world_.game().data(), world_.map().id(), own && world_.isCycling(), own && world_.isSurfing(), fade,
                 own ? flaggedSong() : instead);
  // If the map turns out to have no song, what was playing before is faded out or stopped here.
  if (isSilence(Music::mapSong())) playSong("", fade);
}

// The table of songs has none for a map whose number has its highest bit set. The others name it all the same.
std::string Sounds::flaggedSong() const {
  constexpr int FLAG = 0x80;
  const int number = world_.map().def().music();
  const bool isListed = !AudioData(world_.game().data()).mapSong(world_.map().id()).empty();
  // An unlisted map with number 0x85 gives song 0x85 - 0x80 = 5. A listed map, or a number below
  // 0x80, gives the empty string.
  return isListed || number < FLAG ? "" : world_.numbers().song(number - FLAG);
}

void Sounds::restartMapMusic() {
  // Stopping first makes the song begin from its start even if it is the one already playing.
  Music::stop();
  playMapMusic();
}

void Sounds::keepSong(const std::string& label) {
  kept_ = label;
  playMapMusic();
}

// Where there is no loudspeaker the radio plays all the same.
std::string Sounds::currentMusic() const {
  return Music::current().empty() ? kept_ : Music::current();
}

void Sounds::onMapEntered(bool fadingOver) {
  // Must come before the choice of music, or the last map's kept song would play on here.
  kept_.clear();
  playMapMusic(fadingOver);
}

void Sounds::onReload() {
  // The exchange resets the flag, so dontRestartMapMusic holds for one reload only.
  std::exchange(silentReload_, false) ? Music::stop() : playMapMusic();
}

}  // namespace kirvane::gen2
