/*
 * Checks a Safari record and reads it into `SafariState`, raising Error when the balances don't
 * fit the active flag.
 */
#include "online/protocol/SafariState.h"

#include "online/protocol/Wording.h"
#include "online/wire/Schema.h"

namespace kirvane::online {

SafariState validateSafariState(const Value& record) {
  using S = SafariState;
  constexpr auto INVALID = "authoritative Safari state is invalid";
  // Built once, on the first call. An active stay needs both balances above 0, so 30 balls with 0
  // steps fails. As neither can be negative, a sum of 0 means that both are 0.
  static const auto schema =
      Schema<S>::open(INVALID)
          .expect("type"_n, oneOf({"safari_state"}, INVALID))
          .field("active"_n, &S::active, flag(INVALID))
          .field("balls_remaining"_n, &S::ballsRemaining, integer("Safari balls", 0).atMost(S::MOST_BALLS, INVALID))
          .field("steps_remaining"_n, &S::stepsRemaining, integer("Safari steps", 0).atMost(S::MOST_STEPS, INVALID))
          .check([](const S& s) { return !s.active || (s.ballsRemaining > 0 && s.stepsRemaining > 0); },
                 "active Safari state is exhausted")
          .check([](const S& s) { return s.active || s.ballsRemaining + s.stepsRemaining == 0; },
                 "inactive Safari state has a balance");
  return schema(record);
}

}  // namespace kirvane::online
