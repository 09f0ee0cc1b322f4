#pragma once
#include "battle/records/Lineup.h"
#include "link/LinkMessage.h"

namespace kirvane {

// What a turn has left behind, as two machines compare it: the host's side first on both.
struct StateSignature {
  static constexpr std::array<Name, 3> PARTS{"actives"_n, "volatile"_n, "bench"_n};

  std::optional<std::string> value;  // all that a peer of the first protocol sends
  std::optional<std::array<std::optional<std::string>, PARTS.size()>> parts;  // digests

  static StateSignature of(const Lineup& battle);
  static StateSignature received(const LinkMessage& hash);
  LinkMessage message(int turn) const;

  // The texts that are digested.
  static std::string activeStr(const Battler& battler);
  static std::string volStr(const Battler& battler);
  static std::string benchStr(const Party& party);

  // What is only `volatile` may be written at another moment on each machine; a real split soon reaches the rest.
  struct Mismatch {
    std::string component, local, remote;
    bool fatal;
  };
  std::vector<Mismatch> against(const StateSignature& remote) const;  // a fatal one is the last
};

}  // namespace kirvane
