// The verbs of music and sound effects.
#include "audio/Music.h"
#include "audio/Sound.h"
#include "map/Overworld.h"
#include "script/Commands.h"
#include "script/ScriptRunner.h"

namespace kirvane {

namespace {

// Plays, fades and stops music and sounds for scripts, mostly by passing the row's values on to
// the audio classes and going on at once. Only a one-time tune holds the script. Playing a song
// with keep also leaves a mark on the overworld's table, and the map's own music depends on the
// bike and on surfing.
void playSound(ScriptContext ctx, std::string sound) {
  Sound::play(ctx.data(), sound);
}

void playMusic(ScriptContext ctx, std::string song, Table options) {
  Music::play(ctx.data(), song, true, MusicCue::from(options));
  if (options.get("keep"_n).truthy() && ctx.overworld()) ctx.overworld()->face().set("keepMusicOnce"_n, true);
}

void stopMusic() {
  Music::stop();
}

void fadeMusic(ScriptContext, Value ticksPerLevel) {
  Music::fadeOut(ticksPerLevel.integer(Music::MAP_FADE));
}

void playDefaultMusic(ScriptContext ctx) {
  if (const Overworld* overworld = ctx.overworld())
    Music::playMap(ctx.data(), overworld->map().id(), ctx.save().get("onBike"_n).truthy(),
                   overworld->player().surfing());
}

void playOnce(ScriptContext ctx, std::string song) {
  // Waits only if the tune really started, until it has ended.
  if (Music::playOnce(ctx.data(), song)) ctx.runner().waitUntil([] { return !Music::oneShotPlaying(); });
}

}  // namespace

void addSoundVerbs(VerbList& verbs) {
  verbs.add("play_sound"_n, playSound);
  verbs.add("play_music"_n, playMusic);
  verbs.add("stop_music"_n, stopMusic);
  verbs.add("fade_music"_n, fadeMusic);
  verbs.add("play_default_music"_n, playDefaultMusic);
  verbs.add("play_once"_n, playOnce, VerbList::blocking);
}

}  // namespace kirvane
