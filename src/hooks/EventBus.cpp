/*
 * Keeps listeners in shared Links and walks the chain that was current when an event was emitted,
 * so listeners added or taken off meanwhile change only later emits. The functions that take a
 * listener off hold weak pointers alone, and do nothing once the Links or the link is gone.
 */
#include "hooks/EventBus.h"

#include "base/ModCode.h"
#include "base/SparseLog.h"

namespace kirvane {

Function EventBus::on(const Value& name, const Value& callback, const Value& priority, const Value& owner) {
  return add(name, checkedLink("event", name, callback, priority, owner));
}

Function EventBus::once(const Value& name, const Value& callback, const Value& priority, const Value& owner) {
  Link link = checkedLink("event", name, callback, priority, owner);
  link.once = true;
  return add(name, std::move(link));
}

// A name whose last listener leaves is dropped, so that nobody builds payloads for it.
static void takeOff(Links& links, const std::string& event, const std::shared_ptr<const Link>& link) {
  if (links.remove(event, link) && links.find(event)->empty()) links.dropEmptied();
}

Function EventBus::add(const Value& name, Link link) {
  const std::string event = name.text();
  std::weak_ptr<const Link> added = links_->add(event, std::move(link));
  return Function([event, added, links = std::weak_ptr(links_)](const Values&) {
    auto from = links.lock();
    auto listener = added.lock();
    if (from && listener) takeOff(*from, event, listener);
    return Values{};
  });
}

void EventBus::removeOwner(const std::string& owner) {
  links_->removeOwner(owner);
}

void EventBus::tell(const std::string& event, const Chain& listeners, const Value& payload) const {
  const auto links = links_;  // a listener may end the session, and the bus with it
  for (const auto& listener : listeners) {
    if (listener->once) {
      // An emit from inside a listener can reach the same link through a chain taken before its
      // removal; the flag lets only the first one run it.
      if (std::exchange(listener->spent, true)) continue;
      // Off before it runs, so that an event of the same name sent by its callback no longer finds
      // it.
      takeOff(*links, event, listener);
    }
    try {
      ModCode::run(listener->callback, {payload});
    } catch (const std::exception& error) {
      SparseLog::error("[%s] event %s: %s", listener->owner.empty() ? "?" : listener->owner, event, error.what());
    }
  }
}

}  // namespace kirvane
