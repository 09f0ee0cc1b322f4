#pragma once
#include <optional>
#include <string>
#include <vector>

#include "host/net/EnetHost.h"
#include "host/net/TcpSocket.h"

namespace kirvane {

// A guest who trades his only monster as the link's protocol has it, and says not a word more: hello, party, pick and
// YES. Once both have said YES he trades, and is gone. He works only inside `step`.
class PlainTrader {
 public:
  // Both as JSON: his "hello", and his monster as it is packed. Raises when nobody answers there.
  PlainTrader(std::string hello, std::string monster);
  void callDirectly(int port);
  void callThroughRelay(const std::string& address, const std::string& code);

  void step(bool mayConfirm = true);
  bool hasConfirmed() const { return confirmed_; }
  bool isGone() const { return isGone_; }
  const std::string& owned() const { return owned_; }  // the species

 private:
  std::vector<std::string> received();
  void hear(const std::string& text);
  void say(const std::string& message);
  void leave();

  enum class Stage { waitParty, picking, confirming, done, cancelled };
  Stage stage_ = Stage::waitParty;
  std::string hello_, monster_, owned_, offered_, unread_, unsent_;
  std::vector<std::string> theirs_;
  std::optional<bool> theirConfirm_;
  bool confirmed_ = false, isGone_ = false;
  std::optional<EnetHost> direct_;
  EnetHost::Peer peer_ = 0;
  std::optional<TcpSocket> relay_;
};

}  // namespace kirvane
