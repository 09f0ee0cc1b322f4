#pragma once
#include "base/Method.h"
#include "base/ModCode.h"
#include "base/Tables.h"
#include "base/text/Ascii.h"
#include "kirvane/gen2/Monster.h"

// What a game server lets the player do in the START menu's screens. Each request is an option of the screen, which
// whoever opens that answers. Mods' screens that take the place of ours ask by the same names.
namespace kirvane::gen2::authority {

// As a screen's callback.
template <class... Given, class Act>
Function answering(Act act) {
  return ModCode::ours([act = std::move(act)](const Values& given) { return callWith<Given...>(given, act); });
}

template <class... Given>
struct Request {
  Name name;

  bool isOffered(const Table& screen) const { return screen.get(name).truthy(); }
  bool operator()(const Table& screen, const std::type_identity_t<Given>&... given) const {
    const Function answer(screen.get(name));
    return !answer.absent() && answer({given...})[0].truthy();
  }
  template <class Act>
  std::pair<Name, Value> answeredBy(Act act) const {
    return {name, answering<Given...>(std::move(act))};
  }
};

// Something that a member can do on the map now, or why not.
class Intent : public Record {
 public:
  using Record::Record;
  // The server's words: a move's id in small letters, and false for a monster or a target that there isn't.
  static Intent make(const std::string& id, std::string_view action, const Value& kirvaneId, const Value& target,
                     const std::optional<std::string>& refusal) {
    return Intent(Table::make({{"intent_id"_n, id},
                               {"action"_n, std::string(action)},
                               {"kirvane_id"_n, kirvaneId},
                               {"target_ref"_n, target},
                               {"enabled"_n, !refusal},
                               {"refusal"_n, orAbsent(refusal)}}));
  }
  std::string id() const { return get("intent_id"_n).text(); }
  std::string move() const { return upperCase(get("action"_n).text()); }
  Value kirvaneId() const { return get("kirvane_id"_n); }
  std::string target() const { return get("target_ref"_n).text(); }
  bool enabled() const { return get("enabled"_n).truthy(); }
  std::string refusal(const std::string& otherwise) const { return get("refusal"_n).text(otherwise); }
};
using Intents = ListOf<Intent>;

// Of the party.
inline constexpr Name KIRVANE_IDS = "authorityKirvaneIds"_n;  // the server's, by slot
inline constexpr Name FIELD_INTENTS = "authorityFieldIntents"_n;
inline constexpr Request<int, Monster> CHOOSE{"authorityChoose"_n};  // of whoever is picked, in place of onChoose
inline constexpr Request<int, int> REORDER{"authorityReorder"_n};
inline constexpr Request<int, Monster> HELD_ITEMS{"authorityHeldItems"_n};
inline constexpr Request<std::string, Value> FIELD_ACTION{"authorityFieldAction"_n};  // an intent's id, and whose
inline constexpr Request<Intents, Value, Monster> FIELD_FLY{"authorityFieldFly"_n};
inline constexpr Request<Intents, Value> FIELD_HEAL{"authorityFieldHeal"_n};

// Of the pack.
inline constexpr Request<std::string> CAN_USE{"authorityCanUse"_n}, USE{"authorityUse"_n},
    CAN_TOSS{"authorityCanToss"_n};
inline constexpr Request<std::string, int> TOSS{"authorityToss"_n};

// Of what a member holds: "give", "swap" or "take", and but for the last an item.
inline constexpr Request<std::string> CAN_GIVE{"authorityCanGive"_n};
inline constexpr Request<std::string, Value> CHANGE{"authorityChange"_n};

}  // namespace kirvane::gen2::authority
