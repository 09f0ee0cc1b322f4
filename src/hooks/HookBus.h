#pragma once
#include "hooks/Links.h"

namespace kirvane {

// Lets mods change what the engine does. Each hook name has a chain of links around the built-in behaviour; a link gets
// `next`, which runs the rest of the chain, and the arguments, and what it returns counts. `next()` hands on the
// arguments as they came, `next(a, b)` others; each call runs the built-in behaviour again.
//
// A link that fails is as good as not there: what it already got from `next` stands, and otherwise the rest runs in its
// place. But the built-in behaviour never runs twice to make up for a link. It gets unchecked what links hand on: where
// it could fail on that, call it through `askMods`.
class HookBus {
 public:
  // Gives the function that takes the link out again. Priority and owner may be absent. Raises Error for a name that is
  // no text and a callback that is no function.
  Function wrap(const Value& name, const Value& callback, const Value& priority = {}, const Value& owner = {});
  void removeOwner(const std::string& owner) { links_->removeOwner(owner); }

  // What the built-in behaviour raises comes out here as it was raised.
  Values call(const Name& hook, const Function::Native& builtIn, const Values& arguments) const;
  // For what a mod may put off, to ask the player something first: `next` then works later as well, once.
  Values callOrLater(const Name& hook, const Function::Native& builtIn, const Values& arguments) const;
  bool wants(const Name& hook) const { return links_->has(hook); }  // also for an emptied chain
  const Links& chains() const { return *links_; }

 private:
  std::shared_ptr<Links> links_ = std::make_shared<Links>();  // the functions that `wrap` gives may outlive the bus
};

}  // namespace kirvane
