#pragma once
#include "base/Value.h"

// How the arguments and answers of a method pass between C++ and mod code.

namespace kirvane {

// A value of the heap as a C++ argument: what mods leave out reads as 0, false or empty.
template <class T>
T fromValue(const Value& value) {
  if constexpr (std::is_same_v<T, Value>)
    return value;
  else if constexpr (std::is_same_v<T, bool>)
    return value.truthy();
  else if constexpr (std::is_same_v<T, int>)
    return value.integer();
  else if constexpr (std::is_arithmetic_v<T>)
    return static_cast<T>(value.number());
  else if constexpr (std::is_same_v<T, std::string>)
    return value.text();
  else
    return T(value);  // Table, Function, and the typed views made from them
}

// Whether what a mod has answered can stand for a T. A record may be missing; a number must be one that T holds.
template <class T>
bool fitsAs(const Value& value) {
  if constexpr (std::is_same_v<T, int>)
    return value.integer(0) == value.integer(1);
  else if constexpr (std::is_floating_point_v<T>)
    return value.finite(0) == value.finite(1);
  else if constexpr (std::is_same_v<T, std::string>)
    return value.kind() == Kind::text;
  else if constexpr (std::is_base_of_v<Table, T>)
    return value.kind() == Kind::table || !value.truthy();
  else
    return true;
}

// A type that is no Value says how mods get it with a function `forMods` beside it; a list becomes several arguments.
// What is costly to make is given as a lambda.
template <class T>
void addArgument(Values& arguments, const T& given) {
  if constexpr (std::is_convertible_v<T, Value>)
    arguments.push_back(given);
  else if constexpr (requires { given.has_value(); })
    given ? addArgument(arguments, *given) : arguments.push_back({});
  else if constexpr (requires { given.begin(); })
    for (const auto& each : given) addArgument(arguments, each);
  else if constexpr (requires { given(); })
    addArgument(arguments, given());
  else
    addArgument(arguments, forMods(given));
}

template <class... Given>
Values argumentsOf(const Given&... given) {
  Values arguments;
  (addArgument(arguments, given), ...);
  return arguments;
}

}  // namespace kirvane
