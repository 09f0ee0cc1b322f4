/*
 * Writes what the server tells of party, money, items, story and safari into the save, and reads
 * party, money and item counts back from there. The roster is kept beside the save: keep() changes
 * both together, and projected() relies on their having the same order. Item lists and story
 * revisions are checked before the save is touched, so a failed check there leaves it as it was.
 */
#include "online/client/Holdings.h"

#include "base/Tables.h"
#include "base/text/Json.h"
#include "core/Data.h"
#include "core/StateStack.h"
#include "inventory/Bag.h"
#include "kirvane/Save.h"
#include "online/client/StoryProjection.h"

namespace kirvane::online {

// An open menu may hold the list, or one of its monsters. So the list stays the same table, and so does the record of
// each monster, wherever it goes and however it changes.
void Holdings::keep(Roster roster) {
  Table party = game_.save().ensure("party"_n);
  std::vector<Table> records;
  // All records are collected before any is put back, because a monster's old table is found by
  // its old place. If 7 and 9 trade places, writing 9 into the first place at once would lose the
  // table of 7.
  for (const ServerMon& mon : roster.party) {
    const auto before = std::ranges::find(roster_.party, mon.kirvaneId, &ServerMon::kirvaneId);
    const bool isNew = before == roster_.party.end();
    const Table shown = isNew ? Table() : party.table(static_cast<int>(before - roster_.party.begin()) + 1);
    records.push_back(mon.record(orEmpty(shown)));
  }
  // Shrinks from the end, so that no removal shifts a place that is still to go.
  for (int position = party.length(); position > std::ssize(records); position--) party.remove(position);
  for (int at = 0; at < std::ssize(records); at++) party.set(at + 1, records[at]);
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

// Of the monsters only what the server tells of them.
Projected Holdings::projected(const std::string& item) const {
  const Table party = game_.save().table("party"_n);
  Table shown = Table::make();
  for (int position = 1; position <= party.length(); position++) {
    Table told = Table::make();
    // The roster gives the keys and the save gives the values, so a change to one of these fields
    // in the save shows in the text, while fields that only the save has do not. A member beyond
    // the roster still adds an empty table.
    if (position <= std::ssize(roster_.party))
      for (const auto& [key, value] : roster_.party[position - 1].record().entries())
        told.set(key, party.table(position).get(key));
    shown.append(told);
  }
  return {Json::encode(shown), money(), count(item)};
}

void Holdings::keepItems(const std::vector<ServerItem>& counts) {
  const Table known = Data(game_.data()).items();
  // A pass of its own over the whole list, so that a bad third item does not leave the first two
  // changed.
  for (const ServerItem& item : counts) {
    require(!known.get(Value(item.key)).absent(), "story item is unavailable");
    require(item.amount >= 0, "story item balance is invalid");
  }
  Table save = game_.save(), inventory = save.ensure("inventory"_n), order = save.ensure("bagOrder"_n);
  for (const ServerItem& item : counts) {
    // An amount of 0 clears the entry and takes the item out of the bag order; an item that is
    // already listed keeps its place.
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
  // The revision is taken over last, so a projection that raises leaves the old one standing.
  projectOnlineStory(game_.data(), game_.save(), starterSpeciesId, story);
  storyRevision_ = story.revision;
}

void Holdings::advanceStory(const StoryState& story, std::string_view movedBackwards) {
  // An equal revision passes and is projected again; only a lower one raises.
  require(story.revision >= storyRevision_, movedBackwards);
  beginStory(story);
}

void Holdings::keepSafari(const SafariState& safari) {
  const Table visit =
      Table::make({{"balls"_n, safari.ballsRemaining}, {"steps"_n, safari.stepsRemaining}, {"authoritative"_n, true}});
  game_.save().set("safari"_n, safari.active ? Value(visit) : Value());
}

}  // namespace kirvane::online
