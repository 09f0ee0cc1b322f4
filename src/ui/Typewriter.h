#pragma once
#include <string>
#include <vector>

#include "core/TextPages.h"

namespace kirvane {

// Types pages of text glyph by glyph into two lines. It knows no buttons: it tells where it needs a press to go on.
class Typewriter {
 public:
  enum class Stop { none, press, end };
  using Glyphs = std::vector<int>;

  explicit Typewriter(std::vector<TextPage> pages);

  Stop step(int stepsPerGlyph);
  int goOn();  // after the press; gives the steps for which the box then stands still
  void skipToEnd();
  void beginLine();

  const std::string& currentLine() const { return page()[line_].text; }
  std::vector<std::string> visibleLines() const;               // whole, however much of them is typed
  const std::vector<Glyphs>& shown() const { return shown_; }  // the upper line first
  int slide();  // once for each drawn frame: how many pixels the upper line still has to rise

 private:
  const TextPage& page() const { return pages_[page_]; }
  bool onLastLine() const { return line_ + 1 == page().size(); }
  Stop finishLine();

  std::vector<TextPage> pages_;
  size_t page_ = 0, line_ = 0;
  Glyphs codes_;  // of the current line
  std::vector<Glyphs> shown_;
  int charTimer_ = 0;  // never reset: what one line leaves over hastens the next
  int scrollPx_ = 0;
};

}  // namespace kirvane
