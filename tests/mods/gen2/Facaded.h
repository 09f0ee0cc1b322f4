#pragma once
#include "base/text/Format.h"
#include "mods/gen2/Gen2Compat.h"
#include "support/Gen2WorldTest.h"
#include "support/Logged.h"
#include "support/Lua.h"

namespace kirvane::gen2 {

// A second-generation game whose Lua has every served table, under the last word of its name.
class Facaded : public Gen2WorldTest {
 protected:
  Facaded() {
    Gen2Compat::bind([this] { return hasGame ? game.face() : Table(); });
    compat = Gen2Compat::face([](const std::string& name) { return Gen2Compat::resolve(name, "old"); });
    game.globals.set("Compat"_n, compat);
  }
  ~Facaded() override { Gen2Compat::endSession(); }

  void take(std::initializer_list<std::string> names) {
    for (const std::string& name : names)
      game.globals.set(Value(name.substr(name.rfind('.') + 1)), Gen2Compat::resolve(name, "old"));
  }

  // All that the source gives, with blanks between. One without a "return" is an expression.
  std::string answer(const std::string& source) {
    const std::string body = source.find("return ") == source.npos ? "return " + source : source;
    const Table all(game.lua(
        formatText("return (function(...) return {n = select('#', ...), ...} end)((function() %s end)())", body)));
    std::string words;
    for (int at = 1; at <= std::max(1, all.get("n"_n).integer()); at++) {
      const Value value = all.get(at);
      words += (at > 1 ? " " : "") + (value.kind() == Kind::table ? spelled(value) : value.shown());
    }
    return words;
  }
  struct Case {
    std::string source, answer, warning{};  // which is logged once, though the source is run twice
  };
  void expect(std::initializer_list<Case> cases) {
    for (const Case& each : cases) {
      EXPECT_EQ(answer(each.source), each.answer) << each.source;
      if (each.warning.empty()) continue;
      answer(each.source);
      EXPECT_EQ(timesLogged(each.warning), 1) << each.source;
    }
  }

  bool hasGame = true;
  Table compat;
};

}  // namespace kirvane::gen2
