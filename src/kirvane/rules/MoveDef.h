#pragma once
#include "base/Record.h"

namespace kirvane {

// An entry of the dataset's moves. What a monster knows of one is a MoveSlot.
class MoveDef : public Record {
 public:
  using Record::Record;
  static constexpr const char *STRUGGLE = "STRUGGLE", *PLAIN_EFFECT = "NO_ADDITIONAL_EFFECT";
  static constexpr const char *PHYSICAL = "physical", *SPECIAL = "special", *STATUS = "status";
  static MoveDef in(const Table& data, std::string_view id) { return MoveDef(data.table("moves"_n).get(Value(id))); }
  static std::string nameIn(const Table& data, std::string_view id) { return in(data, id).get("name"_n).text(id); }
  // The blow that a confused monster deals itself.
  static MoveDef ofConfusion() {
    return MoveDef(make({{"id"_n, "CONFUSED"}, {"power"_n, 40}, {"type"_n, "NORMAL"}, {"accuracy"_n, 100}}));
  }

  std::string id() const { return get("id"_n).text(); }
  std::string name() const { return get("name"_n).text(id()); }
  std::string type() const { return get("type"_n).text(); }
  int power() const { return get("power"_n).integer(); }
  int accuracy() const { return get("accuracy"_n).integer(100); }  // in percent
  int pp() const { return get("pp"_n).integer(); }
  std::string effect() const { return get("effect"_n).text(); }
  Table anim() const { return table("anim"_n); }  // its sound, and what stands in for its animation

  // Only mods set these. Without them the move's id or type decides.
  std::optional<std::string> category() const { return optionalText("category"_n); }
  std::optional<int> priority() const { return optionalInteger("priority"_n); }
  std::optional<bool> highCrit() const { return optionalFlag("highCrit"_n); }
  std::optional<bool> counterable() const { return optionalFlag("counterable"_n); }
  std::optional<bool> semiInvulnerable() const { return optionalFlag("semiInvulnerable"_n); }
  std::optional<std::string> chargeText() const { return optionalText("chargeText"_n); }
  Value multiHit() const { return get("multiHit"_n); }   // a count, or a list of counts to draw from
  static constexpr Name FIXED_DAMAGE = "fixedDamage"_n;  // a number, a rule's name, or a function of the context
};

}  // namespace kirvane
