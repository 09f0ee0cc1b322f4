/*
 * Takes typed lines, runs them in a sandbox and draws the answer and the log over the finished
 * frame. Key and text callbacks edit the line, which lives in the screen's face beside the last
 * answer, and return hands it to run. What run leaves in the face is read again by drawOverFrame
 * at each drawing, which drawIfOpen starts when the console is on top of the stack.
 */
#include "app/aids/DevConsole.h"

#include <algorithm>

#include "base/Logger.h"
#include "base/ModCode.h"
#include "base/Tables.h"
#include "base/text/Ascii.h"
#include "base/text/Join.h"
#include "base/text/Utf8Edit.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "host/Files.h"
#include "host/Window.h"
#include "host/graphics/Graphics.h"
#include "launcher/kit/Theme.h"
#include "mods/sandbox/Sandbox.h"

namespace kirvane {

namespace {

constexpr Name TYPED_LINE{"line"}, LAST_ANSWER{"answer"}, LAST_FAILED{"failed"}, CONSOLE_NAMES{"names"};
constexpr const char* CONSOLE_FONT = "assets/fonts/jetbrains-mono/JetBrainsMono-Regular.ttf";
constexpr double CONSOLE_TEXT_SIZE = 14, CONSOLE_MARGIN = 10, CONSOLE_HEIGHT = 0.6;  // the last one of the window's
constexpr size_t MOST_FIELDS_SHOWN = 24;
constexpr int ERASE_DELAY = 24, ERASE_INTERVAL = 2;  // the game hears no key's repeats

// Oldest first and without duplicates. It lies outside the class, so a console that is opened
// again can still recall them.
std::vector<std::string> earlierLines;

// A table inside a table is just hinted at, so one that contains itself can't send this round for
// ever.
std::string shortForm(const Value& value) {
  return value.kind() == Kind::text ? formatText("%q", value) : value.kind() == Kind::table ? "{...}" : value.shown();
}

// A table shows its own fields, one level deep.
std::string answerForm(const Value& value) {
  if (value.kind() != Kind::table) return shortForm(value);
  auto entries = sortedEntries(Table(value));
  // Has to be decided before the resize cuts the list. With 25 fields, 24 are shown and then ",
  // ...".
  const std::string more = entries.size() > MOST_FIELDS_SHOWN ? ", ..." : "";
  entries.resize(std::min(entries.size(), MOST_FIELDS_SHOWN));
  const auto field = [](const auto& entry) { return entry.first.shown() + " = " + shortForm(entry.second); };
  return "{" + joinedBy(", ", entries, field) + more + "}";
}

}  // namespace

// recalled_ starts one past the newest line, which is the place of the empty line.
DevConsole::DevConsole(Game& game) : Screen(type()), game_(game), recalled_(earlierLines.size()) {
  // This one table serves all lines typed into this console. Its `print` writes to the log, whose
  // lines the panel shows.
  Table names = Sandbox::envFor({.modId = "console"});
  names.set("game"_n, game.face());
  names.set("print"_n, Function([](const Values& given) {
              Logger::info(joinedBy(" ", given, [](const Value& value) { return value.shown(); }));
              return Values{};
            }));
  set(CONSOLE_NAMES, names);
  set(TYPED_LINE, "");
  set("screenId"_n, "DevConsole");
  set("isFixedSpeed"_n, true);
}

const ObjectClass& DevConsole::type() {
  static thread_local const ObjectClass shown({{"onKeyPressed"_n, method(&DevConsole::onKeyPressed)},
                                               {"onKeyReleased"_n, method(&DevConsole::onKeyReleased)},
                                               {"onTextInput"_n, method(&DevConsole::onTextInput)}},
                                              &Screen::type());
  return shown;
}

void DevConsole::onKeyPressed(const std::string& key) {
  if (key == KEY || key == "escape") game_.stack().pop();
  if (key == "return" || key == "kpenter") run();
  if (key == "up" || key == "down") recall(key == "up" ? -1 : 1);
  // Any key but backspace ends the erasing. The first character goes at once, and update takes the
  // later ones.
  erasingSince_ = key == "backspace" ? std::optional(0) : std::nullopt;
  if (erasingSince_) eraseLast();
}

void DevConsole::onKeyReleased(const std::string&) {
  erasingSince_.reset();
}

void DevConsole::onTextInput(const std::string& text) {
  // The key that opens the console may also arrive as text and would then stand in the line.
  if (text != KEY) set(TYPED_LINE, get(TYPED_LINE).text() + text);
}

void DevConsole::update(double) {
  // Held down, the count goes up by one a step. 24 isn't above the delay and 25 is odd, so the
  // first repeat comes at step 26, then at 28, 30 and so on.
  if (erasingSince_ && ++*erasingSince_ > ERASE_DELAY && *erasingSince_ % ERASE_INTERVAL == 0) eraseLast();
}

void DevConsole::eraseLast() {
  std::string line = get(TYPED_LINE).text();
  utf8Back(line);
  set(TYPED_LINE, line);
}

void DevConsole::recall(int direction) {
  // Signed, because an unsigned 0 - 1 would wrap round to a huge number and not be held at 0. With
  // three earlier lines the places are 0 to 3: up from 3 gives 2, the newest, and down from 3
  // stays on the empty line.
  recalled_ = std::clamp<ptrdiff_t>(static_cast<ptrdiff_t>(recalled_) + direction, 0, std::ssize(earlierLines));
  set(TYPED_LINE, recalled_ < earlierLines.size() ? earlierLines[recalled_] : "");
}

void DevConsole::run() {
  const std::string line(trimmed(get(TYPED_LINE).text()));
  if (line.empty()) return;
  // A line that is typed again moves to the end of the list.
  std::erase(earlierLines, line);
  earlierLines.push_back(line);
  recalled_ = earlierLines.size();
  set(TYPED_LINE, "");
  Logger::info("> %s", line);
  try {
    const Table names(get(CONSOLE_NAMES));
    // Tried as an expression first, so that `1 + 2` shows its result. A statement such as `x = 1`
    // doesn't compile behind "return" and is then compiled as typed, so an error message is about
    // the line itself.
    auto chunk = Sandbox::compile("return " + line, "=console", names);
    if (!chunk) chunk = Sandbox::compile(line, "=console", names);
    if (!chunk) throw Error(chunk.message());
    set(LAST_ANSWER, joinedBy(", ", ModCode::run(*chunk, {}), answerForm));
    set(LAST_FAILED, false);
  } catch (const std::exception& failure) {
    set(LAST_ANSWER, failure.what());
    set(LAST_FAILED, true);
  }
}

void DevConsole::drawIfOpen(const Game& game) {
  if (auto* console = objectOf<DevConsole>(game.stack().top())) console->drawOverFrame();
}

// From the bottom up, for as long as there is room.
void DevConsole::drawOverFrame() {
  // Loaded at the first drawing. Without a font nothing is drawn, and the next frame tries again.
  if (!font_) font_ = TrueTypeFont::load(Files::game().read(CONSOLE_FONT).valueOr(""), CONSOLE_TEXT_SIZE).valueOr({});
  if (!font_) return;
  const Graphics::Scope scope;
  const Rect panel{0, 0, 1.0 * Window::size().width, std::floor(Window::size().height * CONSOLE_HEIGHT)};
  Graphics::fill(panel, kit::PAL::bg.at(0.92));
  Graphics::fill({0, panel.bottom(), panel.width, 1}, kit::PAL::line.at());
  // The lower edge of the text still to come, which moves up row by row. In a window 1000 high the
  // panel ends at 600 and this starts at 590, so a row 19 high is printed at 571.
  double top = panel.bottom() - CONSOLE_MARGIN;
  const auto above = [&](const std::string& text, kit::Rgb color) {
    if (text.empty() || top < 0) return;
    const auto rows = font_.wrap(text, panel.width - 2 * CONSOLE_MARGIN);
    Graphics::setColor(color.at());
    // Last row first, since the text grows upwards. The test comes before the step up, so the
    // topmost row may be cut off by the window's edge.
    for (auto row = rows.rbegin(); row != rows.rend() && top > 0; ++row)
      Graphics::print(font_, *row, CONSOLE_MARGIN, top -= std::ceil(font_.height()));
  };
  above("> " + get(TYPED_LINE).text() + "_", kit::PAL::heading);
  above(get(LAST_ANSWER).text(), get(LAST_FAILED).truthy() ? kit::PAL::red : kit::PAL::green);
  for (auto line = Logger::history().rbegin(); line != Logger::history().rend(); ++line)
    above(*line, line->starts_with("[error]") || line->starts_with("[warn]") ? kit::PAL::yellow : kit::PAL::muted);
}

}  // namespace kirvane
