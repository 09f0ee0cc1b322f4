/*
 * Writes the wrapped lines back as one text: '\n' before a page's second line, '\v' before later
 * ones, '\f' between pages.
 */
#include "ui/widgets/ScrolledByHand.h"

#include "base/text/Join.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

std::string scrolledByHand(const std::string& text) {
  return joinedBy("\f", TextBox::paginate(text), [](const TextPage& page) {
    std::string lines = page[0].text;
    for (size_t i = 1; i < page.size(); i++) lines += (i == 1 ? '\n' : '\v') + page[i].text;
    return lines;
  });
}

}  // namespace kirvane
