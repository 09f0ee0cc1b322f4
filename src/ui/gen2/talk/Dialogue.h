#pragma once
#include <variant>

#include "map/gen2/Context.h"
#include "ui/Screens.h"
#include "ui/widgets/Sequence.h"
#include "ui/widgets/TileBox.h"

namespace kirvane::gen2 {

// What the service screens ask of the player, written straight down: a Sequence that also knows menus, counts, the
// cartridge's lines and other screens. Whatever it opens, it takes off the stack again. Rows and slots count from 1.
class Dialogue {
 public:
  using Body = std::function<void(Dialogue&)>;
  // `owner` is the face of the screen whose members the body uses: it lasts as long as the body does.
  static void run(Game& game, const Table& owner, const Save& save, Body body);
  Dialogue(Sequence& sequence, Save save) : sequence_(sequence), save_(std::move(save)) {}

  Game& game() const { return sequence_.game(); }
  Sequence& sequence() const { return sequence_; }
  Save save() const { return save_; }
  Data data() const { return Data(game().data()); }
  void play(const std::string& sound) const;

  // The cartridge's text of this label, or else our own; {STRBUF} and {NUM} take the values as they come.
  std::string line(std::string_view label, std::string_view own, const std::vector<std::string>& values = {}) const;
  static std::string filled(std::string_view text, const std::vector<std::string>& values);

  void say(const std::string& text) { sequence_.say(text); }
  void sayAfter(const std::string& sound, const std::string& text);
  bool ask(const std::string& text) { return sequence_.ask(text); }
  bool askWarily(const std::string& text);  // the cursor begins on NO

  // These keep a question in view, unless it is empty, and give nothing after B.
  struct Place {
    int tx = 0, ty = 0, tw = 0;  // it grows to fit
    int cursor = 1;
    int maxVisible = 5;
  };
  std::optional<int> choose(const std::string& question, const std::vector<std::string>& labels, const Place& place);
  std::optional<int> howMany(const std::string& question, int most, std::optional<double> unitPrice = std::nullopt);
  void under(const std::string& question, const std::function<void()>& ask);

  // A screen by its id, or one that has none. It gets our save and the callbacks onChoose, onDone, onCancel and
  // onClose.
  using Opening = std::variant<std::string, Screens::Constructor>;
  Values visit(const Opening& screen, const Table& options = {});  // what the first of them is given
  // Leaves it open for as long as `picked` answers true to each onChoose.
  void browse(const Opening& screen, const Table& options, const std::function<bool(const Values&)>& picked);

  std::optional<int> pickMember(const std::string& prompt = "choose");

 private:
  Sequence& sequence_;
  Save save_;
};

}  // namespace kirvane::gen2
