/*
 * Gathers the handlers of the specials into one table by name. `all` runs the modules in turn, and
 * each registers through `add`, or through `answer` and `pass` for the simplest kinds. The stored
 * function expects the script machine as its first argument, wraps it in a Special for the handler
 * and returns no values, so an answer travels through the script variable.
 */
#include "script/gen2/Specials.h"

#include "base/Method.h"
#include "base/ModCode.h"
#include "base/text/Format.h"

namespace kirvane::gen2 {

Table Specials::all() {
  constexpr std::pair<const char*, void (*)(Specials&)> MODULES[] = {
      {"scene", addSceneSpecials},   {"party", addPartySpecials},     {"contest", addContestSpecials},
      {"fish", addFishSpecials},     {"care", addCareSpecials},       {"lucky number", addLuckyNumberSpecials},
      {"home", addHomeSpecials},     {"pastime", addPastimeSpecials}, {"phone", addPhoneSpecials},
      {"rating", addRatingSpecials}, {"tower", addTowerSpecials},     {"password", addPasswordSpecials},
      {"seer", addSeerSpecials},     {"gift", addGiftSpecials},       {"unplugged", addUnpluggedSpecials},
  };
  Specials list;
  for (const auto& [source, add] : MODULES) {
    // Must be set before the module adds anything: `add` records it, and names both modules when a
    // special is defined twice.
    list.source_ = source;
    add(list);
  }
  return list.handlers_;
}

void Specials::add(const char* name, const Handler& handler) {
  const Value key = name;
  if (const Value first = sources_.get(key); !first.absent())
    throw Error(formatText("gen2 special '%s' is defined twice: %s and %s", name, first, source_));
  sources_.set(key, source_);
  // The handler is captured by copy, as the table outlives this call and `list`.
  handlers_.set(key, ModCode::ours([handler](const Values& given) {
                  Vm* vm = objectOf<Vm>(given[0]);
                  if (!vm) throw Error("a special needs the script machine");
                  handler(Special(*vm));
                  return Values{};
                }));
}

void Specials::answer(Names names, std::optional<int> always) {
  for (const char* name : names)
    add(name, [always](const Special& special) {
      // Without a number the script variable stays as it was; a 0 is stored like any other.
      if (always) special.answer(*always);
    });
}

void Specials::pass(Names names, Name service, Values given) {
  // The service is looked up at each call, and what it returns is dropped.
  for (const char* name : names) add(name, [=](const Special& special) { special.service(service)(given); });
}

}  // namespace kirvane::gen2
