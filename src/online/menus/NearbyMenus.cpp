/*
 * Lists the other players around the player, to challenge, befriend or watch them. neighbours()
 * turns what the session sees into a list sorted by distance, and each menu filters that once,
 * when it is built. Labels and entries keep the same order, so a chosen row is an index into the
 * copied entries. The session or social layer is looked up again at the moment of the choice.
 * Where a step takes a `next` or `reopen`, that decides which screen follows.
 */
#include "online/menus/NearbyMenus.h"

#include <algorithm>
#include <ranges>

#include "core/StateStack.h"
#include "core/Strings.h"
#include "online/menus/NearbySession.h"
#include "online/menus/RowList.h"
#include "online/social/SocialLayer.h"
#include "online/wire/PlainText.h"
#include "ui/widgets/Callback.h"
#include "ui/widgets/Menu.h"
#include "ui/widgets/ScrolledByHand.h"
#include "ui/widgets/TextBox.h"

namespace kirvane::online {

namespace {

// In cells, along the longer way of the two.
constexpr int VISIBLE_RANGE = 18, DUEL_RANGE = 4, SPECTATE_RANGE = 8;
// Limits for boxText. A duellist gets fewer because two names share a row with " VS ": 8 + 4 + 8
// makes 20.
constexpr size_t NAME_BYTES = 12, DUELLIST_BYTES = 8;

// One other player, measured from the player's own cell. The name is fit to show, as neighbours()
// fills in an empty one.
struct Neighbour {
  PlayerId id = 0;
  std::string name;
  int distance = 0;
  std::optional<std::string> encounterId{};  // of the fight that they are in
};

// The nearest first.
std::vector<Neighbour> neighbours(const Game& game, const std::string& menu) {
  const NearbySession* session = NearbySession::of(game);
  // Both errors are for a menu opened at the wrong time. Having nobody near is no error and gives
  // an empty list.
  if (!session) throw Error(menu + " requires admission");
  const auto seen = session->playersInSight();
  if (seen.empty()) throw Error(menu + " requires an overworld player");
  const Cell own = seen.front().cell;
  std::vector<Neighbour> found;
  // The first one seen is the player, whose cell is the origin, so the list starts after it. The
  // distance is the larger of the two differences: from (10,10) to (13,8) it is 3, not 5.
  for (const NearbySession::Seen& player : seen | std::views::drop(1))
    found.push_back({player.id, player.name.empty() ? formatText("PLAYER %d", player.id) : player.name,
                     std::max(std::abs(player.cell.x - own.x), std::abs(player.cell.y - own.y)), player.encounterId});
  // The id settles equal distances, so the same snapshot gives the same order each time.
  std::ranges::sort(found, {}, [](const Neighbour& each) { return std::pair(each.distance, each.id); });
  return found;
}

// The value may hold no function. Then nothing follows.
void goOn(const Value& next) {
  if (const Function function(next); !function.absent()) function({});
}

void chooseDuelStyle(Game& game, PlayerId target, const Value& next) {
  // The player picks who comes next, or nobody is asked.
  static constexpr const char* STYLES[] = {"legacy", "experimental"};
  // The rows stand in the order of STYLES, so row 1 sends "experimental". `next` serves for
  // leaving the list, for a sent challenge and for the end of the message when it couldn't be
  // sent, so the caller gets control back on each of these ways.
  game.stack().push(
      choiceList(game, Strings::source("DUEL STYLE"), {"LEGACY", "EXPERIMENTAL"}, next, [&game, target, next](int row) {
        NearbySession* session = NearbySession::of(game);
        if (session && session->sendPvpChallenge(target, STYLES[row])) return goOn(next);
        tell(game, Strings::get("You can't send a duel\nrequest right now."), next);
      }));
}

// The request carries the whole name. Only the message cuts it to fit the box.
void addFriend(Game& game, const std::string& name, const Value& next) {
  SocialLayer* social = SocialLayer::of(game);
  const bool sent = social && social->requestFriend(name) == SocialLayer::Asked::sent;
  tell(game,
       sent ? Strings::get("Friend request sent\nto %s.", boxText(name, NAME_BYTES))
            : Strings::get("Friend request could\nnot be sent."),
       next);
}

// The enum follows the order of the labels and must change together with them. The distance is the
// one from when the list was built. It isn't measured again while this menu is open.
void openActions(Game& game, const Neighbour& other, const Value& reopen) {
  enum { duel, befriend, whisper, trade };
  game.stack().push(choiceList(game, boxText(other.name, NAME_BYTES), {"DUEL", "ADD FRIEND", "WHISPER", "TRADE"},
                               reopen, [&game, other, reopen](int row) {
                                 // A duel out of range doesn't return here. It goes on to the last
                                 // call, which picks its text by the row.
                                 if (row == duel && other.distance <= DUEL_RANGE)
                                   return chooseDuelStyle(game, other.id, reopen);
                                 if (row == befriend) return addFriend(game, other.name, reopen);
                                 tell(game,
                                      row == duel
                                          ? Strings::get("Too far away to duel.\nGet within %d tiles.", DUEL_RANGE)
                                      : row == whisper ? Strings::get("Whisper from here is\nnot available yet.")
                                                       : Strings::get("Trading is not\navailable yet."),
                                      reopen);
                               }));
}

// Who walks about within this range, and how the lists name them.
struct Walkers {
  // The labels are made after the filter has run, so that both have the same length and order. A
  // row of the one is used as an index into the other.
  std::vector<Neighbour> players;
  Labels labels{};

  Walkers(const Game& game, const std::string& menu, int range) : players(neighbours(game, menu)) {
    // Any encounter id means that the player is fighting, even an empty one, so the test is
    // whether it is there and not what it says.
    std::erase_if(players, [range](const Neighbour& each) { return each.encounterId || each.distance > range; });
    for (const Neighbour& each : players)
      labels.push_back(formatText("%s  %d", boxText(each.name, NAME_BYTES), each.distance));
  }
};

}  // namespace

Table nearbyPlayersMenu(Game& game, const Table& options) {
  const Walkers near(game, "nearby players", VISIBLE_RANGE);
  const Value onCancel = options.get("onCancel"_n);
  if (near.players.empty())
    return Held<TextBox>::make(game, scrolledByHand(Strings::get("No other players\nare nearby.")), onCancel).face();
  // Builds the list anew from the snapshot of that moment, so distances are fresh after each
  // action. The options go with it, and thereby the way out.
  const Function reopen = action([&game, options] { game.stack().push(nearbyPlayersMenu(game, options)); });
  return choiceList(game, Strings::source("PLAYERS"), near.labels, onCancel,
                    [&game, players = near.players, reopen](int row) { openActions(game, players[row], reopen); });
}

Table nearbyPvpMenu(Game& game, const Table& options) {
  const Walkers near(game, "nearby PvP", DUEL_RANGE);
  const Value onCancel = options.get("onCancel"_n);
  if (near.players.empty())
    return Held<TextBox>::make(game, scrolledByHand(Strings::get("No available player\nis within 4 tiles.")), onCancel)
        .face();
  // What follows a challenge here is onCancel: the list doesn't come back as it does in the list
  // of all nearby players.
  return choiceList(
      game, Strings::source("NEARBY DUEL"), near.labels, onCancel,
      [&game, players = near.players, onCancel](int row) { chooseDuelStyle(game, players[row].id, onCancel); });
}

// Only a fight whose both sides are in sight is a duel that can be watched.
Table nearbySpectateMenu(Game& game, const Table& options) {
  // The player isn't among the neighbours, so a fight of their own never gathers two sides here
  // unless others share its id. Each group keeps the order of neighbours(), the nearest first.
  std::map<std::string, std::vector<Neighbour>> fights;
  for (const Neighbour& each : neighbours(game, "nearby spectate"))
    if (each.encounterId && !each.encounterId->empty()) fights[*each.encounterId].push_back(each);

  struct Duel {
    int distance;
    std::string encounterId, label;
  };
  std::vector<Duel> duels;
  for (auto& [encounterId, sides] : fights) {
    // It is enough that the nearer side is in range: sides at 6 and 12 cells are listed with
    // distance 6. A lone side means that the other one is out of sight.
    if (sides.size() != 2 || sides[0].distance > SPECTATE_RANGE) continue;
    // Taken before the sort below, after which the first side need no longer be the nearer one.
    const int distance = sides[0].distance;
    // By id, the label stays the same whichever of the two is nearer. Of player 9 at 3 cells and
    // player 4 at 5, player 4 is named first.
    std::ranges::sort(sides, {}, &Neighbour::id);
    duels.push_back({distance, encounterId,
                     boxText(sides[0].name, DUELLIST_BYTES) + " VS " + boxText(sides[1].name, DUELLIST_BYTES)});
  }
  // Duels at the same distance stay in the order of their encounter ids, which the map gave them.
  std::ranges::stable_sort(duels, {}, &Duel::distance);

  const Value onCancel = options.get("onCancel"_n);
  if (duels.empty())
    return Held<TextBox>::make(game, scrolledByHand(Strings::get("No nearby duel\nto spectate.")), onCancel).face();
  Labels labels;
  for (const Duel& duel : duels) labels.push_back(duel.label);
  // The list closes only when the request has gone out. Otherwise it stays, and the player can
  // choose again.
  const auto watch = [&game, duels](ListMenu& list, int row) {
    NearbySession* session = NearbySession::of(game);
    if (session && session->sendPvpSpectateJoin(duels[row].encounterId)) list.close();
  };
  return rowList(game, Strings::source("SPECTATE"), labels, watch, Table::make({{"onCancel"_n, onCancel}}));
}

Table duelsMenu(Game& game, const Table& options) {
  // The row holds just a pointer to the function, so a list is built when its row is chosen and
  // shows the players of that moment. It gets empty options, hence no onCancel.
  const auto row = [&game](const char* label, Table (*list)(Game&, const Table&)) {
    return MenuItem::make(Strings::get(label), action([&game, list] { game.stack().push(list(game, Table::make())); }),
                          true);
  };
  const Table rows =
      Table::list({row(Strings::source("DUEL"), nearbyPvpMenu), row(Strings::source("WATCH"), nearbySpectateMenu)});
  return Held<Menu>::make(game, rows, Table::make({{"onCancel"_n, options.get("onCancel"_n)}})).face();
}

}  // namespace kirvane::online
