// What each stage of the link screen shows.
#include "core/Game.h"
#include "core/Strings.h"
#include "link/screens/LinkLook.h"
#include "link/screens/LinkState.h"

namespace kirvane {

namespace {

void drawLinkMenu(const char* title, const std::vector<std::string>& labels, int index) {
  LinkLook::title(title);
  LinkLook::menu(labels, index);
}

// Some lines, and under them a code or an address.
void drawLinkWait(const char* title, const std::vector<std::string>& lines, const std::string& subject = "") {
  LinkLook::title(title);
  double row = LinkLook::FIRST_ROW;
  for (const std::string& line : lines) LinkLook::line(line, std::exchange(row, row + 1.5));
  // The longest addresses are one glyph too wide.
  const size_t colon = subject.size() > TileBox::COLUMNS ? subject.rfind(':') : subject.npos;
  // For a subject that fits, `colon` is npos, so the first part is the whole text and no second
  // part is drawn. One that is too long breaks before its last colon, which puts the port on a
  // line of its own; without a colon it stays whole.
  LinkLook::centered(subject.substr(0, colon), row + 1);
  if (colon != subject.npos) LinkLook::centered(subject.substr(colon), row + 2.5);
}

void drawLinkNotice(LinkVerdict verdict, const Table& lines, bool exits) {
  constexpr int MOST_LINES = 8;
  LinkLook::title(verdict == LinkVerdict::engineSkew ? "UPDATE YOUR GAME" : "CHECK YOUR MODS");
  // Lines count from 1, so the first stands at row 3.25 and the eighth at 13.75. Further ones are
  // not drawn.
  for (int i = 1; i <= std::min(lines.length(), MOST_LINES); i++) LinkLook::line(lines.get(i).text(), 1.75 + 1.5 * i);
  LinkLook::hint(exits ? Strings::get("A: back") : Strings::get("A: trade anyway"));
}

}  // namespace

// Picks the picture by the stage's name. A name that is not listed falls to the last branch and
// shows as a battle exchanging data, so a new stage needs a branch of its own; "adopted" draws
// nothing.
void LinkState::drawStage() {
  const std::string& at = stage();
  if (at == "menu") {
    drawLinkMenu("VAMO CLUB LIVE",
                 {Strings::get("LINK CABLE (LAN)"), Strings::get("ONLINE MATCH"), Strings::get("TOURNAMENT")}, index());
  } else if (at == "lanMenu") {
    drawLinkMenu("LINK CABLE (LAN)", {Strings::get("HOST A GAME"), Strings::get("JOIN A GAME")}, index());
    LinkLook::hint(Strings::get("UDP port %s", Net::defaultPort()));
  } else if (at == "onlineMenu") {
    drawLinkMenu("ONLINE MATCH", {Strings::get("HOST ONLINE"), Strings::get("JOIN ONLINE")}, index());
  } else if (at == "addrEntry") {
    LinkLook::title("ENTER HOST ADDRESS");
    LinkLook::entry(addr_, 3);
    LinkLook::centered(Strings::get("Port: %s", Net::defaultPort()), 11);
    LinkLook::hint(Strings::get("A: connect  B: back"));
  } else if (at == "codeEntry") {
    LinkLook::title("ENTER CODE");
    LinkLook::entry(codeEntry_);
    LinkLook::hint(Strings::get("A: connect  B: back"));
  } else if (at == "hosting") {
    drawLinkWait("HOSTING", {Strings::get("Friend joins at:")}, net()->address().value_or("?"));
    LinkLook::hint(Strings::get("Waiting for join..."));
  } else if (at == "onlineHosting") {
    drawLinkWait("HOSTING ONLINE", {Strings::get("Tell your friend"), Strings::get("the code:")},
                 net()->code().value_or("??????"));
    LinkLook::hint(Strings::get("Waiting for join..."));
  } else if (at == "joining" || at == "onlineJoining") {
    drawLinkWait(at == "joining" ? "JOINING..." : "CONNECTING...", {Strings::get("Calling...")},
                 net()->target().value_or(""));
  } else if (at == "modeSelect") {
    drawLinkMenu("CONNECTED!", {Strings::get("TRADE"), Strings::get("BATTLE")}, index());
  } else if (at == "waitHello") {
    drawLinkWait("CONNECTED!", {Strings::get("Checking the"), Strings::get("other game...")});
  } else if (at == "waitMode") {
    drawLinkWait("CONNECTED!", {Strings::get("Waiting for the"), Strings::get("host to choose...")});
  } else if (at == "notice") {
    // A leaves if the verdict forbids trading or the pending mode is not a trade. Otherwise the
    // hint offers to go on.
    drawLinkNotice(verdict_, Table(get("noticeLines"_n)), noticeExits());
  } else if (at == "battleOptions") {
    // There is a single row to point at, so the index is fixed at 1.
    drawLinkMenu("BATTLE OPTIONS", {Strings::get("LEVELS:") + " " + forceLevelLabel(forceLevel_)}, 1);
    LinkLook::hint(Strings::get("A: continue  B: back"));
  } else if (at == "trade") {
    // `trade_` must be filled before the stage becomes "trade", since it is dereferenced here.
    trade_->draw(game().data());
  } else if (at != "adopted") {
    drawLinkWait("LINK BATTLE", {Strings::get("Exchanging data...")});
  }
}

}  // namespace kirvane
