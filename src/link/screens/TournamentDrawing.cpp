// What each stage of a tournament shows.
#include "core/Strings.h"
#include "link/screens/LinkLook.h"
#include "link/screens/Tournament.h"
#include "render/font/Font.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/Theme.h"

namespace kirvane {

namespace {

// In pixels.
constexpr int FIRST_LINE = 20, LINE_PITCH = 10, LAST_LINE = 120;

void drawTournamentLine(const std::string& text, int y) {
  LinkLook::line(text, y / double{TileBox::SIDE});
}

std::string matchLine(const Bracket::Match& match) {
  const auto a = match.a(), b = match.b();
  // A bye shows whichever side is filled.
  if (match.bye()) return Strings::get("%s (bye)", a.value_or(b.value_or("?")));
  // If A won, this gives ">A vs B"; if B won, " A vs B<"; while they play, " A vs B *".
  return Strings::get("%s%s vs %s%s", match.wonBy(a) ? ">" : " ", a.value_or("?"), b.value_or("?"),
                      match.wonBy(b) ? "<"
                      : match.live() ? " *"
                                     : "");
}

// Gives where it ends. Of a round that reaches too far down only the first matches are shown, and the next one's
// heading still follows.
int drawBracket(const Bracket& bracket) {
  int y = FIRST_LINE;
  for (const Bracket::Round round : bracket.rounds()) {
    drawTournamentLine(Strings::get("ROUND %d", round.number()), std::exchange(y, y + LINE_PITCH));
    for (const Bracket::Match match : round.matches()) {
      drawTournamentLine(matchLine(match), std::exchange(y, y + LINE_PITCH));
      // Checked after drawing, so a round shows at least its first match if it has one. A match at
      // 120 is still drawn and moves `y` to 130, which ends the round; the outer loop goes on.
      if (y > LAST_LINE) break;
    }
  }
  return y;
}

}  // namespace

void Tournament::drawStage() {
  // The battle on top has the screen to itself.
  if (battleRuns()) return;
  if (stage() == "menu") {
    LinkLook::title("TOURNAMENT");
    LinkLook::menu({Strings::get("HOST"), Strings::get("JOIN")}, index());
  } else if (stage() == "hostSettings") {
    drawSettings();
  } else if (stage() == "codeEntry") {
    LinkLook::title("ENTER CODE");
    LinkLook::entry(codeEntry_);
    LinkLook::hint(Strings::get("A: join  B: back"));
  } else if (stage() == "registering") {
    LinkLook::title("CONNECTING...");
    LinkLook::hint(Strings::get("B: cancel"));
  } else if (stage() == "done") {
    LinkLook::title("TOURNAMENT OVER");
    if (const Value champion = get("champion"_n); !champion.absent()) {
      LinkLook::centered(Strings::get("%s is the", champion), 7);
      LinkLook::centered(Strings::get("champion!"), 9);
    }
    LinkLook::hint(Strings::get("A: continue"));
  } else {
    // All remaining stages share this view: the bracket, but also the waits before a match or
    // before watching one.
    LinkLook::title(Strings::get("TOURNAMENT %s", get("code"_n).text("??????")));
    // Until the first "bracket_update" there is no bracket, and the names of those who joined are
    // shown.
    if (bracket().absent()) {
      drawWaitingList();
      LinkLook::hint(mayStart() ? Strings::get("A: START  B: cancel") : Strings::get("B: cancel"));
    } else if (drawBracket(bracket()) <= LAST_LINE + LINE_PITCH) {
      // A result of up to 130 means that the last line stood at 120 or higher, so the hint has its
      // row free. Anything greater comes from a heading at 130, and then the hint is set against
      // the right edge.
      LinkLook::hint(Strings::get("B: cancel"));
    } else {  // a round's heading stands there
      drawEndingAt(Strings::get("B: cancel"), (TileBox::COLUMNS - 1) * TileBox::SIDE,
                   LinkLook::HINT_ROW * TileBox::SIDE);
    }
  }
}

void Tournament::drawSettings() const {
  constexpr int TILE = TileBox::SIDE, FIRST_Y = 30, PITCH = 15;
  LinkLook::title("TOURNAMENT RULES");
  int row = 0;
  const auto drawRow = [&](const char* label, const std::string& value) {
    const int y = FIRST_Y + PITCH * row;
    // `row` is raised before the comparison because the index counts from 1, while `y` was taken
    // from the old value. The first row stands at 30 and PLAYING, the sixth, at 105.
    if (++row == index()) Font::drawCode(Theme::cursor, TILE, y);
    Font::draw(label, 2 * TILE, y);
    drawEndingAt(value, (TileBox::COLUMNS - 1) * TILE, y);
  };
  for (const Setting& setting : settingRows()) drawRow(setting.label, setting.shown(settings_.*setting.value));
  drawRow("PLAYING", participating_ ? "YES" : "NO");
  LinkLook::hint(Strings::get("START: create"));
}

void Tournament::drawWaitingList() const {
  std::vector<std::string> lines;
  if (!participating_) lines = {Strings::get("(organizing --"), Strings::get("not playing)")};
  lines.insert(lines.end(), {Strings::get("Waiting for"), Strings::get("players to join:")});
  for (const Value name : ListOf<Value>(roster())) lines.push_back(" " + name.text());
  for (const Value name : ListOf<Value>(get("spectatorRoster"_n))) lines.push_back(" " + name.text() + " (watch)");
  // Lines stand at 20 to 110, so ten fit. After the two lines of heading that leaves 8 names, or 6
  // if the creator only organizes; the rest are not shown, and spectators drop out first.
  for (int i = 0, y = FIRST_LINE; i < std::ssize(lines) && y < LAST_LINE; i++, y += LINE_PITCH)
    drawTournamentLine(lines[i], y);
}

}  // namespace kirvane
