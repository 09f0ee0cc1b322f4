#pragma once
#include <functional>

#include "ui/Spelling.h"

namespace kirvane {

// What the player types in the manager. It looks like the NamingScreen and the QuantityBox, which mods may write to.
// Nothing of this is in a face: what comes out of it is his own.
class TypedEntry {
 public:
  virtual ~TypedEntry() = default;
  virtual bool take(Button button) = 0;  // true when the entry is over
  virtual void draw() const = 0;
};

class TypedName : public TypedEntry {
 public:
  using Done = std::function<void(const std::string&)>;
  // An empty one gives the standard.
  TypedName(const Game& game, const std::string& title, int longest, std::string standard, Done done)
      : game_(game),
        name_{title, longest},
        page_(name_.page(game)),
        standard_(std::move(standard)),
        done_(std::move(done)) {}
  bool take(Button button) override;
  void draw() const override { name_.draw(page_); }

 private:
  bool confirm() const;

  const Game& game_;
  Spelling name_;
  LetterPage page_;  // the same for as long as he sees it, as mods may give others
  std::string standard_;
  Done done_;
};

class TypedNumber : public TypedEntry {
 public:
  using Done = std::function<void(int)>;  // not called after B
  TypedNumber(const Game& game, int start, int most, Done done)
      : game_(game), number_(std::min(start, most)), most_(most), done_(std::move(done)) {}
  bool take(Button button) override;
  void draw() const override;

 private:
  const Game& game_;
  int number_, most_;
  Done done_;
};

}  // namespace kirvane
