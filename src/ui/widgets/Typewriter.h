#pragma once
#include <string>
#include <vector>

#include "base/Record.h"
#include "core/TextPages.h"

namespace kirvane {

// A dialogue box's face as far as its text goes: pages of lines, which are typed glyph by glyph into two rows. It knows
// no buttons. Mods read and change its fields:
//
//   pages                  lists of lines; pages.contBefore[page][line] is true for a line that waits for a press
//   pageIndex, lineIndex   from 1
//   codes, charIndex       the glyphs of that line, and how many of them are typed
//   shown                  the glyphs on each row, the upper one first
//   charTimer, scrollPx
class Typewriter : public Record {
 public:
  using Record::Record;
  static Table codesOf(std::string_view text);  // a line as `codes` and `shown` hold it
  static Table pagesRecord(const std::vector<TextPage>& pages);

  void load(const std::vector<TextPage>& pages);  // and stands before their first line

  enum class Next { line, lineAfterPress, page, nothing };
  Next next() const;  // what follows the current line
  void toNextLine();
  void toNextPage();
  void beginLine(std::string_view text);
  bool type(int stepsPerGlyph);  // one step; true when the line is through
  void skipToEnd();

  std::string currentLine() const { return page().get(lineIndex()).text(); }
  Table visibleLines() const;  // whole, however much of them is typed; absent when there are none
  ListOf<ListOf<Value>> shown() const { return ListOf<ListOf<Value>>(get("shown"_n)); }
  double slide();  // once for each drawn frame: how many pixels the upper row still has to rise

 private:
  Table pages() const { return table("pages"_n); }
  Table page() const { return pages().table(pageIndex()); }
  int pageIndex() const { return get("pageIndex"_n).integer(1); }
  int lineIndex() const { return get("lineIndex"_n).integer(1); }
};

}  // namespace kirvane
