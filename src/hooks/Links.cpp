/*
 * Holds one immutable chain per name in `chains_` and, in `known_`, a cache from a name's address
 * to its place in that map. Changes copy the chain and swap the copy in, so the cached place stays
 * right; only a new or erased name has to empty the cache.
 */
#include "hooks/Links.h"

#include <cmath>

namespace kirvane {

std::shared_ptr<const Link> Links::add(const std::string& name, Link link) {
  auto added = std::make_shared<const Link>(std::move(link));
  auto [place, isNew] = chains_.try_emplace(name);
  // A miss is cached as null as well, and would otherwise hide the new name.
  if (isNew) known_.clear();
  auto chain = place->second ? std::make_shared<Chain>(*place->second) : std::make_shared<Chain>();
  // Strictly lower, so equals keep their order: into priorities 10, 5, 0 a new 5 goes at index 2.
  auto after =
      std::find_if(chain->begin(), chain->end(), [&](const auto& other) { return other->priority < added->priority; });
  chain->insert(after, added);
  place->second = std::move(chain);
  return added;
}

bool Links::remove(const std::string& name, const std::shared_ptr<const Link>& link) {
  auto place = chains_.find(name);
  if (place == chains_.end()) return false;
  auto rest = std::make_shared<Chain>(*place->second);
  const bool found = std::erase(*rest, link);
  place->second = std::move(rest);
  return found;
}

void Links::removeOwner(const std::string& owner) {
  if (owner.empty()) return;
  for (auto& [name, chain] : chains_) {
    auto rest = std::make_shared<Chain>(*chain);
    std::erase_if(*rest, [&](const auto& link) { return link->owner == owner; });
    chain = std::move(rest);
  }
  dropEmptied();
}

void Links::dropEmptied() {
  std::erase_if(chains_, [](const auto& entry) { return entry.second->empty(); });
  // The cache may point into entries just erased.
  known_.clear();
}

std::shared_ptr<const Chain> Links::find(const std::string& name) const {
  auto place = chains_.find(name);
  return place == chains_.end() ? nullptr : place->second;
}

const std::shared_ptr<const Chain>* Links::look(const Name& name) const {
  if (chains_.empty()) return nullptr;
  auto [known, isNew] = known_.try_emplace(name.text());
  if (isNew) {
    auto place = chains_.find(name.text());
    // The address of a map entry holds while others come and go.
    known->second = place == chains_.end() ? nullptr : &place->second;
  }
  return known->second;
}

Link checkedLink(const std::string& kind, const Value& name, const Value& callback, const Value& priority,
                 const Value& owner) {
  if (name.text().empty()) throw Error(kind + " name is required");
  if (callback.kind() != Kind::function) throw Error(kind + " callback must be a function");
  // A priority that gives no number counts as 0; NaN would break the order, as it is below
  // nothing.
  return {Function(callback), std::isnan(priority.number()) ? 0 : priority.number(), owner.text()};
}

}  // namespace kirvane
