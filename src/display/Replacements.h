#pragma once
#include <optional>
#include <set>
#include <string_view>

#include "base/Object.h"

namespace kirvane {

// The functions that mods have put in the place of an object's methods, as the object itself calls them while a frame
// is drawn. One that raises is logged once, and from then on the object's own method runs.
class Replacements {
 public:
  explicit Replacements(const Object& object) : object_(object) {}

  // Ask this before building arguments.
  bool has(const Name& method) const;
  // None when there is no such function or it has raised. What it leaves set in the drawing state is undone.
  std::optional<Values> call(const Name& method, const Values& arguments = {});
  void forgetFailures() { failed_.clear(); }

  // For as long as one of these lives, the method is the object's own: a mod that calls the original must get that.
  class SetAside {
   public:
    SetAside(Replacements& all, const Name& method) : all_(all), entry_(all.aside_.insert(method.text())) {}
    ~SetAside() { all_.aside_.erase(entry_); }
    SetAside(const SetAside&) = delete;

   private:
    Replacements& all_;
    std::multiset<std::string_view>::iterator entry_;
  };

 private:
  const Object& object_;
  std::multiset<std::string_view> aside_;
  std::set<std::string_view> failed_;
};

}  // namespace kirvane
