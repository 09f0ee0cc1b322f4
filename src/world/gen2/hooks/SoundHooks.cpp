// Effects, cries and songs.
#include "audio/Music.h"
#include "audio/Sound.h"
#include "core/Game.h"
#include "world/gen2/Numbers.h"
#include "world/gen2/Sounds.h"
#include "world/gen2/hooks/Hooks.h"

namespace kirvane::gen2 {

// Scripts name songs, effects, species and items by values of their own, so most hooks resolve
// them through numbers() before anything is played.
void addSoundHooks(World& world, Hooks& hooks) {
  hooks.script(VmHooks::cry, [&world](const Value& species) {
    Sound::playCry(world.game().data(), world.numbers().species(species));
  });
  hooks.script(VmHooks::playSound, [&world](const Value& sound) { world.sounds().play(world.numbers().sound(sound)); });
  // Label and number go on as they are, without the lookup that playSound does first.
  hooks.special(SpecialHooks::playSfxNamed,
                [&world](const std::string& label, const Value& number) { world.sounds().playNamed(label, number); });
  hooks.script(VmHooks::warpSound, [&world] { world.sounds().playWarp(); });
  hooks.script(VmHooks::specialSound,
               [&world](const Value& item) { world.sounds().playItemJingle(world.numbers().item(item)); });
  // The hook itself does not wait. It answers true once no effect is playing, so a script has to
  // ask again until then.
  hooks.script(VmHooks::waitSfx, [] { return !Sound::sfxBusy(); });

  hooks.script(VmHooks::playMusic,
               [&world](const Value& song) { world.sounds().playSong(world.numbers().song(song)); });
  // The same call as for playMusic, with the length in frames as a second argument.
  hooks.script(VmHooks::fadeOutMusic, [&world](const Value& song, int frames) {
    world.sounds().playSong(world.numbers().song(song), frames);
  });
  // A trainer class without encounter music leaves the present song playing.
  hooks.script(VmHooks::encounterMusic, [&world](const Value& trainerClass) {
    const Value song = world.numbers().trainerClass(trainerClass).get("encounterMusic"_n);
    if (!song.absent()) world.sounds().playSong(song.text());
  });
  hooks.both(VmHooks::playMapMusic, [&world] { world.playMapMusic(); });
  hooks.script(VmHooks::dontRestartMapMusic, [&world] { world.sounds().dontRestartMapMusic(); });
  hooks.special(SpecialHooks::restartMapMusic, [&world] { world.sounds().restartMapMusic(); });
  // This goes straight to Music with a fixed length and names no song to follow, unlike the script
  // hook of the same name.
  hooks.special(SpecialHooks::fadeOutMusic, [] { Music::fadeOut(2); });
  hooks.special(SpecialHooks::stopMusic, [] { Music::cancelFade(); });
  hooks.special(SpecialHooks::currentMusic, [&world] { return world.sounds().currentMusic(); });
}

}  // namespace kirvane::gen2
