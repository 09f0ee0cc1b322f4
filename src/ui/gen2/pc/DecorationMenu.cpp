/*
 * Lets the player pick a category, then a decoration and, where needed, a side, and applies the
 * choice to the save. The outer menu repeats until EXIT and gathers whether anything changed,
 * which becomes the result of the conversation.
 */
#include "ui/gen2/pc/DecorationMenu.h"

namespace kirvane::gen2 {

Value DecorationMenu::converse(Dialogue& then) {
  const auto categories = Decorations(game().data()).ownedCategories(EventFlags(save()));
  std::vector<std::string> labels;
  for (const Decorations::Category& category : categories) labels.push_back(Strings::get(category.label));
  labels.push_back(Strings::get("EXIT"));

  bool changed = false;
  for (int row = 1;;) {
    row = then.choose("", labels, {6, 0, 14, row, 8}).value_or(labels.size());
    if (row == std::ssize(labels)) return changed;
    // The |= operator doesn't short-circuit, so arrange still runs after an earlier change.
    changed |= arrange(then, categories[row - 1]);
  }
}

bool DecorationMenu::arrange(Dialogue& then, const Decorations::Category& category) {
  const Decorations decorations(game().data());
  const std::vector<int> ids = decorations.rows(EventFlags(save()), category);
  if (ids.empty()) then.say(Strings::get(Decorations::NOTHING_TO_CHOOSE));
  std::vector<std::string> names;
  for (const int id : ids) names.push_back(decorations.name(id));
  const auto row = then.choose("", names, {0, 0, 20, 1, 8});
  if (!row) return false;

  // ids and names are filled in the same order, so the row, counted from 1, finds its id.
  const int id = ids[*row - 1];
  std::optional<Decorations::Side> side;
  if (decorations.asksForSide(id)) {
    enum { RIGHT = 1, LEFT };
    const auto picked =
        then.choose(Strings::get("On which side?"),
                    {Strings::get("RIGHT SIDE"), Strings::get("LEFT SIDE"), Strings::get("CANCEL")}, {7, 4, 13});
    // CANCEL and backing out both leave side empty, and apply is still called to decide the
    // outcome.
    if (picked == RIGHT) side = Decorations::Side::right;
    if (picked == LEFT) side = Decorations::Side::left;
  }
  const Decorations::Placement placed = Decorations::state(save());
  const Decorations::Outcome outcome = decorations.apply(placed, id, side);
  // The other side is cleared only after apply reports a change, so a refused choice leaves it
  // alone.
  if (side && outcome.changed) Decorations::clearOtherSide(placed, id, *side);
  for (const std::string& page : outcome.pages) then.say(page);
  return outcome.changed;
}

}  // namespace kirvane::gen2
