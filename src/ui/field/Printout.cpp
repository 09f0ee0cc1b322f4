/*
 * Saves the page through `Printer`, then shows one text box, worded by whether a path or an error
 * came back.
 */
#include "ui/field/Printout.h"

#include "core/Strings.h"
#include "render/Printer.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

void printAndTell(Game& game, const std::string& name, Size page, const std::function<void()>& draw,
                  const char* success, const Value& subject) {
  const Result<std::string> path = Printer::save(name, page, draw);
  // The path is read only after a success.
  TextBox::show(game,
                path ? Strings::get(success, subject, *path) : Strings::get("Printer error!\n%s", path.message()));
}

}  // namespace kirvane
