#pragma once
#include "base/Numbers.h"
#include "base/Record.h"

namespace kirvane::gen2 {

constexpr int byteOf(int64_t number) {
  return flooredMod(number, 256);
}

// One command of a script. The importer names some operands and leaves the others as bytes in `args`, counted from 1;
// rows written by hand may do either.
class ScriptRow : public Record {
 public:
  using Record::Record;
  Value op() const { return get("op"_n); }
  Table args() const { return table("args"_n); }
  Value script() const { return get("script"_n); }  // a key, or rows
  Value textKey() const { return get("text"_n); }

  int byte(int at) const { return byteOf(args().get(at).integer()); }
  int wordArg(int at = 1) const { return byte(at) + 256 * byte(at + 1); }
  // The named field, else what the bytes say.
  Value operand(const Name& field, int at = 1) const {
    const Value named = get(field);
    return named.absent() ? args().get(at) : named;
  }
  int number(const Name& field, int at = 1, int otherwise = 0) const { return operand(field, at).integer(otherwise); }
  int word(const Name& field, int at = 1) const { return get(field).integer(wordArg(at)); }

  // A mod's row is {op = "modcommand", verb, args}, or as in the first generation: the verb, then its operands.
  bool isVerbFirst() const { return op().absent() && get(1).kind() == Kind::text; }
  Value verb() const { return get("verb"_n).absent() ? get(1) : get("verb"_n); }
  Table modArgs() const {
    if (!args().absent()) return args();
    Table rest = Table::make();
    for (int at = 2; at <= length(); at++) rest.set(at - 1, get(at));
    return rest;
  }
};

}  // namespace kirvane::gen2
