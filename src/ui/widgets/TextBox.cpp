/*
 * Types a text into a box step by step, pauses for presses, and then stays, closes by itself, asks
 * a question or waits for a last press. update() runs one phase a step, chosen from flags on the
 * face, so a phase hands over by changing a flag. Typewriter is a view of that same face: it moves
 * through the text, while the code here decides when. The endings that close the box go through
 * close().
 */
#include "ui/widgets/TextBox.h"

#include "audio/Sound.h"
#include "base/Tables.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "core/Timing.h"
#include "core/Tokens.h"
#include "render/font/Font.h"
#include "ui/widgets/BoxPen.h"
#include "ui/widgets/ChoiceBox.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/Theme.h"
#include "ui/widgets/UIVisibility.h"

namespace kirvane {

namespace {

constexpr int BLINK_PERIOD = 60, AUTO_DELAY = 3;
constexpr int FAST = 1, MID = 3, SLOW = 5;
constexpr TileBox::Keys BOX_KEYS{"boxTx"_n, "boxTy"_n, "boxTw"_n, "boxTh"_n};

}  // namespace

Held<TextBox> TextBox::show(Game& game, const std::string& text, const Value& onDone, const Table& options) {
  const auto box = Held<TextBox>::make(game, text, onDone, options);
  game.stack().push(box);
  return box;
}

Held<TextBox> TextBox::ask(Game& game, const std::string& text, const Function& choice, Table options) {
  // The callback is written into the caller's own table when one is given, so a table used for two
  // questions holds the later callback.
  return show(game, text, {}, with(options.absent() ? Table::make() : options, {{"choice"_n, choice}}));
}

Table TextBox::soundOpts(Game& game, const Value& sound, Table options) {
  if (options.absent()) options = Table::make();
  // Read before ensure() below, since `auto` may be plain true here and is a table afterwards.
  // True gives wait = false, so the box closes after the sound; otherwise the box then waits for a
  // press, unless the caller set `wait`.
  const bool closesAtOnce = options.get("auto"_n).isTrue();
  Table ending = options.ensure("auto"_n);
  if (ending.get("wait"_n).absent()) ending.set("wait"_n, !closesAtOnce);
  if (ending.get("delay"_n).absent()) ending.set("delay"_n, 0);
  ending.set("sound"_n, sound.kind() == Kind::function ? Function(sound) : soundPlayer(game, sound.text()));
  return options;
}

Function TextBox::soundPlayer(Game& game, const std::string& name) {
  return boundTo(game.face(), [name](const Values& given) {
    return Values{Sound::play(Table(given[0]).table("data"_n), name).face()};
  });
}

std::string TextBox::substitute(const Game& game, const std::string& text) {
  return Tokens::expand(game.face(), text);
}

std::vector<TextPage> TextBox::paginate(std::string_view text, std::optional<int> maxCols) {
  return kirvane::paginate(text, maxCols.value_or(Theme::textBox.maxCols), Font::split);
}

const ObjectClass& TextBox::type() {
  static thread_local const ObjectClass shown({{"currentLine"_n, method(&TextBox::currentLine)},
                                               {"beginLine"_n, method(&TextBox::beginLine)},
                                               {"visibleText"_n, method(&TextBox::visibleText)}},
                                              &Screen::type());
  return shown;
}

TextBox::TextBox(Game& game, const std::string& text, const Value& onDone, const Table& options)
    : Widget(game, type()) {
  copy(options, {"choice"_n, "defaultNo"_n, "choiceLabels"_n, "choiceBox"_n, "money"_n, "auto"_n, "stay"_n,
                 "preSound"_n, "instant"_n, "onStart"_n});
  // `done` starts as `instant`, and the end of this constructor relies on it to choose between
  // showing the last page and typing the first line.
  with(face(), {{"isTextBox"_n, true},
                {"onDone"_n, onDone},
                {"choiceNoSound"_n, options.get("noSound"_n)},
                {"waiting"_n, false},
                {"blink"_n, 0},
                {"done"_n, is("instant"_n)}});

  // A copy of the theme as it is now, so a later Theme::load doesn't move a box that is already
  // up. With the plain box at row 12, the lines stand at (12 + 2) * 8 = 112 and (12 + 4) * 8 =
  // 128.
  const auto [box, maxCols] = Theme::textBox;
  box.writeTo(face(), BOX_KEYS);
  with(face(), {{"maxCols"_n, maxCols}, {"textX"_n, box.x(1)}, {"line1Y"_n, box.y(2)}, {"line2Y"_n, box.y(4)}});

  typewriter().load(paginate(substitute(game, text), maxCols));
  if (done())
    typewriter().skipToEnd();
  else
    beginLine();
}

std::string TextBox::currentLine() const {
  if (const auto line = byMod<std::string>("currentLine"_n)) return *line;
  return typewriter().currentLine();
}

void TextBox::beginLine() {
  if (byMod("beginLine"_n)) return;
  // Asks this class's currentLine(), not the typewriter's, so that a line supplied by a mod is the
  // one typed.
  typewriter().beginLine(currentLine());
}

bool TextBox::countsDown(const Name& timer) {
  // A timer at 2 gives true twice, leaving 1 and then 0, and false from then on.
  const double left = get(timer).number();
  if (left > 0) set(timer, left - 1);
  return left > 0;
}

bool TextBox::firstTime(const Name& flag) {
  if (is(flag)) return false;
  set(flag, true);
  return true;
}

void TextBox::update(double) {
  // Comes before all else, so START works even during the opening sound or a hold. It must return,
  // because the box has left the stack.
  if (is("onStart"_n) && pressed(Button::start)) return close("onStart"_n);
  set("blink"_n, (get("blink"_n).integer() + 1LL) % BLINK_PERIOD);
  // The order matters: while the opening sound plays, `holdFrames` isn't counted down.
  if (preSoundPlays() || countsDown("holdFrames"_n)) return;
  if (done())
    finish();
  else if (waiting())
    awaitPress();
  else
    typeOn();
}

bool TextBox::preSoundPlays() {
  if (!is("preSound"_n)) return false;
  // The flag keeps the sound from being started again on each step; its source is kept in `preSrc`
  // to be asked until it ends.
  if (firstTime("preStarted"_n)) set("preSrc"_n, call(get("preSound"_n))[0]);
  if (StartedSound::isPlaying(get("preSrc"_n))) return true;
  // With `preSound` gone, later steps leave at the first check.
  with(face(), {{"preSound"_n, {}}, {"preSrc"_n, {}}});
  return false;
}

// The first generation's options hold the number, the second's the label.
int TextBox::stepsPerGlyph() const {
  if (held(Button::a) || held(Button::b)) return FAST;
  const Value speed = game().options().get("textSpeed"_n);
  // A number other than FAST or SLOW counts as MID, and so does an unknown label below.
  if (speed.kind() == Kind::number) return speed.is(FAST) ? FAST : speed.is(SLOW) ? SLOW : MID;
  const std::string label = speed.text();
  return label == "FAST" ? FAST : label == "SLOW" ? SLOW : MID;
}

void TextBox::typeOn() {
  Typewriter text = typewriter();
  // False while glyphs are still to come. Once the line is through, what follows it decides
  // between the end, the next line at once, and a wait.
  if (!text.type(stepsPerGlyph())) return;
  const Typewriter::Next next = text.next();
  if (next == Typewriter::Next::nothing) return set("done"_n, true);
  if (next == Typewriter::Next::line) {
    text.toNextLine();
    return beginLine();
  }
  // For the steps of `preWait` the arrow is up, but presses don't count.
  with(face(), {{"waiting"_n, true},
                {"contAdvance"_n, next == Typewriter::Next::lineAfterPress},
                {"preWait"_n, Timing::TEXT_PRE_ADVANCE}});
}

void TextBox::awaitPress() {
  // The timer is asked first, so a press during `preWait` is dropped and not kept for later.
  if (countsDown("preWait"_n) || !pressedAOrB()) return;
  beep();
  // Taken before the flag is cleared below, as it is needed twice more: for the way on and for the
  // length of the hold.
  const bool scrolls = is("contAdvance"_n);
  with(face(), {{"waiting"_n, false}, {"contAdvance"_n, false}});
  // The position has to move before beginLine(), which types the line found there. The next line
  // keeps the rows and scrolls; the next page starts with empty ones.
  if (scrolls)
    typewriter().toNextLine();
  else
    typewriter().toNextPage();
  beginLine();
  set("holdFrames"_n, scrolls ? Timing::TEXT_SCROLL_PAIR : Timing::TEXT_PAGE_CLEAR);
}

void TextBox::finish() {
  // When several are set, `stay` wins over `auto`, and `auto` over `choice`; `onDone` is left for
  // a box with none of them.
  if (is("stay"_n)) return stayUp(Table(get("stay"_n)));
  if (is("auto"_n)) return closeByItself(Table(get("auto"_n)));
  if (is("choice"_n)) return offerChoice();
  if (!pressedAOrB()) return;
  beep();
  close("onDone"_n);
}

void TextBox::stayUp(const Table& stay) {
  if (is("stayShown"_n)) return;
  if (stay.get("prompt"_n).truthy()) {
    // With a prompt, `onShown` is held back until a press; without one it comes on the first step
    // after the text ends.
    if (!pressedAOrB()) return;
    beep();
  }
  set("stayShown"_n, true);
  call(stay.get("onShown"_n));
}

void TextBox::closeByItself(const Table& ending) {
  // The sound starts once, on the first step of the ending. The timer stands at 0 until it has
  // ended, but `tick` runs on every step, also during the sound.
  if (firstTime("autoStarted"_n)) with(face(), {{"autoSrc"_n, call(ending.get("sound"_n))[0]}, {"autoTimer"_n, 0}});
  call(ending.get("tick"_n));
  if (StartedSound::isPlaying(get("autoSrc"_n))) return;
  // Without `auto`, the next step goes on to the choice or to the last press; delay and overlap
  // are then not used.
  if (ending.get("wait"_n).truthy()) return set("auto"_n, {});

  // With delay 3 and overlap 2, `onOverlap` is called on the third step after the sound and the
  // box closes on the fifth. With both at 0, the two happen on the first step, in that order.
  const double delay = ending.get("delay"_n).number(AUTO_DELAY);
  const double timer = get("autoTimer"_n).number() + 1;
  set("autoTimer"_n, timer);
  if (timer >= delay && firstTime("overlapFired"_n)) call(ending.get("onOverlap"_n));
  if (timer >= delay + ending.get("overlap"_n).number()) close("onDone"_n);
}

void TextBox::offerChoice() {
  // One choice box is enough: this box stays beneath it until answered() closes it.
  if (!firstTime("choicePushed"_n)) return;
  const Table options = Table::make({{"defaultNo"_n, get("defaultNo"_n)},
                                     {"noSound"_n, get("choiceNoSound"_n)},
                                     {"labels"_n, get("choiceLabels"_n)},
                                     {"box"_n, get("choiceBox"_n)},
                                     {"anchor"_n, "bottom"}});
  game().stack().push(Held<ChoiceBox>::make(game(), boundTo(*this, &TextBox::answered), options));
}

void TextBox::answered(bool yes) {
  close("choice"_n, {yes});
}

void TextBox::close(const Name& callback, const Values& arguments) {
  leave();
  call(get(callback), arguments);
}

bool TextBox::showsArrow() const {
  // The arrow is up for blink 0 to 29 and hidden for 30 to 59.
  if (get("blink"_n).number() >= BLINK_PERIOD / 2) return false;
  if (waiting()) return true;
  // A box that asks or closes by itself needs no press, so it has no arrow at its end.
  if (!done() || is("choice"_n) || is("auto"_n)) return false;
  return !is("stay"_n) || (Table(get("stay"_n)).get("prompt"_n).truthy() && !is("stayShown"_n));
}

// Only the upper line slides: the one that comes in is never drawn below its row.
void TextBox::drawLines() {
  Typewriter text = typewriter();
  // slide() also moves the scroll on, so it is called once here and not within the loop.
  const double tops[] = {get("line1Y"_n).number() + text.slide(), get("line2Y"_n).number()};
  int row = 0;
  for (const double y : tops) {
    double x = get("textX"_n).number();
    for (const Value& glyph : text.shown().at(++row)) {
      const int code = glyph.integer(Font::BLANK);
      Font::drawCode(code, x, y);
      x += Font::advanceOf(code);
    }
  }
}

void TextBox::draw() {
  // Leaving before drawLines() also halts the scroll while the box is hidden.
  if (!UIVisibility::bottomVisible(face(), true)) return;
  // Read from the face on each frame, so a mod can move the box while it is up. The text has its
  // own fields, `textX`, `line1Y` and `line2Y`, and doesn't follow.
  const TileBox box = TextBoxGeometry{}.box.changedBy(face(), BOX_KEYS);
  dock(box, "bottom");
  const BoxPen pen(game());
  pen.box(box);
  drawLines();
  if (is("money"_n)) drawMoneyBox(pen, call(get("money"_n))[0].number());
  // Last column inside the border, half a tile above the bottom one: for the plain box x = 18 * 8
  // = 144 and y = 17 * 8 - 4 = 132.
  if (showsArrow()) Font::drawCode(Theme::moreArrow, box.x(box.tw - 2), box.y(box.th - 1) - TileBox::SIDE / 2);
}

}  // namespace kirvane
