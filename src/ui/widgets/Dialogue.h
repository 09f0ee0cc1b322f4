#pragma once
#include <map>
#include <variant>

#include "ui/Screens.h"
#include "ui/widgets/Sequence.h"

namespace kirvane {

// What a screen asks of the player, written straight down: a Sequence that also knows menus, counts and other screens.
// Whatever it opens, it takes off the stack again. Rows count from 1.
//
//   void CoinCounter::sell(Dialogue& then) {
//     const auto count = then.howMany("How many?", MOST);
//     if (!count || !then.ask("Are you sure?")) return;
//     ...
//   }
//
class Dialogue {
 public:
  using Body = std::function<void(Dialogue&)>;
  // `owner` is the face of the screen whose members the body uses: it lasts as long as the body does. If its buttons
  // are silent, so are menus and questions.
  static void run(Game& game, const Table& owner, Body body);
  explicit Dialogue(Sequence& sequence, const Table& owner = {}) : Dialogue(sequence, owner, Table::make()) {}

  Game& game() const { return sequence_.game(); }
  Sequence& sequence() const { return sequence_; }
  void play(const std::string& sound) const;

  void say(const std::string& text, const Table& options = {}) { sequence_.say(text, options); }
  void sayAfter(const std::string& sound, const std::string& text);
  bool ask(const std::string& text);
  bool askWarily(const std::string& text);  // the cursor begins on NO
  bool yesOrNo();                           // the question stands elsewhere

  // These keep a question in view, unless it is empty, and give nothing after B.
  struct Place {
    int tx = 0, ty = 0, tw = 0;  // it grows to fit
    int cursor = 1;
    int maxVisible = 5;
    std::optional<int> th{};
    std::map<int, std::function<void()>> asides{};  // rows that do this and leave the menu open
  };
  std::optional<int> choose(const std::string& question, const std::vector<std::string>& labels, const Place& place);
  std::optional<int> howMany(const std::string& question, int most, std::optional<double> unitPrice = std::nullopt);
  void under(const std::string& question, const std::function<void()>& ask);

  // A screen by its id, or one that has none. It gets the callbacks onChoose, onDone, onCancel and onClose.
  using Opening = std::variant<std::string, Screens::Constructor>;
  Values visit(const Opening& screen, const Table& options = {});  // what the first of them is given
  // Leaves it open for as long as `picked` answers true to each onChoose.
  void browse(const Opening& screen, const Table& options, const std::function<bool(const Values&)>& picked);

 protected:
  Dialogue(Sequence& sequence, const Table& owner, const Table& shared);
  static std::optional<int> numberIn(const Values& answer);

 private:
  class Visit;
  Table quietly() const;

  Sequence& sequence_;
  Table shared_;  // options that every screen it visits is given
  bool silent_;
};

}  // namespace kirvane
