#pragma once
#include "core/StateStack.h"
#include "inventory/Bag.h"
#include "kirvane/gen2/Mail.h"
#include "kirvane/gen2/Mon.h"
#include "support/Gen2Test.h"
#include "ui/widgets/TextBox.h"

namespace kirvane::gen2 {

// A player with three monsters, who reads every text to its end and only presses what is a choice.
class MenusTest : public Gen2Test {
 protected:
  explicit MenusTest(const std::string& edition = "orvo") : Gen2Test(edition) {
    save().player().name("ROBIN");
    save().player().set("id"_n, 4711);
    game.options().set("textSpeed"_n, "FAST");
    for (const char* species : {"FERNYX", "NIBBIN", "PECKIT"}) save().party().append(monster(species));
  }

  Monster monster(const std::string& species, int level = 12) {
    const Monster made = Mon::make(game.data(), species, level, {.dvs = Mon::dvsOfBytes(0x98, 0x76)});
    Mon::stampOT(save(), made);
    return made;
  }
  Monster member(int slot) { return save().party().at(slot); }
  Bag bag() { return Bag(save(), game.data()); }
  void giveLetter(int slot, const std::string& message, const std::string& item = "FERN_MAIL") {
    member(slot).item(item);
    Mail::compose(save(), slot, message, member(slot), item);
  }

  // Opens a screen as the world does: any of its endings pops it, and leaves what it was given in `answer`.
  Table visit(const std::string& id, Table options = Table::make()) {
    for (const Name& ending : {"onDone"_n, "onClose"_n, "onCancel"_n})
      options.set(ending, Function([this](const Values& given) {
                    answer = given[0];
                    endings++;
                    game.stack().pop();
                    return Values{};
                  }));
    const Table screen = open(id, options);
    read();
    return screen;
  }

  // Spaces only group the buttons. Gives the last lines of each text that was shown meanwhile.
  std::string choose(std::string_view buttons) {
    said_.clear();
    for (const char button : buttons) {
      if (button == ' ') continue;
      press({&button, 1});
      read();
    }
    return said_;
  }

  Value answer;
  int endings = 0;

 private:
  void read() {
    for (int idle = 0, steps = 0; idle < 2; steps++) {
      ASSERT_LT(steps, 5000) << "no choice is offered";
      const TextBox* box = objectOf<TextBox>(top());
      idle = box || !top().get("pending"_n).absent() ? 0 : idle + 1;
      if (box && box->done()) {
        for (const Value& line : ListOf<Value>(box->visibleText()))
          if (!said_.ends_with(line.text() + " ")) said_ += line.text() + " ";
        hear(0.5);
      }
      press(box && (box->waiting() || box->done()) ? "A" : ".");
    }
  }

  std::string said_;
};

}  // namespace kirvane::gen2
