/*
 * Gives the relay's tournament messages and the bracket inside them typed accessors over named
 * fields. Each accessor looks its field up when called, and a missing one comes back as absent or
 * as a default. The rules go both ways: the creator's request writes them, and the relay's answers
 * are read back with the same field names.
 */
#pragma once
#include "link/LinkMessage.h"

namespace kirvane {

// What a creator asks of the parties and sets for the matches. A level that is left open is absent.
struct TournamentRules {
  // These defaults are what the rules screen starts with, so 3 and 6 are among the steps offered
  // there.
  std::optional<int> requiredPartySize = 3, minLevel{}, maxLevel{}, turnLimit = 6, forceLevel{};
};

// The bracket, as the relay last told it.
class Bracket : public Record {
 public:
  using Record::Record;
  struct Match : Record {
    using Record::Record;
    std::optional<std::string> a() const { return optionalText("a"_n); }
    std::optional<std::string> b() const { return optionalText("b"_n); }
    // Without the check for a name, an empty side would equal an absent winner and count as having
    // won.
    bool wonBy(const std::optional<std::string>& name) const { return name && optionalText("winner"_n) == name; }
    bool bye() const { return get("bye"_n).isTrue(); }
    bool live() const { return get("state"_n).is("live"); }
  };
  struct Round : Record {
    using Record::Record;
    int number() const { return get("round"_n).integer(); }
    ListOf<Match> matches() const { return ListOf<Match>(get("matches"_n)); }
  };
  std::optional<std::string> code() const { return optionalText("code"_n); }
  ListOf<Round> rounds() const { return ListOf<Round>(get("rounds"_n)); }
};

// Whatever the relay says of a tournament. Each type has some of these.
class TournamentMessage : public LinkMessage {
 public:
  using LinkMessage::LinkMessage;
  std::optional<std::string> code() const { return optionalText("code"_n); }
  TournamentRules rules() const {
    // The order must be that of the members: all five have the same type, so a swap would still
    // compile. The defaults of `TournamentRules` do not apply here, and a missing field stays
    // absent.
    return {optionalInteger("requiredPartySize"_n), optionalInteger("minLevel"_n), optionalInteger("maxLevel"_n),
            optionalInteger("turnLimit"_n), optionalInteger("forceLevel"_n)};
  }
  void rules(const TournamentRules& rules) {
    put("requiredPartySize"_n, rules.requiredPartySize);
    put("minLevel"_n, rules.minLevel);
    put("maxLevel"_n, rules.maxLevel);
    put("turnLimit"_n, rules.turnLimit);
    put("forceLevel"_n, rules.forceLevel);
  }
  // Only an explicit false means not playing; a missing field counts as playing.
  bool participating() const { return !get("participating"_n).isFalse(); }
  std::string reason() const { return get("reason"_n).text(); }
  Table players() const { return table("players"_n); }
  Table spectators() const { return table("spectators"_n); }
  Bracket tournament() const { return Bracket(get("tournament"_n)); }
  std::string opponent() const { return get("opponent"_n).text("FOE"); }
  // Any other role, or none, makes a guest.
  bool makesHost() const { return get("role"_n).is("host"); }
  std::string playerHost() const { return get("playerHost"_n).text("HOST"); }
  std::string playerGuest() const { return get("playerGuest"_n).text("GUEST"); }
  Value champion() const { return get("champion"_n); }
};

}  // namespace kirvane
