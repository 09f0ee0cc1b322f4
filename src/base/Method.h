#pragma once
#include "base/Object.h"

namespace kirvane {

template <class T>
Values asValues(T&& result) {
  if constexpr (std::is_same_v<std::decay_t<T>, Values>)
    return std::forward<T>(result);
  else
    return Values{Value(std::forward<T>(result))};
}

template <class... Given, class Run>
Values callWith(const Values& arguments, Run run) {
  auto call = [&]() -> decltype(auto) {
    if constexpr ((std::is_same_v<std::decay_t<Given>, Values> && ...) && sizeof...(Given) == 1) {
      return run(arguments);
    } else {
      return [&]<size_t... At>(std::index_sequence<At...>)->decltype(auto) {
        return run(fromValue<std::decay_t<Given>>(arguments[At])...);
      }
      (std::index_sequence_for<Given...>{});
    }
  };
  if constexpr (std::is_void_v<decltype(call())>) {
    call();
    return {};
  } else {
    return asValues(call());
  }
}

// Shows a member function to mods: ObjectClass{{"push"_n, method(&StateStack::push)}}. One that takes Values gets the
// arguments as they came; others get them one by one.
template <class T, class Result, class... Given>
ObjectClass::Method method(Result (T::*function)(Given...)) {
  return [function](Object& object, const Values& arguments) {
    return callWith<Given...>(arguments, [&](auto&&... given) -> decltype(auto) {
      return (static_cast<T&>(object).*function)(std::forward<decltype(given)>(given)...);
    });
  };
}
template <class T, class Result, class... Given>
ObjectClass::Method method(Result (T::*function)(Given...) const) {
  return [function](Object& object, const Values& arguments) {
    return callWith<Given...>(arguments, [&](auto&&... given) -> decltype(auto) {
      return (static_cast<const T&>(object).*function)(std::forward<decltype(given)>(given)...);
    });
  };
}

// The C++ object behind a face, when it is one of this class.
template <class T>
T* objectOf(const Value& face) {
  return dynamic_cast<T*>(Object::of(face));
}

}  // namespace kirvane
