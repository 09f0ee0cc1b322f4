#pragma once
#include <exception>

#include "base/Heap.h"

namespace kirvane {

class Object;

// A method as mods have it, for who has only the face: `byMod` from the outside. When theirs fails, ours takes over.
// What a field holds is called as well, and nothing when there is neither.
Values callMethod(const Object& object, const Table& face, const Name& method, const Values& arguments);

// A method of a face while it runs: either a mod's function that we called, or ours that mod code called. Each run has
// a chain of its own, so one that waits inside a method is not seen by the others. Only Object knows of it.
class MethodCall {
 public:
  enum class Stage {
    replacement,
    entering,  // ours, before its first line has asked for a replacement
    original,
  };

  MethodCall(const Object& object, const Name& method, Stage stage)
      : stage(stage), object_(object), method_(method), outer_(std::exchange(place().call, this)) {}
  ~MethodCall() { place().call = outer_; }
  MethodCall(const MethodCall&) = delete;

  static MethodCall* innermost(const Object& object, const Name& method) {
    MethodCall* call = place().call;
    while (call && (&call->object_ != &object || std::string_view(call->method_.text()) != method.text()))
      call = call->outer_;
    return call;
  }

  Stage stage;
  // How ours ended when this replacement last called it.
  std::optional<Values> answered;
  std::exception_ptr raised;

 private:
  const Object& object_;
  Name method_;
  MethodCall* outer_;
};

}  // namespace kirvane
