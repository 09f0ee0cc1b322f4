#include "story/BaseScripts.h"

#include "script/MapScripts.h"

namespace kirvane {

// The order counts: a later contribution to a map replaces the hooks of an earlier one.
void registerBaseScripts() {
  MapScripts::clear();
  MapScripts::attachBase("WISKET_TOWN", homeTownScripts());
  MapScripts::attachBase("OXAS_HOUSE", homeScripts());
  MapScripts::attachBase("SORVALE_VOSKCENTER", sorvaleVoskcenterScripts());
}

Table rows(std::initializer_list<std::initializer_list<Value>> all) {
  Table script = Table::make();
  for (const auto& row : all) script.append(Table::list(row));
  return script;
}

}  // namespace kirvane
