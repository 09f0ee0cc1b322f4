#pragma once
#include "core/Game.h"
#include "link/Session.h"

namespace kirvane {

// What a first-generation game knows of link play: two fields of its face. While either is set it runs at speed 1, and
// a screen's error ends the link in place of the game.
class GameLink {
 public:
  explicit GameLink(const Game& game) : game_(game.face()) {}

  // A link screen is open.
  bool linkSession() const { return game_.get("linkSession"_n).truthy(); }
  void linkSession(bool open) { game_.set("linkSession"_n, open ? Value(true) : Value()); }

  // The session that the game updates in every step, whichever screen is on top. Null when there is none.
  Session* linkNet() const { return objectOf<Session>(game_.get("linkNet"_n)); }
  void lend(const Held<Session>& session) { game_.set("linkNet"_n, session.face()); }
  void takeBack(const Table& session) {  // by its face; another one stays
    if (game_.get("linkNet"_n).is(session)) game_.set("linkNet"_n, {});
  }

  void drop() {  // clears both, and closes the session
    if (Session* session = linkNet()) session->close();
    game_.set("linkNet"_n, {});
    linkSession(false);
  }

  bool isSet() const { return linkSession() || linkNet(); }
  bool holdsSpeed() const { return linkSession() || (linkNet() && !linkNet()->closed()); }

 private:
  Table game_;
};

}  // namespace kirvane
