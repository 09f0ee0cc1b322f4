#pragma once
#include "base/Method.h"
#include "base/Result.h"

namespace kirvane {

enum class CalledAs { method, function };  // with a colon, whose first argument is passed over, or with a dot

// A mod may keep a function for longer than the service behind it lives.
template <class Service>
std::shared_ptr<Service> stillLoaded(const std::weak_ptr<Service>& service) {
  if (auto held = service.lock()) return held;
  throw Error("this mod is no longer loaded");
}

// Shows a mod a member function of one of its services.
template <class Service, class Answer, class... Given>
Function lend(const std::shared_ptr<Service>& service, Answer (Service::*function)(Given...),
              CalledAs form = CalledAs::method) {
  return Function([lent = std::weak_ptr(service), function, form](const Values& arguments) {
    const auto held = stillLoaded(lent);
    const Values own(arguments.begin() + (form == CalledAs::method && !arguments.empty()), arguments.end());
    return callWith<Given...>(own, [&](auto&&... given) { return (*held.*function)(given...); });
  });
}

// How a service tells a mod that it could not.
inline Values nothingBecause(const std::string& reason) {
  return {Value(), reason};
}

inline Values falseBecause(const std::string& reason) {
  return {false, reason};
}

inline Values trueOrNothing(const Result<void>& done) {
  return done ? Values{true} : nothingBecause(done.message());
}

inline Values trueOrFalse(const Result<void>& done) {
  return done ? Values{true} : falseBecause(done.message());
}

}  // namespace kirvane
