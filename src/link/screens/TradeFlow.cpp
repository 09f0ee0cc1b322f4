#include "link/screens/TradeFlow.h"

#include <cmath>

#include "audio/Sound.h"
#include "base/Tables.h"
#include "core/FixedStep.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "host/Clock.h"
#include "input/Input.h"
#include "kirvane/Evolution.h"
#include "kirvane/Save.h"
#include "link/GameLink.h"
#include "link/screens/LinkLook.h"
#include "render/font/Font.h"
#include "ui/Screens.h"
#include "ui/field/Saving.h"
#include "ui/field/growth/EvolutionScene.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/Sequence.h"
#include "ui/widgets/Theme.h"

namespace kirvane {

namespace {

using TradeStage = TradeSession::Stage;

// In seconds.
constexpr double PATIENCE = 10;     // in which the peer should have heard a YES
constexpr double PROMPTLY = 3;      // in which one who trades leaves
constexpr double LAST_MOMENTS = 3;  // that a player who leaves is held back at most

std::string doubt() {
  return '\f' + Strings::get("Your friend may\nhave traded.");
}

void showTrade(Sequence& then, const TradeSession::Outcome& outcome, const std::string& peerName, bool saved) {
  Game& game = then.game();
  const Player player = Save(game.save()).player();
  const Monster &sent = outcome.sent, &received = outcome.received;
  Sound::play(game.data(), "Trade_Machine");
  then.await([&](const Function& done) {
    Screens::push(game, "TradeAnim",
                  {Table::make({{"sent"_n, sent},
                                {"received"_n, received},
                                {"enemyName"_n, peerName},
                                {"playerOt"_n, player.name()},
                                {"playerOtId"_n, orAbsent(sent.otId() ? sent.otId() : player.id())},
                                {"enemyOtId"_n, orAbsent(received.otId())},
                                {"onDone"_n, done}})});
  });
  then.say(Strings::get("Trade completed!\f%s received\n%s!", player.name(), received.displayName(game.data())));
  if (outcome.evolveTo) {
    then.await([&](const Function& done) {
      EvolutionScene::evolve(game, received, *outcome.evolveTo, done, Evolution::TRADE);
    });
    saved = game.writeSave();
  }
  if (!saved) tellSaveFailed(game);
}

}  // namespace

TradeFlow::TradeFlow(Game& game, const Held<Session>& net, LinkVerdict verdict,
                     const std::optional<std::string>& peerName)
    : net_(net),
      isSameRelease_(verdict == LinkVerdict::full || verdict == LinkVerdict::subset),
      peerName_(peerName.value_or("TRAINER")),
      trade_(game.data(), Save(game.save()).party(),
             {.subset = verdict == LinkVerdict::subset, .strict = Handshake::strict(verdict), .peerName = peerName}) {
  net_->send(trade_.opening());
}

void TradeFlow::update(Game& game) {
  GameLink(game).takeBack(net_.face());
  if (trade_.confirmed()) stepsConfirmed_++;
  listen();
  stepsBound_ = isBound() ? stepsBound_ + 1 : 0;
  if (trade_.isOver()) return;
  if (trade_.isTakenBack() && (net_->closed() || secondsSinceYes() > LAST_MOMENTS)) trade_.leave();
  if (!trade_.isOver() && !net_->closed()) readButtons(game);
  if (!trade_.isOver() && net_->isLost()) letGo();
}

void TradeFlow::listen() {
  while (net_->hasPending())
    if (const LinkMessage answer = trade_.handle(net_->pollOne()); !answer.absent()) net_->send(answer);
  if (trade_.agreed()) net_->holdOn();
  if (trade_.agreed() && !trade_.isTakenBack() && mayTrade()) trade_.learnThatItArrived();
}

// Who says the last YES on a direct link waits until it has arrived. Who hears it knows only that something of his own
// arrived some time ago, and the line may have died since, in his direction alone. So he says YES once more, and that
// must arrive as well. Older releases have traded by then, and may close the link instead.
bool TradeFlow::mayTrade() {
  if (trade_.peerHasHeard() || (hasRepeatedYes_ && net_->closed() && !net_->error())) return true;
  if (!answerArrived()) return false;
  if (!net_->delivered() || trade_.answeredLast() || hasRepeatedYes_ || net_->hasEnded()) return true;
  hasRepeatedYes_ = true;
  net_->send(trade_.confirm(true));
  return false;
}

// Both have said YES, and for a minute neither the receipt for ours nor a "bye" has come. So our monster stays: a line
// that is silent for so long was most likely dead before our YES had crossed it, and then the peer has kept his as
// well. Had it died in the moment between that YES and its receipt, he would have traded, and nobody here could tell. A
// peer that has merely stood still finds the YES taken back right behind it.
void TradeFlow::letGo() {
  net_->send(trade_.takeBack());
  net_->cut();
}

double TradeFlow::secondsSinceYes() const {
  return stepsConfirmed_ * FixedStep::STEP;
}

// The relay tells nothing of the kind. But a peer who has answered our YES must have it. One who said his first says
// "bye" once he has traded; older releases say none, and are gone at once. Who goes otherwise has lost his line.
bool TradeFlow::answerArrived() const {
  const bool hasGonePromptly = !isSameRelease_ && net_->peerLeft() && secondsSinceYes() < PROMPTLY;
  return net_->delivered().value_or(!trade_.answeredLast() || hasGonePromptly);
}

// Whoever hears the last YES on a direct link says his own once more, and waits for its receipt, which a link that is
// cut never gives him. So the last YES binds nobody, and who has said it can still leave. Who has heard it can't: its
// receipt has gone out. Older releases trade on it at once.
bool TradeFlow::peerMayHaveTraded() const {
  return trade_.agreed() && !(net_->delivered().has_value() && isSameRelease_ && trade_.answeredLast());
}

// The relay has no receipts: the peer's YES may be under way already, and he trades as soon as ours is there. That
// shows in a few seconds.
bool TradeFlow::mayGiveUp() const {
  return net_->delivered().has_value() ? !peerMayHaveTraded() : secondsSinceYes() > PATIENCE;
}

void TradeFlow::giveUp() {
  stepsConfirmed_ = 0;
  if (!net_->delivered().has_value()) return net_->send(trade_.takeBack());
  net_->send(trade_.confirm(false));
  net_->cut();  // an answer that is still under way finds nobody, and so doesn't count over there either
}

void TradeFlow::settle(Game& game) {
  if (!trade_.confirmed() || trade_.stage() == TradeStage::cancelled) return;
  const double deadline = monotonicSeconds() + LAST_MOMENTS;
  const auto waitWhile = [&](const auto& holds) {
    for (; holds() && !net_->closed() && monotonicSeconds() < deadline; sleepSeconds(FixedStep::STEP)) {
      net_->update();
      listen();
    }
  };
  const bool mayYetTrade = trade_.agreed() && net_->delivered().has_value();
  waitWhile([&] { return !trade_.isOver() && (mayYetTrade || !mayGiveUp()); });
  if (!trade_.isOver()) giveUp();
  waitWhile([&] { return !trade_.isOver(); });
  if (trade_.stage() != TradeStage::done) return;
  if (!outcome_) complete(game);
  if (outcome_->evolveTo && Evolution::isPossible(game.data(), *outcome_->evolveTo)) {
    Evolution::apply(game, outcome_->received, *outcome_->evolveTo, Evolution::TRADE);
    game.writeSave();
  }
  waitWhile([&] { return !peerKnows(); });
}

void TradeFlow::readButtons(Game& game) {
  const Input& input = game.input();
  if (trade_.confirmed()) {
    if (mayGiveUp() && input.wasPressed(Button::b)) giveUp();
    return;
  }
  if (pickChoice_ != PickChoice::closed) return chooseWhatToDo(game);
  if (input.wasPressed(Button::b)) return net_->send(trade_.leave());
  if (trade_.stage() == TradeStage::picking) return browse(game);
  if (trade_.stage() == TradeStage::confirming && input.wasPressed(Button::a)) net_->send(trade_.confirm(true));
}

void TradeFlow::chooseWhatToDo(Game& game) {
  const Input& input = game.input();
  if (input.wasPressed(Button::left)) {
    pickChoice_ = PickChoice::stats;
  } else if (input.wasPressed(Button::right)) {
    pickChoice_ = PickChoice::trade;
  } else if (input.wasPressed(Button::b)) {
    pickChoice_ = PickChoice::closed;
  } else if (input.wasPressed(Button::a) && (pickChoice_ == PickChoice::stats || trade_.canPick(index_))) {
    if (std::exchange(pickChoice_, PickChoice::closed) == PickChoice::stats)
      openStats(game, trade_.party().at(index_));
    else
      net_->send(trade_.pick(index_));
  }
}

void TradeFlow::browse(Game& game) {
  const Input& input = game.input();
  const bool mine = side_ == Side::mine;
  int& row = mine ? index_ : theirIndex_;
  const int rows = mine ? trade_.party().length() : static_cast<int>(trade_.theirParty().size());
  if (input.wasPressed(Button::up))
    row -= row > 1;
  else if (input.wasPressed(Button::down))
    row += row < rows;
  else if (input.wasPressed(Button::right))
    side_ = trade_.theirParty().empty() ? Side::mine : Side::theirs;
  else if (input.wasPressed(Button::left))
    side_ = Side::mine;
  else if (input.wasPressed(Button::a) && mine)
    pickChoice_ = PickChoice::stats;
  else if (input.wasPressed(Button::a))
    openStats(game, trade_.theirParty()[row - 1]);
}

// The game keeps the link alive under the pages.
void TradeFlow::openStats(Game& game, const Monster& monster) {
  if (monster.absent()) return;
  GameLink(game).lend(net_);
  Screens::push(game, "SummaryMenu", {monster});
}

std::string TradeFlow::cancelledText() const {
  if (trade_.error()) return Strings::get("The trade stopped:\n%s.", *trade_.error());
  // One who has traded says so before he leaves.
  const bool isCertain = !peerMayHaveTraded() || (isSameRelease_ && net_->peerLeft());
  return Strings::get("The trade was\ncancelled.") + (isCertain ? "" : doubt());
}

std::string TradeFlow::brokenText() const {
  return Strings::get("The link was\nbroken.") + (peerMayHaveTraded() ? doubt() : "");
}

std::function<void()> TradeFlow::complete(Game& game) {
  outcome_ = trade_.apply(&game);
  const bool saved = game.writeSave();
  net_->send(LinkMessage::make("bye"));
  farewellAt_ = monotonicSeconds();
  return [&game, outcome = *outcome_, peerName = peerName_, saved] {
    Sequence::run(game, [=](Sequence& then) { showTrade(then, outcome, peerName, saved); });
  };
}

bool TradeFlow::peerKnows() const {
  constexpr double FAREWELL_SECONDS = 1;
  if (net_->hasEnded() || net_->isLost() || net_->delivered().value_or(true)) return true;
  // Once it has traded as well, only one of the two farewells must arrive. Whoever leaves too soon lets the other wait.
  return trade_.peerHasTraded() && monotonicSeconds() - farewellAt_ > FAREWELL_SECONDS;
}

void TradeFlow::draw(const Table& data) const {
  LinkLook::title("TRADE");
  if (stepsBound_ * FixedStep::STEP > Session::TOLD_AFTER && net_->lostIn()) return drawWait();
  drawList(data, Side::mine);
  drawList(data, Side::theirs);
  if (pickChoice_ == PickChoice::closed) return LinkLook::hint(hint());
  constexpr int TILE = TileBox::SIDE, Y = LinkLook::HINT_ROW * TILE, STATS_X = 3 * TILE, TRADE_X = 12 * TILE;
  Font::draw(Strings::get("STATS"), STATS_X, Y);
  Font::draw(Strings::get("TRADE"), TRADE_X, Y);
  Font::drawCode(Theme::cursor, (pickChoice_ == PickChoice::stats ? STATS_X : TRADE_X) - TILE, Y);
}

void TradeFlow::drawList(const Table& data, Side side) const {
  constexpr int TILE = TileBox::SIDE, NAME_COLUMNS = 8, HEADING_Y = 26, FIRST_Y = 42, PITCH = 13;
  const bool mine = side == Side::mine;
  const int x = mine ? 0 : TileBox::COLUMNS / 2 * TILE;
  Font::draw(mine ? Strings::get("YOURS") : Strings::get("THEIRS"), x + TILE, HEADING_Y);

  // A peer's list may be longer than a party: then it follows the row that is marked.
  const int rows = mine ? trade_.party().length() : static_cast<int>(trade_.theirParty().size());
  const int marked = mine ? index_ : side_ == side ? theirIndex_ : trade_.theirPick().value_or(0);
  const int first = std::max(marked, Party::MAX) - Party::MAX + 1;
  for (int row = first, y = FIRST_Y; row <= rows && row - first < Party::MAX; row++, y += PITCH) {
    const Monster monster = mine ? trade_.party().at(row) : trade_.theirParty()[row - 1];
    const std::string name = monster.absent() ? "???" : monster.displayName(data);
    const bool refused = mine && !trade_.canPick(row);
    Font::draw(cutToColumns(name, NAME_COLUMNS - refused), x + TILE, y);
    if (refused) Font::draw("X", x + (NAME_COLUMNS + 1) * TILE, y);
    if (row != marked) continue;
    if (side_ == side) drawEndingAt(name, (TileBox::COLUMNS - 1) * TILE, TILE);  // whole, beside the title
    if (side_ == side || !mine) Font::drawCode(side_ == side ? Theme::cursor : Theme::cursorHollow, x, y);
  }
}

void TradeFlow::drawWait() const {
  const std::string text =
      trade_.isOver()
          ? Strings::get("You have traded. Your friend's game must hear of it. Don't leave yet.")
          : Strings::get("Both said YES, but your friend is silent. Whoever leaves now may lose a KIRVANE.");
  double row = LinkLook::FIRST_ROW;
  for (const std::string& line : wrapToColumns(text, TileBox::COLUMNS - 2))
    LinkLook::line(line, std::exchange(row, row + 1.5));
  LinkLook::hint(Strings::get("At most %d seconds.", std::ceil(*net_->lostIn())));
}

std::string TradeFlow::hint() const {
  switch (trade_.stage()) {
    case TradeStage::waitRecords:
      return Strings::get("Comparing games...");
    case TradeStage::waitParty:
      return Strings::get("Exchanging data...");
    case TradeStage::picking:
      if (side_ == Side::theirs) return Strings::get("A: stats");
      return trade_.canPick(index_) ? Strings::get("Pick one to trade") : Strings::get("X: not on theirs");
    case TradeStage::waitPick:
      return Strings::get("Waiting for them...");
    default:
      if (!trade_.confirmed()) return Strings::get("A: trade  B: cancel");
      return mayGiveUp() ? Strings::get("Waiting  B: cancel") : Strings::get("Waiting...");
  }
}

}  // namespace kirvane
