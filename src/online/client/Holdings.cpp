#include "online/client/Holdings.h"

#include "base/Tables.h"
#include "core/Data.h"
#include "core/StateStack.h"
#include "inventory/Bag.h"
#include "kirvane/Save.h"
#include "online/client/StoryProjection.h"

namespace kirvane::online {

// An open menu may hold a list, or one of its monsters. So the lists stay the same tables, and the record of a monster
// that hasn't changed goes with it to its new place.
void Holdings::keep(Roster roster) {
  const Table party = game_.save().ensure("party"_n), box = Boxes(game_.save()).active();
  std::map<MonsterId, std::pair<const ServerMon*, Table>> shown;
  for (const auto& [mons, list] : {std::pair(&roster_.party, party), {&roster_.storage, box}})
    for (int position = 0; const ServerMon& mon : *mons) shown[mon.kirvaneId] = {&mon, list.table(++position)};
  const auto show = [&](const std::vector<ServerMon>& mons, Table list) {
    for (int position = list.length(); position > std::ssize(mons); position--) list.remove(position);
    for (int position = 0; const ServerMon& mon : mons) {
      const auto& [before, record] = shown[mon.kirvaneId];
      list.set(++position, before && before->state() == mon.state() && !record.absent() ? record : mon.record());
    }
  };
  show(roster.party, party);
  show(roster.storage, box);
  roster_ = std::move(roster);
}

std::vector<ServerMon> Holdings::readParty(const Value& entries) const {
  return QuenvikKirvaneProjection(game_.data()).projectParty(entries, true);
}

std::vector<ServerMon> Holdings::readStorage(const Value& entries) const {
  return QuenvikKirvaneProjection(game_.data()).projectStorage(entries);
}

int Holdings::money() const {
  return Save(game_.save()).money();
}

void Holdings::keepMoney(int amount) {
  Save(game_.save()).money(amount);
}

int Holdings::count(const std::string& item) const {
  return Bag(game_.save(), game_.data()).count(item);
}

void Holdings::keepItems(const std::vector<ServerItem>& counts) {
  const Table known = Data(game_.data()).items();
  for (const ServerItem& item : counts) {
    require(!known.get(Value(item.key)).absent(), "story item is unavailable");
    require(item.amount >= 0, "story item balance is invalid");
  }
  Table save = game_.save(), inventory = save.ensure("inventory"_n), order = save.ensure("bagOrder"_n);
  for (const ServerItem& item : counts) {
    inventory.set(Value(item.key), item.amount > 0 ? Value(item.amount) : Value());
    if (item.amount == 0)
      removeFrom(order, item.key);
    else if (!isListed(order, item.key))
      order.append(item.key);
  }
  for (const Table& screen : recordsOf(game_.stack().states()))
    if (screen.get("screenId"_n).is("BagMenu")) ask(screen, "refreshInventory"_n);
}

void Holdings::beginStory(const StoryState& story) {
  projectOnlineStory(game_.data(), game_.save(), starterSpeciesId, story);
  storyRevision_ = story.revision;
}

void Holdings::advanceStory(const StoryState& story, std::string_view movedBackwards) {
  require(story.revision >= storyRevision_, movedBackwards);
  beginStory(story);
}

void Holdings::keepSafari(const SafariState& safari) {
  const Table visit =
      Table::make({{"balls"_n, safari.ballsRemaining}, {"steps"_n, safari.stepsRemaining}, {"authoritative"_n, true}});
  game_.save().set("safari"_n, safari.active ? Value(visit) : Value());
}

}  // namespace kirvane::online
