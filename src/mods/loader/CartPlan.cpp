/*
 * Compares the pins of a cart with the installed mods and decides whether the cart is refused.
 * planCart takes the pins in load order, sorts those that fall short into missing and mismatched,
 * and makes the message from both lists. Complaints refuse the cart only while its seal is
 * enforced; otherwise the message is all that remains of them. The finished report then answers
 * questions about rank and switches.
 */
#include "mods/loader/CartPlan.h"

#include <algorithm>

#include "base/Tables.h"
#include "base/text/Format.h"
#include "base/text/Join.h"
#include "base/text/Semver.h"

namespace kirvane {

namespace {

// An empty result means that any version will do: for a local pin at the unpinned version, and for
// a pin that names none.
std::string pinnedVersion(const CartPin& pin) {
  return pin.source == CartPin::LOCAL && pin.version == CartPin::UNPINNED_VERSION ? "" : pin.version;
}

bool sameVersion(const std::string& a, const std::string& b) {
  return a == b || Semver::compare(a, b) == 0;
}

std::vector<std::string> complaintsOf(const CartReport& report) {
  std::vector<std::string> complaints;
  for (const auto& pin : report.missing)
    complaints.push_back(
        formatText("%s %s is not installed", pin.id, pin.version.empty() ? "(any version)" : pin.version));
  for (const auto& pin : report.mismatched)
    complaints.push_back(formatText("%s is pinned at %s but %s is installed", pin.id, pin.version, pin.installed));
  return complaints;
}

Table shortfallRecord(const CartReport::Shortfall& pin) {
  return Table::make({{"id"_n, pin.id},
                      {"version"_n, orAbsent(pin.version)},
                      {"source"_n, orAbsent(pin.source)},
                      {"installed"_n, orAbsent(pin.installed)}});
}

}  // namespace

// Null for a mod that isn't pinned. The pointer leads into `pins` and holds only until that list
// changes.
const CartPin* CartReport::pinOf(const std::string& mod) const {
  const auto pin = std::ranges::find(pins, mod, &CartPin::id);
  return pin == pins.end() ? nullptr : &*pin;
}

int CartReport::rank(const std::string& mod) const {
  // With three pins the ranks are 1 to 3. For another mod the search ends at position 3, which
  // gives 4, the same number that record() hands out as `floor`.
  return static_cast<int>(std::ranges::find(pins, mod, &CartPin::id) - pins.begin()) + 1;
}

Table CartReport::record() const {
  Table ranks = Table::make(), byId = Table::make();
  for (const CartPin& pin : pins) {
    ranks.set(Value(pin.id), rank(pin.id));
    byId.set(Value(pin.id), pin.record());
  }
  return Table::make({{"id"_n, orAbsent(id)},
                      {"title"_n, orAbsent(title)},
                      {"seal"_n, seal},
                      {"sealed"_n, sealed()},
                      {"broken"_n, broken},
                      {"enforced"_n, enforced()},
                      {"refused"_n, refused},
                      {"message"_n, orAbsent(message)},
                      {"order"_n, listFrom(pins, [](const CartPin& pin) { return pin.id; })},
                      {"rank"_n, ranks},
                      {"pins"_n, byId},
                      {"missing"_n, listFrom(missing, shortfallRecord)},
                      {"mismatched"_n, listFrom(mismatched, shortfallRecord)},
                      {"floor"_n, pins.size() + 1}});
}

CartReport planCart(const PinnedMods* cart, const InstalledVersions& installed, bool broken) {
  CartReport report;
  if (!cart) {
    report.refused = true;
    report.message = "this cart is not installed";
    return report;
  }
  report.id = cart->id;
  report.title = cart->title;
  report.broken = broken;
  // Any other text leaves the default, SEALED, so an unknown seal does not open the cart.
  if (cart->seal == PinnedMods::SEALED_PLUS || cart->seal == PinnedMods::OPEN) report.seal = cart->seal;

  for (const std::string& id : cart->loadOrder) {
    // The search runs from the back, so the later of two pins with one id counts. An id that the
    // load order repeats keeps its first place, and one without a pin is passed over.
    const auto pin = std::ranges::find(cart->mods.rbegin(), cart->mods.rend(), id, &CartPin::id);
    if (pin == cart->mods.rend() || report.pinOf(id)) continue;
    report.pins.push_back(*pin);
    // A pin at 1.2.0 with 1.3.0 installed is a mismatch, while a pin with an empty version accepts
    // both.
    const std::string version = pinnedVersion(*pin);
    if (!installed.contains(id))
      report.missing.push_back({id, version, pin->source, ""});
    else if (!version.empty() && !sameVersion(version, installed.at(id)))
      report.mismatched.push_back({id, version, pin->source, installed.at(id)});
  }
  if (const auto complaints = complaintsOf(report); !complaints.empty()) {
    const std::string name = !cart->title.empty() ? cart->title : !cart->id.empty() ? cart->id : "cart";
    report.message = formatText("%s: %s", name, joinedBy("; ", complaints));
    report.refused = report.enforced();
  }
  return report;
}

bool pinTogglable(const CartReport& report, const CartPin& pin) {
  // SEALED_PLUS leaves every pin to the player. Otherwise the cart must have the pin disabled, and
  // its seal must be open or broken.
  return report.seal == PinnedMods::SEALED_PLUS || (!pin.enabled && !report.enforced());
}

}  // namespace kirvane
