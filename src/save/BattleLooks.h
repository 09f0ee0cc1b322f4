#pragma once
#include "base/Record.h"

namespace kirvane {

// The options, as far as they arrange the battle screen. A value that is none of those named here selects nothing.
class BattleLooks : public Record {
 public:
  using Record::Record;
  bool wide() const { return get("battleLayout"_n).text() == "wide"; }
  bool fixed() const { return get("battleFit"_n).absent() || get("battleFit"_n).text() == "fixed"; }
  bool fills() const { return get("battleFit"_n).text() == "fill"; }
  bool extended() const { return get("battleHud"_n).text() == "extended"; }
  void useStandardHud() { set("battleHud"_n, "standard"); }
  std::string background() const { return get("battleBg"_n).text(); }
};

}  // namespace kirvane
