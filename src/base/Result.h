#pragma once
#include <optional>
#include <stdexcept>
#include <string>
#include <utility>

namespace kirvane {

// Why something could not be done, for whoever decides what follows: return Failure{"no file: " + path}.
struct Failure {
  std::string message;
};

// What an operation at a room's border gives: a value, or the message of its failure.
template <class T>
class [[nodiscard]] Result {
 public:
  Result(T value) : value_(std::move(value)) {}
  Result(Failure failure) : message_(std::move(failure.message)) {}
  explicit operator bool() const { return value_.has_value(); }
  T& operator*() { return *value_; }
  const T& operator*() const { return *value_; }
  T* operator->() { return &*value_; }
  const T* operator->() const { return &*value_; }
  T valueOr(T otherwise) const { return value_.value_or(std::move(otherwise)); }
  const std::string& message() const { return message_; }
  Failure failure() const { return {message_}; }

 private:
  std::optional<T> value_;
  std::string message_;
};

template <>
class [[nodiscard]] Result<void> {
 public:
  Result() = default;
  Result(Failure failure) : failed_(true), message_(std::move(failure.message)) {}
  explicit operator bool() const { return !failed_; }
  const std::string& message() const { return message_; }
  Failure failure() const { return {message_}; }

 private:
  bool failed_ = false;
  std::string message_;
};

// For a step without which there is no going on.
inline void must(const Result<void>& done) {
  if (!done) throw std::runtime_error(done.message());
}

}  // namespace kirvane
