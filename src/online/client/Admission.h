#pragma once
#include "base/Value.h"

namespace kirvane::online {

class AuthoritativeClient;
struct VisibleLocation;
struct Welcome;

// Takes the welcomes: the first, that of a server to which the player was redirected, and that of one which takes over
// from another. Only the last may leave out what the client has.
class Admission {
 public:
  explicit Admission(AuthoritativeClient& client) : client_(client) {}

  void expectTakeover() { isTakeover_ = true; }
  void acceptWelcome(const Table& message);

 private:
  void keep(const Welcome& welcome);
  void activateWorld(const VisibleLocation& here);

  AuthoritativeClient& client_;
  bool isTakeover_ = false;
};

}  // namespace kirvane::online
