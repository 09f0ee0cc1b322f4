#pragma once
#include "core/gen2/Data.h"
#include "core/gen2/Dice.h"
#include "kirvane/gen2/Save.h"

namespace kirvane::gen2 {

// The password of the third edition's radio quiz: one of the three words of a category.
struct RadioPassword {
  static constexpr int NUM_PASSWORD_CATEGORIES = 11, NUM_PASSWORDS_PER_CATEGORY = 3;
  static RadioPassword today(const Save& save, const Dice& dice = {});  // drawn when it is first asked for on a day

  int packed = 0;  // its category above and its word below

  int row() const { return packed % 4; }                   // from 0
  std::vector<std::string> words(const Data& data) const;  // all three, as the player reads them
  std::string word(const Data& data) const;
  int width() const;  // of the menu that offers them
};

}  // namespace kirvane::gen2
