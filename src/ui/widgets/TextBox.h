#pragma once
#include <optional>
#include <string>

#include "ui/widgets/Typewriter.h"
#include "ui/widgets/Widget.h"

namespace kirvane {

// The dialogue box at the bottom of the screen. It leaves the stack by itself before it calls `onDone`, `choice` or
// `onStart`; the callbacks of `auto` and `stay` run while it is up. Its options, which become fields of its face:
//
//   choice(yes)  asks YES or NO at the end, in place of onDone; with defaultNo, noSound, choiceLabels and choiceBox
//   auto         {sound(), delay = 3, wait, tick(), onOverlap(), overlap = 0}: closes without a press
//   stay         {prompt, onShown()}: never closes; whoever pushed it pops it
//   preSound()   gives a sound (StartedSound::face); nothing is typed until it has ended
//   money()      the amount for a money box
//   instant      the last page stands there at once
//   onStart()    START closes the box at any time, in place of onDone
//
// Others know it by `isTextBox`, and read `waiting` and `done`. All else of its state is on its face too: its place
// (boxTx, boxTy, boxTw, boxTh, textX, line1Y, line2Y), its timers, and the fields that Typewriter names.
class TextBox : public Widget {
 public:
  // Makes one and pushes it.
  static Held<TextBox> show(Game& game, const std::string& text, const Value& onDone = {}, const Table& options = {});
  static Held<TextBox> ask(Game& game, const std::string& text, const Function& choice, Table options = {});

  // Options for a text that ends in a jingle: a sound's name, or a function that starts one. Changes those it is given.
  static Table soundOpts(Game& game, const Value& sound, Table options = {});
  static Function soundPlayer(Game& game, const std::string& name);  // for `preSound` and `auto.sound`

  // For whoever prints dialogue without a box, with the same tokens and line breaks.
  static std::string substitute(const Game& game, const std::string& text);
  static std::vector<TextPage> paginate(std::string_view text, std::optional<int> maxCols = std::nullopt);

  TextBox(Game& game, const std::string& text, const Value& onDone = {}, const Table& options = {});
  void update(double) override;
  void draw() override;

  bool waiting() const { return is("waiting"_n); }
  bool done() const { return is("done"_n); }
  std::string currentLine() const;
  Table visibleText() const { return typewriter().visibleLines(); }  // the lines in view, whole

  static const ObjectClass& type();

 private:
  Typewriter typewriter() const { return Typewriter(face()); }
  void beginLine();

  bool preSoundPlays();
  void typeOn();
  void awaitPress();
  void finish();
  void stayUp(const Table& stay);
  void closeByItself(const Table& ending);
  void offerChoice();
  void answered(bool yes);
  void close(const Name& callback, const Values& arguments = {});

  int stepsPerGlyph() const;
  bool showsArrow() const;
  void drawLines();

  bool countsDown(const Name& timer);  // takes a step off it; false when it had run out
  bool firstTime(const Name& flag);    // sets it; false when it was set
};

}  // namespace kirvane
