#pragma once
#include "base/Arguments.h"
#include "base/ModCode.h"
#include "base/SparseLog.h"

namespace kirvane::gen2 {

// A function that the world may have given. One that it has not does nothing and answers nothing.
class Service {
 public:
  explicit Service(Value function) : function_(std::move(function)) {}
  explicit operator bool() const { return !function_.absent(); }
  Values answers(const Values& arguments) const { return *this ? function_(arguments) : Values{}; }
  template <class... Given>
  Value operator()(const Given&... given) const {
    return answers(argumentsOf(given...))[0];
  }

  // For one that will answer through a callback. False when it is a mod's and has failed, so that nobody waits for it.
  bool begins(const Values& arguments) const {
    try {
      ModCode::run(function_, arguments);
      return true;
    } catch (const Error& failure) {
      if (ModCode::isOurs(function_)) throw;
      SparseLog::error("%sa mod's function failed: %s", ModCode::tagOf(function_), failure.what());
      return false;
    }
  }

 private:
  Function function_;
};

}  // namespace kirvane::gen2
