/*
 * Types pages of text into a window of two lines. step moves glyphs from codes_ into the last
 * entry of shown_; at a line's end it goes on by itself or reports a stop, which goOn gets past.
 * There must be at least one page, and a line on each.
 */
#include "ui/Typewriter.h"

#include <algorithm>

#include "core/Timing.h"
#include "render/Font.h"

namespace kirvane {

namespace {

constexpr size_t LINES = 2;
constexpr int SCROLL_PIXELS = 8, PIXELS_PER_FRAME = 2;

}  // namespace

Typewriter::Typewriter(std::vector<TextPage> pages) : pages_(std::move(pages)) {
  beginLine();
}

void Typewriter::beginLine() {
  codes_ = Font::encode(currentLine());
  // A third line pushes out the upper one, and slide then runs through 6, 4, 2 and 0 pixels.
  if (shown_.size() == LINES) {
    shown_.erase(shown_.begin());
    scrollPx_ = SCROLL_PIXELS;
  }
  shown_.emplace_back();
}

Typewriter::Stop Typewriter::step(int stepsPerGlyph) {
  for (charTimer_++; charTimer_ >= stepsPerGlyph;) {
    charTimer_ -= stepsPerGlyph;
    Glyphs& typed = shown_.back();
    // The end is noticed one glyph's time after the last glyph, and a stop is reported again each
    // such time until goOn moves on.
    if (typed.size() == codes_.size()) return finishLine();
    typed.push_back(codes_[typed.size()]);
  }
  return Stop::none;
}

Typewriter::Stop Typewriter::finishLine() {
  if (onLastLine()) return page_ + 1 == pages_.size() ? Stop::end : Stop::press;
  if (page()[line_ + 1].waits) return Stop::press;
  line_++;
  beginLine();
  return Stop::none;
}

int Typewriter::goOn() {
  if (!onLastLine()) {
    line_++;
    beginLine();
    return Timing::TEXT_SCROLL_PAIR;
  }
  if (page_ + 1 == pages_.size()) return 0;
  page_++;
  line_ = 0;
  shown_.clear();
  beginLine();
  return Timing::TEXT_PAGE_CLEAR;
}

void Typewriter::skipToEnd() {
  page_ = pages_.size() - 1;
  line_ = page().size() - 1;
  codes_ = Font::encode(currentLine());
  shown_ = {codes_};
  if (line_ > 0) shown_.insert(shown_.begin(), Font::encode(page()[line_ - 1].text));
}

std::vector<std::string> Typewriter::visibleLines() const {
  std::vector<std::string> lines;
  for (size_t i = line_ + 1 - std::min(shown_.size(), line_ + 1); i <= line_; i++) lines.push_back(page()[i].text);
  return lines;
}

int Typewriter::slide() {
  return scrollPx_ = std::max(0, scrollPx_ - PIXELS_PER_FRAME);
}

}  // namespace kirvane
