/*
 * Runs the last page of an online game, where the player can report a bug or exit. Buttons and
 * pointer both set row_ and end in choose(), which either asks the program to quit or opens the
 * issue report and keeps its outcome. draw() shows that outcome in the status line ahead of the
 * state of the automatic report. When no report form could be built, the report row is neither
 * drawn nor selectable.
 */
#include "online/launch/OnlineFailureMenu.h"

#include "core/Strings.h"
#include "host/Event.h"
#include "host/Files.h"
#include "host/graphics/Graphics.h"
#include "host/net/Addresses.h"
#include "render/font/Font.h"
#include "services/diagnostics/ClientDiagnostics.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/Theme.h"

namespace kirvane::online {

namespace {

constexpr double LEFT = 8, LABELS = 24, REPORT_TOP = 54, EXIT_TOP = 74, STATUS_TOP = 98;

constexpr const char* SMALL_FONT = "assets/fonts/inter/Inter-Regular.otf";
constexpr double SMALL_SIZE = 8, SMALL_WIDTH = 144;

}  // namespace

const ObjectClass& OnlineFailureMenu::type() {
  static thread_local const ObjectClass shown({{"pointerPressed"_n, method(&OnlineFailureMenu::pointerPressed)}},
                                              &Page::type());
  return shown;
}

// A font that can't be read or loaded leaves small_ empty; the page still works, without its small
// text.
OnlineFailureMenu::OnlineFailureMenu(Game& game, std::optional<std::string> reportId, Cause cause)
    : Page(game, {}, type()),
      cause_(cause),
      reportId_(std::move(reportId)),
      small_(TrueTypeFont::load(Files::game().read(SMALL_FONT).valueOr(""), SMALL_SIZE).valueOr({})) {
  set("screenId"_n, "OnlineFailureMenu");
}

void OnlineFailureMenu::update(double) {
  // The first update only sets ready_, so the press that opened the page isn't taken as a choice.
  if (!std::exchange(ready_, true)) return;
  // With two rows, up and down do the same: they swap the rows, or stay on exit when there is no
  // form.
  if (pressed(Button::up) || pressed(Button::down))
    row_ = row_ == Row::report || form_.empty() ? Row::exit : Row::report;
  else if (pressed(Button::b) || pressed(Button::start))
    row_ = Row::exit;
  else if (pressed(Button::a))
    choose();
}

bool OnlineFailureMenu::pointerPressed(double x, double y, int button) {
  constexpr double ABOVE = 4, HEIGHT = 18;
  if (!ready_ || button != 1 || x < LEFT || x > 152) return false;
  // The band starts 4 above the lettering and is 18 high: the report row takes y from 50 up to 68,
  // the exit row from 70 up to 88, so they never overlap.
  const auto hits = [=](double top) { return y >= top - ABOVE && y < top - ABOVE + HEIGHT; };
  const bool reports = hits(REPORT_TOP) && !form_.empty();
  if (!reports && !hits(EXIT_TOP)) return false;
  row_ = reports ? Row::report : Row::exit;
  choose();
  return true;
}

void OnlineFailureMenu::choose() {
  if (row_ == Row::exit)
    pushEvent(event::Quit{});
  else
    reported_ = IssueReport::open().outcome;
}

std::string OnlineFailureMenu::status() const {
  // Once the player has tried to report, the outcome of that replaces the status of the automatic
  // report.
  if (reported_) switch (*reported_) {
      case IssueReport::Outcome::opened:
        return Strings::get("BROWSER OPENED");
      case IssueReport::Outcome::copied:
        return Strings::get("LINK COPIED");
      case IssueReport::Outcome::unavailable:
        return Strings::get("OPEN THIS LINK:");
    }
  // A player who left by choice has no failure report to tell of.
  if (cause_ == Cause::farewell) return "";
  switch (ClientDiagnostics::shared().status(reportId_)) {
    case ReportStatus::sending:
      return Strings::get("REPORT SENDING");
    case ReportStatus::queued:
      return Strings::get("REPORT QUEUED");
    case ReportStatus::sent:
      return Strings::get("REPORT SENT");
    case ReportStatus::failed:
      break;
  }
  return Strings::get("REPORT NOT SENT");
}

// The tile font would take the "#" of an address for a token.
void OnlineFailureMenu::drawSmall(const std::string& text, Point at) const {
  // Empty after exit() or a failed load, in which case nothing is printed.
  if (!small_) return;
  for (const std::string& line : small_.wrap(text, SMALL_WIDTH)) {
    Graphics::print(small_, line, at.x, at.y);
    at.y += SMALL_SIZE;
  }
}

void OnlineFailureMenu::draw() {
  drawBlankPage();
  Font::draw(cause_ == Cause::failure ? Strings::get("CONNECTION LOST") : Strings::get("YOU HAVE LEFT"), LEFT, 8);
  Graphics::setColor(BLACK);
  if (cause_ == Cause::failure && !Addresses::current().diagnosticsEndpoint.empty())
    drawSmall(Strings::get("A technical error report is sent automatically."), {LEFT, 24});
  drawSmall(form_, {4, 120});
  Font::drawCode(Theme::cursor, LEFT, row_ == Row::report ? REPORT_TOP : EXIT_TOP);
  if (!form_.empty()) Font::draw(Strings::get("REPORT A BUG"), LABELS, REPORT_TOP);
  Font::draw(Strings::get("EXIT GAME"), LABELS, EXIT_TOP);
  Font::draw(status(), LEFT, STATUS_TOP);
  // Puts the color back, so that what is drawn next isn't tinted black.
  Graphics::setColor(WHITE);
}

}  // namespace kirvane::online
