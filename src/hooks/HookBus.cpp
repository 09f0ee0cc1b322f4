/*
 * Runs a chain of links around a built-in function by recursion: `run` starts the link at `at`,
 * and the `next` which that link gets runs `at + 1`, until past the last link the built-in runs.
 * One HookCall holds what the whole trip shares: whether the built-in ran, what it gave last and
 * the failure now on its way up. From these, runLink chooses what stands in for a link that fails.
 */
#include "hooks/HookBus.h"

#include "base/Arguments.h"
#include "base/ForAWhile.h"
#include "base/LentFunction.h"
#include "base/ModCode.h"
#include "base/SparseLog.h"

namespace kirvane {

namespace {

constexpr Name NEXT_IS_OVER{"next was called after its hook"};

// One call on its way through a chain.
class HookCall {
 public:
  HookCall(const char* hook, std::shared_ptr<const Chain> chain, const Function::Native& builtIn, bool mayWait)
      : hook_(hook), chain_(std::move(chain)), builtIn_(builtIn), mayWait_(mayWait) {}

  Values run(size_t at, const Values& arguments) {
    return at < chain_->size() ? runLink(at, arguments) : runBuiltIn(arguments);
  }

 private:
  // Of one link.
  struct Turn {
    size_t at;
    const Values& arguments;
    std::optional<Values> below;  // what `next` last gave it
  };

  Values goOn(Turn& turn, const Values& given) {
    // A failure caught from an earlier `next` is forgotten, or a later error with the same value
    // would be taken for it.
    passing_ = {};
    turn.below = run(turn.at + 1, given.empty() ? turn.arguments : given);
    return *turn.below;
  }

  Values ask(const Link& link, Turn& turn) {
    if (mayWait_) return askPatiently(link, turn);
    // The lambda refers to this call and to `turn` on the stack, so `next` may not outlive the
    // link's run.
    const LentFunction next([this, &turn](const Values& given) { return goOn(turn, given); }, NEXT_IS_OVER);
    return next.lendTo(link.callback, turn.arguments);
  }

  // Here `next` works once more when the link has returned without it, as a call that begins there.
  Values askPatiently(const Link& link, Turn& turn) {
    struct Waiting {
      Turn* turn = nullptr;  // while the link runs
      bool over = true;
    };
    const auto waiting = std::make_shared<Waiting>();
    // All that a late call needs is copied in, since this HookCall and `turn` are gone by then;
    // `this` is touched only while waiting->turn is set.
    const Function next([this, waiting, hook = hook_, chain = chain_, builtIn = builtIn_, below = turn.at + 1,
                         arguments = turn.arguments](const Values& given) {
      if (waiting->turn) return goOn(*waiting->turn, given);
      if (std::exchange(waiting->over, true)) throw Error(NEXT_IS_OVER.text());
      return HookCall(hook, chain, builtIn, true).run(below, given.empty() ? arguments : given);
    });
    const ForAWhile<Turn*> running(waiting->turn, &turn);
    Values results = ModCode::run(link.callback, argumentsOf(next, turn.arguments));
    // Stays true when the link raises, so a late `next` works only after a link that returned
    // without having got a result from it.
    waiting->over = turn.below.has_value();
    return results;
  }

  // What comes up from the built-in behaviour, through links that let it pass. It crosses mod code as a bare value, and
  // by that value it is known again.
  struct Passing {
    std::exception_ptr failure;
    Value value;
  };

  Values runBuiltIn(const Values& arguments) {
    builtInRan_ = true;
    builtInGave_.reset();
    try {
      builtInGave_ = builtIn_(arguments);
      return *builtInGave_;
    } catch (const Error& error) {
      raise({std::current_exception(), error.value});
    } catch (const std::exception& error) {
      raise({std::current_exception(), error.what()});
    }
  }

  [[noreturn]] void raise(Passing failure) {
    passing_ = std::move(failure);
    std::rethrow_exception(passing_.failure);
  }

  Values runLink(size_t at, const Values& arguments) {
    const Link& link = *(*chain_)[at];
    Turn turn{at, arguments};
    std::optional<Error> failed;
    try {
      Values results = ask(link, turn);
      // The link came through, so a failure from below that it caught goes no further.
      passing_ = {};
      return results;
    } catch (const Error& error) {
      failed = error;
    }
    // Comes before the check of turn.below: a link may call `next` twice, and when the second call
    // raises, the first result must not hide that.
    if (passing_.failure && passing_.value.is(failed->value)) std::rethrow_exception(passing_.failure);
    const std::string owner = link.owner.empty() ? "?" : link.owner;
    if (turn.below) {
      SparseLog::warn("[%s] hook %s failed after next: %s -- downstream result kept", owner, hook_, failed->what());
      return *turn.below;
    }
    // Happens when `next` raised and the link then raised something else, or when a link above
    // called `next` twice and this one failed in the second round before its own `next`; the first
    // round's result then counts.
    if (builtInRan_) {
      SparseLog::warn("[%s] hook %s failed: %s -- vanilla already ran, not retried", owner, hook_, failed->what());
      if (builtInGave_) return *builtInGave_;
      raise({std::make_exception_ptr(*failed), failed->value});
    }
    SparseLog::warn("[%s] hook %s failed: %s -- link skipped", owner, hook_, failed->what());
    // With three links, a failure at 0 before `next` goes on at 1 with the same arguments.
    return run(at + 1, arguments);
  }

  const char* hook_;
  const std::shared_ptr<const Chain> chain_;
  const Function::Native& builtIn_;
  const bool mayWait_;
  bool builtInRan_ = false;
  std::optional<Values> builtInGave_;  // the last time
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
  return HookCall(hook.text(), chain, builtIn, false).run(0, arguments);
}

Values HookBus::callOrLater(const Name& hook, const Function::Native& builtIn, const Values& arguments) const {
  const auto chain = links_->find(hook);
  if (!chain || chain->empty()) return builtIn(arguments);
  return HookCall(hook.text(), chain, builtIn, true).run(0, arguments);
}

}  // namespace kirvane
