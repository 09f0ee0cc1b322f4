#pragma once
#include <memory>

#include "base/Arguments.h"

namespace kirvane {

class Object;

// What one C++ class shows to mods: its methods by name, with those of the class it derives from. Mods may replace
// one for every object of the class. Each thread needs its own: keep it in a `static thread_local`.
class ObjectClass {
 public:
  using Method = std::function<Values(Object&, const Values&)>;
  explicit ObjectClass(std::initializer_list<std::pair<Name, Method>> methods, const ObjectClass* base = nullptr);
  ObjectClass(const ObjectClass&) = delete;
  Table methods() const { return methods_; }

 private:
  friend class Object;
  bool isA(const ObjectClass& type) const;
  const ObjectClass* base_;
  Table methods_, meta_;
  Table originals_;  // method name -> our own function, to tell a replacement from it
};

// A C++ object that mods may hold and change. Its face is the table they see: public fields live in it, and so
// does whatever a mod adds. What mods must not see stays in C++ members.
class Object {
 public:
  explicit Object(const ObjectClass& type);
  virtual ~Object();
  Object(const Object&) = delete;
  Table face() const;
  // The C++ object behind a face; null for any other value, such as a screen that a mod wrote.
  static Object* of(const Value& face);

  // The first line of a method that mods may replace, so that the engine's own calls reach their function too:
  //
  //   if (byMod("push"_n, screen, arguments)) return;
  //   if (const auto written = byMod<bool>("writeSave"_n)) return *written;
  //
  // False, or none, when ours is due: nothing is replaced, the mod has called the original, or its function has asked
  // for something that needs this very method. The arguments are made only for a mod (base/Arguments.h).
  //
  // A function that raises, or answers another kind of value, is logged once, and ours is due for that call. If it had
  // called ours already, what ours answered stands; and what ours raised reaches the caller, as without the mod.
  template <class Answer = void, class... Given>
  auto byMod(const Name& method, const Given&... given) const {
    std::optional<Values> answer;
    if (replaced(method) && !oursIsDue(method)) [[unlikely]]
      answer = callReplacement(method, argumentsOf(given...), fitsAs<Answer>);
    if constexpr (std::is_void_v<Answer>)
      return answer.has_value();
    else if constexpr (std::is_same_v<Answer, Values>)
      return answer;
    else
      return answer ? std::optional(fromValue<Answer>((*answer)[0])) : std::nullopt;
  }

  // True when mods see another function than ours under this method's name.
  bool replaced(const Name& method) const;

 private:
  friend class ObjectClass;
  template <class T>
  friend class Held;
  static void giveToFace(std::unique_ptr<Object> object);
  bool oursIsDue(const Name& method) const;
  std::optional<Values> callReplacement(const Name& method, const Values& arguments, bool (*fits)(const Value&)) const;
  const ObjectClass& type_;
  Table face_;  // absent when the face owns the object
  // What `replaced` found, good until mod code has run again.
  mutable std::vector<std::pair<const char*, bool>> found_;
  mutable unsigned foundAt_ = 0;
};

// An object that lives for as long as C++ or mod code holds its face, such as a screen. The collector deletes it, at
// any moment: its destructor only frees. A Value among its members that leads back to its face keeps both for ever,
// so callbacks and the like belong in fields of the face.
template <class T>
class Held {
 public:
  template <class... Given>
  static Held make(Given&&... given) {
    auto object = std::make_unique<T>(std::forward<Given>(given)...);
    Held held(object.get());
    Object::giveToFace(std::move(object));
    return held;
  }
  T* operator->() const { return object_; }
  Table face() const { return face_; }

 private:
  explicit Held(T* object) : face_(object->face()), object_(object) {}
  Table face_;
  T* object_;
};

}  // namespace kirvane
