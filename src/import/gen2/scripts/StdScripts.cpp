// The scripts that all maps share, and call by number.
#include "import/gen2/Stages.h"

namespace kirvane::gen2::stages {

// Gives each script under its label, and the label under its number. extractScriptsAndText takes
// the places from the returned table to queue these scripts.
Table extractStdScripts(const RomExtractorGen2& in) {
  const RomPlace table = in.symbol("StdScripts");
  const Order order = in.manifest().stdScripts();
  Table out = moduleFrom("ROM:StdScripts + engine/events/std_scripts.asm order");
  Table scripts = out.ensure("scripts"_n), byId = out.ensure("byId"_n);
  out.set("order"_n, order.list());
  for (const auto& [number, label] : order.entries()) {
    // A row is a far pointer of three bytes, so script 2 has its pointer 6 bytes into the table.
    const RomPlace at = farPointer(in.row(table, number, 3), 0);
    const Table script = placeRecord(at);
    add(script, {{"id"_n, label}, {"index"_n, number}, {"key"_n, keyOf(at)}});
    scripts.set(Value(label), script);
    byId.set(number, label);
    in.tick(number + 1, order.size());
  }
  in.write("std_scripts", out);
  return out;
}

}  // namespace kirvane::gen2::stages
