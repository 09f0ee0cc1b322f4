/*
 * Starts effects, cries and loops from clips that are built on first use and kept by key in two
 * caches, one for loops and one for the rest. play resolves the name, lets second-generation
 * priorities decide, and leaves the start, the holding back of the music and the hook
 * "sound.played" to playLabel. Moves go through MoveChannels instead, where a new sound displaces
 * those whose channels it takes. All of this shares one SoundState, so dropping clips must also
 * clear what was derived from the dataset or points at their sources.
 */
#include "audio/Sound.h"

#include <algorithm>
#include <set>

#include "audio/AudioData.h"
#include "audio/ChipAudio.h"
#include "audio/ClipCache.h"
#include "audio/MoveChannels.h"
#include "audio/Music.h"
#include "audio/chip/ChipSynth.h"
#include "base/text/Format.h"
#include "core/Assets.h"
#include "core/GameVersion.h"
#include "hooks/Runtime.h"
#include "save/Setting.h"

namespace kirvane {
namespace {

constexpr double EFFECT_VOLUME = 0.8;
constexpr int EFFECT_LEVELS = 7;
constexpr auto SFX = AudioData::Kind::sfx, CRY = AudioData::Kind::cry;

constexpr const char* LOW_HEALTH_ALARM = "Low_Health_Alarm";
constexpr const char *FIRST_BATTLE_SOUND = "Hit_Light", *LAST_BATTLE_SOUND = "Trainer_Appeared";
// Screens that both generations share ask for the beep by its first name.
constexpr const char *GEN1_BEEP = "Press_AB", *GEN2_BEEP = "Sfx_TextBeep2";
// A second-generation effect on so many channels leaves none to the music. These jingles hold it back with fewer.
constexpr size_t FULL_BAND = 4;
constexpr std::string_view GEN2_JINGLES[] = {"Sfx_Fanfare", "Sfx_Fanfare2", "Sfx_ThirdPlace", "Sfx_TrainArrived"};

const std::string FOLLOWER = "BRAMBLIT";
const std::string CRY_KEY = "cry:", VOICE_CLIP_KEY = "bramcry:";
constexpr const char* VOICE_CLIP_FILE = "assets/generated/audio/bram_cries/cry_%02d.wav";

struct SoundState {
  // The callback comes back through soundState(), so it may not run before this constructor is
  // done: the static would be entered again during its own initialisation.
  SoundState() {
    Assets::registerCache({[] { Sound::invalidate(); }});
  }

  ClipCache oneShots, loops;
  std::set<std::string> runningLoops;
  double effectScale = 1, followerScale = 1;

  MoveChannels moveChannels;
  // The second-generation effect that holds the channels. The lower its id, the more it counts.
  StartedSound gated;
  // Means something only while `gated` holds a sound; a finished sound leaves its old id here.
  int gatedId = 0;

  // Place in the dataset's order of effects, counted from 0; filled at the first question about a
  // priority.
  std::map<std::string, int> soundIds;
  std::map<std::string, size_t> channelCounts;
  std::map<std::string, std::string> aliases;  // that were followed
};

SoundState& soundState() {
  static SoundState one;
  return one;
}

bool canStart() {
  return SoundOutput::works() && !ChipAudio::isSuspended();
}

// The follower's scale multiplies the general one: with effects at level 7 and the voice at 0 its
// clips are silent, and with both at 7 they get 0.8. Its chip cry counts as voice only when
// isCorsel holds. The key alone tells, so the key prefixes must stay as they are built elsewhere
// here.
void applyVolumeToEffect(const std::string& key, SoundSource& source) {
  const bool follower = key.starts_with(VOICE_CLIP_KEY) || (key == CRY_KEY + FOLLOWER && GameVersion::isCorsel());
  source.setVolume(EFFECT_VOLUME * soundState().effectScale * (follower ? soundState().followerScale : 1));
}

// `scale` has to be a field of soundState(), since applyVolumeToEffect reads it back from there
// for the clips built so far. Level 9 counts as 7 and gives 1; level 3 gives 3/7, which
// whole-number division would turn into 0.
void setScale(double& scale, int level) {
  scale = std::clamp(level, 0, EFFECT_LEVELS) / static_cast<double>(EFFECT_LEVELS);
  soundState().oneShots.each(applyVolumeToEffect);
  soundState().loops.each(applyVolumeToEffect);
}

// There is one source for each key, so a sound asked for again starts over instead of overlapping
// itself. Volume and pitch are set at every start: a new clip has not had the volume yet, and
// playMoveCry may have left the kept source bent.
StartedSound restart(const std::string& key, const Clip* clip) {
  if (!clip) return {};
  clip->source->stop();
  applyVolumeToEffect(key, *clip->source);
  clip->source->setPitch(clip->rate);
  clip->source->play();
  return StartedSound(clip->source);
}

StartedSound startEffect(const Table& data, const std::string& label, const std::string& key, const Value& definition,
                         EffectModifiers modifiers = {}) {
  if (definition.absent() || !canStart()) return {};
  // Both lambdas refer to locals of this call, so obtain has to be done with them when it returns.
  const auto build = [&] { return effectClip(data, definition, modifiers); };
  const auto report = [&](const std::string& why) { AudioData(data).reportBad(SFX, label, key, why); };
  return restart(key, soundState().oneShots.obtain(key, build, report));
}

// The question comes first so that no payload is made when nobody listens.
void announce(const char* kind, const std::string& name, const std::string& species = "") {
  if (!Runtime::wants("sound.played"_n)) return;
  Table payload = Table::make({{"kind"_n, kind}, {"name"_n, name}});
  if (!species.empty()) payload.set("species"_n, species);
  Runtime::emit("sound.played"_n, payload);
}

bool isSecondGeneration(const Table& definition) {
  return definition.get("generation"_n).integer() == 2;
}

// The tests on the definition and the lists come before the channel count, for which the program
// has to be read. A second-generation effect on four channels holds the music back; one on three
// does so only if it is marked or listed.
bool ducks(const Table& data, const std::string& label) {
  const AudioData audio(data);
  const Table definition(audio.definition(SFX, label));
  if (definition.get("fanfare"_n).truthy() || audio.listsAsFanfare(label)) return true;
  if (std::ranges::count(GEN2_JINGLES, label) > 0) return true;
  if (!isSecondGeneration(definition) || !definition.get("address"_n).truthy()) return false;
  auto& counts = soundState().channelCounts;
  if (!counts.contains(label)) {
    const auto channels = ChipAudio::synth().effectChannels(data, definition);
    // A failed reading is not stored as a count, so the next call tries again.
    if (!channels) return false;
    counts[label] = channels->size();
  }
  return counts[label] >= FULL_BAND;
}

// The music is held back by the very source that was started, and nothing is held back or
// announced for a sound that did not start.
StartedSound playLabel(const Table& data, const std::string& label) {
  const StartedSound started = startEffect(data, label, label, AudioData(data).definition(SFX, label));
  if (!started) return {};
  if (ducks(data, label)) Music::duckForFanfare(started.source());
  announce("sfx", label);
  return started;
}

// None for an effect that the second generation's priorities do not concern.
std::optional<int> priorityOf(const AudioData& audio, const std::string& label) {
  if (!isSecondGeneration(Table(audio.definition(SFX, label)))) return {};
  auto& ids = soundState().soundIds;
  if (ids.empty()) {
    const Table order = audio.sfxOrder();
    // The table counts from 1 and the ids from 0, so its first entry gets id 0. A label listed
    // twice keeps its earlier place, as emplace does not overwrite.
    for (int at = 1; at <= order.length(); at++) ids.emplace(order.get(at).text(), at - 1);
  }
  const auto found = ids.find(label);
  return found == ids.end() ? std::nullopt : std::optional(found->second);
}

// None for files and the programs of mods, which have no place in the cartridge's order.
std::optional<MoveChannels::Effect> cartridgeEffect(const Table& data, const Table& definition) {
  if (!definition.get("address"_n).truthy()) return {};
  auto channels = ChipAudio::synth().effectChannels(data, definition);
  if (!channels) return {};
  MoveChannels::Effect effect{definition.get("address"_n).integer(), {}, std::move(*channels)};
  if (const Value engine = definition.get("engine"_n); !engine.absent()) effect.engine = engine.integer();
  return effect;
}

// The two labels mark the ends of the range of battle sounds by their ids. When either has no id
// the answer is 0, and startMoveSound then adds nothing to the key.
int plainFrames(const AudioData& audio, const MoveChannels::Effect& effect) {
  const auto idOf = [&](const char* label) {
    return MoveChannels::soundId(Table(audio.definition(SFX, label)).get("address"_n).integer());
  };
  const std::optional<int> first = idOf(FIRST_BATTLE_SOUND), last = idOf(LAST_BATTLE_SOUND);
  return first && last ? soundState().moveChannels.plainFrames(effect, {*first, *last}) : 0;
}

// The modifiers are worked into a chip clip when it is built, so they belong in its key: pitch
// 0x10 and tempo 0x80 make "Hit_Light@1080", and 3 plain frames make that "Hit_Light@1080~3". For
// files the first form is also the label under which a mod's own recording is looked up; without
// one the plain file plays.
StartedSound startMoveSound(const Table& data, const std::string& label, EffectModifiers modifiers) {
  const AudioData audio(data);
  const Value definition = audio.definition(SFX, label);
  std::string key = formatText("%s@%02x%02x", label, modifiers.pitch, modifiers.tempo);
  if (isChipEffect(definition)) {
    if (modifiers.plainFrames > 0) key = formatText("%s~%d", key, modifiers.plainFrames);
    return startEffect(data, label, key, definition, modifiers);
  }
  // A file cannot be bent, but a mod may bring one for these very modifiers.
  if (modifiers.neutral() || !audio.has(SFX, key)) key = label;
  return startEffect(data, label, key, audio.definition(SFX, key));
}

// Callers may use the name they asked for while the clip is kept under the label it resolved to.
// There is no dataset here to resolve it again, so the aliases that resolve noted are followed.
SoundSource* oneShot(const std::string& name) {
  if (SoundSource* source = soundState().oneShots.find(name)) return source;
  const auto alias = soundState().aliases.find(name);
  return alias == soundState().aliases.end() ? nullptr : soundState().oneShots.find(alias->second);
}

// Letting go of `gated` does not stop its source; that is left to the caches.
void forgetPriorities() {
  soundState().moveChannels.clear();
  soundState().gated = {};
  soundState().soundIds.clear();
}

const ActsOnSettings EFFECTS{{.keys = {"sfxVol"_n, "bramVol"_n}, .apply = Sound::applyOptions}};

}  // namespace

// An effect without an id neither asks for the channels nor frees them. Otherwise the holder wins
// only with a lower id: while id 10 sounds, 12 is refused, but 5, or 10 again, takes over.
StartedSound Sound::play(const Table& data, const std::string& name) {
  const std::string label = resolve(data, name);
  const std::optional<int> id = priorityOf(AudioData(data), label);
  if (!id) return playLabel(data, label);
  // sfxBusy has to be asked first, as it lets go of a finished holder whose id would otherwise
  // still count.
  if (sfxBusy() && soundState().gatedId < *id) return {};
  // Before the start, not after: the same effect asked for again uses the same source, which would
  // be silenced just after it began.
  sfxChannelsOff();
  const StartedSound started = playLabel(data, label);
  soundState().gated = started;
  soundState().gatedId = *id;
  return started;
}

StartedSound Sound::playStereo(const Table& data, const std::string& name) {
  return playLabel(data, resolve(data, name));
}

// Files and programs without an address claim no channels and so displace nothing by claim. For
// the others an empty answer from claim means refusal, which differs from a granted claim that
// displaces no one.
void Sound::playMove(const Table& data, const Table& animation) {
  const AudioData audio(data);
  const std::string label = animation.get("sound"_n).text();
  if (label.empty()) return;
  MoveChannels& channels = soundState().moveChannels;
  const auto effect = cartridgeEffect(data, Table(audio.definition(SFX, label)));
  const auto displaced = effect ? channels.claim(*effect) : MoveChannels::Sources{};
  if (!displaced) return;

  // Only the low 16 bits count, so 0x10010 becomes 0x0010. A row without a tempo gets the usual
  // one.
  EffectModifiers modifiers{animation.get("pitch"_n).integer() & 0xFFFF,
                            animation.get("tempo"_n).integer(EffectModifiers::USUAL_TEMPO) & 0xFFFF};
  if (effect && !modifiers.neutral()) modifiers.plainFrames = plainFrames(audio, *effect);
  const StartedSound started = startMoveSound(data, label, modifiers);
  // The new sound may be a restart of a displaced clip and then share its source, which must go on
  // playing. This comes before the check of `started`, so displaced sounds end even if the new one
  // failed.
  for (const auto& source : *displaced)
    if (source != started.source()) source->stop();
  if (!started) return;
  announce("move", label);
  effect ? channels.hold(*effect, started.source()) : channels.clear();
}

StartedSound Sound::playCry(const Table& data, const std::string& species, int clip) {
  if (!canStart()) return {};
  // A recording goes first, and when there is none or it cannot be built, the species' cry from
  // the dataset plays instead.
  if (StartedSound voice = species == FOLLOWER ? playBramCry(data, clip) : StartedSound()) return voice;
  const AudioData audio(data);
  const Value definition = audio.definition(CRY, species);
  if (definition.absent()) return {};
  const std::string key = CRY_KEY + species;
  const auto build = [&] { return cryClip(data, definition); };
  const auto report = [&](const std::string& why) { audio.reportBad(CRY, species, species, why); };
  const StartedSound started = restart(key, soundState().oneShots.obtain(key, build, report));
  if (started) announce("cry", species, species);
  return started;
}

// With five recordings, clip 9 plays the fifth and clip 0 the first.
StartedSound Sound::playBramCry(const Table& data, int clip) {
  const int count = AudioData(data).voiceClips();
  if (count < 1 || !canStart()) return {};
  clip = std::clamp(clip, 1, count);
  const std::string key = VOICE_CLIP_KEY + std::to_string(clip);
  const auto build = [&] { return fileClip(formatText(VOICE_CLIP_FILE, clip)); };
  // A missing recording is no error to report, as playCry goes on to the definition.
  const auto useTheChipCry = [](const std::string&) {};
  const StartedSound started = restart(key, soundState().oneShots.obtain(key, build, useTheChipCry));
  if (started) announce("cry", FOLLOWER + "_PCM_" + std::to_string(clip), FOLLOWER);
  return started;
}

// The bend is a change of playing speed, made after the start because restart sets the clip's own
// rate. A tempo of 384 gives 256 / 512, half speed; 0 gives double speed.
StartedSound Sound::playMoveCry(const Table& data, const std::string& species, std::optional<int> tempo) {
  const StartedSound started = playCry(data, species);
  if (started && tempo && *tempo != EffectModifiers::USUAL_TEMPO) started.source()->setPitch(256 / (128. + *tempo));
  return started;
}

// Only the low health alarm has a built-in sound for datasets that do not define it. The name is
// noted last, once its clip is in `loops`, because stopLoop relies on finding it there.
void Sound::startLoop(const Table& data, const std::string& name) {
  if (isLooping(name) || !SoundOutput::works()) return;
  const AudioData audio(data);
  const Value definition = audio.definition(SFX, name);
  if (definition.absent() && name != LOW_HEALTH_ALARM) return;
  const auto build = [&] {
    return definition.absent() ? Clip{std::make_shared<SoundClip>(lowHealthAlarm())} : effectClip(data, definition);
  };
  const Clip* clip =
      soundState().loops.obtain(name, build, [&](const auto& why) { audio.reportBad(SFX, name, name, why); });
  if (!clip) return;
  clip->source->setLooping(true);
  restart(name, clip);
  soundState().runningLoops.insert(name);
}

void Sound::stopLoop(const std::string& name) {
  if (soundState().runningLoops.erase(name) > 0) soundState().loops.find(name)->stop();
}

bool Sound::isLooping(const std::string& name) {
  return soundState().runningLoops.contains(name);
}

// Only the beep is redirected, and only if the dataset lacks the first name and has the second.
std::string Sound::resolve(const Table& data, const std::string& name) {
  if (name != GEN1_BEEP) return name;
  const AudioData audio(data);
  if (audio.has(SFX, name) || !audio.has(SFX, GEN2_BEEP)) return name;
  return soundState().aliases[name] = GEN2_BEEP;
}

bool Sound::ducksMusic(const Table& data, const std::string& name) {
  return ducks(data, resolve(data, name));
}

bool Sound::isPlaying(const std::string& name) {
  const SoundSource* source = oneShot(name);
  return source && source->playing();
}

void Sound::stop(const std::string& name) {
  if (SoundSource* source = oneShot(name)) source->stop();
}

void Sound::stop() {
  soundState().oneShots.each([](const std::string&, SoundSource& source) { source.stop(); });
}

// Asking also lets go of a holder that has ended.
bool Sound::sfxBusy() {
  if (!soundState().gated.isPlaying()) soundState().gated = {};
  return static_cast<bool>(soundState().gated);
}

void Sound::waitSfxDone() {
  sfxChannelsOff();
}

void Sound::sfxChannelsOff() {
  // The hold is emptied as its sound is stopped; with no holder this does nothing.
  std::exchange(soundState().gated, {}).stop();
}

void Sound::setVolumeLevel(int level) {
  setScale(soundState().effectScale, level);
}

void Sound::setBramVolumeLevel(int level) {
  setScale(soundState().followerScale, level);
}

// An option that is not there counts as full volume.
void Sound::applyOptions(const Table& options) {
  setVolumeLevel(options.get("sfxVol"_n).integer(EFFECT_LEVELS));
  setBramVolumeLevel(options.get("bramVol"_n).integer(EFFECT_LEVELS));
}

void Sound::invalidate(const std::string& name) {
  SoundState& now = soundState();
  // Even for one name all priorities and claims go, since any definition may have changed the
  // order they rest on.
  forgetPriorities();
  now.channelCounts.erase(name);
  now.aliases.erase(name);
  now.oneShots.drop(name);
  now.loops.drop(name);
  // Keeps the rule that stopLoop needs: a running loop has its clip in `loops`.
  std::erase_if(now.runningLoops, [&](const std::string& loop) { return !now.loops.find(loop); });
}

void Sound::invalidate() {
  SoundState& now = soundState();
  forgetPriorities();
  now.channelCounts.clear();
  now.aliases.clear();
  now.oneShots.clear();
  now.loops.clear();
  now.runningLoops.clear();
}

}  // namespace kirvane
