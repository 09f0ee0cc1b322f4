#pragma once
#include "base/Tables.h"
#include "kirvane/Kirvane.h"
#include "kirvane/Save.h"
#include "support/WidgetTest.h"
#include "ui/Screens.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

// For screens that show the player's monsters. Their DVs are all the same, so pictures of them are too.
class PartyTest : public WidgetTest {
 protected:
  PartyTest() { game.options().set("textSpeed"_n, 1); }

  Monster monster(const std::string& species, int level = 10, const std::string& fields = "") {
    Monster made = Kirvane::make(game.data(), species, level, [](int, int) { return 9; });
    stampOT(game.save(), made);
    for (const auto& [key, value] : record(fields).entries()) made.set(key, value);
    return made;
  }
  // Of so many, called A, B, C and so on.
  Table several(int count, char first = 'A') {
    Table all = Table::make();
    for (int at = 0; at < count; at++)
      all.append(with(monster("PECKIT"), {{"nickname"_n, std::string(1, first + at)}}));
    return all;
  }
  static std::string namesIn(const Table& list) {
    std::string names;
    for (const Monster& each : ListOf<Monster>(list)) names += each.nickname().value_or("?");
    return names;
  }
  Party party() { return Save(game.save()).party(); }
  void party(const Table& members) { game.save().set("party"_n, members); }

  // In place of whatever is on the stack.
  Table open(const std::string& id, const Values& arguments = {}) {
    game.stack().init();
    return Screens::push(game, id, arguments);
  }
  // Presses A until the text on top has gone or asks its question; gives its lines with blanks between.
  std::string readText() {
    const Table box = top();
    if (!objectOf<TextBox>(box)) return "(no text)";
    std::string text;
    for (const Table& page : ListOf<Table>(box.get("pages"_n)))
      for (const Value& line : ListOf<Value>(page)) text += (text.empty() ? "" : " ") + line.text();
    for (int presses = 0; presses < 2000 && top().is(box); presses++) {
      if (box.get("autoSrc"_n).truthy()) hear(0.5);  // its jingle
      press("A");
    }
    return text;
  }
  void answer(bool yes) {
    if (top().get("index"_n).is(1) != yes) press("u");
    press("A" + std::string(15, '.'));
  }
};

}  // namespace kirvane
