#pragma once
#include <map>
#include <memory>
#include <unordered_map>

#include "base/Value.h"

namespace kirvane {

// A function that somebody has put under the name of an event or a hook.
struct Link {
  Function callback;
  double priority = 0;
  std::string owner;           // a mod's id; empty for none
  bool once = false;           // for one event only
  mutable bool spent = false;  // that one has come
};

// The links of one name, highest priority first, equals in the order they came. It never changes: a new link makes a
// new chain, so whoever walks one is done with it in peace.
using Chain = std::vector<std::shared_ptr<const Link>>;

// All links of a bus by name. Names written in the source are found by their address, which is what makes asking cheap
// enough for every step and every frame.
class Links {
 public:
  std::shared_ptr<const Link> add(const std::string& name, Link link);
  // False when the link is no longer there. An emptied chain stays until `dropEmptied`.
  bool remove(const std::string& name, const std::shared_ptr<const Link>& link);
  void removeOwner(const std::string& owner);
  void dropEmptied();

  // Null when nobody has put anything there.
  std::shared_ptr<const Chain> find(const std::string& name) const;
  std::shared_ptr<const Chain> find(const Name& name) const {
    const auto* chain = look(name);
    return chain ? *chain : nullptr;
  }
  bool has(const Name& name) const { return look(name); }
  const std::map<std::string, std::shared_ptr<const Chain>>& all() const { return chains_; }

 private:
  const std::shared_ptr<const Chain>* look(const Name& name) const;
  std::map<std::string, std::shared_ptr<const Chain>> chains_;
  mutable std::unordered_map<const char*, const std::shared_ptr<const Chain>*> known_;
};

// Checks what a mod gives to subscribe or wrap; `kind` is "event" or "hook". Raises Error.
Link checkedLink(const std::string& kind, const Value& name, const Value& callback, const Value& priority,
                 const Value& owner);

}  // namespace kirvane
