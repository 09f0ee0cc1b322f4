/*
 * Takes the player from the tournament menu through registration, matches and watching to the
 * champion. Buttons lead to `enrol`, which opens the connection and sends the request; after that
 * `update` polls the relay's messages and `handleMessage` moves the stage. A match passes through
 * "matchHello" and "matchWaitParty" before its battle is pushed, and a watched one stays in
 * "spectateWait" until both parties have come. The battle uses the same connection, so while
 * `activeBattle` is set no message is read here. The next update of this screen clears it and
 * returns to the bracket.
 */
#include "link/screens/Tournament.h"

#include "audio/Sound.h"
#include "base/Tables.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "services/presence/DiscordPresence.h"

namespace kirvane {

namespace {

constexpr int TOURNAMENT_PARTY_MAX = 16;  // only so that an invitation never looks full

// By these the relay judges whether a party meets the rules.
Table withPartyStats(Table request, const Party& party) {
  // Starting from the first member keeps the 0 of an empty party out of the minimum. Levels 12, 30
  // and 7 start as 12 and 12 and end as 7 and 30.
  int lowest = party.length() ? party.at(1).level() : 0, highest = lowest;
  for (const Monster member : party)
    lowest = std::min(lowest, member.level()), highest = std::max(highest, member.level());
  return with(request, {{"partySize"_n, party.length()}, {"partyMinLevel"_n, lowest}, {"partyMaxLevel"_n, highest}});
}

}  // namespace

// The order counts: `stepSettings` takes row n of the screen from index n - 1, and `drawSettings`
// draws the rows in this same order. The member pointers let both handle each rule alike.
const std::vector<Tournament::Setting>& Tournament::settingRows() {
  static const std::vector<Setting> rows = [] {
    std::vector<LevelRule> levels{ANY};
    // After ANY come 5, 10, 15 and so on, up to the highest level.
    for (int level = 5; level <= Monster::HIGHEST_LEVEL; level += 5) levels.push_back(level);
    return std::vector<Setting>{
        {"KIRVANE", &TournamentRules::requiredPartySize, {1, 2, 3, 4, 5, 6}, levelLabel},
        {"MIN LV", &TournamentRules::minLevel, levels, levelLabel},
        {"MAX LV", &TournamentRules::maxLevel, levels, levelLabel},
        {"TIMER", &TournamentRules::turnLimit, {3, 6, 9}, [](LevelRule seconds) { return levelLabel(seconds) + "s"; }},
        {"LEVELS",
         &TournamentRules::forceLevel,
         {std::begin(FORCE_LEVEL_STEPS), std::end(FORCE_LEVEL_STEPS)},
         forceLevelLabel}};
  }();
  return rows;
}

// Empty tables from the start let the rosters be counted and drawn before the relay has sent any.
Tournament::Tournament(Game& game) : LinkPage(game) {
  showRosters(Table::make(), Table::make());
}

void Tournament::newJoinOnline(Game& game, const std::string& code) {
  const auto screen = Held<Tournament>::make(game);
  game.stack().push(screen)->startJoining(code);
}

void Tournament::enter(const Values&) {
  Sound::startLoop(game().data(), MUSIC);
}

void Tournament::exit() {
  Sound::stopLoop(MUSIC);
  LinkPage::exit();
}

void Tournament::update(double) {
  if (hasEnded()) return;
  if (battleRuns()) return leaveBattle();
  if (hasSession() && stage() != "done") {
    // Messages are handled one at a time because one of them may end the screen or start a battle.
    // What is still queued then is left unread here, as the battle shares the connection. Once the
    // stage is "done" the connection is no longer looked at, so its closing is not reported as a
    // loss.
    net()->update();
    if (endIfFailed()) return;
    if (net()->closed()) return exitWith(Strings::get("The tournament\nconnection was\nlost."));
    while (net()->hasPending() && !hasEnded() && !battleRuns()) handleMessage(TournamentMessage(net()->pollOne()));
    // A message may just have ended the screen or covered it with a battle, and this frame's
    // buttons must not act on it any more.
    if (hasEnded() || battleRuns()) return;
  }
  readButtons();
}

// In the rules and the code entry B goes back to the menu, so these two stages come before the
// branch where B leaves the screen.
void Tournament::readButtons() {
  if (stage() == "hostSettings") {
    stepSettings();
  } else if (stage() == "codeEntry") {
    // Row 2 of the menu is JOIN, which led here.
    if (pressed(Button::b)) return goTo("menu", 2);
    if (!edit(codeEntry_) && pressed(Button::a)) startJoining(codeEntry_.text());
  } else if (pressed(Button::b) || (stage() == "done" && pressed(Button::a))) {
    exitWith();
  } else if (stage() == "menu") {
    if (moveIndex(2) || !pressed(Button::a)) return;
    codeEntry_ = CodeEntry();
    goTo(index() == 1 ? "hostSettings" : "codeEntry");
  } else if (stage() == "bracket" && pressed(Button::a) && mayStart()) {
    // Set for good, so that later rosters do not publish the join code again through `showRosters`
    // after it is withdrawn here.
    started_ = true;
    DiscordPresence::shared().setJoinCode({});
    net()->send(LinkMessage::make("start_tournament"));
  }
}

void Tournament::stepSettings() {
  // The row after the settings says whether the creator plays. With five settings it is row 6,
  // which is why an index above `rows` flips `participating_` and does not reach into the table.
  const int rows = static_cast<int>(settingRows().size());
  if (pressed(Button::b)) return goTo("menu");
  if (moveIndex(rows + 1)) return;
  const int by = pressed(Button::left) ? -1 : pressed(Button::right) ? 1 : 0;
  if (by && index() > rows) {
    participating_ = !participating_;
  } else if (by) {
    const Setting& row = settingRows()[index() - 1];
    settings_.*row.value = stepped(row.steps, settings_.*row.value, by);
  } else if (pressed(Button::a) || pressed(Button::start)) {
    startHosting();
  }
}

void Tournament::startHosting() {
  TournamentMessage request(LinkMessage::make("host_tournament", {{"participating"_n, participating_}}));
  request.rules(settings_);
  enrol(LinkRole::host, request);
}

void Tournament::startJoining(const std::string& code) {
  // The rules screen may have switched this off before the player went back and chose to join.
  participating_ = true;
  set("code"_n, code);
  enrol(LinkRole::guest, LinkMessage::make("join_tournament", {{"code"_n, code}}));
}

void Tournament::enrol(LinkRole role, Table request) {
  // Without a connection nothing is sent and "registering" is not entered. The role given here
  // marks who created the tournament, as `isCreator` reads it; the side in each match comes
  // separately, in `enterMatch`.
  if (!openSession(role, Net::connectTCP(), "tournament")) return;
  const Save save(game().save());
  net()->send(withPartyStats(with(request, {{"name"_n, save.player().name()}}), save.party()));
  goTo("registering");
}

void Tournament::handleMessage(const TournamentMessage& message) {
  const std::string type = message.type();
  const bool admits = type == "tournament_hosted" || type == "tournament_roster" || type == "bracket_update";
  // Only then: a roster also comes when somebody leaves, in the middle of a match's first words or after the end.
  if (admits && stage() == "registering") goTo("bracket");

  if (type == "tournament_hosted") {
    set("code"_n, orAbsent(message.code()));
    settings_ = message.rules();
    participating_ = message.participating();
    const Table alone = Table::list({Save(game().save()).player().name()}), nobody = Table::make();
    // A creator who only organizes is listed as a spectator. The code must be set by now, since
    // `showRosters` publishes the invitation only if it finds one.
    showRosters(participating_ ? alone : nobody, participating_ ? nobody : alone);
  } else if (type == "tournament_roster") {
    // This is how a player who joined learns the rules, of which `forceLevel` later goes into the
    // terms of the matches.
    settings_ = message.rules();
    showRosters(message.players(), message.spectators());
  } else if (type == "bracket_update") {
    set("bracket"_n, message.tournament());
    if (const auto code = message.tournament().code()) set("code"_n, *code);
  } else if (type == "tournament_host_error" || type == "tournament_join_error") {
    refuse(message, type == "tournament_host_error");
  } else if (type == "match_start") {
    enterMatch(message);
  } else if (type == "match_start_spectate") {
    // Made anew, so no party of an earlier match remains and `noteWatchedParty` waits for both
    // again.
    spectate_.emplace();
    spectate_->terms.forceLevel = settings_.forceLevel;
    spectate_->hostName = message.playerHost();
    spectate_->guestName = message.playerGuest();
    goTo("spectateWait");
  } else if (type == "tournament_over") {
    set("champion"_n, message.champion());
    goTo("done");
  } else if (type == Hello::TYPE && stage() == "matchHello" && pendingBattleOpts_) {
    peerHello_ = Hello(message);
    beginMatchBattle();
  } else if (type == PartyMessage::TYPE && stage() == "matchWaitParty" && pendingBattleOpts_) {
    fight(PartyMessage(message));
  } else if (type == SpectateMessage::TYPE && stage() == "spectateWait" && spectate_) {
    noteWatchedParty(SpectateMessage(message));
  }
}

void Tournament::showRosters(const Table& players, const Table& spectators) {
  set("roster"_n, players);
  set("spectatorRoster"_n, spectators);
  // Only the creator invites, and only until the start. A creator who does not play counts as one
  // more: 3 players and an organizer make 4.
  if (const Value code = get("code"_n); isCreator() && !started_ && !code.absent())
    DiscordPresence::shared().setJoinCode(code.text(), DiscordPresence::JoinKind::tournament,
                                          players.length() + !participating_, TOURNAMENT_PARTY_MAX);
}

void Tournament::refuse(const TournamentMessage& refusal, bool asCreator) {
  static constexpr std::pair<std::string_view, const char*> JOIN_ERROR_TEXT[] = {
      {"not_found", Strings::source("That code wasn't\nfound.")},
      {"already_started", Strings::source("That tournament\nhas already begun.")},
      {"expired", Strings::source("That code has\nexpired.")}};
  // Both creator and joiner can be refused for their party, so this is settled before the texts
  // split. A minimum of 10 with no maximum reads "Lv 10-ANY".
  if (const TournamentRules rules = refusal.rules(); refusal.reason() == "party_ineligible") {
    const char* text = asCreator ? Strings::source("Can't host:\nneed %d Kirvane\nLv %s-%s.")
                                 : Strings::source("Your party needs\n%d Kirvane, Lv\n%s-%s.");
    return exitWith(Strings::get(text, rules.requiredPartySize.value_or(0), levelLabel(rules.minLevel),
                                 levelLabel(rules.maxLevel)));
  }
  if (asCreator) return exitWith(Strings::get("Couldn't host\nthat tournament."));
  for (const auto& [reason, text] : JOIN_ERROR_TEXT)
    if (refusal.reason() == reason) return exitWith(Strings::get(text));
  // Reached for a reason that the table does not know.
  exitWith(Strings::get("Couldn't join\nthat tournament."));
}

void Tournament::enterMatch(const TournamentMessage& announcement) {
  pendingBattleOpts_.emplace();
  pendingBattleOpts_->role = announcement.makesHost() ? LinkRole::host : LinkRole::guest;
  pendingBattleOpts_->theirName = announcement.opponent();
  pendingBattleOpts_->turnLimit = announcement.rules().turnLimit;
  // The relay's later messages come over this same connection, so it has to outlive the match.
  pendingBattleOpts_->keepNetOpen = true;
  // Only the match's host names a mode in its hello.
  sendHello(announcement.makesHost() ? std::optional(Hello::BATTLE) : std::nullopt);
  goTo("matchHello");
}

void Tournament::beginMatchBattle() {
  const LinkVerdict verdict = judgeHellos();
  // A mismatch ends the whole screen, not just this match.
  if (!Handshake::battleAllowed(verdict))
    return exitWith(Strings::get("Link error:\nversion mismatch\nwith opponent."));
  const PartyMessage mine = battleParty(pendingBattleOpts_->role);
  // These terms start from this side's own seed and ruleset. A guest takes the host's in `fight`,
  // once the host's party is there, so that both sides play by the same ones.
  pendingBattleOpts_->terms = {verdict, Handshake::strict(verdict), settings_.forceLevel, mine.seed(), mine.ruleset()};
  pendingBattleOpts_->myParty = mine.mons();
  net()->send(mine);
  goTo("matchWaitParty");
}

template <class Battle>
void Tournament::run(const Result<Held<Battle>>& battle, const char* stage, const std::string& otherwise) {
  // If the battle cannot be made, its own message is shown, or `otherwise` when that is empty.
  // `activeBattle` is set before the push, so the next update here knows that it comes back from a
  // battle.
  if (!battle) return exitWith(battle.message().empty() ? otherwise : battle.message());
  set("activeBattle"_n, battle->face());
  pushBattle(battle->face(), stage);
}

void Tournament::fight(const PartyMessage& theirs) {
  pendingBattleOpts_->theirParty = theirs.mons();
  if (pendingBattleOpts_->role == LinkRole::guest) pendingBattleOpts_->terms.takeFromHost(theirs);
  run(LinkBattle::make(game(), net(), *pendingBattleOpts_), "matchRunning", Strings::get("Link battle\ncan't start."));
}

void Tournament::noteWatchedParty(const SpectateMessage& copy) {
  const PartyMessage party(copy.msg());
  // The relay may pass on other messages of the two players; only parties matter here.
  if (party.type() != PartyMessage::TYPE) return;
  (copy.fromHost() ? spectate_->hostParty : spectate_->guestParty) = party.mons();
  if (copy.fromHost()) spectate_->terms.takeFromHost(party);
  // The two parties may come in either order, and the first one just waits.
  if (spectate_->hostParty.absent() || spectate_->guestParty.absent()) return;
  run(Spectator::make(game(), net(), *spectate_), "spectateRunning", Strings::get("Can't watch this\nmatch."));
}

// The screen steps only when it is on top again. A match that the relay has called off has no result to report: that
// might be counted for the next.
void Tournament::leaveBattle() {
  // Null after a watched match, which therefore reports nothing.
  const auto* fought = objectOf<LinkBattle>(get("activeBattle"_n));
  if (fought && fought->course().decided() && !fought->wasCalledOff())
    net()->send(LinkMessage::make("tournament_result", {{"result"_n, orAbsent(fought->course().result())}}));
  set("activeBattle"_n, {});
  // With `activeBattle` cleared, the next update reads the relay's messages again.
  goTo("bracket");
}

}  // namespace kirvane
