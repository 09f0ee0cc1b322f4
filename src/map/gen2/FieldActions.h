#pragma once
#include <string>
#include <string_view>

namespace kirvane::gen2 {

// Moves and items that act on the map, as menus know them; world/gen2/field carries them out. What works closes every
// menu first. What doesn't says why in a text box over them, and leaves them open.
class FieldActions {
 public:
  virtual ~FieldActions() = default;

  // Those that share HP are the party menu's own, and none of these.
  virtual bool isFieldMove(std::string_view move) const = 0;
  virtual void useMove(const std::string& move, int slot) = 0;  // by the party's member there
  virtual bool useItem(const std::string& item) = 0;            // false, and nothing done, for one that is for monsters

  struct ItemUse {
    static constexpr const char *NOT_REGISTERED = "not_registered", *CANT_USE = "cant_use", *NOWHERE = "nowhere",
                                *REPEL_ACTIVE = "repel_active", *REPEL_USED = "repel_used",
                                *TROPHY_SENT = "trophy_sent",
                                *BEGUN = "begun";  // the last is shown by the world itself
    std::string outcome, item{};
  };
  virtual ItemUse useSelectItem() = 0;  // says nothing: see tellItemUse
  virtual void retireFromContest() = 0;
};

}  // namespace kirvane::gen2
