#pragma once
#include "link/LinkMessage.h"
#include "link/ModEntry.h"

namespace kirvane {

class Game;

// How a game introduces itself. An absent one is that of a peer who has sent none; one without `protocol` comes from a
// release that knew no mods.
class Hello : public LinkMessage {
 public:
  using LinkMessage::LinkMessage;
  static constexpr const char *TYPE = "hello", *TRADE = "trade", *BATTLE = "battle";
  bool hasProtocol() const { return !get("protocol"_n).absent(); }
  std::optional<std::string> name() const { return optionalText("name"_n); }
  std::optional<std::string> mode() const { return optionalText("mode"_n); }  // the host's has one
  std::optional<std::string> engineVersion() const { return optionalText("engineVersion"_n); }
  int generation() const { return get("generation"_n).integer(1); }
  std::optional<std::string> fingerprint() const { return optionalText("fingerprint"_n); }
  bool linkModified() const { return get("linkModified"_n).isTrue(); }
  ModEntries mods() const { return modEntriesOf(table("mods"_n)); }
};

enum class LinkVerdict {
  full,         // the same release and the same rules
  vanillaPeer,  // an old release, and nothing here that it would not know
  engineSkew,   // another release: battles would part, trades are safe
  subset,       // other rules: a trade of what both rebuild alike
  refused
};

// Whether two games can link, and how far. Both come to the same verdict from the same two hellos.
struct Handshake {
  static ModEntries mods(const Game& game);  // by id
  static bool linkModified(const Game& game);
  // Strangers meet through the relay, so the link menu lets only mods that do nothing but translate go there.
  // An invitation connects at once, without this check.
  static ModEntries onlineBlockers(const Game& game);
  static bool onlineAllowed(const Game& game) { return onlineBlockers(game).empty(); }

  static Hello hello(const Game& game, const std::optional<std::string>& mode);
  struct Judgement {
    LinkVerdict verdict;
    std::string_view reason = "";  // for any verdict that bars a battle
  };
  static Judgement checkCompat(const Hello& local, const Hello& remote);
  static const char* verdictName(LinkVerdict verdict);

  // A monster that cannot be rebuilt exactly is refused.
  static bool strict(LinkVerdict verdict) { return tradeAllowed(verdict) && verdict != LinkVerdict::vanillaPeer; }
  static bool battleAllowed(LinkVerdict verdict) {
    return verdict == LinkVerdict::full || verdict == LinkVerdict::vanillaPeer;
  }
  static bool tradeAllowed(LinkVerdict verdict) { return verdict != LinkVerdict::refused; }

  // What differs, in lines of 19 characters at most.
  static std::vector<std::string> describe(const Hello& local, const Hello& remote, LinkVerdict verdict,
                                           std::string_view mode);
};

}  // namespace kirvane
