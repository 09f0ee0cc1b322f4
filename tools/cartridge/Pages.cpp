/*
 * Finds the cheapest way to split a text into pages of two lines. Each possible page gets a price
 * for its layout and each break one for where it cuts the sentence; the best way to tell the first
 * words is then built up from the best ways to tell fewer. Low prices only express a wish, so the
 * chosen pages are checked once more, and a page that still ends badly is blamed on the line for
 * its writer to reword.
 */
#include "Pages.h"

#include <algorithm>
#include <numeric>
#include <optional>

#include "base/text/Ascii.h"

namespace kirvane::cartridge {
namespace {

// What the reader pays. A page is a press, and worth it where a sentence then stands on one.
constexpr double PAGE = 100, SHORT_PAGE = 25, LONE_WORD = 45, LONE_WORD_BELOW = 30, EMPTY_COLUMN = 0.5;
// These add to the price of a page. A torn break costs more than two further pages, so it is taken
// only where avoiding it costs more still.
constexpr double AT_COMMA = 15, BEFORE_LINK = 30, IN_PHRASE = 50, NEEDLESS = 160, TORN = 250, BELOW_LEANING = 2;
// Widths in columns, with the spaces between words counted.
constexpr int SHORT = 10, LONE = 6, BEGINNING = 9;

// No page ends in any of these, which belong to the word behind them. Before a link one draws breath.
constexpr std::string_view LINKS[] = {"and",     "but",   "or",     "nor",    "that",  "who",   "whose",   "which",
                                      "because", "if",    "when",   "until",  "till",  "so",    "than",    "as",
                                      "to",      "with",  "for",    "from",   "in",    "on",    "at",      "of",
                                      "by",      "like",  "before", "after",  "while", "where", "without", "into",
                                      "onto",    "since", "unless", "though", "under", "over",  "through", "between",
                                      "behind",  "near",  "about",  "around", "what",  "how",   "why"};

// Entries are compared with the word in lower case and with its punctuation, so "the," does not
// lean. The titles stand here with their dots, which keeps "Mr." from ending a sentence.
constexpr std::string_view LEANING[] = {
    "a",       "an",     "the",    "my",    "your",  "his",   "her",     "its",    "our",   "their",  "this",  "these",
    "those",   "i",      "you",    "he",    "she",   "it",    "we",      "they",   "i'm",   "you're", "it's",  "that's",
    "there's", "is",     "are",    "was",   "were",  "be",    "been",    "have",   "has",   "had",    "i've",  "i'd",
    "i'll",    "you've", "you'll", "do",    "does",  "did",   "can",     "can't",  "could", "will",   "would", "won't",
    "shall",   "should", "may",    "might", "must",  "don't", "doesn't", "didn't", "isn't", "not",    "never", "very",
    "too",     "no",     "any",    "some",  "every", "all",   "there",   "one",    "two",   "three",  "four",  "five",
    "six",     "seven",  "eight",  "nine",  "ten",   "get",   "gets",    "let",    "let's", "just",   "only",  "even",
    "still",   "prof.",  "dr.",    "mr.",   "mrs.",  "st.",   "s.s."};

constexpr std::string_view OPENING[] = {"“", "‘", "("}, CLOSING[] = {"”", "’", ")"};

std::string bare(std::string_view word) {
  for (std::string_view mark : OPENING)
    if (word.starts_with(mark)) word.remove_prefix(mark.size());
  return lowerCase(word);
}

bool isLink(std::string_view word) {
  return std::ranges::find(LINKS, bare(word)) != std::end(LINKS);
}

bool leans(std::string_view word) {
  return isLink(word) || std::ranges::find(LEANING, bare(word)) != std::end(LEANING);
}

bool endsWith(std::string_view word, std::initializer_list<std::string_view> marks) {
  // Closing marks are taken off first, so that a full stop inside quotation marks still counts.
  for (std::string_view mark : CLOSING)
    if (word.ends_with(mark)) word.remove_suffix(mark.size());
  return std::ranges::any_of(marks, [&](std::string_view mark) { return word.ends_with(mark); });
}

bool endsSentence(std::string_view word) {
  return !leans(word) && endsWith(word, {".", "!", "?", "…"});
}

class Breaker {
 public:
  Breaker(const Line& said, std::span<const int> columns) : words_(said.words), columns_(columns) {}

  // Works through ends in rising order, so that `ways[first]` is final when a longer way builds on
  // it. An end that cannot be reached stays empty. The result is empty if the last end is such a
  // one, or if there are no words.
  std::vector<BoxPage> best() {
    // By the number of words told: the cheapest way there, and its last page.
    std::vector<std::optional<Step>> ways(words_.size() + 1);
    ways[0] = Step{};
    for (size_t end = 1; end <= words_.size(); end++) {
      for (size_t first = end; first-- > 0;) {
        std::optional<Step> step = ways[first] ? page(first, end) : std::nullopt;
        if (!step) continue;
        // The break is charged to the page behind it; the first page has none before it.
        step->cost += ways[first]->cost + (first > 0 ? costOfBreakBefore(first) : 0);
        // On a tie the way found first stays, which is the one with the shorter last page.
        if (!ways[end] || step->cost < ways[end]->cost) ways[end] = step;
      }
    }
    std::vector<BoxPage> pages;
    // Each page tells where the one before it ended, so the way is followed from the back and
    // turned round afterwards.
    for (size_t end = words_.size(); end > 0 && ways[end]; end = pages.back().first) pages.push_back(ways[end]->page);
    std::ranges::reverse(pages);
    return pages;
  }

  // A word that the page leaves behind at its end, or alone, though it belongs to others. Empty if there is none.
  std::string strayOf(const BoxPage& page) const {
    const std::string& last = words_[page.end - 1];
    // A text that fits onto one page may be as short as it likes, but not have a lone short word
    // on its lower line.
    const bool isWhole = page.first == 0 && page.end == words_.size();
    if (page.end < words_.size() && isTornBefore(page.end)) return last;
    const bool isName = page.end - page.first == 1 && last.ends_with(':');
    if (!isWhole && (isName || width(page.first, page.end) <= LONE)) return last;
    // Without a lower line `lower` equals `end`, and the first test keeps `columns_` from being
    // read past its last word.
    return page.end - page.lower == 1 && columns_[page.lower] <= LONE ? last : "";
  }

 private:
  // From `page` this holds the price of one page; `best` adds the price of the way up to it.
  struct Step {
    double cost = 0;
    BoxPage page{};
  };

  // Words of 3, 4 and 5 columns take 12 and two spaces, 14 in all. The range must not be empty.
  int width(size_t first, size_t end) const {
    const auto from = columns_.subspan(first, end - first);
    return std::accumulate(from.begin(), from.end(), static_cast<int>(end - first) - 1);
  }

  bool beginsSentence(size_t word) const { return word == 0 || endsSentence(words_[word - 1]); }
  bool pausesBefore(size_t word) const { return endsWith(words_[word - 1], {",", ":", ";", "-"}); }

  // No page ends in a word that leans on the next, nor in a sentence that has hardly begun.
  bool isTornBefore(size_t word) const {
    if (beginsSentence(word)) return false;
    // A sentence has hardly begun after one word, or within 9 columns: "Then we" takes 7. A pause
    // such as the comma of "Well," excuses that, but not a leaning word.
    const bool hasHardlyBegun = beginsSentence(word - 1) || width(beginOfSentence(word), word) <= BEGINNING;
    return leans(words_[word - 1]) || (hasHardlyBegun && !pausesBefore(word));
  }

  size_t beginOfSentence(size_t word) const {
    while (!beginsSentence(word)) word--;
    return word;
  }
  bool fitsOntoOnePage(size_t sentence) const {
    size_t end = sentence + 1;
    while (end < words_.size() && !beginsSentence(end)) end++;
    return page(sentence, end).has_value();
  }

  // The first rule that applies sets the price, so the order matters: a sentence that would fit
  // onto one page is not to be cut, not even at a comma.
  double costOfBreakBefore(size_t word) const {
    if (beginsSentence(word)) return 0;
    if (isTornBefore(word)) return TORN;
    if (fitsOntoOnePage(beginOfSentence(word))) return NEEDLESS;
    if (pausesBefore(word)) return AT_COMMA;
    return isLink(words_[word]) ? BEFORE_LINK : IN_PHRASE;
  }

  double costOfLower(size_t first, size_t lower, size_t end) const {
    // An upper line of 14 columns leaves 4 empty and costs 2. That equals BELOW_LEANING, so up to
    // four columns are given away to keep a leaning word off its end.
    double cost = (BOX_COLUMNS - width(first, lower)) * EMPTY_COLUMN;
    if (end - lower == 1 && columns_[lower] <= LONE) cost += LONE_WORD_BELOW;
    if (leans(words_[lower - 1])) cost += BELOW_LEANING;
    return cost;
  }

  // Uses the lower line only if the upper one cannot hold all the words, and tries each place to
  // begin it. Empty if no split fits both lines.
  std::optional<Step> page(size_t first, size_t end) const {
    const int all = width(first, end);
    std::optional<Step> best;
    if (all <= BOX_COLUMNS) best = Step{0, {first, end, end}};
    for (size_t lower = first + 1; all > BOX_COLUMNS && lower < end; lower++) {
      if (width(first, lower) > BOX_COLUMNS || width(lower, end) > LOWER_BOX_COLUMNS) continue;
      const double cost = costOfLower(first, lower, end);
      if (!best || cost < best->cost) best = Step{cost, {first, lower, end}};
    }
    if (!best) return best;
    best->cost += PAGE;
    // Both charges fall on a page of up to 6 columns, 70 in all, and neither on a text that is one
    // page.
    if (end - first < words_.size()) best->cost += (all <= SHORT ? SHORT_PAGE : 0) + (all <= LONE ? LONE_WORD : 0);
    return best;
  }

  const std::vector<std::string>& words_;
  std::span<const int> columns_;
};

}  // namespace

std::vector<BoxPage> breakIntoPages(const Line& said, std::span<const int> columns) {
  Breaker breaker(said, columns);
  const std::vector<BoxPage> pages = breaker.best();
  // No pages means that some stretch of words could not be laid out at all.
  if (pages.empty()) said.fail("a word of this does not fit into a line");
  for (const BoxPage& page : pages) {
    if (const std::string stray = breaker.strayOf(page); !stray.empty())
      said.fail("reword this, or a page of it ends in \"" + stray + "\"");
  }
  return pages;
}

}  // namespace kirvane::cartridge
