#pragma once
#include "battle/records/BattleRecord.h"

namespace kirvane {

// A battle's face as far as a script has made something else of a wild battle: a ghost, the catch demo or a safari.
class Variant : public BattleRecord {
 public:
  using BattleRecord::BattleRecord;

  // What lies beneath the disguise.
  struct GhostReal : Record {
    using Record::Record;
    std::optional<std::string> name() const { return optionalText("name"_n); }
    Value sprite() const { return get("sprite"_n); }
  };
  // The save's own record.
  struct SafariGame : Record {
    using Record::Record;
    int balls() const { return get("balls"_n).integer(); }
    void balls(int left) { set("balls"_n, left); }
  };

  bool noCatch() const { return flag("noCatch"_n); }
  void noCatch(bool dodges) { mark("noCatch"_n, dodges); }

  bool ghost() const { return flag("ghost"_n); }  // disguised to the end
  void ghost(bool is) { mark("ghost"_n, is); }
  bool scopeReveal() const { return flag("scopeReveal"_n); }  // disguised until it is unveiled
  void scopeReveal(bool is) { mark("scopeReveal"_n, is); }
  GhostReal ghostReal() const { return GhostReal(get("ghostReal"_n)); }
  void ghostReal(std::string_view name, const Value& sprite) {
    set("ghostReal"_n, make({{"name"_n, name}, {"sprite"_n, sprite}}));
  }
  // The frames for which the unveiling has run, while it does.
  std::optional<int> ghostReveal() const {
    return flag("ghostReveal"_n) ? std::optional(table("ghostReveal"_n).get("t"_n).integer()) : std::nullopt;
  }
  void ghostReveal(std::optional<int> frames) {
    frames ? ensure("ghostReveal"_n).set("t"_n, *frames) : set("ghostReveal"_n, {});
  }

  bool demo() const { return flag("demo"_n); }
  void demo(std::string_view thrower, bool fails, bool byTobrin) {
    set("demo"_n, true);
    set("demoName"_n, thrower);
    set("demoFails"_n, fails);
    set("tobrinDemo"_n, byTobrin);
  }
  std::optional<std::string> demoName() const { return optionalText("demoName"_n); }
  bool demoFails() const { return flag("demoFails"_n); }
  bool tobrinDemo() const { return flag("tobrinDemo"_n); }
  int demoTimer() const { return get("demoTimer"_n).integer(); }  // frames at the command menu
  void demoTimer(std::optional<int> frames) { put("demoTimer"_n, frames); }

  bool isSafari() const { return flag("safari"_n); }
  SafariGame safari() const { return SafariGame(get("safari"_n)); }
  void safari(const Table& game) { set("safari"_n, game); }
  int safariCatchRate() const { return get("safariCatchRate"_n).integer(); }
  void safariCatchRate(int rate) { set("safariCatchRate"_n, rate); }
  int baitFactor() const { return get("baitFactor"_n).integer(); }  // turns for which it eats
  void baitFactor(int turns) { set("baitFactor"_n, turns); }
  int escapeFactor() const { return get("escapeFactor"_n).integer(); }  // turns for which it is angry
  void escapeFactor(int turns) { set("escapeFactor"_n, turns); }
};

}  // namespace kirvane
