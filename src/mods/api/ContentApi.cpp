/*
 * Builds the table through which one mod reads and writes the content registries. Each registry
 * name gets an accessor of six functions around one shared ContentAccess, which warns of
 * deprecated names, checks records against the spec and passes them on with the mod's id. Former
 * names get accessors of their own, built on the canonical registry's shape.
 */
#include "mods/api/ContentApi.h"

#include "base/Logger.h"
#include "mods/content/Schemas.h"

namespace kirvane {

namespace {

using Verb = RegistrySpec::Verb;

// One mod's way to one registry. What it has to tell the mod's author, it tells once.
class ContentAccess {
 public:
  ContentAccess(const std::string& name, const RegistrySpec& spec, const std::string& useInstead) : spec_(spec) {
    if (!useInstead.empty()) note_ = formatText("the %s registry is deprecated; use %s", name, useInstead);
  }

  Registry& open(const ModSeat::Call& call) {
    // The exchange empties the note, so the warning comes with the first use, be it a read or a
    // write, and not again.
    if (!note_.empty()) Logger::warn("[%s] %s", call.id(), std::exchange(note_, ""));
    return call.commons.content[spec_.name];
  }

  Value write(const ModSeat::Call& call, Verb verb) {
    Registry& registry = open(call);
    // The gate comes before the arguments are read, so a gated registry takes no record and raises
    // no schema error.
    if (spec_.gated) return reportGate(call), Value();
    const std::string id = call[1].text();
    const Value value = verb == Verb::remove ? Value() : call[2];
    // A failed check stops a strict mod with an error; for others it is a warning and the record
    // is still written. A removal has no value to check.
    if (const Result<void> sound = verb == Verb::remove ? Result<void>() : spec_.check(id, value, verb); !sound) {
      if (call.manifest.strict()) throw Error(sound.message());
      Logger::warn("[%s] %s", call.id(), sound.message());
    }
    registry.write(verb, id, value, call.id());
    return value;
  }

 private:
  // No failure: a mod for both generations registers all it has, and keeps the half that applies.
  void reportGate(const ModSeat::Call& call) {
    if (std::exchange(gateReported_, true)) return;
    const std::string line =
        formatText("%s: the %s registry has no Gen %d target; those registrations do not apply here", call.id(),
                   spec_.name, call.commons.content.generation());
    call.commons.errors.append(line);
    Logger::warn("%s", line);
  }

  const RegistrySpec& spec_;
  std::string note_;
  bool gateReported_ = false;
};

// Each record is read when its turn comes.
Function walkOf(const ModSeat& seat, Registry& registry) {
  // The ids are fixed when the walk starts, the records are not. With ids a, b, c and b gone by
  // its turn, the calls give a, c and then an absent key, which ends a Lua for loop.
  return seat.bind([&registry, ids = registry.ids(), at = size_t{0}](const ModSeat::Call& call) mutable {
    for (; at < ids.size(); at++)
      if (const Value record = registry.lend(ids[at], call.id()); !record.absent()) return Values{ids[at++], record};
    return Values{Value()};
  });
}

Table accessorOf(const ModSeat& seat, ContentAccess given) {
  using Call = const ModSeat::Call&;
  // Shared by all six functions, so that what one of them has told the mod isn't told again by
  // another.
  const auto access = std::make_shared<ContentAccess>(std::move(given));
  const auto writer = [&](Verb verb) { return seat.bind([=](Call call) { return access->write(call, verb); }); };
  return Table::make(
      {{"register"_n, writer(Verb::register_)},
       {"override"_n, writer(Verb::override)},
       {"patch"_n, writer(Verb::patch)},
       {"remove"_n, writer(Verb::remove)},
       {"get"_n, seat.bind([=](Call call) { return access->open(call).lend(call[1].text(), call.id()); })},
       {"each"_n, seat.bind([=](Call call) { return walkOf(seat, access->open(call)); })}});
}

}  // namespace

Table makeContentApi(const ModSeat& seat, int generation) {
  Table content = Table::make();
  for (const auto& [name, spec] : Schemas::registries(generation))
    content.set(name, accessorOf(seat, {name, spec, spec.useInstead}));
  for (const auto& [name, canonical] : Schemas::ALIASES)
    content.set(Value(name), accessorOf(seat, {name, Schemas::shapeFor(canonical, generation), canonical}));
  return content;
}

}  // namespace kirvane
