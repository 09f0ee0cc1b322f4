/*
 * Builds a starter's question, gift and thanks as one table, with the caller's own rows put in
 * between.
 */
#include "story/cape/StarterGifts.h"

namespace kirvane {

// A refusal or a failed gift leaves the flag clear, so the offer can be made again.
Table offerStarter(const StarterGift& gift) {
  constexpr int LEVEL = 10;
  return joined({rows({
                     {"ask", gift.offer},
                     {"jump_if_false", "declined"},
                     {"give_kirvane", gift.species, LEVEL},
                     {"jump_if_false", "end"},
                     {"set_flag", gift.flag},
                 }),
                 gift.taken,
                 rows({
                     {"show_text", gift.thanks},
                     {"jump", "end"},

                     {"label", "declined"},
                     {"show_text", gift.declined},
                 })});
}

}  // namespace kirvane
