#pragma once
#include <array>
#include <functional>
#include <optional>
#include <string_view>

namespace kirvane {

// Looks for a pattern of the mod language the way that its own functions do, and as long. Theirs can't be stopped on
// the way; this one calls `step` again and again, which may raise. The texts must outlive it.
class PatternSearch {
 public:
  struct Range {
    size_t begin, end;
  };
  PatternSearch(std::string_view subject, std::string_view pattern, std::function<void()> step);

  // The first match from there on. Nothing also for a pattern that is malformed, or too deep for theirs.
  std::optional<Range> find(size_t from = 0);
  void findAll(double most);  // as replacing does, one after the other

 private:
  using At = const char*;
  struct GivesUp {};
  struct Capture {
    At begin;
    std::optional<size_t> length;  // none while it is open
  };
  At match(At at, At item);
  At matchCapture(At at, At rest);
  At longest(At at, At item, At rest);
  At shortest(At at, At item, At rest);
  At balanced(At at, At pair) const;
  At repeated(At at, char number) const;
  bool borders(At at, At set, At rest) const;
  At itemEnd(At item) const;
  bool fits(At at, At item, At rest) const;

  std::string_view subject_, pattern_;
  std::function<void()> step_;
  bool anchored_;
  std::array<Capture, 32> captures_;
  size_t count_ = 0;
  int depth_ = 0;
};

}  // namespace kirvane
