#include "hooks/HookBus.h"

#include "base/LentFunction.h"
#include "base/Logger.h"

namespace kirvane {

namespace {

constexpr Name NEXT_IS_OVER{"next was called after its hook"};

// One call on its way through a chain.
class HookCall {
 public:
  HookCall(const char* hook, const Chain& chain, const Function::Native& builtIn)
      : hook_(hook), chain_(chain), builtIn_(builtIn) {}

  Values run(size_t at, const Values& arguments) {
    return at < chain_.size() ? runLink(at, arguments) : runBuiltIn(arguments);
  }

 private:
  // What comes up from the built-in behaviour, through links that let it pass. It crosses mod code as a bare value, and
  // by that value it is known again.
  struct Passing {
    std::exception_ptr failure;
    Value value;
  };

  Values runBuiltIn(const Values& arguments) {
    builtInRan_ = true;
    try {
      return builtIn_(arguments);
    } catch (const Error& error) {
      passing_ = {std::current_exception(), error.value};
    } catch (const std::exception& error) {
      passing_ = {std::current_exception(), error.what()};
    }
    std::rethrow_exception(passing_.failure);
  }

  // Of one link.
  struct Turn {
    size_t at;
    const Values& arguments;
    std::optional<Values> below;  // what `next` last gave it
  };

  Values goOn(Turn& turn, const Values& given) {
    passing_ = {};
    turn.below = run(turn.at + 1, given.empty() ? turn.arguments : given);
    return *turn.below;
  }

  Values runLink(size_t at, const Values& arguments) {
    const Link& link = *chain_[at];
    Turn turn{at, arguments};
    std::optional<Error> failed;
    try {
      const LentFunction next([this, &turn](const Values& given) { return goOn(turn, given); }, NEXT_IS_OVER);
      Values results = next.lendTo(link.callback, arguments);
      passing_ = {};
      return results;
    } catch (const Error& error) {
      failed = error;
    }
    if (passing_.failure && passing_.value.is(failed->value)) std::rethrow_exception(passing_.failure);
    const std::string owner = link.owner.empty() ? "?" : link.owner;
    if (turn.below) {
      Logger::warn("[%s] hook %s failed after next: %s -- downstream result kept", owner, hook_, failed->what());
      return *turn.below;
    }
    if (builtInRan_) {
      Logger::warn("[%s] hook %s failed: %s -- vanilla already ran, not retried", owner, hook_, failed->what());
      passing_ = {std::make_exception_ptr(*failed), failed->value};
      std::rethrow_exception(passing_.failure);
    }
    Logger::warn("[%s] hook %s failed: %s -- link skipped", owner, hook_, failed->what());
    return run(at + 1, arguments);
  }

  const char* hook_;
  const Chain& chain_;
  const Function::Native& builtIn_;
  bool builtInRan_ = false;
  Passing passing_;
};

}  // namespace

Function HookBus::wrap(const Value& name, const Value& callback, const Value& priority, const Value& owner) {
  const std::string hook = name.text();
  std::weak_ptr<const Link> added = links_->add(hook, checkedLink("hook", name, callback, priority, owner));
  return Function([hook, added, links = std::weak_ptr(links_)](const Values&) {
    auto from = links.lock();
    auto link = added.lock();
    if (from && link) from->remove(hook, link);
    return Values{};
  });
}

Values HookBus::call(const Name& hook, const Function::Native& builtIn, const Values& arguments) const {
  const auto chain = links_->find(hook);
  if (!chain || chain->empty()) return builtIn(arguments);
  return HookCall(hook.text(), *chain, builtIn).run(0, arguments);
}

}  // namespace kirvane
