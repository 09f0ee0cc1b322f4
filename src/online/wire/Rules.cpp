/*
 * The rule makers copy their arguments into the closure they return, so a rule can outlive them.
 * Both text and oneOf only supply a test to textThat, and a failed require ends in refuse, which
 * throws.
 */
#include "online/wire/Rules.h"

namespace kirvane::online {

void refuse(std::string_view failure) {
  throw Error(failure);
}

Rule<bool> flag(std::string failure) {
  return [=](const Value& value) {
    require(value.kind() == Kind::boolean, failure);
    return value.isTrue();
  };
}

Rule<bool> exactFlag(bool only, std::string failure) {
  return [=](const Value& value) {
    require(only ? value.isTrue() : value.isFalse(), failure);
    return only;
  };
}

Rule<std::string> textThat(std::function<bool(std::string_view)> passes, std::string failure) {
  return [=](const Value& value) {
    std::string read = value.text();
    // The test runs only on a value that is a text, so it needn't allow for other kinds.
    require(value.kind() == Kind::text && passes(read), failure);
    return read;
  };
}

Rule<std::string> text(size_t least, size_t most, std::string failure, bool (*isAllowed)(char)) {
  const auto passes = [=](std::string_view read) {
    // With a least of 0, an empty text passes whatever isAllowed says, as it has no byte to fail.
    return read.size() >= least && read.size() <= most && (!isAllowed || std::ranges::all_of(read, isAllowed));
  };
  return textThat(passes, std::move(failure));
}

Rule<std::string> oneOf(std::vector<std::string> words, std::string failure) {
  return textThat([=](std::string_view read) { return std::ranges::count(words, read) > 0; }, std::move(failure));
}

// A decoded table has positions or names, never both.
Table denseList(const Value& value, size_t most, std::string_view failure, std::string_view notDense) {
  Table list(value);
  const size_t length = list.length();
  require(!list.absent() && length <= most, failure);
  // An object such as {"a": 1} has length 0 but isn't empty, so it fails here, while {} passes.
  require(length > 0 || list.empty(), notDense.empty() ? failure : notDense);
  return list;
}

}  // namespace kirvane::online
