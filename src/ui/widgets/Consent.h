#pragma once
#include <string>

#include "base/Object.h"

namespace kirvane {

class Game;

// A question whose YES can only be the player's own. No press that a mod makes answers it, and a mod that calls what
// follows the answer gets NO.
class Consent : public Object {
 public:
  static constexpr Name FIELD{"consent"};  // of the boxes that it goes through

  // In a text box, beginning on NO. `answer` gets true or false.
  static void ask(Game& game, const std::string& text, const Function& answer);

  Consent();
  bool onYes = false, given = false;  // the cursor, and where it was when he pressed A
};

}  // namespace kirvane
