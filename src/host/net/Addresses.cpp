/*
 * Fills an Addresses from a table that pairs each field with its environment variable and its
 * built-in value, and keeps the set in use for the whole process. `read` only builds a set;
 * `current` gives out nothing of it until `use` has stored it. A new address needs a field and a
 * row in the table.
 */
#include "host/net/Addresses.h"

#include <mutex>

#include "host/Environment.h"
#include "host/net/BuiltAddresses.h"

namespace kirvane {

namespace {

struct AddressSetting {
  std::string Addresses::*field;
  const char* variable;
  const char* built;
};

constexpr AddressSetting ADDRESS_SETTINGS[] = {
    {&Addresses::syncOrigin, "OSTREVAN_SYNC_URL", built::SYNC_URL},
    {&Addresses::diagnosticsEndpoint, "OSTREVAN_DIAGNOSTICS_URL", built::DIAGNOSTICS_URL},
    {&Addresses::issueForm, "OSTREVAN_ISSUE_URL", built::ISSUE_URL},
    {&Addresses::presenceApplication, "OSTREVAN_DISCORD_APP_ID", built::DISCORD_APP_ID},
    {&Addresses::releaseRepository, "OSTREVAN_RELEASE_REPO", built::RELEASE_REPO},
    {&Addresses::linkRelay, "OSTREVAN_RELAY_ADDR", built::RELAY_ADDR},
    {&Addresses::shaderArchive, "OSTREVAN_SHADERS_URL", built::SHADERS_URL},
    {&Addresses::githubApi, "OSTREVAN_GITHUB_API", built::GITHUB_API},
    {&Addresses::githubWeb, "OSTREVAN_GITHUB_WEB", built::GITHUB_WEB},
    {&Addresses::githubPages, "OSTREVAN_GITHUB_PAGES", built::GITHUB_PAGES},
    {&Addresses::githubRaw, "OSTREVAN_GITHUB_RAW", built::GITHUB_RAW},
    {&Addresses::trustedCertificate, "OSTREVAN_TRUST_CERT", ""}};

struct AddressesInUse {
  std::mutex mutex;
  Addresses addresses;
};

AddressesInUse& addressesInUse() {
  static auto& inUse = *new AddressesInUse;  // workers may outlive static objects
  return inUse;
}

}  // namespace

Addresses Addresses::read(bool packaged) {
  // Sets `packaged`, which must therefore stay the first field of the struct.
  Addresses read{packaged};
  for (const auto& [field, variable, built] : ADDRESS_SETTINGS) {
    // In a packaged run OSTREVAN_SYNC_URL is ignored, while OSTREVAN_RELAY_ADDR still counts.
    const bool fixed = packaged && field != &Addresses::linkRelay;
    read.*field = fixed ? built : environment(variable).value_or(built);
  }
  return read;
}

Addresses Addresses::current() {
  // The copy is made under the lock, so a caller's set stays the same when another thread calls
  // `use`.
  const std::lock_guard lock(addressesInUse().mutex);
  return addressesInUse().addresses;
}

void Addresses::use(Addresses addresses) {
  const std::lock_guard lock(addressesInUse().mutex);
  addressesInUse().addresses = std::move(addresses);
}

}  // namespace kirvane
