/*
 * Plays a list of sound pieces through one OpenAL source, the voice, which is held only while they
 * sound. The pieces stay in pieces_ and the place in the first one in heard_, so releaseVoice can
 * drop the source with its buffers and takeVoice can build both anew and go on from there. settle
 * brings the two up to date, which is why the other calls run it before they rely on either.
 */
#include "host/sound/Playback.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/al.h>
#include <AL/alext.h>

#include <algorithm>

#include "host/sound/Mixer.h"

namespace kirvane {
namespace {

constexpr double LOUDEST = 16;
constexpr double SLOWEST = 1. / 64, FASTEST = 64;

// Mods choose some of these numbers.
float within(double value, double least, double most) {
  // A NaN fails the comparison and comes out as the least, so OpenAL is never given one.
  return static_cast<float>(value > least ? std::min(value, most) : least);
}

int ask(ALuint voice, ALenum what) {
  ALint answer = 0;
  alGetSourcei(voice, what, &answer);
  return answer;
}

}  // namespace

bool Playback::play() {
  if (playing()) return true;
  if (!Mixer::shared().works()) return false;
  // A paused playback still has its pieces and goes on with them; only an empty list is filled
  // from the start.
  if (pieces_.empty()) prepareStart();
  refill();
  return takeVoice();
}

void Playback::pause() {
  // The offset is lost with the source, so it is read into heard_ first.
  settle();
  releaseVoice();
}

void Playback::stop() {
  releaseVoice();
  pieces_.clear();
  heard_ = 0;
}

void Playback::rewind() {
  const bool sounding = playing();
  stop();
  if (sounding) play();
}

bool Playback::playing() {
  settle();
  return voice_ != 0;
}

double Playback::position() {
  settle();
  if (pieces_.empty()) return 0;
  // The place is counted in frames of the sound, so the pitch has no part in it. A first piece
  // that starts at 2 s, with 22050 frames heard at a rate of 44100, gives 2.5.
  return pieces_.front().startsAt + static_cast<double>(heard_) / pieces_.front().data->rate();
}

void Playback::setManner(const Manner& manner) {
  settle();
  const bool otherTake = std::exchange(manner_, manner).secondTake != manner.secondTake;
  if (!voice_) return;
  if (!otherTake) return applyManner();
  // The other take needs other buffers. As settle has just noted the frame, the new voice goes on
  // from the same place.
  releaseVoice();
  takeVoice();
}

void Playback::settle() {
  if (!voice_) return;
  // The state is asked before the count. The other way round, a piece that ended in between would
  // not be counted, though the voice is dry, and would sound a second time.
  const bool ranDry = ask(voice_, AL_SOURCE_STATE) != AL_PLAYING;
  const int sounded = std::min(ask(voice_, AL_BUFFERS_PROCESSED), pieceCount());
  // A device that has gone calls everything played. What was known before is where the next one goes on.
  if (!Mixer::shared().connected()) return;

  for (int count = 0; count < sounded; count++) {
    alSourceUnqueueBuffers(voice_, 1, &pieces_.front().buffer);
    alDeleteBuffers(1, &pieces_.front().buffer);
    pieces_.pop_front();
  }
  // OpenAL counts the offset from the first buffer still queued, so it is read after the played
  // ones are gone.
  heard_ = ranDry ? 0 : ask(voice_, AL_SAMPLE_OFFSET);
  if (!ranDry) return refill();
  // A voice that ran dry may still have more to play, if refill finds some. If not, takeVoice
  // meets an empty list and the playback has ended.
  releaseVoice();
  refill();
  takeVoice();
}

void Playback::add(std::shared_ptr<const SoundData> data, double startsAt, SoundData secondTake) {
  if (data->frames() == 0) return;
  pieces_.push_back({std::move(data), startsAt, std::move(secondTake)});
  if (voice_) upload(pieces_.back());
}

bool Playback::takeVoice() {
  if (pieces_.empty()) return false;
  // Clears any older error, so that the check below speaks of alGenSources alone.
  alGetError();
  alGenSources(1, &voice_);
  if (alGetError() != AL_NO_ERROR) {
    voice_ = 0;
    return false;
  }
  Mixer::shared().enter(this);
  // Left stays left: nothing of ours stands in a room.
  alSourcei(voice_, AL_DIRECT_CHANNELS_SOFT, AL_TRUE);
  // OpenAL caps the gain of a source at 1 unless this is raised.
  alSourcef(voice_, AL_MAX_GAIN, LOUDEST);
  applyManner();
  for (Piece& piece : pieces_) upload(piece);
  if (heard_ > 0) alSourcei(voice_, AL_SAMPLE_OFFSET, heard_);
  alSourcePlay(voice_);
  return true;
}

void Playback::releaseVoice() {
  if (!voice_) return;
  // The source goes first, since OpenAL refuses to delete a buffer that is still queued.
  alDeleteSources(1, &voice_);
  voice_ = 0;
  for (Piece& piece : pieces_) alDeleteBuffers(1, &piece.buffer);
  Mixer::shared().leave(this);
}

void Playback::upload(Piece& piece) const {
  const SoundData& data = manner_.secondTake && piece.secondTake.frames() > 0 ? piece.secondTake : *piece.data;
  alGenBuffers(1, &piece.buffer);
  alBufferData(piece.buffer, data.channels() == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16, data.samples().data(),
               static_cast<ALsizei>(data.samples().size_bytes()), data.rate());
  alSourceQueueBuffers(voice_, 1, &piece.buffer);
}

void Playback::applyManner() const {
  alSourcef(voice_, AL_GAIN, within(manner_.volume, 0, LOUDEST));
  alSourcef(voice_, AL_PITCH, within(manner_.pitch, SLOWEST, FASTEST));
  // Only a playback whose single piece is the whole sound may loop in the voice. A stream would
  // repeat just the pieces it has queued.
  alSourcei(voice_, AL_LOOPING, manner_.looping && loopsInVoice());
  if (manner_.highGain >= 1) return alSourcei(voice_, AL_DIRECT_FILTER, AL_FILTER_NULL);

  // The voice keeps a copy of the filter's settings.
  ALuint filter = 0;
  alGenFilters(1, &filter);
  alFilteri(filter, AL_FILTER_TYPE, AL_FILTER_LOWPASS);
  alFilterf(filter, AL_LOWPASS_GAINHF, within(manner_.highGain, 0, 1));
  alSourcei(voice_, AL_DIRECT_FILTER, static_cast<ALint>(filter));
  alDeleteFilters(1, &filter);
}

}  // namespace kirvane
