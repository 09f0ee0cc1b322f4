#pragma once
#include "battle/records/BattleRecord.h"

namespace kirvane {

// A battle's face as far as its message goes: the lines, how much of them stands in the two rows of the window, and
// what the page waits for.
class TextWindow : public BattleRecord {
 public:
  using BattleRecord::BattleRecord;
  using Codes = ListOf<Value>;
  static constexpr int ROWS = 2, SCROLL_PIXELS = 8;

  struct Line : Record {
    using Record::Record;
    static Line of(std::string_view text, const Table& codes, bool waits) {
      return Line(make({{"text"_n, text}, {"codes"_n, codes}, {"cont"_n, waits}}));
    }
    std::string text() const { return get("text"_n).text(); }
    Codes codes() const { return Codes(get("codes"_n)); }
    bool waits() const { return get("cont"_n).truthy(); }  // scrolled in only after a press
  };

  void load(const ListOf<Line>& lines);  // and stands before the first of them
  void beginMsgLine();
  void type(int framesPerGlyph);  // one frame
  void forget();                  // the window is empty

  ListOf<Line> lines() const { return ListOf<Line>(get("lines"_n)); }
  Line nextLine() const { return Line(lines().get(Value(lineIndex() + 1.0))); }
  int lineIndex() const { return get("lineIndex"_n).integer(); }
  ListOf<Codes> shown() const { return ListOf<Codes>(get("shown"_n)); }  // the upper row first
  bool lineIsTyped() const { return shown().at(shown().length()).length() >= codes().length(); }
  int scrollPx() const { return get("scrollPx"_n).integer(); }  // lowered by whoever draws; nothing waits for it
  void scrollPx(std::optional<int> left) { put("scrollPx"_n, left); }

  // A line, or the finished page, waits for a press. Presses count only after a few frames.
  bool msgWaiting() const { return flag("msgWaiting"_n); }
  void msgWaiting(bool waiting) { mark("msgWaiting"_n, waiting); }
  void msgPreWait(int frames) { set("msgPreWait"_n, frames); }
  bool lineIsDeaf() { return countsDown("msgPreWait"_n); }
  bool msgPrompt() const { return flag("msgPrompt"_n); }
  void msgPrompt(bool waiting) { mark("msgPrompt"_n, waiting); }
  void msgPromptWait(int frames) { set("msgPromptWait"_n, frames); }
  bool promptIsDeaf() { return countsDown("msgPromptWait"_n); }

  // A page that ends by itself stays in view behind what follows.
  std::optional<int> msgAutoWait() const { return optionalInteger("msgAutoWait"_n); }
  void msgAutoWait(std::optional<int> frames) { put("msgAutoWait"_n, frames); }
  bool msgHold() const { return flag("msgHold"_n); }
  void msgHold(bool held) { mark("msgHold"_n, held); }

 private:
  Codes codes() const { return Codes(get("codes"_n)); }
};

}  // namespace kirvane
