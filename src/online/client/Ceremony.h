#pragma once

namespace kirvane::online {

class AuthoritativeClient;

// The hall of fame and the credits, for whoever has won the league. The server waits for their end, and offers them
// again until it has heard of it.
class Ceremony {
 public:
  explicit Ceremony(AuthoritativeClient& client) : client_(client) {}
  bool present();                            // false when there is nothing to celebrate, or it is being done
  void breakOff() { isPresented_ = false; }  // its screens are gone

 private:
  AuthoritativeClient& client_;
  bool isPresented_ = false;
};

}  // namespace kirvane::online
