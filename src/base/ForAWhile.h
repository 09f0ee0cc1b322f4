#pragma once
#include <utility>

namespace kirvane {

// Gives a variable a value for the length of a scope.
template <class T>
class ForAWhile {
 public:
  ForAWhile(T& variable, T value) : variable_(variable), before_(std::exchange(variable, value)) {}
  ~ForAWhile() { variable_ = before_; }
  ForAWhile(const ForAWhile&) = delete;

 private:
  T& variable_;
  T before_;
};

}  // namespace kirvane
