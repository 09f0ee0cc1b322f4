/*
 * Runs a trade between two linked games, from the two party lists to the saved swap. Each update
 * passes waiting messages to the TradeSession, sends its answers, and then turns buttons into a
 * pick, a YES or a leave. When the session is done, complete() swaps and saves first and hands
 * back the film for later, while peerKnows() tells whether the link may be dropped. For a player
 * who leaves midway, settle() goes through the same ending in a blocking loop with a deadline. The
 * two paths share outcome_, which marks a swap already made, and farewellAt_, which complete()
 * must set before peerKnows() can measure from it.
 */
#include "link/screens/TradeFlow.h"

#include "audio/Sound.h"
#include "base/Tables.h"
#include "core/FixedStep.h"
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
constexpr double LONGEST_FAREWELL = 30;  // until a peer who says "bye" must have done so
constexpr double LAST_MOMENTS = 3;       // that a player who leaves is held back at most

// Plays after the swap is made and saved, so only the evolution still changes the game. That is
// why it saves again, and why the result of this second save replaces `saved`: the player is told
// of a failure only if the latest save failed.
void showTrade(Sequence& then, const TradeSession::Outcome& outcome, const std::string& peerName, bool saved) {
  Game& game = then.game();
  const Player player = Save(game.save()).player();
  const Monster &sent = outcome.sent, &received = outcome.received;
  Sound::play(game.data(), "Trade_Machine");
  // A sent monster whose otId is 0 is shown under the player's own id.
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
      peerName_(peerName.value_or("TRAINER")),
      trade_(game.data(), Save(game.save()).party(),
             {.subset = verdict == LinkVerdict::subset, .strict = Handshake::strict(verdict), .peerName = peerName}) {
  // Announces that this side ends a trade with a "bye". In turn, complete() sends one only to a
  // peer for whom peerSaysBye() holds.
  net_->send(LinkMessage::make(TradeSession::SAYS_BYE));
  net_->send(trade_.opening());
}

void TradeFlow::update(Game& game) {
  GameLink(game).takeBack(net_.face());
  listen();
  if (trade_.isOver()) return;
  // Stamped once, when the session first reports agreement. The check below tests whether
  // delivered() has a value at all, not whether that value is true. On a link that can't tell, an
  // agreement at 100 s that is still not over leads to a close at the first update after 130 s.
  if (trade_.agreed() && !agreedAt_) agreedAt_ = monotonicSeconds();
  // The relay has fallen silent. On a direct link the transport sees to that.
  if (agreedAt_ && !net_->delivered() && monotonicSeconds() - *agreedAt_ > LONGEST_FAREWELL) net_->close();
  // On a closed link no answer could be sent, so the buttons are left unread.
  if (!net_->closed()) readButtons(game);
}

void TradeFlow::listen() {
  const auto send = [&](const LinkMessage& answer) {
    if (!answer.absent()) net_->send(answer);
  };
  while (net_->hasPending()) send(trade_.handle(net_->pollOne()));
  // Comes after the loop, so that messages which arrived before the link ended are handled before
  // its end is. It is asked even when no message came, since a delivery or the end of the link
  // brings none.
  send(trade_.settle(net_->delivered(), net_->hasEnded()));
}

// Before a YES, or after a cancellation, there is nothing to see to an end. Otherwise it waits for
// the outcome, makes the swap if complete() has not yet run, and gives the farewell time to
// arrive.
void TradeFlow::settle(Game& game) {
  if (!trade_.confirmed() || trade_.stage() == TradeStage::cancelled) return;
  // Both waits below share this one deadline: if the first takes 2 seconds, the second has 1 left.
  const double deadline = monotonicSeconds() + LAST_MOMENTS;
  const auto waitWhile = [&](const auto& holds) {
    for (; holds() && !net_->closed() && monotonicSeconds() < deadline; sleepSeconds(FixedStep::STEP)) {
      // The loop blocks the game, so it has to drive the link itself.
      net_->update();
      listen();
    }
  };
  // An agreed trade is waited for with any peer. A YES without agreement is waited for only if the
  // peer says no "bye"; with one who does, the link is cut at once.
  waitWhile([&] { return !trade_.isOver() && (trade_.agreed() || !trade_.peerSaysBye()); });
  if (!trade_.isOver()) return net_->cut();  // a YES that is still under way finds nobody
  if (trade_.stage() != TradeStage::done) return;
  // outcome_ is set by complete(), so a swap that was already made is not made twice. The film it
  // returns is dropped here.
  if (!outcome_) complete(game);
  // Without the film nobody runs the evolution scene, so the change is applied directly. It needs
  // its own save, as the one in complete() was written before it.
  if (outcome_->evolveTo && Evolution::isPossible(game.data(), *outcome_->evolveTo)) {
    Evolution::apply(game, outcome_->received, *outcome_->evolveTo, Evolution::TRADE);
    game.writeSave();
  }
  waitWhile([&] { return !peerKnows(); });
}

void TradeFlow::readButtons(Game& game) {
  const Input& input = game.input();
  if (trade_.confirmed()) return;  // to back out now would leave the two at odds over whether it happened
  // An open choice takes all the buttons, so B closes it here and does not leave the trade.
  if (pickChoice_ != PickChoice::closed) return chooseWhatToDo(game);
  if (input.wasPressed(Button::b)) return net_->send(trade_.leave());
  if (trade_.stage() == TradeStage::picking) return browse(game);
  if (trade_.stage() != TradeStage::confirming || !input.wasPressed(Button::a)) return;
  // Whoever trades and can't save has his monster back at the next start, and the peer has it as well.
  net_->send(game.writeSave() ? trade_.confirm(true) : trade_.leave(Strings::get("this game can't be saved")));
}

void TradeFlow::chooseWhatToDo(Game& game) {
  const Input& input = game.input();
  if (input.wasPressed(Button::left)) {
    pickChoice_ = PickChoice::stats;
  } else if (input.wasPressed(Button::right)) {
    pickChoice_ = PickChoice::trade;
  } else if (input.wasPressed(Button::b)) {
    // A on TRADE does nothing for a monster that can't be picked, and the choice stays open.
    pickChoice_ = PickChoice::closed;
  } else if (input.wasPressed(Button::a) && (pickChoice_ == PickChoice::stats || trade_.canPick(index_))) {
    // The exchange closes the choice and yields what it was, so it is closed already when the
    // stats pages open.
    if (std::exchange(pickChoice_, PickChoice::closed) == PickChoice::stats)
      openStats(game, trade_.party().at(index_));
    else
      net_->send(trade_.pick(index_));
  }
}

// Rows count from 1 on both sides. The comparisons add or take away 0 or 1, which stops the cursor
// at either end. The right button leads to the peer's side only if his list has entries, and the
// lookup by row - 1 relies on that.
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
  return Strings::get("The trade was\ncancelled.");
}

// The order matters: the "bye" leaves after the save has been tried, and the farewell's time is
// taken after that. A failed save doesn't undo the swap; the film reports it at its end.
std::function<void()> TradeFlow::complete(Game& game) {
  outcome_ = trade_.apply(&game);
  const bool saved = game.writeSave();
  if (trade_.peerSaysBye()) net_->send(LinkMessage::make("bye"));
  farewellAt_ = monotonicSeconds();
  // Outcome, name and save result are copied, because the film runs when this object may be gone.
  // Only the game is held by reference and must outlive it.
  return [&game, outcome = *outcome_, peerName = peerName_, saved] {
    Sequence::run(game, [=](Sequence& then) { showTrade(then, outcome, peerName, saved); });
  };
}

bool TradeFlow::peerKnows() const {
  constexpr double FAREWELL_SECONDS = 1;
  // A link that can't tell about delivery counts as delivered, so the last line is reached only
  // while something is known to be under way. With a farewell at 50 s, a peer who has traded is
  // left after 51 s; one who has not is waited for.
  if (net_->hasEnded() || net_->delivered().value_or(true)) return true;
  // Once it has traded as well, only one of the two farewells must arrive. Whoever leaves too soon lets the other wait.
  return trade_.peerHasTraded() && monotonicSeconds() - farewellAt_ > FAREWELL_SECONDS;
}

void TradeFlow::draw(const Table& data) const {
  LinkLook::title("TRADE");
  drawList(data, Side::mine);
  drawList(data, Side::theirs);
  // The choice takes the place of the hint, on the same row.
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
  // On the peer's list the mark is the player's own cursor while he is on that side, and otherwise
  // the peer's pick. 0 matches no row, so nothing is marked before he has picked.
  const int marked = mine ? index_ : side_ == side ? theirIndex_ : trade_.theirPick().value_or(0);
  // Up to row Party::MAX the list starts at 1. A mark on row Party::MAX + 2 makes it start at 3,
  // with the marked row as the last one shown.
  const int first = std::max(marked, Party::MAX) - Party::MAX + 1;
  for (int row = first, y = FIRST_Y; row <= rows && row - first < Party::MAX; row++, y += PITCH) {
    const Monster monster = mine ? trade_.party().at(row) : trade_.theirParty()[row - 1];
    Font::draw(cutToColumns(monster.absent() ? "???" : monster.displayName(data), NAME_COLUMNS), x + TILE, y);
    if (mine && !trade_.canPick(row)) Font::draw("X", x + (NAME_COLUMNS + 1) * TILE, y);
    // The peer's pick keeps a hollow cursor while the player is on his own side. The player's own
    // row loses its mark when he goes over to the other list.
    if (row == marked && (side_ == side || !mine))
      Font::drawCode(side_ == side ? Theme::cursor : Theme::cursorHollow, x, y);
  }
}

std::string TradeFlow::hint() const {
  switch (trade_.stage()) {
    case TradeStage::waitRecords:
      return Strings::get("Comparing games...");
    case TradeStage::waitParty:
      return Strings::get("Exchanging data...");
    case TradeStage::picking:
      if (side_ == Side::theirs) return Strings::get("A: stats");
      // Explains the X that drawList() puts beside such a monster.
      return trade_.canPick(index_) ? Strings::get("Pick one to trade") : Strings::get("X: not on theirs");
    case TradeStage::waitPick:
      return Strings::get("Waiting for them...");
    default:
      return trade_.confirmed() ? Strings::get("Waiting...") : Strings::get("A: trade  B: cancel");
  }
}

}  // namespace kirvane
