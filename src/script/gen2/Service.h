#pragma once
#include "base/Arguments.h"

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

 private:
  Function function_;
};

}  // namespace kirvane::gen2
