/*
 * Reads the server's lists of seen and caught species into sets of the dataset's ids, and writes
 * them back out as tables of marks. `project` checks the snapshot's members, then requires each
 * caught species to have been seen as well. `record` turns the result into the save's form.
 */
#include "online/protocol/QuenvikVoskdexProjection.h"

#include "core/Data.h"
#include "online/protocol/QuenvikKirvaneProjection.h"
#include "online/protocol/Wording.h"
#include "online/wire/Schema.h"

namespace kirvane::online {

namespace {

// Each number must be above the last and within `limit`, which rules out duplicates as well as
// disorder: after 4 and 7, another 7 fails because at least 8 is needed. The lambda copies `data`
// and `label`, as both callers pass temporaries.
Rule<std::set<std::string>> risingSpecies(const Data& data, const std::string& label) {
  return [=](const Value& value) {
    const int limit = std::clamp(data.constants().get("dexSize"_n).integer(HIGHEST_SPECIES), 0, HIGHEST_SPECIES);
    const auto byNumber = indexByNumber(data.species(), "Kirvane");
    std::set<std::string> species;
    int last = 0;
    for (const Value& number : ListOf<Value>(denseList(value, limit, label + " is invalid"))) {
      last = whole(last + 1, limit, label + " is not strictly sorted")(number);
      require(byNumber.contains(last), "authoritative Voskdex species is unavailable");
      species.insert(byNumber.at(last));
    }
    return species;
  };
}

// A species is marked by having its id as a key; one that isn't in the set has no key, not a false
// one.
Table marksOf(const std::set<std::string>& species) {
  Table marks = Table::make();
  for (const std::string& id : species) marks.set(id, true);
  return marks;
}

}  // namespace

// The closing check uses `std::ranges::includes`, which needs both sides in the same order. The
// sets give that, sorted by id and not by number.
QuenvikVoskdexProjection QuenvikVoskdexProjection::project(const Table& data, const Value& snapshot) {
  using P = QuenvikVoskdexProjection;
  const std::string missing = "authoritative Voskdex snapshot is missing";
  return Schema<P>::closed(missing, "authoritative Voskdex snapshot has an unexpected field")
      .present("schema_version"_n, missing + " schema_version")
      .present("unlocked"_n, missing + " unlocked")
      .present("seen_species_ids"_n, missing + " seen_species_ids")
      .present("caught_species_ids"_n, missing + " caught_species_ids")
      .expect("schema_version"_n, whole(1, 1, "authoritative Voskdex schema version is unsupported"))
      .field("unlocked"_n, &P::unlocked, flag("authoritative Voskdex unlock state is invalid"))
      .field("seen_species_ids"_n, &P::seen, risingSpecies(Data(data), "authoritative Voskdex seen list"))
      .field("caught_species_ids"_n, &P::owned, risingSpecies(Data(data), "authoritative Voskdex caught list"))
      .check([](const P& read) { return std::ranges::includes(read.seen, read.owned); },
             "authoritative caught Voskdex species was not seen")(snapshot);
}

Table QuenvikVoskdexProjection::record() const {
  return Table::make({{"seen"_n, marksOf(seen)}, {"owned"_n, marksOf(owned)}});
}

}  // namespace kirvane::online
