/*
 * Assembles a score into one blob of chip code with a start address for each channel. Every
 * channel gets a ChannelAssembly, which collects the bytes of its program and then of its
 * subroutines, and leaves two-byte gaps where an address belongs. Targets may lie further on, so
 * the gaps are filled by linkedAt once all of the channel is there and its place in the blob is
 * known. Mistakes raise Error with the channel and, where there is one, the event.
 */
#include "audio/ChipAsm.h"

#include <algorithm>

#include "audio/ChipAsmEvent.h"
#include "audio/chip/Gen1Commands.h"
#include "audio/chip/Program.h"
#include "base/text/Format.h"

namespace kirvane {
namespace {

// True when the last event is a return or a loop with count 0, after which nothing runs on. An
// empty list has no such event, so it is given a RETURN.
bool endsItself(const Table& events) {
  const Table last = events.table(events.length());
  if (last.get("ret"_n).truthy()) return true;
  const Table loop = last.table("loop"_n);
  return !loop.absent() && loop.get("count"_n).number() == 0;
}

// One channel's bytes: its program, then its subroutines.
class ChannelAssembly {
 public:
  ChannelAssembly(int index, int hardware) : index_(index), hardware_(hardware) {}

  // Added before the program and outside its offsets, so the score's own events still count from
  // 1. A mistake in it is reported as event 0.
  void addTempo(const Value& tempo) { addEvent(Table::make({{"tempo"_n, tempo}}), 0); }

  void addProgram(const Table& events) {
    for (int index = 1; index <= events.length(); index++) {
      // offsets[index - 1] is where event `index` begins, which is what a loop to an event number
      // looks up.
      lists_.back().offsets.push_back(size());
      addEvent(events.get(index), index);
    }
    if (!endsItself(events)) bytes_.push_back(static_cast<char>(chip::gen1::RETURN));
  }

  void addSubroutines(const Table& subroutines) {
    auto entries = subroutines.entries();
    // Sorted by name, so that the bytes do not depend on the order in which the table gives its
    // entries.
    std::ranges::sort(entries, {}, [](const auto& entry) { return entry.first.shown(); });
    for (const auto& [name, events] : entries) {
      // The name becomes a label like any other, set before the events go in, so that a call lands
      // on the first of them.
      labels_.set(name, size());
      lists_.push_back({formatText("subroutine %q ", name)});
      addProgram(Table(events));
    }
  }

  // Works on a copy and leaves the gaps in bytes_ as they are. Addresses go in low byte first:
  // offset 0x25 in a channel placed at 0x4000 gives 0x4025, stored as 25 40.
  std::string linkedAt(int address) const {
    std::string linked = bytes_;
    for (const EventList& list : lists_) {
      for (const Reference& reference : list.references) {
        const int target = address + offsetOf(list, reference);
        linked[reference.at] = static_cast<char>(target & 0xFF);
        linked[reference.at + 1] = static_cast<char>(target >> 8);
      }
    }
    return linked;
  }

 private:
  struct Reference {
    // `at` is the position of the gap in bytes_, and `event` is for messages.
    int at, event;
    Value target;  // a label, or the number of an event in the same list
  };
  struct EventList {
    std::string scope;  // for messages
    std::vector<int> offsets;
    std::vector<Reference> references;
  };

  int size() const { return static_cast<int>(bytes_.size()); }

  [[noreturn]] void fail(const EventList& list, int event, const std::string& why) const {
    throw Error(formatText("ChipAsm: channel %d %sevent %d: %s", index_, list.scope, event, why));
  }

  // Catches what assembleEvent raises, which knows only the event's content, and adds the channel,
  // the subroutine and the event's number.
  void addEvent(const Value& event, int index) try {
    const AssembledEvent made = assembleEvent(event, hardware_);
    // Set before the bytes are appended, so the label names the place where the next event begins.
    if (!made.label.absent()) labels_.set(made.label, size());
    bytes_.append(made.bytes.begin(), made.bytes.end());
    if (!made.target) return;
    // size() now lies just past the command's own bytes, which is where the two zero bytes of the
    // gap go.
    lists_.back().references.push_back({size(), index, *made.target});
    bytes_.append(2, 0);
  } catch (const Error& mistake) {
    fail(lists_.back(), index, mistake.what());
  }

  // Labels are shared by the whole channel, but an event number counts only within the list that
  // holds the reference. In a list of three events, 3 is found, while 4 and 2.5 raise.
  int offsetOf(const EventList& list, const Reference& reference) const {
    const Value& target = reference.target;
    if (target.kind() != Kind::number) {
      const Value offset = labels_.get(target);
      if (offset.absent()) fail(list, reference.event, formatText("unknown label %q", target.shown()));
      return offset.integer();
    }
    const int event = target.integer();
    if (event != target.number() || event < 1 || event > std::ssize(list.offsets))
      fail(list, reference.event, formatText("loop target event %d does not exist", target));
    return list.offsets[event - 1];
  }

  int index_, hardware_;
  std::string bytes_;
  // Starts with one list, the main program's, so that lists_.back() is valid from the first event
  // on.
  std::vector<EventList> lists_{1};
  Table labels_ = Table::make();
};

// Without `hw` a channel takes the hardware of its own position, so a fifth channel must name one.
int hardwareOf(const Table& channel, int index) {
  const Value given = channel.get("hw"_n).truthy() ? channel.get("hw"_n) : Value(index);
  const int hardware = given.integer();
  if (hardware != given.number() || hardware < 1 || hardware > 4)
    throw Error(formatText("ChipAsm: channel %d: hw must be 1-4", index));
  return hardware;
}

Table segmentsOf(const Value& id, const Table& rows) {
  Table segments = Table::make();
  int64_t ticks = 0;
  for (int at = 1; at <= rows.length(); at++) {
    const Table row = rows.table(at);
    if (row.absent()) throw Error(formatText("ChipAsm: drum %s row %d must be a table", id, at));
    const auto field = [&](const Name& name, int usual) { return row.get(name).truthy() ? row.get(name) : usual; };
    const double frames = field("len"_n, 1).number();
    // Written as a negation so that NaN is refused as well.
    if (!(frames >= 1 && frames <= 16))
      throw Error(formatText("ChipAsm: drum %s row %d: len out of range 1-16", id, at));
    // `start` gets the ticks from before this row, and `ticks` moves on to its end. Rows of 2 and
    // 3 frames run from 0 to 2 and from 2 to 5. Snapping the running total, not each length, keeps
    // rounding from adding up and makes each row start where the last one ended.
    const int64_t start = std::exchange(ticks, ticks + static_cast<int>(frames * chip::FRAME_TICKS));
    segments.append(Table::make({{"startSample"_n, chip::snap(start)},
                                 {"endSample"_n, chip::snap(ticks)},
                                 {"volume"_n, field("volume"_n, 0)},
                                 {"fade"_n, field("fade"_n, 0)},
                                 {"parameter"_n, field("parameter"_n, 0)}}));
  }
  return segments;
}

Table drumsOf(const Table& rowsById) {
  if (rowsById.absent()) return {};
  Table drums = Table::make();
  for (const auto& [id, rows] : rowsById.entries()) drums.set(id, segmentsOf(id, Table(rows)));
  return drums;
}

Table assemble(const Table& score, int firstNumber, const Value& tempo) {
  const Table channels = score.table("channels"_n);
  Table starts = Table::make();
  std::string blob;
  for (int index = 1; index <= channels.length(); index++) {
    const Table channel = channels.table(index);
    const int hardware = hardwareOf(channel, index);
    ChannelAssembly assembly(index, hardware);
    if (index == 1 && tempo.truthy()) assembly.addTempo(tempo);
    assembly.addProgram(channel.table("program"_n));
    assembly.addSubroutines(channel.table("subroutines"_n));

    // Taken before this channel's bytes are appended: it begins where the previous one ended.
    const int address = chip::BANK_START + static_cast<int>(blob.size());
    // Songs count from 1 and effects from 5, so hardware channel 3 is number 3 in a song and 7 in
    // an effect.
    starts.append(Table::make({{"number"_n, firstNumber + hardware - 1}, {"address"_n, address}}));
    blob += assembly.linkedAt(address);
    // The limit holds for all channels together; the message names the one that went past it.
    if (blob.size() > chip::LONGEST_PROGRAM)
      throw Error(formatText("ChipAsm: channel %d: the program is longer than %d bytes", index, chip::LONGEST_PROGRAM));
  }
  const Value engine = score.get("engine"_n);
  return Table::make({{"chip"_n, Table::make({{"blob"_n, blob},
                                              {"channels"_n, starts},
                                              {"waves"_n, score.get("waves"_n)},
                                              {"drums"_n, drumsOf(score.table("drums"_n))},
                                              {"engine"_n, engine.truthy() ? engine : 1}})}});
}

}  // namespace

Table ChipAsm::song(const Table& score) {
  return assemble(score, 1, score.get("tempo"_n));
}

// The score's `tempo` is not read here. An effect that needs one has to put a tempo event in its
// program.
Table ChipAsm::sfx(const Table& score) {
  return assemble(score, 5, {});
}

}  // namespace kirvane
