/*
 * Works through a queue of pinned mods, one at a time. fill puts the rows of a cart's plan into
 * the queue, and update, which has to be called again and again, starts the first pin and collects
 * the answer of its release lookup. A pin goes either straight to install, when the player's index
 * lists the pinned version, or through a lookup and takeReleases. Each path ends in endPin, which
 * takes the pin off the queue and reports the totals after the last one.
 */
#include "launcher/mods/CartFill.h"

#include "base/text/Semver.h"
#include "core/Strings.h"
#include "launcher/EditionLook.h"
#include "mods/releases/ModIndex.h"

namespace kirvane::launcher {

namespace {

// Gives null when the pin can be tried. The texts lack a subject because endPin puts the mod's id
// in front of them.
const char* pinUnresolvable(const CartPin& pin) {
  if (pin.source == CartPin::GAMEBANANA)
    return Strings::source("is pinned to a GameBanana file, which the launcher cannot download");
  if (pin.source == CartPin::LOCAL)
    return Strings::source("is pinned to a copy on the machine that built the cart, so there is nothing to download");
  if (pin.source != CartPin::GITHUB) return Strings::source("carries no source the launcher can install from");
  if (pin.repo.empty()) return Strings::source("names no GitHub repository");
  if (pin.version.empty()) return Strings::source("names no version to install");
  // A SHA-256 written in hexadecimal has 64 digits; only the length is tested here.
  return pin.sha256.size() != 64 ? Strings::source("records no sha256, so its archive could not be verified") : nullptr;
}

bool pinSameVersion(const std::string& a, const std::string& b) {
  // Equal strings match at once, without having to be versions that Semver can read.
  return a == b || Semver::compare(a, b) == 0;
}

}  // namespace

// Missing mods come before those of another version, and a shortfall without a pin is left out.
// The pins are copied, so the rows outlive the plan.
std::vector<CartPin> CartFill::cartFillRows(const CartReport& plan) {
  std::vector<CartPin> rows;
  for (const auto* shortfalls : {&plan.missing, &plan.mismatched})
    for (const CartReport::Shortfall& shortfall : *shortfalls)
      if (const CartPin* pin = plan.pinOf(shortfall.id)) rows.push_back(*pin);
  return rows;
}

// An installed mod is there once, whichever game or cart plays with it.
static std::vector<std::string> replacementsBy(const CartReport& plan) {
  std::vector<std::string> lines;
  for (const CartReport::Shortfall& mod : plan.mismatched)
    lines.push_back(
        Strings::get("%s v%s takes the place of your v%s, for all games.", mod.id, mod.version, mod.installed));
  return lines;
}

void CartFill::offerCartPins(const CartRecord& cart) {
  const CartReport plan = Carts::planFor(cart.id, false);
  if (cartFillRows(plan).empty()) return;
  std::vector<std::string> lines = replacementsBy(plan);
  // Put in front of the replacements, so the question reads: what is missing, what is replaced,
  // what will happen.
  if (const size_t missing = plan.missing.size())
    lines.insert(lines.begin(), formatText("%s pins %d mod(s) you do not have.", cart.title, missing));
  lines.insert(lines.end(), {"Install them now? Each one is checked against the cart's own hash.",
                             formatText("This selects %s as the cart for %s.", cart.title, gameLabel(cart.base))});
  // Edition and id are copied, since the answer may come after the cart record is gone. The cart
  // is selected before fill, which looks up its plan by edition alone.
  const auto installCartPins = [this, edition = cart.base, id = cart.id] {
    uses_.carts.selectCart(edition, id);
    uses_.tabs.show(edition);
    fill(edition);
  };
  uses_.questions.ask({"Install this cart's mods", lines, "Install", installCartPins});
}

void CartFill::pressInstallCartMods(const std::string& edition) {
  const CartReport* plan = uses_.carts.ensurePlan(edition);
  // With nothing to replace there is nothing to ask; a missing plan also goes to fill, which then
  // does nothing.
  if (!plan || plan->mismatched.empty()) return fill(edition);
  uses_.questions.ask({Strings::get("Replace mods?"), replacementsBy(*plan), Strings::get("Replace"),
                       [this, edition] { fill(edition); }});
}

void CartFill::fill(const std::string& edition) {
  const CartReport* plan = uses_.carts.ensurePlan(edition);
  // A request during a running fill or install is dropped, not queued, so count_ and failures_
  // belong to one fill at a time.
  if (!plan || !pins_.empty() || uses_.installs.inFlight()) return;
  std::ranges::copy(cartFillRows(*plan), std::back_inserter(pins_));
  count_ = pins_.size();
  failures_.clear();
  uses_.notices.end(Notices::CART_FILL);
}

// The loop lets pins that fail at once be followed by the next in the same call; it stops when a
// lookup or an install is under way or the queue is empty.
void CartFill::update() {
  while (!pins_.empty() && !lookup_ && !uses_.installs.inFlight()) startPin();
  if (const ReleaseFetch::Answer* answer = lookup_ ? lookup_->pump() : nullptr) {
    // Copied because the answer is reached through lookup_, which is reset before the answer is
    // used so that the next pin can start its own lookup.
    const ReleaseFetch::Answer kept = *answer;
    lookup_.reset();
    wait_.reset();
    takeReleases(kept);
  }
}

void CartFill::startPin() {
  const CartPin& pin = pins_.front();
  if (const char* why = pinUnresolvable(pin)) return endPin({false, Strings::get(why)});
  // The index saves a lookup, but only if it shows the very version that the cart pins.
  if (const IndexEntry* listed = uses_.listedMod(pin.id);
      listed && pinSameVersion(ModIndex::displayVersion(*listed), pin.version))
    if (const auto release = ModIndex::releaseFor(*listed)) return install(*release);
  lookup_.emplace(pin.repo, pin.id, true);
  wait_ = uses_.waits.begin({Strings::get("Finding %s v%s", pin.id, pin.version)});
}

// The pinned version is the only one accepted: a newer release doesn't take its place, and the pin
// fails instead.
void CartFill::takeReleases(const ReleaseFetch::Answer& answer) {
  const std::string version = pins_.front().version;
  if (!answer) return endPin({false, Strings::get("could not be looked up: %s", answer.message())});
  const auto pinned = std::ranges::find_if(
      answer->list, [&](const ReleaseRecord& one) { return pinSameVersion(one.version, version); });
  if (pinned == answer->list.end()) return endPin({false, Strings::get("has no release tagged v%s", version)});
  if (!pinned->hasArchive()) return endPin({false, Strings::get("v%s has no .zip asset", version)});
  install(*pinned);
}

void CartFill::install(const ReleaseRecord& release) {
  const CartPin& pin = pins_.front();
  // The hash comes from the cart's pin and not from the release, so an index or a release page
  // can't change what is expected. The pin stays at the front until the report arrives.
  uses_.installs.beginModInstall({.modId = pin.id,
                                  .name = pin.id,
                                  .release = release,
                                  .sha256 = pin.sha256,
                                  .report = [this](const Notice& outcome) { endPin(outcome); }});
}

void CartFill::endPin(const Notice& outcome) {
  // The id is read before pop_front, which destroys the pin.
  if (!outcome.ok) failures_.push_back({false, pins_.front().id + " " + outcome.text});
  pins_.pop_front();
  if (!pins_.empty()) return;
  // With 5 pins and 2 failures, the notice says 3 of 5 and the two reasons follow, each as its own
  // notice.
  const size_t installed = count_ - failures_.size();
  const auto tell = [this](const Notice& notice) { uses_.notices.tell(Notices::CART_FILL, notice); };
  tell(failures_.empty() ? Notice{true, Strings::get("Installed %d of the mods this cart pins.", installed)}
                         : Notice{false, Strings::get("Installed %d of %d. %d could not be installed:", installed,
                                                      count_, failures_.size())});
  std::ranges::for_each(failures_, tell);
}

}  // namespace kirvane::launcher
