// What each stage of a tournament shows.
#include "core/Strings.h"
#include "link/screens/LinkLook.h"
#include "link/screens/Tournament.h"
#include "render/font/Font.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/Theme.h"

namespace kirvane {

namespace {

// As many as fit above the hint.
void drawTournamentLines(const std::vector<std::string>& lines) {
  constexpr double FIRST_ROW = 2.875, PITCH = 1.25;
  constexpr size_t MOST_LINES = 10;
  for (size_t i = 0; i < std::min(lines.size(), MOST_LINES); i++) LinkLook::line(lines[i], FIRST_ROW + PITCH * i);
}

std::string matchLine(const Bracket::Match& match) {
  const auto a = match.a(), b = match.b();
  if (match.bye()) return Strings::get("%s (bye)", a.value_or(b.value_or("?")));
  return Strings::get("%s%s vs %s%s", match.wonBy(a) ? ">" : " ", a.value_or("?"), b.value_or("?"),
                      match.wonBy(b) ? "<"
                      : match.live() ? " *"
                                     : "");
}

void drawBracket(const Bracket& bracket) {
  std::vector<std::string> lines;
  for (const Bracket::Round round : bracket.rounds()) {
    lines.push_back(Strings::get("ROUND %d", round.number()));
    for (const Bracket::Match match : round.matches()) lines.push_back(matchLine(match));
  }
  drawTournamentLines(lines);
}

}  // namespace

void Tournament::drawStage() {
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
    LinkLook::title(Strings::get("TOURNAMENT %s", get("code"_n).text("??????")));
    bracket().absent() ? drawWaitingList() : drawBracket(bracket());
    LinkLook::hint(mayStart() && bracket().absent() ? Strings::get("A: START  B: cancel") : Strings::get("B: cancel"));
  }
}

void Tournament::drawSettings() const {
  constexpr int TILE = TileBox::SIDE, FIRST_Y = 30, PITCH = 15;
  LinkLook::title("TOURNAMENT RULES");
  int row = 0;
  const auto drawRow = [&](const char* label, const std::string& value) {
    const int y = FIRST_Y + PITCH * row;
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
  drawTournamentLines(lines);
}

}  // namespace kirvane
