/*
 * Fetches a line by its label, finds the slots in it and fills them by name or in order. The
 * fallback goes through Strings instead, when the line is missing or the number of values does not
 * fit its slots.
 */
#include "core/RomText.h"

#include <algorithm>

#include "core/Strings.h"

namespace kirvane {

namespace {

struct Slot {
  size_t start, end;
};

// The outermost braces that have a partner.
std::vector<Slot> slotsOf(std::string_view line) {
  std::vector<Slot> slots;
  std::vector<size_t> open;
  for (size_t at = 0; at < line.size(); at++) {
    if (line[at] == '{') open.push_back(at);
    // An outer pair closes after the inner ones and removes them: "{a{b}c}" first yields "{b}",
    // then only the whole. So slots never overlap and stand in the order of the line, which fill
    // relies on.
    if (line[at] != '}' || open.empty()) continue;
    while (!slots.empty() && slots.back().start > open.back()) slots.pop_back();
    slots.push_back({open.back(), at + 1});
    open.pop_back();
  }
  return slots;
}

// Puts what `valueOf` gives for a slot into its place; an absent value leaves the slot.
template <class ValueOf>
std::string fill(const std::string& line, const std::vector<Slot>& slots, ValueOf valueOf) {
  std::string filled;
  size_t at = 0;
  for (const Slot& slot : slots) {
    const std::string text = line.substr(slot.start, slot.end - slot.start);
    const Value value = valueOf(text);
    filled += line.substr(at, slot.start - at) + (value.absent() ? text : value.shown());
    at = slot.end;
  }
  return filled + line.substr(at);
}

bool boxFills(std::string_view slot) {
  return slot == "{PLAYER}" || slot == "{RIVAL}";
}

}  // namespace

std::string romText(const Table& data, const std::string& label, std::string_view fallback, const Values& values) {
  const Table record(values[0]);
  const bool named = values.size() == 1 && !record.absent();
  const Value found = data.table("text"_n).get(Value(label));
  // A record cannot fill the fallback's places by order, so it is not passed on.
  if (found.kind() != Kind::text) return Strings::get(fallback, named ? Values{} : values);

  const std::string line = found.text();
  if (values.empty()) return line;
  const std::vector<Slot> slots = slotsOf(line);
  if (named)
    return fill(line, slots, [&](const std::string& slot) {
      const Value whole = record.get(Value(slot));
      // The key with its braces goes first, then the bare one: "{NAME}" before "NAME".
      return whole.absent() ? record.get(Value(slot.substr(1, slot.size() - 2))) : whole;
    });

  const size_t left = std::count_if(slots.begin(), slots.end(), [&](const Slot& slot) {
    return boxFills(std::string_view(line).substr(slot.start, slot.end - slot.start));
  });
  // "{PLAYER} got {ITEM}" has two slots, one of which the text box can fill. Two values fill both,
  // one value fills only {ITEM}, and three bring the fallback.
  const bool fillAll = values.size() == slots.size();
  if (!fillAll && values.size() != slots.size() - left) return Strings::get(fallback, values);
  size_t next = 0;
  // `next` moves on only at a slot that takes a value, and the counts checked above keep it within
  // `values`.
  return fill(line, slots,
              [&](const std::string& slot) { return fillAll || !boxFills(slot) ? values[next++] : Value(); });
}

}  // namespace kirvane
