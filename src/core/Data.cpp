/*
 * Looks up a map's texts and trainer headers in the dataset, and makes the records on a dotted
 * path where they are missing.
 */
#include "core/Data.h"

namespace kirvane {

Table Data::textEntry(const std::string& mapLabel, const std::string& textConstant) const {
  return record_.table("text_pointers"_n).table(Value(mapLabel)).table(Value(textConstant));
}

Table Data::trainerHeader(const std::string& mapLabel, int objectIndex) const {
  return record_.table("trainer_headers"_n).table(Value(mapLabel)).table(objectIndex);
}

Data::MapText Data::resolveText(const std::string& mapLabel, const std::string& textConstant) const {
  const Table entry = textEntry(mapLabel, textConstant);
  const bool needsScript = entry.get("asm"_n).truthy();
  // The entry's own line comes first and keeps the `asm` flag as recorded.
  if (const Value line = text().get(entry.get("text"_n)); line.kind() == Kind::text) return {line.text(), needsScript};
  // Code that does nothing but print one line needs no script.
  if (const Value wrapper = entry.get("label"_n); wrapper.kind() == Kind::text) {
    // The label "SignText" finds its line under "_SignText".
    const Value line = text().get(Value("_" + wrapper.text()));
    if (line.kind() == Kind::text) return {line.text(), false};
  }
  return {std::nullopt, needsScript};
}

Table Data::ensure(std::string_view path) const {
  Table node = record_;
  for (size_t from = 0; from < path.size();) {
    // At the last part `find` gives npos, which is cut to the end of the path. "audio._owners"
    // gives "audio", then "_owners"; empty parts between dots are skipped.
    const size_t end = std::min(path.find('.', from), path.size());
    if (end > from) node = node.ensure(Value(path.substr(from, end - from)));
    from = end + 1;
  }
  return node;
}

}  // namespace kirvane
