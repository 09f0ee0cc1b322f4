#pragma once
#include "host/Clock.h"
#include "host/net/EnetHost.h"
#include "link/net/LinkTransport.h"

namespace kirvane {

// A link over reliable UDP, one message to a packet. See Net.
class DirectTransport : public LinkTransport {
 public:
  static constexpr uint32_t ENET_BANDWIDTH = 256 * 1024;
  static constexpr double JOIN_TIMEOUT = 10, PARTING_SECONDS = 0.5;
  // The host's second slot is for turning a latecomer away.
  static constexpr EnetLimits HOST_LIMITS{2, 1, ENET_BANDWIDTH, MAX_RX_PER_FRAME};
  static constexpr EnetLimits GUEST_LIMITS{1, 1, 0, MAX_RX_PER_FRAME};

  DirectTransport(EnetHost listening, const std::string& address);
  DirectTransport(EnetHost calling, EnetHost::Peer called, const std::string& target,
                  std::function<double()> now = monotonicSeconds);

  void update() override;
  void send(const Table& message) override;
  void close() override;  // waits a moment until what is queued has arrived
  void cut() override;

 private:
  bool isCalling() const { return state_.target && !state_.paired; }
  void readEvents();
  void handle(const EnetHost::Event& event);
  void transmit(const std::string& text);
  void giveUp();

  std::optional<EnetHost> enetHost_;
  std::optional<EnetHost::Peer> peer_;
  std::vector<std::string> outbox_;  // until the two are paired
  std::function<double()> now_;
  double joinDeadline_ = 0;
};

}  // namespace kirvane
