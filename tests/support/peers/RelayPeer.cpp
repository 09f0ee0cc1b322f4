/*
 * Pairs players in rooms and runs knock-out tournaments over lines of JSON on TCP. One thread owns
 * all connections: in each round it accepts one caller, reads whole lines into `Relay::hear`, and
 * then writes what has gathered in `unsent`. `hear` hands a line to the partner, to the cup, or,
 * for one who has neither, treats it as a request to open or join something. Answers are only
 * queued, so no handler waits for a socket. The test's thread reaches the relay through atomic
 * flags alone.
 */
#include "support/peers/RelayPeer.h"

#include <arpa/inet.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <list>
#include <map>

#include "base/Merge.h"
#include "base/Tables.h"
#include "base/text/Json.h"

namespace kirvane {
namespace {

struct Cup;

// One who has gone stays in the list, so that rooms and brackets may go on naming them.
struct Member {
  // It is -1 once he has gone; `isThere` tells by this.
  int socket;
  std::string unread{}, unsent{}, name{};
  Member* partner = nullptr;
  Cup* cup = nullptr;
  bool plays = true, greeted = false;  // the opponent of the current match
  bool lost = false;                   // neither reached nor heard

  bool isThere() const { return socket >= 0; }
  // This only queues the line; `serve` writes it later. What is queued for one who has gone is
  // never sent.
  void say(const char* type, Table fields = Table::make()) { pass(Json::encode(with(fields, {{"type"_n, type}}))); }
  void pass(const std::string& line) { unsent += line + '\n'; }
};

// One tournament. A round is filled completely before one of its matches goes live, and the
// matches are played one after another. Two calls drive it on: `beginRound` pairs those who are
// left, and `goOn` looks for the next match to play.
struct Cup {
  struct Match {
    // Without a `b` the match is a bye, and its winner is set from the start. Elsewhere no winner
    // means that it is still undecided.
    Member *a, *b = nullptr, *winner = nullptr;
  };
  std::string code;
  Table rules;
  std::vector<Member*> members{};  // the creator first
  std::vector<std::vector<Match>> rounds{};
  // This points into the last of `rounds`. It stays valid because no match is added to a round
  // once `goOn` has begun with it.
  Match* live = nullptr;

  Table withRules(std::initializer_list<std::pair<Name, Value>> fields) const {
    return with(Merge::shallowCopy(rules), fields);
  }

  // The party must have exactly the required size, and all its levels must lie within the limits.
  // With limits of 10 and 50, a party from 12 to 48 may enter, and one from 12 to 55 may not.
  bool admits(const Table& request) const {
    return request.get("partySize"_n).is(rules.get("requiredPartySize"_n)) &&
           request.get("partyMinLevel"_n).integer() >= rules.get("minLevel"_n).integer(0) &&
           request.get("partyMaxLevel"_n).integer() <= rules.get("maxLevel"_n).integer(100);
  }

  void tellAll(const char* type, const Table& fields) {
    for (Member* member : members) member->say(type, fields);
  }

  void tellRoster() {
    Table players = Table::make(), spectators = Table::make();
    for (const Member* member : members)
      if (member->isThere()) (member->plays ? players : spectators).append(member->name);
    // Those who have gone are left off the list, but they keep their place in `members`.
    tellAll("tournament_roster", withRules({{"players"_n, players}, {"spectators"_n, spectators}}));
  }

  void tellBracket() {
    const auto nameOf = [](const Member* member) { return member ? Value(member->name) : Value(); };
    const auto shown = [&](const Match& match) {
      // The live match is known by its address, so `live` has to be set before the bracket is
      // told. A bye already has a winner and so shows as "done" at once.
      return Table::make({{"a"_n, nameOf(match.a)},
                          {"b"_n, nameOf(match.b)},
                          {"winner"_n, nameOf(match.winner)},
                          {"bye"_n, !match.b},
                          {"state"_n, &match == live ? "live"
                                      : match.winner ? "done"
                                                     : "pending"}});
    };
    Table list = Table::make();
    for (const auto& round : rounds)
      list.append(Table::make({{"round"_n, list.length() + 1}, {"matches"_n, listFrom(round, shown)}}));
    tellAll(
        "bracket_update",
        Table::make({{"tournament"_n, withRules({{"code"_n, code}, {"round"_n, rounds.size()}, {"rounds"_n, list}})}}));
  }

  void start() {
    std::vector<Member*> players;
    std::ranges::copy_if(members, std::back_inserter(players),
                         [](Member* each) { return each->plays && each->isThere(); });
    // A second start changes nothing, and neither does one with fewer than two players present.
    if (rounds.empty() && players.size() >= 2) beginRound(players);
  }

  void beginRound(const std::vector<Member*>& players) {
    auto& round = rounds.emplace_back();
    // Neighbours play each other. Of five players, 0 meets 1, 2 meets 3, and 4 is left over for
    // the bye below.
    for (size_t i = 0; i + 1 < players.size(); i += 2) round.push_back({players[i], players[i + 1]});
    if (players.size() % 2) {
      round.push_back({players.back(), nullptr, players.back()});
      players.back()->say("tournament_bye", Table::make({{"round"_n, rounds.size()}}));
    }
    goOn();
  }

  // Walks the last round from its beginning each time and stops at the first match that can be
  // played. If a player has gone, the other one wins without a match. Once the whole round is
  // decided, its winners form the next, so five players become three, then two, then the champion.
  void goOn() {
    live = nullptr;
    std::vector<Member*> winners;
    for (Match& match : rounds.back()) {
      // The winner is tested first because a bye has no `b` to ask.
      if (!match.winner && match.a->isThere() && match.b->isThere()) return announce(match);
      if (!match.winner) match.winner = match.a->isThere() ? match.a : match.b;
      winners.push_back(match.winner);
    }
    if (winners.size() > 1) return beginRound(winners);
    tellBracket();
    tellAll("tournament_over", Table::make({{"champion"_n, winners[0]->name}}));
  }

  // The answer is null for onlookers, and for everybody while no match is live. Other methods use
  // it to tell players from onlookers.
  Member* opponentOf(const Member& member) const {
    return !live ? nullptr : &member == live->a ? live->b : &member == live->b ? live->a : nullptr;
  }

  void announce(Match& match) {
    // Both the bracket and `opponentOf` go by `live`, so it is set before anything is told.
    live = &match;
    tellBracket();
    for (Member* member : members) {
      // Until a player says hello again, his lines are taken for leftovers and dropped.
      member->greeted = false;
      if (const Member* opponent = opponentOf(*member))
        member->say("match_start", Table::make({{"opponent"_n, opponent->name},
                                                {"round"_n, rounds.size()},
                                                {"turnLimit"_n, rules.get("turnLimit"_n)},
                                                {"role"_n, member == match.a ? "host" : "guest"}}));
      else
        member->say("match_start_spectate", Table::make({{"round"_n, rounds.size()},
                                                         {"playerHost"_n, match.a->name},
                                                         {"playerGuest"_n, match.b->name}}));
    }
  }

  // This needs a live match. Both callers make sure of that by finding an opponent first.
  void decide(Member* winner) {
    live->winner = winner;
    goOn();
  }

  // What a player sends before the hello is left over from the match before.
  void hear(Member& from, const std::string& line, const Table& message) {
    const std::string type = message.get("type"_n).text(), result = message.get("result"_n).text();
    if (type == "start_tournament" && &from == members[0]) return start();
    Member* opponent = opponentOf(from);
    // The first hello sets `greeted` and is itself passed on. Lines from onlookers end here.
    if (!opponent || !(from.greeted |= type == "hello")) return;
    // A reported win goes to the sender and a loss to his opponent; any other result goes to the
    // host. The report itself is not passed on.
    if (type == "tournament_result") return decide(result == "win" ? &from : result == "lose" ? opponent : live->a);
    opponent->pass(line);
    // Onlookers get each line wrapped, with the side it came from.
    for (Member* member : members)
      if (!opponentOf(*member))
        member->say("spectate", Table::make({{"side"_n, &from == live->a ? "host" : "guest"}, {"msg"_n, message}}));
  }
};

// Knows the members, the rooms and the cups, and decides who gets a line. Rooms, cups and partners
// hold plain pointers to members, which is why these live in a list: adding to it moves nobody,
// and nobody is taken out.
class Relay {
 public:
  explicit Relay(std::string lastWord) : lastWord_(std::move(lastWord)) {}
  std::list<Member> members;

  void hear(Member& from, const std::string& line) {
    const Table message(Json::decode(line).valueOr({}));
    const std::string type = message.get("type"_n).text(), code = message.get("code"_n).text();
    if (from.partner) {
      // Only the first of the two can be lost this way. His line still goes to the partner below,
      // and `readFrom` hears nothing more from him.
      if (type == lastWord_ && !from.partner->lost) from.lost = true;
      return from.partner->pass(line);
    }
    if (from.cup) return from.cup->hear(from, line, message);
    from.name = message.get("name"_n).text();
    if (type == "host") from.say("hosted", Table::make({{"code"_n, rooms_.emplace(nextCode(), &from).first->first}}));
    if (type == "join") join(from, code);
    if (type == "host_tournament") hostCup(from, message);
    if (type == "join_tournament") joinCup(from, code, message);
  }

  void drop(Member& member) {
    if (!member.isThere()) return;
    ::close(std::exchange(member.socket, -1));
    // The socket is already marked as closed here, so the roster leaves him out and `goOn` does
    // not wait for him. If he was in the live match, his opponent wins it.
    if (member.partner) member.partner->say("peer_gone");
    if (!member.cup) return;
    member.cup->tellRoster();
    if (Member* opponent = member.cup->opponentOf(member)) member.cup->decide(opponent);
  }

 private:
  std::string nextCode() {
    std::string code = RelayPeer::FIRST_CODE;
    // Rooms and cups are counted together and none is removed, so a code is not given twice. The
    // first ends in 2, the second in 3, and the ninth in A.
    code.back() = std::string_view("23456789ABCDEFGHJKMNPQRSTUVWXYZ").at(rooms_.size() + cups_.size());
    return code;
  }

  void join(Member& guest, const std::string& code) {
    // Looking with `contains` first matters: `[]` alone would add a room for an unknown code, and
    // the next code would skip one.
    Member* host = rooms_.contains(code) ? rooms_[code] : nullptr;
    if (const char* reason = !host ? "not_found" : !host->isThere() ? "expired" : host->partner ? "full" : nullptr)
      return guest.say("join_error", Table::make({{"reason"_n, reason}}));
    host->partner = &guest;
    guest.partner = host;
    for (Member* each : {host, &guest}) each->say("paired");
  }

  void hostCup(Member& creator, const Table& request) {
    Cup cup{nextCode(), Table::make(), {&creator}};
    for (const Name& rule : {"requiredPartySize"_n, "minLevel"_n, "maxLevel"_n, "turnLimit"_n, "forceLevel"_n})
      cup.rules.set(rule, request.get(rule));
    // This comes before the check, since a creator who only looks on needs no fitting party.
    creator.plays = request.get("participating"_n).truthy();
    if (creator.plays && !cup.admits(request))
      return creator.say("tournament_host_error", cup.withRules({{"reason"_n, "party_ineligible"}}));
    creator.say("tournament_hosted", cup.withRules({{"code"_n, cup.code}, {"participating"_n, creator.plays}}));
    // The cup is stored only now, so a refused one uses up no code. Map entries do not move, so
    // members may point to it.
    creator.cup = &cups_.emplace(cup.code, cup).first->second;
  }

  void joinCup(Member& player, const std::string& code, const Table& request) {
    if (!cups_.contains(code)) return player.say("tournament_join_error", Table::make({{"reason"_n, "not_found"}}));
    Cup& cup = cups_.at(code);
    if (const char* reason = !cup.rounds.empty()          ? "already_started"
                             : !cup.members[0]->isThere() ? "expired"
                             : !cup.admits(request)       ? "party_ineligible"
                                                          : nullptr)
      return player.say("tournament_join_error", cup.withRules({{"reason"_n, reason}}));
    player.cup = &cup;
    // He is added before the roster is told, so it names him and reaches him too.
    cup.members.push_back(&player);
    cup.tellRoster();
  }

  const std::string lastWord_;
  std::map<std::string, Member*> rooms_;
  std::map<std::string, Cup> cups_;
};

void readFrom(Member& member, Relay& relay) {
  char piece[8192];
  ssize_t got;
  while ((got = ::recv(member.socket, piece, sizeof piece, MSG_DONTWAIT)) > 0) member.unread.append(piece, got);
  // 0 means that the other side has closed, and any error but EAGAIN that the connection is
  // broken. Lines that came before that are still heard below, and only then is the member
  // dropped.
  const bool gone = got == 0 || errno != EAGAIN;
  for (size_t end; !member.lost && (end = member.unread.find('\n')) != std::string::npos;
       member.unread.erase(0, end + 1))
    relay.hear(member, member.unread.substr(0, end));
  if (gone) relay.drop(member);
}

}  // namespace

RelayPeer::RelayPeer(std::string lastWord)
    : listener_(::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0)), lastWord_(std::move(lastWord)) {
  sockaddr_in own{AF_INET, 0, {htonl(INADDR_LOOPBACK)}};
  socklen_t size = sizeof own;
  // Accepted connections take this option over from the listener on Linux, so small pieces go out
  // without waiting for more.
  const int on = 1;
  ::setsockopt(listener_, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
  if (::bind(listener_, reinterpret_cast<sockaddr*>(&own), size) != 0 || ::listen(listener_, 16) != 0 ||
      ::getsockname(listener_, reinterpret_cast<sockaddr*>(&own), &size) != 0)
    throw std::runtime_error("the relay has no port");
  port_ = ntohs(own.sin_port);
  // The thread starts last, when the socket listens and the port is known.
  thread_ = std::thread([this] { serve(); });
}

RelayPeer::~RelayPeer() {
  stops_ = true;
  thread_.join();
  ::close(listener_);
}

void RelayPeer::serve() {
  constexpr size_t SPLINTER = 37;
  Relay relay(lastWord_);
  while (!stops_) {
    std::vector<pollfd> watched{{listener_, POLLIN}};
    // One who has gone is watched as -1, which `poll` ignores. The short timeout below lets the
    // loop notice flags and write what is queued even when nobody sends.
    for (const Member& member : relay.members) watched.push_back({member.socket, POLLIN});
    ::poll(watched.data(), watched.size(), 2);
    if (const int caller = ::accept4(listener_, nullptr, nullptr, SOCK_CLOEXEC); caller >= 0)
      relay.members.push_back({caller});
    // Taking the flag back at once makes each `breakOff` count for a single round.
    const bool breaksOff = breaksOff_.exchange(false);
    for (Member& member : relay.members)
      if (member.isThere() && (breaksOff || (member.lost && looksForLost_)))
        relay.drop(member);
      else if (member.isThere() && !member.lost)
        readFrom(member, relay);
    for (Member& member : relay.members) {
      // This is reported only when the partner's queue is empty or he has gone, so a test that
      // sees it knows that the last word is no longer waiting here.
      if (member.lost && (member.partner->unsent.empty() || !member.partner->isThere())) hasLostOne_ = true;
      if (!member.isThere() || member.lost || member.unsent.empty() || holdsBack) continue;
      // With `splitsLines`, a line of 100 bytes leaves as 37, 37 and 26 in three rounds.
      const size_t most = std::min(member.unsent.size(), splitsLines ? SPLINTER : std::string::npos);
      // A failed send returns -1, which is raised to 0 so that nothing is erased and the bytes are
      // tried again.
      member.unsent.erase(
          0, std::max<ssize_t>(::send(member.socket, member.unsent.data(), most, MSG_NOSIGNAL | MSG_DONTWAIT), 0));
    }
  }
  for (Member& member : relay.members) relay.drop(member);
}

}  // namespace kirvane
