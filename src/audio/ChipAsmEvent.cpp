/*
 * Turns one event of a score into the bytes of a chip command. assembleEvent finds the command by
 * the first keyword that the event has, and passes that keyword's value on to a small function
 * that checks the ranges and packs the bits. Commands that jump return a target beside their
 * bytes, and the caller leaves room for the address. Every mistake raises Error without a place,
 * which the caller adds.
 */
#include "audio/ChipAsmEvent.h"

#include <algorithm>
#include <cmath>

#include "audio/chip/Gen1Commands.h"
#include "audio/chip/Program.h"
#include "base/text/Format.h"

namespace kirvane {
namespace {

using namespace chip::gen1;
using Bytes = std::vector<int>;

// A value that is no number becomes NaN, which differs from its own floor, so it fails the integer
// check just as 2.5 does.
int checked(const Value& value, const char* what, int least, int most) {
  const double number = value.number(NAN);
  if (number != std::floor(number)) throw Error(formatText("%s must be an integer, got %s", what, value));
  if (number < least || number > most) throw Error(formatText("%s out of range %d-%d: %d", what, least, most, number));
  return value.integer();
}

// The fields of an event, or of the record that its command holds.
class Fields {
 public:
  Fields(const Value& record, const char* what) : record_(record) {
    if (record_.absent()) throw Error(formatText("%s must be a table", what));
  }
  Value get(const Name& key) const { return record_.get(key); }
  // A field that is absent or false gives `usual`, which is not checked against the range. `what`
  // replaces the key in messages.
  int number(const Name& key, int least, int most, int usual = 0, const char* what = nullptr) const {
    return get(key).truthy() ? checked(get(key), what ? what : key.text(), least, most) : usual;
  }
  // Lengths of 1 to 16 are stored as 0 to 15 to fit in four bits; without `len` the length is 1.
  int lengthBits() const { return number("len"_n, 1, 16, 1) - 1; }
  int envelope() const {
    const int volume = number("volume"_n, 0, 15);
    return packEnvelope(volume, number("fade"_n, -7, 7));
  }
  // An explicit pitch wins over a note name, and the name is then not looked at.
  int pitch() const {
    if (!get("pitch"_n).absent()) return checked(get("pitch"_n), "pitch", 0, 11);
    if (get("note"_n).kind() != Kind::text) throw Error("note must be a name or an explicit pitch");
    const std::optional<int> named = pitchNamed(get("note"_n).text());
    if (!named) throw Error(formatText("unknown note %q", get("note"_n)));
    return *named;
  }

 private:
  Table record_;
};

// `value` is what stands under the keyword, and `fields` is the whole event. A note finds its
// `len` beside the keyword, while a slide or a vibrato keeps its settings in the record under it.
struct Event {
  Value value;  // under the command's key
  Fields fields;
  int hardware;
};

AssembledEvent note(const Event& event) {
  if (event.hardware == chip::NOISE_CHANNEL) throw Error("channel 4 plays drums, not notes");
  const int pitch = event.fields.pitch();
  // Pitch in the high four bits, length in the low ones: pitch 4 with len 8 gives 0x47.
  return {{pitch << 4 | event.fields.lengthBits()}};
}

AssembledEvent rest(const Event& event) {
  // Both {rest = true, len = 4} and {rest = 4} give REST | 3.
  return {{REST | (event.value.isTrue() ? event.fields.lengthBits() : checked(event.value, "len", 1, 16) - 1)}};
}

AssembledEvent drum(const Event& event) {
  if (event.hardware != chip::NOISE_CHANNEL) throw Error("drums only play on channel 4");
  const int id = checked(event.value, "drum", 0, 255), length = event.fields.lengthBits();
  // A low id fits in the high four bits of a single byte. From NEAR_DRUMS on, the id needs a byte
  // of its own after the command.
  return {id < NEAR_DRUMS ? Bytes{id << 4 | length} : Bytes{FAR_DRUM | length, id}};
}

// The operand depends on the hardware: the noise channel takes none, the wave channel a level and
// an instrument, and the others an envelope. Level 1 with instrument 5 gives 0x15.
AssembledEvent noteType(const Event& event) {
  const Fields type(event.value, "notetype");
  const int command = NOTE_TYPE | type.number("speed"_n, 0, 15, 12);
  if (event.hardware == chip::NOISE_CHANNEL) return {{command}};
  if (event.hardware != chip::WAVE_CHANNEL) return {{command, type.envelope()}};
  const int level = type.number("waveLevel"_n, 0, 3);
  return {{command, level << 4 | type.number("waveInstrument"_n, 0, 15)}};
}

AssembledEvent vibrato(const Event& event) {
  const Fields shape(event.value, "vibrato");
  const int delay = shape.number("delay"_n, 0, 255, 0, "vibrato delay");
  const int depth = shape.number("depth"_n, 0, 15, 0, "vibrato depth");
  return {{VIBRATO, delay, depth << 4 | shape.number("rate"_n, 0, 15, 0, "vibrato rate")}};
}

AssembledEvent slide(const Event& event) {
  const Fields to(event.value, "slide");
  const int length = to.number("len"_n, 0, 255, 0, "slide len");
  const int octave = to.number("octave"_n, 1, 8, 4, "slide octave");
  // Octaves are stored counting down from 8, so octave 3 with pitch 7 gives 0x57.
  return {{SLIDE, length, (8 - octave) << 4 | to.pitch()}};
}

AssembledEvent dutyPattern(const Event& event) {
  const Table duties(event.value);
  if (duties.absent()) throw Error("dutyPattern must be a list");
  int packed = 0;
  // Two bits for each duty, the first one highest: 0, 1, 2, 3 pack to 0x1B. A list with fewer than
  // four raises, and entries after the fourth are not read.
  for (int at = 1; at <= 4; at++) packed = packed << 2 | checked(duties.get(at), "dutyPattern", 0, 3);
  return {{DUTY_PATTERN, packed}};
}

AssembledEvent tempo(const Event& event) {
  const int value = checked(event.value, "tempo", 0, 0xFFFF);
  // High byte first, unlike addresses and frequencies: 320 gives 1, 64.
  return {{TEMPO, value >> 8, value & 0xFF}};
}

AssembledEvent loop(const Event& event) {
  const Fields back(event.value, "loop");
  // `to` is a label or an event number. It is not checked here, since it may name an event that is
  // still to come.
  return {{LOOP, back.number("count"_n, 0, 255, 0, "loop count")}, back.get("to"_n)};
}

AssembledEvent squareNote(const Event& event) {
  const Fields row(event.value, "squareNote");
  const int frequency = row.number("frequency"_n, 0, 2047);
  // The frequency has eleven bits and goes low byte first: 1750, or 0x6D6, gives D6 06.
  return {{EFFECT_ROW | row.lengthBits(), row.envelope(), frequency & 0xFF, frequency >> 8}};
}

AssembledEvent noiseNote(const Event& event) {
  const Fields row(event.value, "noiseNote");
  return {{EFFECT_ROW | row.lengthBits(), row.envelope(), row.number("parameter"_n, 0, 255)}};
}

AssembledEvent pitchSweep(const Event& event) {
  const Fields sweep(event.value, "pitchSweep");
  const int pace = sweep.number("pace"_n, 0, 7, 0, "sweep pace");
  const int shift = sweep.number("shift"_n, 0, 7, 0, "sweep shift");
  // The shifts bind tighter than the bars, and `subtract` becomes bit 3: pace 2 with subtract and
  // shift 3 gives 0x2B.
  return {{SWEEP, pace << 4 | sweep.get("subtract"_n).truthy() << 3 | shift}};
}

// For commands without operands; the value under the keyword is ignored.
template <int COMMAND>
AssembledEvent bare(const Event&) {
  return {{COMMAND}};
}

struct Keyword {
  Name key;
  AssembledEvent (*assemble)(const Event&);
};

// An event is the first of these that it has a field for.
constexpr Keyword KEYWORDS[] = {
    {"label"_n, [](const Event& event) { return AssembledEvent{.label = event.value}; }},
    {"note"_n, note},
    {"pitch"_n, note},
    {"rest"_n, rest},
    {"drum"_n, drum},
    {"notetype"_n, noteType},
    {"octave"_n,
     [](const Event& event) { return AssembledEvent{{OCTAVE + 8 - checked(event.value, "octave", 1, 8)}}; }},
    {"perfectPitch"_n, bare<PERFECT_PITCH>},
    {"vibrato"_n, vibrato},
    {"slide"_n, slide},
    {"duty"_n,
     [](const Event& event) {
       return AssembledEvent{{DUTY, checked(event.value, "duty", 0, 3)}};
     }},
    {"dutyPattern"_n, dutyPattern},
    {"tempo"_n, tempo},
    {"pan"_n,
     [](const Event& event) {
       return AssembledEvent{{PAN, checked(event.value, "pan", 0, 255)}};
     }},
    {"executeMusic"_n, bare<EXECUTE_MUSIC>},
    {"call"_n,
     [](const Event& event) {
       // The subroutine's name is the target, and linkedAt writes its address after the CALL byte.
       return AssembledEvent{{CALL}, event.value};
     }},
    {"ret"_n, bare<RETURN>},
    {"loop"_n, loop},
    {"squareNote"_n, squareNote},
    {"noiseNote"_n, noiseNote},
    {"pitchSweep"_n, pitchSweep},
};

}  // namespace

// The order of KEYWORDS settles events with several keywords: one with both `note` and `rest` is a
// note, and its `rest` is ignored without a message.
AssembledEvent assembleEvent(const Value& event, int hardware) {
  const Fields fields(event, "event");
  for (const Keyword& keyword : KEYWORDS)
    if (const Value value = fields.get(keyword.key); !value.absent())
      return keyword.assemble({value, fields, hardware});
  throw Error("no command in event");
}

}  // namespace kirvane
