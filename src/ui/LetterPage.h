#pragma once
#include <optional>
#include <string>
#include <vector>

#include "base/Value.h"

namespace kirvane {

// One page of the naming screen's grid: rows of cells, each the text of one glyph. Rows and columns count from 1.
class LetterPage {
 public:
  struct Spot {
    int row = 1, column = 1;
    bool operator==(const Spot&) const = default;
  };

  static const LetterPage& builtIn(bool lower);
  static std::optional<LetterPage> of(const Value& rows);  // none unless it is a list with a row
  Table record() const;

  int rows() const { return static_cast<int>(cells_.size()); }
  int columns(int row) const { return static_cast<int>(cells_[row - 1].size()); }
  std::optional<std::string> text(Spot spot) const;
  Spot nearest(Spot spot) const;  // that is on the page

  Spot end() const { return end_; }  // the cell that confirms
  int caseRow() const { return caseRow_; }

 private:
  using Cells = std::vector<std::vector<std::string>>;
  explicit LetterPage(Cells cells);

  Cells cells_;
  Spot end_{5, 9};
  int caseRow_;
};

}  // namespace kirvane
