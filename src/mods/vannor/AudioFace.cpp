/*
 * Gives mods two makers of sounds and the methods for what they make. Both makers wrap a
 * SoundSource in the same handle, so clips and streams are played and tuned alike. A clip comes
 * from encoded bytes or from a table of levels, a stream from bytes only.
 */
#include "mods/vannor/AudioFace.h"

#include "base/PlainFunction.h"
#include "host/sound/Sound.h"
#include "mods/vannor/FileData.h"

namespace kirvane {

using ModSound = std::unique_ptr<SoundSource>;

template <>
const ObjectClass& HostHandle<ModSound>::type() {
  // Built once for each thread that asks. A volume or pitch that is no finite number counts as 1.
  static thread_local const ObjectClass methods{
      {"play"_n, shown(+[](ModSound& sound) { return sound->play(); })},
      {"pause"_n, shown(+[](ModSound& sound) { sound->pause(); })},
      {"stop"_n, shown(+[](ModSound& sound) { sound->stop(); })},
      {"isPlaying"_n, shown(+[](ModSound& sound) { return sound->playing(); })},
      {"setVolume"_n, shown(+[](ModSound& sound, const Value& volume) { sound->setVolume(volume.finite(1)); })},
      {"setPitch"_n, shown(+[](ModSound& sound, const Value& rate) { sound->setPitch(rate.finite(1)); })},
      {"setLooping"_n, shown(+[](ModSound& sound, bool looping) { sound->setLooping(looping); })},
      {"getPosition"_n, shown(+[](ModSound& sound) { return sound->position(); })},
      {"getDuration"_n, shown(+[](ModSound& sound) { return sound->duration(); })}};
  return methods;
}

namespace {

// Levels from -1 to 1, frame after frame.
SoundData soundOfLevels(const Table& levels, int channels, int rate) {
  // Only whole frames are kept: 7 levels in 2 channels make 3 frames, and the last level is
  // dropped. The max avoids a division by zero.
  SoundData data(levels.length() / std::max(channels, 1), channels, rate);
  int position = 0;
  for (int16_t& sample : data.samples()) sample = SoundData::sample(levels.get(++position).finite());
  return data;
}

// (source) or (levels, channels, rate)
Value newClip(const Values& given) {
  // An object is of the kind table too, but it names a source and holds no levels.
  const bool levels = given[0].kind() == Kind::table && !Object::of(given[0]);
  return HostHandle<ModSound>::make(std::make_unique<SoundClip>(
      levels ? soundOfLevels(Table(given[0]), given[1].integer(1), given[2].integer(SoundData::RATE))
             : orRefuse(SoundData::decode(bytesNamedBy(given[0])))));
}

Value newStream(const Value& source) {
  return HostHandle<ModSound>::make(orRefuse(SoundStream::open(bytesNamedBy(source))));
}

}  // namespace

Table audioService() {
  return Table::make({{"newClip"_n, plainFunction(newClip)}, {"newStream"_n, plainFunction(newStream)}});
}

}  // namespace kirvane
