/*
 * Matches patterns by backtracking and calls step as it tests bytes. find tries one start after
 * the other; match walks pattern and subject together and hands captures and repeats to helpers,
 * which call match again for the rest of the pattern. So the end they return is that of the whole
 * match, and null means that another way may be tried. A malformed or too deep pattern throws
 * GivesUp, which find turns into no match.
 */
#include "base/text/PatternSearch.h"

#include <algorithm>
#include <cctype>
#include <utility>

namespace kirvane {

namespace {

// Limits how far calls of match nest; plain items are walked in its loop and cost no level.
constexpr int DEEPEST = 200;
constexpr char ESCAPE = '%';
constexpr size_t POSITION = std::string_view::npos;  // as the length of a capture that is but a place

// A capital turns a class around: %D takes x and not 7. A name outside the table stands for
// itself, as in %. for a point. The bytes are unsigned because the ctype functions aren't defined
// for negative chars.
bool isOfClass(unsigned char letter, unsigned char name) {
  static constexpr std::pair<char, int (*)(int)> CLASSES[] = {{'a', std::isalpha},
                                                              {'c', std::iscntrl},
                                                              {'d', std::isdigit},
                                                              {'g', std::isgraph},
                                                              {'l', std::islower},
                                                              {'p', std::ispunct},
                                                              {'s', std::isspace},
                                                              {'u', std::isupper},
                                                              {'w', std::isalnum},
                                                              {'x', std::isxdigit},
                                                              {'z', [](int code) { return int(code == 0); }}};
  const auto found = std::ranges::find(CLASSES, std::tolower(name), &std::pair<char, int (*)(int)>::first);
  if (found == std::end(CLASSES)) return letter == name;
  return (found->second(letter) != 0) != (std::isupper(name) != 0);
}

// `set` is at its bracket, and `end` behind the closing one.
bool isInSet(unsigned char letter, const char* set, const char* end) {
  const bool excludes = set[1] == '^';
  // The closing bracket is at end - 1. A minus makes a range only with a byte between it and that
  // bracket: [a-] takes a and the minus.
  for (const char* at = set + 1 + excludes; at < end - 1; at++) {
    const auto first = static_cast<unsigned char>(*at);
    if (*at == ESCAPE) {
      if (isOfClass(letter, *++at)) return !excludes;
    } else if (at[1] == '-' && at + 2 < end - 1) {
      at += 2;
      if (first <= letter && letter <= static_cast<unsigned char>(*at)) return !excludes;
    } else if (first == letter) {
      return !excludes;
    }
  }
  return excludes;
}

}  // namespace

PatternSearch::PatternSearch(std::string_view subject, std::string_view pattern, std::function<void()> step)
    : subject_(subject), pattern_(pattern), step_(std::move(step)), anchored_(pattern.starts_with('^')) {
  // match would take the ^ for a plain letter.
  pattern_.remove_prefix(anchored_);
}

std::optional<PatternSearch::Range> PatternSearch::find(size_t from) try {
  // The end of the subject is a start as well, where x* can still match the empty text.
  for (; from <= subject_.size(); from++) {
    // A match leaves its captures counted, and a throw skips the lowering of depth_.
    count_ = depth_ = 0;
    if (const At end = match(subject_.data() + from, pattern_.data()))
      return Range{from, static_cast<size_t>(end - subject_.data())};
    if (anchored_) break;
  }
  return std::nullopt;
} catch (GivesUp) {
  return std::nullopt;
}

void PatternSearch::findAll(double most) {
  size_t from = 0;
  while (most-- > 0) {
    const auto found = find(from);
    if (!found || anchored_) return;
    // An empty match would be found again at the same place, so the search moves on by one: x* in
    // axb matches at 0, 1, 2 and 3.
    from = std::max(found->end, found->begin + 1);
  }
}

PatternSearch::At PatternSearch::match(At at, At item) {
  const At patternEnd = pattern_.data() + pattern_.size(), end = subject_.data() + subject_.size();
  if (++depth_ > DEEPEST) throw GivesUp();
  // Each return goes through here, so that depth_ counts the calls still open and not those
  // already tried.
  const auto left = [this](At result) { return depth_--, result; };
  for (;;) {
    if (item == patternEnd) return left(at);
    if (*item == '(' || *item == ')') return left(matchCapture(at, item));
    if (*item == '$' && item + 1 == patternEnd) return left(at == end ? at : nullptr);
    const char escaped = *item == ESCAPE && item + 1 < patternEnd ? item[1] : 0;
    if (escaped == 'b' || std::isdigit(static_cast<unsigned char>(escaped))) {
      at = escaped == 'b' ? balanced(at, item + 2) : repeated(at, escaped);
      if (!at) return left(nullptr);
      item += escaped == 'b' ? 4 : 2;
      continue;
    }
    const At rest = itemEnd(escaped == 'f' ? item + 2 : item);
    if (escaped == 'f') {
      if (!borders(at, item + 2, rest)) return left(nullptr);
      item = rest;
      continue;
    }
    const char repeats = rest < patternEnd ? *rest : 0;
    // These two test the item themselves, since they may take none of it.
    if (repeats == '*') return left(longest(at, item, rest));
    if (repeats == '-') return left(shortest(at, item, rest));
    const bool fitting = fits(at, item, rest);
    if (repeats == '+') return left(fitting ? longest(at + 1, item, rest) : nullptr);
    if (repeats == '?') {
      if (fitting)
        if (const At found = match(at + 1, rest + 1)) return left(found);
      item = rest + 1;
      continue;
    }
    if (!fitting) return left(nullptr);
    at++;
    item = rest;
  }
}

// Records the bracket, matches the rest and undoes the record on failure, so that the next way
// finds the captures as they were. A closing bracket belongs to the last capture without a length:
// in ((a)b) the first one closes the inner capture. A place has its length at once and is passed
// over.
PatternSearch::At PatternSearch::matchCapture(At at, At item) {
  const At rest = item + 1;
  if (*item == '(') {
    if (count_ == captures_.size()) throw GivesUp();
    const bool isPosition = rest < pattern_.data() + pattern_.size() && *rest == ')';
    captures_[count_++] = {at, isPosition ? std::optional(POSITION) : std::nullopt};
    const At found = match(at, rest + isPosition);
    if (!found) count_--;
    return found;
  }
  size_t open = count_;
  while (open > 0 && captures_[open - 1].length) open--;
  if (open == 0) throw GivesUp();
  captures_[open - 1].length = at - captures_[open - 1].begin;
  const At found = match(at, rest);
  if (!found) captures_[open - 1].length.reset();
  return found;
}

PatternSearch::At PatternSearch::longest(At at, At item, At rest) {
  // With .*c on abcb this runs to 4, fails there and at 3, and finds the c at 2.
  At last = at;
  while (fits(last, item, rest)) last++;
  for (; last >= at; last--)
    if (const At found = match(last, rest + 1)) return found;
  return nullptr;
}

PatternSearch::At PatternSearch::shortest(At at, At item, At rest) {
  // With .-c on acbc the match ends at 2, where longest would reach 4.
  for (;; at++) {
    if (const At found = match(at, rest + 1)) return found;
    if (!fits(at, item, rest)) return nullptr;
  }
}

// `pair` is at the two letters that open and close.
PatternSearch::At PatternSearch::balanced(At at, At pair) const {
  if (pair + 1 >= pattern_.data() + pattern_.size()) throw GivesUp();
  const At end = subject_.data() + subject_.size();
  if (at == end || *at != pair[0]) return nullptr;
  int open = 1;
  while (++at < end) {
    step_();
    // Asked before the opening letter, so that of two equal letters the second closes.
    if (*at == pair[1]) {
      if (--open == 0) return at + 1;
    } else if (*at == pair[0]) {
      open++;
    }
  }
  return nullptr;
}

PatternSearch::At PatternSearch::repeated(At at, char number) const {
  // For %0 this wraps to a huge number, which gives up below.
  const size_t which = number - '1';
  if (which >= count_ || !captures_[which].length) throw GivesUp();
  const auto [begin, length] = captures_[which];
  const size_t left = subject_.data() + subject_.size() - at;
  // The length of a place exceeds whatever is left, so a reference to one doesn't match.
  return *length <= left && std::equal(begin, begin + *length, at) ? at + *length : nullptr;
}

bool PatternSearch::borders(At at, At set, At rest) const {
  if (*set != '[') throw GivesUp();
  // Outside the subject counts as a zero byte, so %f[%w] can match at the very start and %f[%W] at
  // the very end.
  const char before = at == subject_.data() ? 0 : at[-1];
  const char here = at == subject_.data() + subject_.size() ? 0 : *at;
  return !isInSet(before, set, rest) && isInSet(here, set, rest);
}

PatternSearch::At PatternSearch::itemEnd(At item) const {
  const At end = pattern_.data() + pattern_.size();
  if (item >= end) throw GivesUp();
  if (*item == ESCAPE) {
    if (item + 1 == end) throw GivesUp();
    return item + 2;
  }
  if (*item != '[') return item + 1;
  At at = item + 1;
  if (at < end && *at == '^') at++;
  do {  // a bracket that comes first is one of the set
    if (at >= end) throw GivesUp();
    // An escape that ends the pattern steps past it; the loop then goes round again to give up
    // instead of reading there.
    at += *at == ESCAPE ? 2 : 1;
  } while (at >= end || *at != ']');
  return at + 1;
}

bool PatternSearch::fits(At at, At item, At rest) const {
  // Comes first because longest and shortest can run through the whole subject. What step raises
  // passes through find, which catches only GivesUp.
  step_();
  if (at == subject_.data() + subject_.size()) return false;
  if (*item == '.') return true;
  if (*item == ESCAPE) return isOfClass(*at, item[1]);
  return *item == '[' ? isInSet(*at, item, rest) : *item == *at;
}

}  // namespace kirvane
