#pragma once
#include "base/CallSite.h"
#include "base/HostObject.h"
#include "base/Method.h"
#include "base/Result.h"

namespace kirvane {

// A thing of the host in a mod's hands. Each kind has its `type` defined beside its methods.
template <class Thing>
class HostHandle : public HostObject {
 public:
  explicit HostHandle(Thing held) : HostObject(type()), thing_(std::move(held)) {}
  static Value make(Thing held) { return Held<HostHandle>::make(std::move(held)).face(); }

  // It lives for as long as the face is held.
  static Thing* in(const Value& face) {
    auto* handle = objectOf<HostHandle>(face);
    return handle ? &handle->thing_ : nullptr;
  }
  static Thing& needed(const Value& face, const char* what) {
    if (Thing* thing = in(face)) return *thing;
    throw errorAtCaller(std::string(what) + " is needed");
  }

 private:
  // A function of the thing as a method: it takes its further arguments as a `method` does.
  template <class Answer, class Self, class... Given>
  static ObjectClass::Method shown(Answer (*function)(Self&, Given...)) {
    return [function](Object& handle, const Values& arguments) {
      return callWith<Given...>(
          arguments, [&](auto&&... given) { return function(static_cast<HostHandle&>(handle).thing_, given...); });
    };
  }
  template <class Answer, class... Given>
  static ObjectClass::Method shown(Answer (Thing::*function)(Given...) const) {
    return [function](Object& handle, const Values& arguments) {
      return callWith<Given...>(
          arguments, [&](auto&&... given) { return (static_cast<HostHandle&>(handle).thing_.*function)(given...); });
    };
  }
  static const ObjectClass& type();

  Thing thing_;
};

// What a function of the host has made, or its failure at the mod's line.
template <class T>
T orRefuse(Result<T> made) {
  if (!made) throw errorAtCaller(made.message());
  return std::move(*made);
}

// A setting that mods give by its name. They are listed in the order of the enumeration, and none means the first.
template <class Setting, size_t COUNT>
Setting settingNamed(const Value& name, const char* const (&names)[COUNT], const char* what) {
  for (size_t at = 0; at < COUNT; at++)
    if (name.absent() || name.is(names[at])) return static_cast<Setting>(at);
  throw errorAtCaller("unknown " + std::string(what) + ": " + name.shown());
}

}  // namespace kirvane
