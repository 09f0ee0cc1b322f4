/*
 * Leads two players from the menu to a trade or a battle through named stages, each handled by one
 * method. The menus open a transport through connect(); once paired, the two sides exchange
 * hellos, decideCompat() judges them, and startMode() begins the trade or sends the party. The
 * host chooses mode and battle terms, and the guest takes them from the host's messages. Before a
 * stage runs, update() checks for a broken link and for B as the stage's traits tell it. Later
 * stages rely on what earlier ones stored, such as pendingMode_, verdict_ and myParty_.
 */
#include "link/screens/LinkState.h"

#include <algorithm>
#include <cstdio>

#include "base/Tables.h"
#include "base/text/Ascii.h"
#include "base/text/Join.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "hooks/Runtime.h"
#include "host/net/TcpSocket.h"
#include "link/battle/LinkBattle.h"
#include "link/screens/Tournament.h"
#include "mods/loader/Loader.h"
#include "services/presence/DiscordPresence.h"
#include "ui/Screens.h"
#include "ui/field/Saving.h"
#include "ui/widgets/Sequence.h"

namespace kirvane {

namespace {

constexpr double HELLO_GRACE = 2;  // seconds; a guest that is silent for longer is of the first protocol
constexpr int HIGHEST_OCTET = 255;

// Three digits for each number of this machine's address: a friend's mostly differs in the last alone.
CodeEntry ipDigits(const std::optional<std::string>& ip) {
  unsigned a, b, c, d;
  const bool known = ip && std::sscanf(ip->c_str(), "%3u.%3u.%3u.%3u", &a, &b, &c, &d) == 4;
  CodeEntry entry =
      CodeEntry::fromText(known ? formatText("%03d%03d%03d%03d", a, b, c, d) : "192168000001", "0123456789", 12);
  while (entry.pos() < entry.text().size()) entry.right();
  return entry;
}

// Leading zeros go and each number is held to 255, so 192168001300 gives 192.168.1.255.
std::string addressOfDigits(const std::string& digits) {
  return joinedBy(".", std::array{0, 3, 6, 9},
                  [&](int at) { return std::to_string(std::min(std::stoi(digits.substr(at, 3)), HIGHEST_OCTET)); });
}

std::string blockersInBrief(const ModEntries& blockers) {
  // Four blockers give two names, cut to 12 characters each, and then " +2".
  const size_t named = std::min<size_t>(blockers.size(), 2);
  const std::string list = joinedBy(", ", std::span(blockers).first(named),
                                    [](const ModEntry& mod) { return upperCase(mod.id.substr(0, 12)); });
  return blockers.size() > named ? list + formatText(" +%d", blockers.size() - named) : list;
}

}  // namespace

const ObjectClass& LinkState::type() {
  static thread_local const ObjectClass shown({{"tradeStage"_n, method(&LinkState::tradeStage)}}, &Page::type());
  return shown;
}

LinkState::LinkState(Game& game) : LinkPage(game, type()), addr_(ipDigits(localAddress())) {}

void LinkState::provide() {
  Screens::provide("LinkState", [](Game& game, const Values&) { return Held<LinkState>::make(game).face(); });
  DiscordPresence::shared().registerJoinScreen(DiscordPresence::JoinKind::match, newJoinOnline);
  DiscordPresence::shared().registerJoinScreen(DiscordPresence::JoinKind::tournament, Tournament::newJoinOnline);
}

void LinkState::newJoinOnline(Game& game, const std::string& code) {
  // The code is copied into the sequence, which then does not depend on the caller's string.
  Sequence::run(game, [code](Sequence& then) {
    if (!mayReplaceSavedGame(then)) return;
    const auto screen = Held<LinkState>::make(then.game());
    // The page goes on the stack before connect(), because a failed connect ends it through
    // exitWith(), which takes it off again.
    then.game().stack().push(screen)->connect(LinkRole::guest, Net::joinOnline(code), "onlineJoining");
  });
}

// Begins with a transport that the caller already has, so the menus and the stages that wait for
// pairing are passed over.
Held<LinkState> LinkState::newFromSession(Game& game, std::unique_ptr<LinkTransport> transport, const std::string& mode,
                                          LinkRole role, std::optional<int> forceLevel) {
  const auto screen = Held<LinkState>::make(game);
  game.stack().push(screen)->connect(role, std::move(transport), "adopted");
  // Makes decideCompat() skip the battle options, since the level rule is given here.
  screen->adopted_ = true;
  screen->pendingMode_ = mode;
  screen->forceLevel_ = forceLevel;
  // As on the usual path, only the host's hello carries the mode.
  screen->sendHello(screen->isHost() ? std::optional(mode) : std::nullopt);
  return screen;
}

// With bEnds, B leaves the page before the stage sees it. With outlivesLink the stage goes on
// after the link has closed, and with seesItsEnd it checks for that end itself. An unlisted name
// yields a pointer past the table, which update() must not follow, so a name given to goTo() needs
// its row here.
const LinkState::Stage* LinkState::stageNamed(std::string_view name) {
  using enum Stage::Trait;
  static constexpr Stage STAGES[] = {{"menu", &LinkState::stepMenu, bEnds},
                                     {"lanMenu", &LinkState::stepLanMenu, 0},
                                     {"onlineMenu", &LinkState::stepOnlineMenu, 0},
                                     {"addrEntry", &LinkState::stepAddressEntry, bEnds},
                                     {"codeEntry", &LinkState::stepCodeEntry, 0},
                                     {"hosting", &LinkState::stepHosting, bEnds},
                                     {"onlineHosting", &LinkState::stepHosting, bEnds},
                                     {"joining", &LinkState::stepJoining, bEnds},
                                     {"onlineJoining", &LinkState::stepJoining, bEnds},
                                     {"modeSelect", &LinkState::stepModeSelect, bEnds},
                                     {"waitHello", &LinkState::stepWaitHello, bEnds},
                                     {"waitMode", &LinkState::stepWaitMode, bEnds},
                                     {"adopted", &LinkState::stepAdopted, 0},
                                     {"notice", &LinkState::stepNotice, outlivesLink},
                                     {"battleOptions", &LinkState::stepBattleOptions, bEnds},
                                     {"trade", &LinkState::updateTrade, seesItsEnd},
                                     {"battleWait", &LinkState::stepBattleWait, bEnds},
                                     {"battleRunning", &LinkState::stepBattleRunning, outlivesLink}};
  return std::ranges::find(STAGES, name, &Stage::name);
}

void LinkState::update(double seconds) {
  const Stage* current = stageNamed(stage());
  if (hasEnded()) return;
  if (hasSession()) {
    net()->update();
    // Comes after the session's own update, so an error met just now ends the page before its
    // stage runs.
    if (!(current->traits & Stage::seesItsEnd) && endIfBroken(current->traits)) return;
  }
  if ((current->traits & Stage::bEnds) && pressed(Button::b)) return exitWith();
  helloWait_ += seconds;
  (this->*current->step)();
}

bool LinkState::endIfBroken(int traits) {
  // An error ends even a stage that outlives the link; the trait pardons only a close without one.
  if (endIfFailed()) return true;
  if (!net()->closed() || (traits & Stage::outlivesLink)) return false;
  exitWith(Strings::get("The link was\nbroken."));
  return true;
}

void LinkState::exit() {
  // The trade is settled first, while LinkPage::exit() has yet to close the session that it uses.
  // A page that ended by itself has no need of this.
  if (trade_ && !hasEnded()) trade_->settle(game());
  LinkPage::exit();
}

void LinkState::stepMenu() {
  if (moveIndex(3) || !pressed(Button::a)) return;
  if (index() == 1) return goTo("lanMenu");
  // Rows 2 and 3 both play through the relay and so share this check.
  if (!Handshake::onlineAllowed(game())) return offerVanillaRestart();
  if (index() == 2) return goTo("onlineMenu");
  // Has to come before the Tournament is made: releasing this page clears the link session mark,
  // which the next link page sets again in its constructor.
  giveWay();
  game().stack().push(Held<Tournament>::make(game()));
}

// Mods are merged into the dataset at the boot, so to be rid of one takes another.
void LinkState::offerVanillaRestart() {
  if (Net::defaultRelayAddress().empty()) return exitWith(Strings::get("No relay is set\nfor online play."));
  exitWith({}, "error");
  // This page has already left, so the sequence works on its own copy of the blockers and on
  // then.game(), not on members.
  Sequence::run(game(), [blockers = Handshake::onlineBlockers(game())](Sequence& then) {
    std::string question = Strings::get("Online play runs\nvanilla for both\nplayers.\fTurn off %s\nand restart?",
                                        blockersInBrief(blockers));
    // The warning goes in before the last page of the question, so that the choice still stands
    // beside "Turn off". In a text without a page break it goes at the end.
    question.insert(std::min(question.rfind('\f'), question.size()),
                    '\f' + Strings::get("What you have not\nsaved is lost."));
    if (!then.ask(question, Table::make({{"defaultNo"_n, true}}))) return;
    bool allOff = true;
    // The loop does not stop at a failure: the remaining mods are still turned off, but the
    // restart needs them all.
    for (const ModEntry& mod : blockers)
      allOff &= Loader::of(then.game())->setEnabled(mod.id, false) == Loader::Toggled::stored;
    allOff ? then.game().restartWithMods() : then.say(Strings::get("The mods could not\nbe turned off."));
  });
}

void LinkState::stepLanMenu() {
  if (moveIndex(2)) return;
  if (pressed(Button::b)) return goTo("menu");
  if (pressed(Button::a)) index() == 1 ? connect(LinkRole::host, Net::host(), "hosting") : goTo("addrEntry");
}

void LinkState::stepOnlineMenu() {
  if (moveIndex(2)) return;
  if (pressed(Button::b)) return goTo("menu", 2);
  if (!pressed(Button::a)) return;
  if (index() == 1) return connect(LinkRole::host, Net::hostOnline(), "onlineHosting");
  // A code typed earlier is forgotten on coming back, unlike the digits in addr_.
  codeEntry_ = CodeEntry();
  goTo("codeEntry");
}

void LinkState::stepAddressEntry() {
  // An arrow takes the whole update, and A counts only without one.
  if (!edit(addr_) && pressed(Button::a)) connect(LinkRole::guest, Net::join(addressOfDigits(addr_.text())), "joining");
}

void LinkState::stepCodeEntry() {
  if (pressed(Button::b)) return goTo("onlineMenu", 2);
  if (!edit(codeEntry_) && pressed(Button::a))
    connect(LinkRole::guest, Net::joinOnline(codeEntry_.text()), "onlineJoining");
}

void LinkState::connect(LinkRole role, Net::Opened transport, std::string_view stage) {
  // After a failure openSession() has already ended the page, so its stage stays as it is.
  if (openSession(role, std::move(transport))) goTo(stage);
}

void LinkState::stepHosting() {
  // The relay sends the code some time after the connection. Until then the flag is not touched;
  // afterwards it limits this to one call instead of one in each update.
  if (net()->code() && !std::exchange(discordCodeSet_, true)) DiscordPresence::shared().setJoinCode(net()->code());
  if (!net()->paired()) return forgetLastWords();
  // Both places are taken now, so the invitation is withdrawn.
  DiscordPresence::shared().setJoinCode({});
  goTo("modeSelect");
}

void LinkState::stepJoining() {
  if (!net()->paired()) return forgetLastWords();
  goTo("waitMode");
  // No mode is named, as the choice is the host's: stepWaitMode() reads it from the host's hello.
  sendHello({});
}

// When the link has ended without what this stage waits for, nobody will read the rest: it would drain for ever.
void LinkState::forgetLastWords() {
  if (net()->getStatus() == Session::Status::draining) net()->poll();
}

bool LinkState::hearHello() {
  if (!pollHello()) return false;
  set("peerName"_n, orAbsent(peerHello_.name()));
  return true;
}

void LinkState::stepModeSelect() {
  // The guest's hello may come while the host is still choosing. It is then held in peerHello_,
  // and the choice leads straight to decideCompat().
  hearHello();
  // Must follow hearHello(), since it can throw away the messages among which the hello would be.
  forgetLastWords();
  if (moveIndex(2) || !pressed(Button::a)) return;
  pendingMode_ = index() == 1 ? Hello::TRADE : Hello::BATTLE;
  sendHello(pendingMode_);
  // The count runs on in all stages, so the grace period has to start afresh here.
  helloWait_ = 0;
  peerHello_.absent() ? goTo("waitHello") : decideCompat();
}

void LinkState::stepWaitHello() {
  // A hello leads on, but so does any other message that is waiting, or more than two seconds of
  // silence. In the last two cases peerHello_ is still absent and is judged as such.
  if (hearHello() || net()->hasPending() || helloWait_ > HELLO_GRACE) decideCompat();
}

void LinkState::stepWaitMode() {
  if (!hearHello()) return forgetLastWords();
  // A hello without a mode counts as one for a battle.
  pendingMode_ = peerHello_.mode().value_or(Hello::BATTLE);
  decideCompat();
}

void LinkState::stepAdopted() {
  hearHello() ? decideCompat() : forgetLastWords();
}

void LinkState::decideCompat() {
  verdict_ = judgeHellos();
  set("verdict"_n, Handshake::verdictName(verdict_));
  const Table remote = Table::make({{"name"_n, orAbsent(peerHello_.name())},
                                    {"mode"_n, orAbsent(peerHello_.mode())},
                                    {"mods"_n, peerHello_.absent() ? Table() : modEntriesRecord(peerHello_.mods())},
                                    {"fingerprint"_n, orAbsent(peerHello_.fingerprint())}});
  Runtime::emit("link.connected"_n, Table::make({{"role"_n, roleName(net()->getRole())}, {"remote"_n, remote}}));
  // Trades must pass this test too. The notice need not be the end, as stepNotice() can still go
  // on to startMode().
  if (!Handshake::battleAllowed(verdict_)) {
    set("noticeLines"_n, listFrom(Handshake::describe(myHello_, peerHello_, verdict_, pendingMode_)));
    return goTo("notice");
  }
  // Only a host about to battle on the usual path sees the options; a guest, a trade and an
  // adopted link start at once.
  isHost() && pendingMode_ != Hello::TRADE && !adopted_ ? goTo("battleOptions") : startMode();
}

void LinkState::stepNotice() {
  if (!pressedAOrB()) return;
  // A goes on only where the notice allows it, while B leaves in any case. The "bye" below is
  // queued before exitWith() closes the session.
  if (!pressed(Button::b) && !noticeExits()) return startMode();
  net()->send(LinkMessage::make("bye"));
  exitWith({}, "error");
}

void LinkState::stepBattleOptions() {
  // Nothing is sent while the host turns the steps; the chosen rule travels in the party message
  // of startMode().
  if (pressed(Button::down) || pressed(Button::left))
    forceLevel_ = stepped(FORCE_LEVEL_STEPS, forceLevel_, -1);
  else if (pressed(Button::up) || pressed(Button::right))
    forceLevel_ = stepped(FORCE_LEVEL_STEPS, forceLevel_, 1);
  else if (pressed(Button::a))
    startMode();
}

void LinkState::startMode() {
  if (pendingMode_ == Hello::TRADE) {
    trade_.emplace(game(), net(), verdict_, peerHello_.name());
    return goTo("trade");
  }
  // Kept as well as sent, because stepBattleWait() builds this side of the battle from it.
  myParty_ = battleParty(net()->getRole());
  if (isHost()) myParty_.forceLevel(forceLevel_);
  net()->send(myParty_);
  goTo("battleWait");
}

// The peer may have traded and closed in the very moment in which the last word arrives: the end of the link counts
// only once that has been read.
void LinkState::updateTrade() {
  using enum TradeSession::Stage;
  trade_->update(game());
  const auto reached = trade_->trade().stage();
  if (reached == cancelled) return exitWith(trade_->cancelledText());
  // Stands in for the check that update() leaves out for this stage; with no traits given, a
  // closed link ends the page.
  if (reached != done) return static_cast<void>(endIfBroken(0));
  // Completing happens once. The function it returns is kept, so updates spent waiting for
  // peerKnows() do not complete the trade again.
  if (!showTrade_) showTrade_ = trade_->complete(game());
  if (!trade_->peerKnows()) return;
  // The page ends its link and leaves before the trade is shown.
  exitWith({}, "done");
  showTrade_();
}

void LinkState::stepBattleWait() {
  const PartyMessage theirs(net()->take(PartyMessage::TYPE));
  if (theirs.absent()) return forgetLastWords();
  // A guest reads the terms from the message it received and a host from its own, so both build
  // the battle on the same level rule, seed and rule set.
  const PartyMessage& hosts = isHost() ? myParty_ : theirs;
  const MatchTerms terms{verdict_, Handshake::strict(verdict_), hosts.forceLevel(), hosts.seed(), hosts.ruleset()};
  const auto battle = LinkBattle::make(
      game(), net(), {net()->getRole(), terms, myParty_.mons(), theirs.mons(), peerHello_.name().value_or("FOE")});
  if (!battle) {
    // The peer may have begun its battle already, so it is told before the link closes.
    net()->send(LinkMessage::make("bye"));
    return exitWith(battle.message().empty() ? Strings::get("Link battle\ncan't start.") : battle.message());
  }
  set("battle"_n, battle->face());
  pushBattle(battle->face(), "battleRunning");
}

// It steps only when it is on top again.
void LinkState::stepBattleRunning() {
  // The battle has left the stack, but its face still holds the result and both parties. Without a
  // result text it is reported as "ended".
  const Table battle(get("battle"_n));
  // The record is built only when something listens for the event.
  if (Runtime::wants("link.battle_ended"_n))
    Runtime::emit("link.battle_ended"_n, Table::make({{"result"_n, battle.get("result"_n).text("ended")},
                                                      {"myParty"_n, battle.get("playerParty"_n)},
                                                      {"theirParty"_n, battle.get("enemyParty"_n)},
                                                      {"peerName"_n, orAbsent(peerHello_.name())},
                                                      {"role"_n, roleName(net()->getRole())}}));
  set("battle"_n, {});
  exitWith();
}

}  // namespace kirvane
