#pragma once
#include "base/text/Format.h"
#include "link/net/DirectTransport.h"
#include "link/net/Net.h"

namespace kirvane {

inline std::unique_ptr<LinkTransport> opened(Net::Opened transport) {
  if (!transport) throw std::runtime_error(transport.message());
  return std::move(*transport);
}

// Both ends of a direct link, as Net opens them but for their patience with a peer that is silent. Some of it may go to
// a busy machine.
constexpr double SOON = 3;

inline EnetLimits withPatience(EnetLimits limits, double seconds) {
  limits.patience = seconds;
  return limits;
}

inline std::unique_ptr<LinkTransport> hostingEnd(double patience = SOON) {
  auto host = EnetHost::listen(EnetHost::LOOPBACK, 0, withPatience(DirectTransport::HOST_LIMITS, patience));
  const std::string address = formatText("%s:%d", EnetHost::LOOPBACK, host->port());
  return std::make_unique<DirectTransport>(std::move(*host), address);
}

inline std::unique_ptr<LinkTransport> joiningEnd(int port, double patience = SOON) {
  auto guest = EnetHost::client(withPatience(DirectTransport::GUEST_LIMITS, patience));
  const EnetHost::Peer called = *guest->connect(EnetHost::LOOPBACK, port);
  return std::make_unique<DirectTransport>(std::move(*guest), called, "");
}

}  // namespace kirvane
