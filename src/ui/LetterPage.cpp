/*
 * Holds the cells of one page of letters and answers where the cursor may stand. A page is either
 * built in or read from a list of rows, and the constructor then searches it for the cell that
 * confirms and the row that switches case. record() turns it back into new tables, so whoever
 * edits those leaves the page as it was.
 */
#include "ui/LetterPage.h"

#include <algorithm>

#include "core/Strings.h"
#include "ui/widgets/Lettering.h"

namespace kirvane {

namespace {

constexpr const char *END = Strings::source("ED"), *TO_LOWER = Strings::source("lower case"),
                     *TO_UPPER = Strings::source("UPPER CASE");

// The number of letters must be a multiple of nine, or the last ones would have no row. The 27
// given here, a space included, fill three rows; with the three added below, the case label is row
// 6.
std::vector<std::vector<std::string>> cellsOf(std::string_view letters, const char* caseLabel) {
  constexpr size_t COLUMNS = 9;
  std::vector<std::vector<std::string>> cells(letters.size() / COLUMNS);
  for (size_t i = 0; i < letters.size(); i++) cells[i / COLUMNS].emplace_back(1, letters[i]);
  cells.push_back({"×", "(", ")", ":", ";", "[", "]", "<KR>", "<VN>"});
  cells.push_back({"-", "?", "!", "♂", "♀", "/", ".", ",", END});
  cells.push_back({caseLabel});
  return cells;
}

bool switchesCase(const std::string& text) {
  return text == TO_LOWER || text == TO_UPPER || text == "lower" || text == "UPPER";
}

}  // namespace

// Without a cell that confirms, `end_` stays at row 5, column 9, its place on the built-in pages.
// Without a case label the last row counts as the case row.
LetterPage::LetterPage(Cells cells) : cells_(std::move(cells)), caseRow_(rows()) {
  for (int row = 1; row <= rows(); row++) {
    const std::vector<std::string>& texts = cells_[row - 1];
    if (texts.size() == 1 && switchesCase(texts[0])) caseRow_ = row;
    for (int column = 1; column <= columns(row); column++)
      if (texts[column - 1] == END) end_ = {row, column};
  }
}

const LetterPage& LetterPage::builtIn(bool lower) {
  static const LetterPage UPPER(cellsOf("ABCDEFGHIJKLMNOPQRSTUVWXYZ ", TO_LOWER));
  static const LetterPage LOWER(cellsOf("abcdefghijklmnopqrstuvwxyz ", TO_UPPER));
  return lower ? LOWER : UPPER;
}

std::optional<LetterPage> LetterPage::of(const Value& rows) {
  const Table list(rows);
  Cells cells(list.length());
  if (cells.empty()) return std::nullopt;
  for (int row = 1; row <= list.length(); row++) {
    const Table texts = list.table(row);
    for (int column = 1; column <= texts.length(); column++) cells[row - 1].push_back(labelText(texts.get(column)));
  }
  return LetterPage(std::move(cells));
}

Table LetterPage::record() const {
  Table list = Table::make();
  for (const std::vector<std::string>& row : cells_) {
    Table texts = Table::make();
    for (const std::string& text : row) texts.append(text);
    list.append(texts);
  }
  return list;
}

std::optional<std::string> LetterPage::text(Spot spot) const {
  // nearest() gives column 1 even for a row without cells, hence the second test.
  if (nearest(spot) != spot || columns(spot.row) == 0) return std::nullopt;
  return cells_[spot.row - 1][spot.column - 1];
}

LetterPage::Spot LetterPage::nearest(Spot spot) const {
  const int row = std::clamp(spot.row, 1, rows());
  // std::clamp needs an upper bound no lower than the lower one, which an empty row would break.
  return {row, std::clamp(spot.column, 1, std::max(1, columns(row)))};
}

}  // namespace kirvane
