#pragma once
#include <memory>

#include "base/Value.h"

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

  // True when mods see another function than ours under this method's name. Otherwise C++ may call it directly.
  bool replaced(const Name& method) const;

 private:
  friend class ObjectClass;
  template <class T>
  friend class Held;
  static void giveToFace(std::unique_ptr<Object> object);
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
