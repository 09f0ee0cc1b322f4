/*
 * Translates the words of one channel into the bytes of its track while counting the steps they
 * last. The method write() runs the lines through read() and word(), which hand each word to the
 * method for its kind, then closes the stream and appends the phrases it called. Octave, note
 * length and envelope carry over from word to word, and the octave is forgotten wherever playback
 * may arrive by a jump. Pointers are offsets from the track's start and are listed for
 * Track::placedAt. The length is meant to be read after write().
 */
#include "sound/TrackWriter.h"

#include <algorithm>
#include <cmath>

#include "audio/chip/Gen1Commands.h"
#include "audio/chip/Program.h"

namespace kirvane::cartridge {
namespace {

using chip::gen1::packEnvelope;
using chip::gen1::pitchNamed;
// A length less one has to fit half a byte.
constexpr int LONGEST_NOTE = 16;

std::vector<std::string> splitAtCommas(std::string_view text) {
  // Starts with one part, so there is always one more part than commas, and empty ones are kept.
  // The settings are told apart by this count.
  std::vector<std::string> parts(1);
  for (char letter : text) letter == ',' ? void(parts.emplace_back()) : parts.back().push_back(letter);
  return parts;
}

const Line& phraseNamed(const Section& section, const std::string& name, const Line& user) {
  for (const Line& line : section.lines)
    if (line.word(0) == "phrase" && line.word(1) == name) return line;
  user.fail("there is no phrase " + name);
}

}  // namespace

std::string TrackWriter::Length::shown() const {
  return std::to_string(whole) + " steps" + (loopsFrom ? " and loops from step " + std::to_string(*loopsFrom) : "") +
         (secondStart ? " and has its second start at step " + std::to_string(*secondStart) : "");
}

TrackWriter::TrackWriter(const Section& section, const Score::Instruments& instruments, Pace pace, int hardware)
    : section_(section),
      instruments_(instruments),
      commands_(CommandSet::of(instruments.generation)),
      codes_(commands_.codes()),
      pace_(pace),
      track_{hardware} {}

Track TrackWriter::write(const std::vector<Line>& lines) {
  begin();
  // Kept out of begin() because the word \"again\" repeats that in mid-stream, where a second
  // toggle would switch the drums off.
  if (pace_.speed && track_.hardware == chip::NOISE_CHANNEL) put(commands_.takeUpDrums());
  for (const Line& line : lines) read(line, 1);
  if (!repeats_.empty()) lines.back().fail("a ( is never closed");
  if (loop_) {
    // A count of 0 loops for ever, so no end command is needed behind it.
    put({codes_.loop, 0});
    putPointer(loop_->offset);
  } else {
    put({codes_.end});
  }
  // Phrases come behind the loop or end, where the channel's own playback cannot run into them.
  writePhrases();
  return track_;
}

// A tempo marks a song, a speed alone an effect written in notes, and neither an effect of raw
// rows, which needs no opening. The tempo goes high byte first, unlike pointers. Noise gets its
// note type here since it has no voice to bring one along.
void TrackWriter::begin() {
  if (pace_.tempo)
    put({codes_.tempo, *pace_.tempo >> 8, *pace_.tempo & 0xFF});
  else if (pace_.speed)
    put({codes_.executeMusic});
  if (pace_.speed && track_.hardware == chip::NOISE_CHANNEL) put(commands_.noteType(*pace_.speed));
}

void TrackWriter::read(const Line& line, size_t from) {
  line_ = &line;
  for (const std::string& one : line.from(from)) word(one);
}

void TrackWriter::word(const std::string& word) {
  const std::string_view text = word;
  if (word == "|") {
    // Steps count from the start of the channel, or of the phrase while one is read. With 16 steps
    // to a bar, a bar line at 32 passes and one at 30 fails; without a bar setting every bar line
    // fails.
    if (pace_.stepsPerBar == 0 || length_.whole % pace_.stepsPerBar != 0)
      line_->fail("a bar ends at step " + std::to_string(length_.whole));
  } else if (word == "loop") {
    loop_ = mark();
    length_.loopsFrom = length_.whole;
  } else if (word == "again") {
    // The offset is taken before begin(), so that playback starting here meets the tempo and note
    // type too.
    track_.secondStart = mark().offset;
    length_.secondStart = length_.whole;
    begin();
  } else if (word == "(") {
    repeats_.push_back(mark());
  } else if (word.starts_with(')')) {
    endRepeat(text.substr(1));
  } else if (word.starts_with('>')) {
    call(word.substr(1));
  } else if (const size_t equals = word.find('='); equals != word.npos) {
    setting(text.substr(0, equals), splitAtCommas(text.substr(equals + 1)));
  } else {
    const size_t colon = word.find(':');
    sound(text.substr(0, colon), colon == word.npos ? "" : text.substr(colon + 1));
  }
}

void TrackWriter::sound(std::string_view what, std::string_view length) {
  // A length holds until another is given: in \"C4:8 D4\" both notes last 8 steps.
  if (!length.empty()) noteLength_ = line_->numberIn(length, 1, LONGEST_NOTE);
  if (noteLength_ == 0) line_->fail("the first note needs a length");
  length_.whole += noteLength_;
  if (!pace_.speed) return effectRow(what);
  // Multiplies out to frames: at 180 steps a minute a step takes 20 frames, so 16 of them come to
  // about 320, too many for the second engine's 254. Effects have no tempo and pass with 0.
  if (noteLength_ * *pace_.speed * pace_.tempo.value_or(0) / chip::FRAME_TICKS > commands_.longestFrames())
    line_->fail("at this tempo the engine cannot hold a note for " + std::to_string(noteLength_) + " steps");
  if (what == "-") return put(commands_.rest(noteLength_));
  if (track_.hardware != chip::NOISE_CHANNEL) return musicNote(noteNamed(what));
  put(commands_.drum(position(instruments_.drums, what), noteLength_));
}

void TrackWriter::setting(std::string_view key, const std::vector<std::string>& values) {
  const auto is = [&](std::string_view name, size_t count) { return key == name && values.size() == count; };
  const auto number = [&](size_t at, int least, int most) { return line_->numberIn(values[at], least, most); };
  if (is("voice", 2)) {
    envelope_ = packEnvelope(number(0, 0, 15), number(1, -7, 7));
    // Raw rows carry the envelope themselves, so without a speed it is just kept for effectRow.
    if (pace_.speed) voice(envelope_);
  } else if (is("wave", 2)) {
    const int level = position({"off", "full", "half", "quarter"}, values[1]);
    // The level's place in the list is its code: \"half\" with wave 3 gives 0x23.
    voice(level << 4 | position(instruments_.waves, values[0]));
  } else if (is("duty", 1)) {
    put({codes_.duty, number(0, 0, 3)});
  } else if (is("duty", 4)) {
    put({codes_.dutyPattern, number(0, 0, 3) << 6 | number(1, 0, 3) << 4 | number(2, 0, 3) << 2 | number(3, 0, 3)});
  } else if (is("vibrato", 3)) {
    put({codes_.vibrato, number(0, 0, 255), number(1, 0, 15) << 4 | number(2, 0, 15)});
  } else if (is("sweep", 2)) {
    const int shift = number(1, -7, 7);
    // Bit 3 is the sign of the shift: 2 and -3 give 2 << 4 | 11 = 0x2B.
    put({codes_.sweep, number(0, 0, 7) << 4 | (shift < 0 ? 8 - shift : shift)});
  } else if (is("slide", 1)) {
    const Note target = noteNamed(values[0]);
    put(commands_.slide(target.pitch, engineOctave(target)));
  } else if (is("pan", 1)) {
    put({codes_.pan, number(0, 0, 255)});
  } else {
    line_->fail("there is no setting " + std::string(key) + " of so many values");
  }
}

void TrackWriter::voice(int packed) {
  put(commands_.noteType(pace_.speed.value_or(1)));
  put({packed});
}

void TrackWriter::musicNote(Note note) {
  const int octave = engineOctave(note);
  // An octave is spelled out when it changes, or when octave_ was cleared and the engine's own is
  // not known.
  if (std::exchange(octave_, octave) != octave) put(commands_.octave(octave));
  put(commands_.note(note.pitch, noteLength_));
}

void TrackWriter::effectRow(std::string_view what) {
  if (what == "-") return put(commands_.effectRest(noteLength_, track_.hardware == chip::NOISE_CHANNEL));
  put(commands_.effectRow(noteLength_, envelope_));
  if (track_.hardware == chip::NOISE_CHANNEL) return put({line_->numberIn(what)});
  const Note note = noteNamed(what);
  // Pitch 9 in engine octave 3 is 440 Hz, which gives 2048 - 297.9, rounded to 1750 = 0x6D6 and
  // stored as D6 06.
  const double hertz = 440 * std::exp2((note.pitch - 9) / 12. + engineOctave(note) - 3);
  const auto frequency = static_cast<int>(std::lround(2048 - 131072 / hertz));
  put({frequency & 0xFF, frequency >> 8});
}

void TrackWriter::call(const std::string& phrase) {
  if (inPhrase_) line_->fail("a phrase cannot call another");
  // A throwaway writer reads the phrase for its length, needed now for the bar lines, though its
  // bytes follow at the end. It starts with no note length, so the first note of a phrase must
  // give its own.
  TrackWriter measure(section_, instruments_, pace_, track_.hardware);
  measure.inPhrase_ = true;
  measure.read(phraseNamed(section_, phrase, *line_), 2);
  length_.whole += measure.length_.whole;
  put({codes_.call});
  // Remembers where the empty pointer lies, for writePhrases to fill in.
  calls_[phrase].push_back(track_.bytes.size());
  putPointer(0);
  // The phrase may leave the engine in another octave.
  octave_.reset();
}

void TrackWriter::endRepeat(std::string_view times) {
  if (repeats_.empty()) line_->fail("a ) has no (");
  const int count = line_->numberIn(times, 2);
  const Mark start = repeats_.back();
  repeats_.pop_back();
  put({codes_.loop, count});
  putPointer(start.offset);
  // The body is already counted once: from step 8 to 24, played 3 times, it adds 16 * 2 for a
  // total of 56.
  length_.whole += (length_.whole - start.steps) * (count - 1);
}

void TrackWriter::writePhrases() {
  // Each phrase counts its bar lines from 0, so the channel's own length is put aside and restored
  // for the caller. A phrase called several times is written once and all its calls are pointed at
  // it.
  const Length played = length_;
  for (const auto& [name, places] : calls_) {
    const int offset = mark().offset;
    for (size_t at : places) {
      track_.bytes[at] = offset & 0xFF;
      track_.bytes[at + 1] = offset >> 8;
    }
    length_ = {};
    read(phraseNamed(section_, name, section_.heading), 2);
    put({codes_.end});
  }
  length_ = played;
}

TrackWriter::Mark TrackWriter::mark() {
  // A marked place can be reached from elsewhere with another octave set, so the next note must
  // spell its own.
  octave_.reset();
  return {static_cast<int>(track_.bytes.size()), length_.whole};
}

TrackWriter::Note TrackWriter::noteNamed(std::string_view name) const {
  // The last character is the octave and the rest the pitch. The test for an empty name keeps
  // size() - 1 from wrapping round.
  const std::optional<int> pitch = name.empty() ? std::nullopt : pitchNamed(name.substr(0, name.size() - 1));
  if (!pitch) line_->fail(std::string(name) + " is no note");
  return {*pitch, line_->numberIn(name.substr(name.size() - 1), 1, 9)};
}

// The engine's first octave begins two below middle C, and the wave channel sounds another one lower.
int TrackWriter::engineOctave(Note note) const {
  // A written 4 becomes 3 here but stays 4 on the wave channel. Hence a written 1 exists on the
  // wave channel alone, and a written 9 on the others alone.
  const int octave = note.octave - (track_.hardware == chip::WAVE_CHANNEL ? 0 : 1);
  if (octave < 1 || octave > 8) line_->fail("this channel has no octave " + std::to_string(note.octave));
  return octave;
}

int TrackWriter::position(const std::vector<std::string>& names, std::string_view name) const {
  // Wraps the name in a line with the current file and place, so that choice() can report an
  // unknown name where it was written.
  return Line{line_->file, line_->place, "", {std::string(name)}}.choice(0, names);
}

void TrackWriter::putPointer(int offset) {
  // Every pointer must be listed like this, since placedAt moves no others.
  track_.pointers.push_back(track_.bytes.size());
  put({offset & 0xFF, offset >> 8});
}

}  // namespace kirvane::cartridge
