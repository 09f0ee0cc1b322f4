#pragma once
#include <span>

#include "Source.h"

namespace kirvane::cartridge {

// The text box: two lines, of which the lower one leaves its last column to the arrow that asks for a press.
inline constexpr int BOX_COLUMNS = 18, LOWER_BOX_COLUMNS = BOX_COLUMNS - 1;

// Words of a text that the box shows at once, from `first` to before `end`. The lower line begins with `lower`, which
// is the end if there is none.
struct BoxPage {
  size_t first, lower, end;
};

// Breaks what somebody says into pages as a writer would: at the end of a sentence, or else where one draws breath.
// What would leave a small word behind, or alone, is blamed on the line. `columns` are the widths of its words.
std::vector<BoxPage> breakIntoPages(const Line& said, std::span<const int> columns);

}  // namespace kirvane::cartridge
