#pragma once
#include "core/gen2/Daytime.h"
#include "core/gen2/Dice.h"
#include "systems/gen2/phone/PhoneContacts.h"
#include "systems/gen2/phone/PhoneState.h"

namespace kirvane::gen2 {

// Where and when the player is, as far as calls depend on it.
struct PhoneContext {
  static PhoneContext of(const Save& save, const Table& mapRecord);  // now, at the game's time of day

  ClockStamp clock = ClockStamp::now();
  Daytime daytime = clockDaytime(clock.hour);
  std::string mapId{};
  bool outside = false, phoneService = true;
  bool linkMode = false, standingOnEntrance = false;
  Dice dice{};
};

// What has been decided about a call. Mods are handed it when the phone rings.
class CallDescriptor : public Record {
 public:
  using Record::Record;
  static constexpr const char *CALL = "call", *OUT_OF_AREA = "outofarea", *JUST_TALK = "justtalk";
  std::string callKind() const { return get("kind"_n).text(); }
  int contact() const { return get("contact"_n).integer(); }
  bool wrongNumber() const { return get("wrongNumber"_n).truthy(); }
  std::string script() const { return get("script"_n).text(); }  // its label
  Value scriptKey() const { return get("scriptKey"_n); }         // or the rows themselves
  void scriptKey(const Value& key) { set("scriptKey"_n, key); }
  std::optional<int> special() const { return optionalInteger("special"_n); }
  std::optional<int> delay() const { return optionalInteger("delay"_n); }  // a script's pause before it rings
  bool ranScript() const { return get("ranScript"_n).truthy(); }
  void ranScript(bool ran) { mark("ranScript"_n, ran); }  // for whoever starts it
};

// Decides calls, and shows none. On each step the world asks for a special call and then for a random one; what is not
// absent it rings through PhoneRing, and ends with `endCall`.
class Phone {
 public:
  enum class Direction { outgoing, incoming };
  Phone(const PhoneContacts& contacts, Save save) : contacts_(contacts), save_(std::move(save)) {}

  CallDescriptor call(int id, const PhoneContext& here) const;  // the player's own
  CallDescriptor checkSpecialCall(const PhoneContext& here) const;
  CallDescriptor tryRandomCall(const PhoneContext& here);
  CallDescriptor loadCallerScript(int id, Direction direction) const;  // a wrong number for one who is nobody
  std::vector<int> availableCallers(const PhoneContext& here) const;

  void onMapLoad(const PhoneContext& here) { PhoneState(save_).initReceiveDelay(here.clock); }
  void endCall(const CallDescriptor& call, const PhoneContext& here);

 private:
  CallDescriptor describe(const char* kind, int id, Direction direction, const std::string& label,
                          const std::optional<std::string>& key = {}) const;
  const PhoneContacts& contacts_;
  Save save_;
};

}  // namespace kirvane::gen2
