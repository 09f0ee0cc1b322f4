#include "online/client/Holdings.h"

#include "base/Lists.h"
#include "core/Data.h"
#include "inventory/Bag.h"
#include "online/client/StoryProjection.h"
#include "save/Save.h"

namespace kirvane::online {

// The list stays the same table, since an open menu may hold it.
void Holdings::keep(Roster roster) {
  Table party = game_.save().ensure("party"_n);
  for (int position = party.length(); position > std::ssize(roster.party); position--) party.remove(position);
  for (int at = 0; at < std::ssize(roster.party); at++) party.set(at + 1, roster.party[at].record());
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
