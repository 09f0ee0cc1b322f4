#pragma once
#include "online/gen2/client/ProfileOperations.h"
#include "online/gen2/protocol/Session.h"
#include "online/wire/Answered.h"

namespace kirvane::gen2::wire {

// The way back to the home town, which the server takes the player. They may ask for it from the START menu. After the
// league's ceremony nothing else leads out of its hall, so there it is asked for by itself, until the player is out.
// All times are the session's own clock.
class HomeRecovery {
 public:
  bool isPending() const { return pending_ || automatic_; }

  // For the player: the message, or nothing while the server is still busy with it.
  std::optional<Table> ask(double time);
  // Raises Error for an answer that nobody asked for, and when only another connection can help.
  std::optional<Notice> take(const Value& message, double time);
  void giveUpWhatWasPutOff();

  // Once an update. `isOut` tells that the player walks elsewhere, `isStranded` that they stand in the hall with the
  // ceremony behind them and nothing else to do. Gives what is to be sent.
  std::optional<Table> drive(double time, bool isOut, bool isStranded);

 private:
  struct Pending {
    std::string operationId;
    bool retryable = false;
  };
  struct Automatic {
    int retries = 0, reissues = 0;
    std::optional<double> retryAt;
  };
  Table send(const std::string& operationId);
  std::optional<Table> begin(int reissues);

  std::optional<Pending> pending_;
  std::optional<Automatic> automatic_;
  online::Answered answered_;
};

}  // namespace kirvane::gen2::wire
