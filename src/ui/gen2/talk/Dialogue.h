#pragma once
#include "map/gen2/Context.h"
#include "ui/widgets/Dialogue.h"

namespace kirvane::gen2 {

// A dialogue of this generation's screens. It knows the cartridge's lines, and the save that its screen shows, which
// the screens that it visits show as well.
class Dialogue : public kirvane::Dialogue {
 public:
  using Body = std::function<void(Dialogue&)>;
  // `owner` is the face of the screen whose members the body uses: it lasts as long as the body does.
  static void run(Game& game, const Table& owner, const Save& save, Body body);
  Dialogue(Sequence& sequence, const Save& save)
      : kirvane::Dialogue(sequence, {}, Table::make({{"save"_n, save}})), save_(save) {}

  Save save() const { return save_; }
  Data data() const { return Data(game().data()); }

  // The cartridge's text of this label, or else our own; {STRBUF} and {NUM} take the values as they come.
  std::string line(std::string_view label, std::string_view own, const std::vector<std::string>& values = {}) const;
  static std::string filled(std::string_view text, const std::vector<std::string>& values);

  std::optional<int> pickMember(const std::string& prompt = "choose");

 private:
  Save save_;
};

}  // namespace kirvane::gen2
