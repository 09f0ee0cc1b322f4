#pragma once
#include <functional>

#include "base/BoundTo.h"
#include "base/Method.h"

namespace kirvane {

// Code of ours as the callback of a widget. What it captures stays alive for as long as the callback does: one that
// captures the screen that holds it keeps both for ever, so that case takes `boundTo`.
Function action(std::function<void()> run);

// A member of a screen as a callback: boundTo(*this, &ShopMenu::buy).
template <class T, class Member>
Function boundTo(T& owner, Member T::*member) {
  return boundTo(owner.face(), [run = method(member)](const Values& given) {
    return run(*Object::of(given[0]), Values(given.begin() + 1, given.end()));
  });
}

}  // namespace kirvane
