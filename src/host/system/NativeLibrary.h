#pragma once
#include <optional>
#include <string>

namespace kirvane {

// Code that is loaded while the game runs, and stays until it ends.
class NativeLibrary {
 public:
  static std::optional<NativeLibrary> open(const std::string& absolutePath);
  static NativeLibrary executable();  // what is linked into the game itself

  template <class Signature>
  Signature* exported(const char* name) const {  // null when it has none of that name
    return reinterpret_cast<Signature*>(symbol(name));
  }

 private:
  explicit NativeLibrary(void* handle) : handle_(handle) {}
  void* symbol(const char* name) const;
  void* handle_;
};

}  // namespace kirvane
