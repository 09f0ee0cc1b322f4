/*
 * Leads the player to the configured issue form, trying the browser first and the clipboard
 * second.
 */
#include "services/diagnostics/IssueReport.h"

#include "host/net/Addresses.h"
#include "host/system/Desktop.h"

namespace kirvane {

std::string IssueReport::build() {
  return Addresses::current().issueForm;
}

IssueReport::Attempt IssueReport::open() {
  const std::string address = build();
  if (address.empty()) return {Outcome::unavailable};
  if (openAddress(address)) return {Outcome::opened, address};
  if (setClipboardText(address)) return {Outcome::copied, address, "Could not open a browser. Link copied: " + address};
  // Even here the address is returned and shown, so the player can type it in by hand.
  return {Outcome::unavailable, address, "Could not open a browser. Visit " + address};
}

}  // namespace kirvane
