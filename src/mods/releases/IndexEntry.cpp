/*
 * Turns a listing from a feed or from the options into an `IndexEntry`, and back into a table. Two
 * tables of fields drive both directions, so a plain text or list needs one row there, while the
 * rest is handled by name in the `read...Listing` functions and in `record`. `from` fills the
 * entry first, then filters its addresses, and last decides whether enough was given to keep it.
 */
#include "mods/releases/IndexEntry.h"

#include <algorithm>

#include "base/Record.h"
#include "base/Tables.h"
#include "mods/releases/Transfers.h"

namespace kirvane {

namespace {

enum class ListedFor { both, mod, cart };

// Ties a listing's key to the member that holds it. A row without a kind serves mods and carts
// alike.
template <class Type>
struct ListingField {
  Name key;
  Type IndexEntry::*member;
  ListedFor kind = ListedFor::both;
  // Compares with the opposite kind, so that `both` passes in either case: for a cart, `both` and
  // `cart` differ from `mod` and belong.
  bool belongsTo(const IndexEntry& entry) const { return kind != (entry.cart ? ListedFor::mod : ListedFor::cart); }
};

constexpr ListingField<std::string> LISTING_TEXTS[] = {
    {"id"_n, &IndexEntry::id},
    {"folder"_n, &IndexEntry::folder},
    {"title"_n, &IndexEntry::title},
    {"author"_n, &IndexEntry::author},
    {"version"_n, &IndexEntry::version},
    {"summary"_n, &IndexEntry::summary},
    {"license"_n, &IndexEntry::license},
    {"repo"_n, &IndexEntry::repo},
    {"github"_n, &IndexEntry::github},
    {"downloadURL"_n, &IndexEntry::downloadURL},
    {"game_version"_n, &IndexEntry::gameVersion},
    {"thumbnail"_n, &IndexEntry::thumbnail},
    {"description_url"_n, &IndexEntry::descriptionUrl},
    {"first_release"_n, &IndexEntry::firstRelease},
    {"last_release"_n, &IndexEntry::lastRelease},
    {"update_check"_n, &IndexEntry::updateCheck},
    {"profile"_n, &IndexEntry::profile, ListedFor::mod},
    {"base"_n, &IndexEntry::base, ListedFor::cart},
    {"seal"_n, &IndexEntry::seal, ListedFor::cart},
    {"shell"_n, &IndexEntry::shell, ListedFor::cart},
    {"finish"_n, &IndexEntry::finish, ListedFor::cart},
    {"fixed_release_tag"_n, &IndexEntry::fixedReleaseTag, ListedFor::cart}};

constexpr ListingField<IndexEntry::Texts> LISTING_LISTS[] = {
    {"tags"_n, &IndexEntry::tags},
    {"categories"_n, &IndexEntry::categories, ListedFor::mod},
    {"games"_n, &IndexEntry::games, ListedFor::mod},
    {"permissions"_n, &IndexEntry::permissions, ListedFor::mod},
    {"load_order"_n, &IndexEntry::loadOrder, ListedFor::cart}};

// Reading and writing `latest` must use the same key, or a cached release would lose its day.
constexpr Name LISTED_DAY{"published_at"};

std::optional<DownloadStats> listedDownloads(const Value& given) {
  const Table counts(given);
  // Downloads come as a table or as a bare number. For a bare 1200 there is no table, so the value
  // itself becomes the total and the other counts stay unknown.
  const DownloadStats stats{finiteNumber(counts.absent() ? given : counts.get("total"_n)),
                            finiteNumber(counts.get("recent"_n)), finiteNumber(counts.get("window_days"_n)),
                            counts.get("as_of"_n).text()};
  // Asks whether a count was given, not whether it is above zero, so a total of 0 is kept. A
  // window or a day alone says nothing and is dropped.
  return stats.total || stats.recent ? std::optional(stats) : std::nullopt;
}

void readModListing(IndexEntry& entry, const Table& listing) {
  if (entry.title.empty()) entry.title = entry.id;
  entry.api = finiteNumber(listing.get("api"_n));
  entry.affectsLink = listing.get("affects_link"_n).isTrue();
  entry.experimental = listing.get("experimental"_n).isTrue();
  entry.dependencies = listing.table("dependencies"_n);
  entry.conflicts = listing.table("conflicts"_n);
}

void readCartListing(IndexEntry& entry, const Table& listing) {
  // On unless the listing says false outright; a missing value keeps the check on. The same holds
  // for a pin's `enabled` below.
  entry.automaticVersionCheck = !listing.get("automatic_version_check"_n).isFalse();
  for (const Value& speed : ListOf<Value>(listing.get("speeds"_n)))
    if (const auto number = finiteNumber(speed)) entry.speeds.push_back(*number);
  for (const Table& given : ListOf<Table>(listing.get("mods"_n))) {
    const CartPin pin{.id = given.get("id"_n).text(),
                      .source = given.get("source"_n).text(),
                      .version = given.get("version"_n).text(),
                      .repo = given.get("repo"_n).text(),
                      .sha256 = given.get("sha256"_n).text(),
                      .mod = finiteNumber(given.get("mod"_n)).value_or(0),
                      .file = finiteNumber(given.get("file"_n)).value_or(0),
                      .md5 = given.get("md5"_n).text(),
                      .enabled = !given.get("enabled"_n).isFalse(),
                      .options = given.table("options"_n)};
    // A pin without an id or with another source is left out, not the whole cart. A cart that
    // loses its last pin this way is refused by `isWholeListing`.
    if (!pin.id.empty() && (pin.source == CartPin::GITHUB || pin.source == CartPin::GAMEBANANA))
      entry.mods.push_back(pin);
  }
}

// A mod needs no more than its id. A cart must also name the six texts below and keep at least one
// pin.
bool isWholeListing(const IndexEntry& entry) {
  const auto given = [](const std::string& text) { return !text.empty(); };
  const std::string ofACart[] = {entry.title, entry.author, entry.version, entry.base, entry.seal, entry.repo};
  return given(entry.id) && (!entry.cart || (!entry.mods.empty() && std::ranges::all_of(ofACart, given)));
}

}  // namespace

IndexEntry::Texts textsIn(const Value& list) {
  IndexEntry::Texts texts;
  for (const Value& value : ListOf<Value>(list))
    if (value.kind() == Kind::text) texts.push_back(value.text());
  return texts;
}

std::optional<IndexEntry> IndexEntry::from(const Table& listing, bool cart, std::string_view feed) {
  IndexEntry entry;
  // Must be set before the fields are read, as `belongsTo` goes by it.
  entry.cart = cart;
  for (const auto& field : LISTING_TEXTS)
    if (field.belongsTo(entry)) entry.*field.member = listing.get(field.key).text(entry.*field.member);
  for (const auto& field : LISTING_LISTS)
    if (field.belongsTo(entry)) entry.*field.member = textsIn(listing.get(field.key));
  cart ? readCartListing(entry, listing) : readModListing(entry, listing);
  entry.downloads = listedDownloads(listing.get("downloads"_n));

  // The download must be a full address that may be followed from this feed.
  entry.downloadURL = followable(entry.downloadURL, feed);
  for (std::string* address : {&entry.thumbnail, &entry.descriptionUrl})
    if (isWebAddress(*address)) *address = followable(*address, feed);
  if (const Table latest = listing.table("latest"_n); !latest.absent()) {
    entry.latest = ReleaseRecord::from(latest, feed, LISTED_DAY);
    // An archive without an address can't be fetched, so the release stays but its archive goes.
    if (entry.latest->zip && entry.latest->zip->url.empty()) entry.latest->zip.reset();
  }
  return isWholeListing(entry) ? std::optional(entry) : std::nullopt;
}

Table IndexEntry::record() const {
  Table listing = cart ? Table::make({{"kind"_n, "cart"},
                                      {"automatic_version_check"_n, automaticVersionCheck},
                                      {"speeds"_n, listFrom(speeds)},
                                      {"mods"_n, listFrom(mods, [](const CartPin& pin) { return pin.record(); })}})
                       : Table::make({{"api"_n, orAbsent(api)},
                                      {"affects_link"_n, affectsLink},
                                      {"experimental"_n, experimental},
                                      {"dependencies"_n, dependencies},
                                      {"conflicts"_n, conflicts}});
  // No check of the kind is needed here: `from` leaves the other kind's texts empty. The lists
  // below are checked, so that a cart doesn't get empty lists that belong to mods.
  for (const auto& field : LISTING_TEXTS) listing.set(field.key, orAbsent(this->*field.member));
  for (const auto& field : LISTING_LISTS)
    if (field.belongsTo(*this)) listing.set(field.key, listFrom(this->*field.member));
  if (latest) listing.set("latest"_n, latest->record(LISTED_DAY));
  if (downloads)
    listing.set("downloads"_n, Table::make({{"total"_n, orAbsent(downloads->total)},
                                            {"recent"_n, orAbsent(downloads->recent)},
                                            {"window_days"_n, orAbsent(downloads->windowDays)},
                                            {"as_of"_n, orAbsent(downloads->asOf)}}));
  return listing;
}

}  // namespace kirvane
