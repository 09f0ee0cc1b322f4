// What the launcher shows of releases. Notes are anyone's text, of any length: each rewrite is one pass over them.
#include <cmath>

#include "base/text/Ascii.h"
#include "base/text/Format.h"
#include "core/Strings.h"
#include "mods/releases/ModUpdate.h"

namespace kirvane {

namespace {

constexpr size_t NOWHERE = std::string_view::npos;
constexpr const char* WHITE_SPACE = " \t\n\v\f\r";

// Turns down a missing, infinite, NaN or negative count, which the formatters could not show
// sensibly.
bool isCount(ModUpdate::Count count) {
  return count && std::isfinite(*count) && *count >= 0;
}

// What follows an opening mark.
struct Markup {
  // An empty text is different from nothing: it removes the markup, while nothing leaves the
  // opening mark in place.
  std::optional<std::string_view> kept;  // nothing when it is no such markup after all
  size_t length = NOWHERE;               // of it; or how far no opening mark will fare any better
};

// Replaces markup in one pass: copied marks the end of what has been dealt with, and at where the
// search goes on. With backquotes in "a`b`c" the mark is at 1, read keeps "b" with length 2, both
// move to 4, and the result is "abc". Replaced text isn't searched again.
template <class Read>
std::string rewritten(std::string_view text, std::string_view opening, Read read) {
  std::string out;
  size_t copied = 0;
  for (size_t at = 0; (at = text.find(opening, at)) != NOWHERE;) {
    const Markup found = read(text.substr(at + opening.size()));
    // No later mark can be closed either, so the search stops here instead of scanning to the end
    // for each of them.
    if (found.length == NOWHERE) break;
    if (found.kept) {
      out.append(text.substr(copied, at - copied)).append(*found.kept);
      at = copied = at + opening.size() + found.length;
    } else {
      at += 1 + found.length;
    }
  }
  return out.append(text.substr(copied));
}

// One or more characters, none of which is the closing mark's first.
std::string withoutPairs(std::string_view text, std::string_view opening, std::string_view closing, bool keepInner) {
  return rewritten(text, opening, [&](std::string_view rest) -> Markup {
    const size_t end = rest.find(closing[0]);
    if (end == NOWHERE) return {};
    // An empty pair or an incomplete closing mark is no markup; the search moves on by one
    // character.
    if (end == 0 || !rest.substr(end).starts_with(closing)) return {std::nullopt, 0};
    return {rest.substr(0, keepInner ? end : 0), end + closing.size()};
  });
}

std::string withoutLinks(std::string_view text, bool images) {
  return rewritten(text, images ? "![" : "[", [&](std::string_view rest) -> Markup {
    const size_t label = rest.find(']');
    if (label == NOWHERE) return {};
    // Skips to the bracket found, as an opening mark before it would meet the same one and fail
    // likewise.
    if (!rest.substr(label).starts_with("](")) return {std::nullopt, label};
    // A link without a label or an address stays as written, whereas an image is dropped even
    // then. "[docs](x)" has its label end at 4 and its address at 7, and becomes "docs".
    if (!images && (label == 0 || rest.substr(label).starts_with("]()"))) return {std::nullopt, label};
    const size_t end = rest.find(')', label);
    return end == NOWHERE ? Markup{} : Markup{rest.substr(0, images ? 0 : label), end + 1};
  });
}

Markup afterComment(std::string_view rest) {
  const size_t end = rest.find("-->");
  return end == NOWHERE ? Markup{} : Markup{"", end + 3};
}

// Drops the rest of the opening line, such as a language name: "js\ncode\n```" keeps "code\n". The
// closing fence is sought after that line; without a line break the search starts at npos and
// finds none.
Markup afterFence(std::string_view rest) {
  const size_t line = rest.find('\n'), end = rest.find("```", line);
  return end == NOWHERE ? Markup{} : Markup{rest.substr(line + 1, end - line - 1), end + 3};
}

// Counts the '#' marks and the white space after them, so "## Title" gives 3. The minimum covers a
// text that ends before anything else comes.
size_t headingMarkLength(std::string_view text) {
  return std::min(text.size(), text.find_first_not_of(WHITE_SPACE, text.find_first_not_of('#')));
}

// Never within a character, nor within a word where there is more than one.
std::string withinBudget(std::string text, size_t budget) {
  if (text.size() <= budget) return text;
  text.resize(budget);
  while (!text.empty() && (text.back() & 0xC0) == 0x80) text.pop_back();
  // With the continuation bytes gone, the lead byte goes too, so a character of several bytes at
  // the cut is dropped even if it was complete.
  if (!text.empty() && (text.back() & 0xC0) == 0xC0) text.pop_back();
  // Cuts back to the last white space: "hello brave world" with a budget of 13 becomes "hello
  // brave". A single long word has none and is cut inside. The dots come on top of the budget.
  if (const size_t space = text.find_last_of(WHITE_SPACE); space != NOWHERE)
    text.resize(text.find_last_not_of(WHITE_SPACE, space) + 1);
  return text + "...";
}

}  // namespace

// Anything that is no count is shown as "0". Commas go in from the right: "1234567" becomes
// "1234,567", then "1,234,567".
std::string ModUpdate::formatCount(Count count) {
  std::string digits = formatText("%.0f", isCount(count) ? std::floor(*count) : 0.0);
  for (size_t at = digits.size(); at > 3;) digits.insert(at -= 3, 1, ',');
  return digits;
}

// Works in tenths of a unit, rounded: 12345 / 100 gives 123, hence "12.3k". 999960 rounds to 10000
// tenths, which would read "1000k", so it moves on and becomes "1M". "B" has no successor and
// takes whatever is left.
std::string ModUpdate::abbrevCount(Count count) {
  if (!isCount(count)) return NO_COUNT;
  const double whole = std::floor(*count);
  if (whole < 1000) return formatCount(whole);
  double tenth = 100;
  for (const char* unit = "kMB";; unit++, tenth *= 1000) {
    const double tenths = std::floor(whole / tenth + 0.5);
    if (tenths >= 10'000 && unit[1]) continue;
    return formatText(std::fmod(tenths, 10) == 0 ? "%.0f" : "%.1f", tenths / 10) + *unit;
  }
}

// A total of 0 is still told; just a missing one gives an empty line, which statsLine then joins
// without a separator.
std::string ModUpdate::downloadsLine(Count total) {
  return total ? Strings::get("%s downloads across all releases", formatCount(total)) : "";
}

std::string ModUpdate::downloadsShort(Count total) {
  return Strings::get("%s downloads", abbrevCount(total));
}

std::string ModUpdate::trendingLine(Count recent, Count days) {
  if (!recent) return "";
  return days ? Strings::get("%s in the last %d days", abbrevCount(recent), Value(*days).integer())
              : Strings::get("%s recently", abbrevCount(recent));
}

std::string ModUpdate::datesLine(const ReleaseDates& dates) {
  if (dates.first.empty()) return dates.latest.empty() ? "" : Strings::get("Updated %s", dates.latest);
  return dates.latest.empty() ? Strings::get("Released %s", dates.first)
                              : Strings::get("Released %s  -  Updated %s", dates.first, dates.latest);
}

std::string ModUpdate::statsLine(Count total, const ReleaseDates& dates) {
  const std::string counted = downloadsLine(total), dated = datesLine(dates);
  return counted + (counted.empty() || dated.empty() ? "" : "  -  ") + dated;
}

std::string ModUpdate::cleanBody(std::string_view markdown, size_t budget) {
  // Has to come first, since the later passes know "\n" alone as a line break. The length is 1
  // when "\n" follows, so "\r\n" becomes one break and not two.
  std::string text = rewritten(markdown, "\r", [](std::string_view rest) {
    return Markup{"\n", rest.starts_with('\n')};
  });
  // Comments go before tags, because a '>' inside one would end it early: "<!-- a > b -->" would
  // leave " b -->".
  text = rewritten(text, "<!--", afterComment);
  text = withoutPairs(text, "<", ">", false);
  // Images go first, or "![alt](x)" would be read as a link and leave "!alt".
  text = withoutLinks(withoutLinks(text, true), false);
  // Fences go before single backquotes, which would otherwise pair up across a block and leave its
  // language name in the text.
  text = withoutPairs(rewritten(text, "```", afterFence), "`", "`", true);
  // The first line has no line break before it, so the pass below would miss its heading.
  if (text.starts_with('#')) text.erase(0, headingMarkLength(text));
  text = rewritten(text, "\n#", [](std::string_view rest) { return Markup{"\n", headingMarkLength(rest)}; });
  // Double marks go first: with "*" ahead of "**", the text "**bold**" would end as "*bold*".
  for (const char* mark : {"**", "*", "__", "_"}) text = withoutPairs(text, mark, mark, true);
  // Must precede the next pass: for breaks at the very end its find gives npos, which would stop
  // it with those breaks still there.
  text.erase(text.find_last_not_of('\n') + 1).erase(0, text.find_first_not_of('\n'));
  text = rewritten(text, "\n\n\n", [](std::string_view rest) { return Markup{"\n\n", rest.find_first_not_of('\n')}; });
  return budget > 0 ? withinBudget(std::move(text), budget) : text;
}

std::string ModUpdate::previewLine(std::string_view markdown, size_t budget) {
  // Cleaned without a budget, so that the cut is made after runs of white space have shrunk to one
  // space.
  const std::string clean = cleanBody(markdown);
  std::string line;
  // Trimming makes the first character a visible one, so line.back() isn't reached while the line
  // is empty.
  for (const char c : trimmed(clean))
    if (!isSpace(c) || line.back() != ' ') line += isSpace(c) ? ' ' : c;
  return withinBudget(std::move(line), budget);
}

}  // namespace kirvane
