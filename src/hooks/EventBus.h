#pragma once
#include "hooks/Links.h"

namespace kirvane {

// Tells mods, and a few rooms of ours, that something happened. Each listener gets the same payload, and what one
// changes in it the next ones and the sender see. A listener that fails is logged; the others still hear.
class EventBus {
 public:
  // Gives the function that takes the listener off again. Priority and owner may be absent. Raises Error for a name
  // that is no text and a callback that is no function.
  Function on(const Value& name, const Value& callback, const Value& priority = {}, const Value& owner = {});
  Function once(const Value& name, const Value& callback, const Value& priority = {}, const Value& owner = {});
  void removeOwner(const std::string& owner);

  void emit(const Name& event, const Value& payload) const {
    if (auto listeners = links_->find(event)) tell(event.text(), *listeners, payload);
  }
  void emit(const std::string& event, const Value& payload) const {
    if (auto listeners = links_->find(event)) tell(event, *listeners, payload);
  }
  bool wants(const Name& event) const { return links_->has(event); }
  const Links& listeners() const { return *links_; }

 private:
  Function add(const Value& name, Link link);
  void tell(const std::string& event, const Chain& listeners, const Value& payload) const;
  std::shared_ptr<Links> links_ = std::make_shared<Links>();  // the functions that `on` gives may outlive the bus
};

}  // namespace kirvane
