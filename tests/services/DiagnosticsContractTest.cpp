/*
 * Checks the strict text format of diagnostics reports from both sides: what decode accepts and
 * the single form encode writes. Most cases take the valid sample report, change one place in it
 * and expect acceptance or refusal, so a failure points at one rule. The JSON parser, the
 * endpoint's acknowledgement and the reduction of error texts to a place and a reason are tested
 * the same way, with values just inside and just outside their limits.
 */
#include "services/diagnostics/DiagnosticsContract.h"

#include <gtest/gtest.h>

#include "services/diagnostics/ErrorCategory.h"
#include "support/SampleReport.h"

namespace kirvane {
namespace {

using Contract = DiagnosticsContract;

// Changes the first match only. If the text is not found, replace throws, so a case that no longer
// fits the sample cannot pass unnoticed.
std::string replaced(std::string text, std::string_view what, std::string_view with) {
  return text.replace(text.find(what), what.size(), with);
}

TEST(DiagnosticsContract, WritesWhatItReadInOneForm) {
  // Moves build to the end and adds white space; encoding must put the key back in its place and
  // drop the spaces.
  const std::string loose = replaced(replaced(SAMPLE_REPORT, R"("build":"unpackaged",)", "\r\n\t "), "}}",
                                     R"(} , "build" : "unpackaged" } )");
  const auto report = Contract::decode(loose);
  ASSERT_TRUE(report);
  EXPECT_EQ(report->context.partySize, 3);
  EXPECT_EQ(Contract::encode(*report), SAMPLE_REPORT);
}

TEST(DiagnosticsContract, TakesOnlyAReportThatKeepsEveryRule) {
  // Ends at the first closing bracket, which works because the events hold no arrays of their own.
  const std::string events =
      SAMPLE_REPORT.substr(SAMPLE_REPORT.find('['), SAMPLE_REPORT.find(']') - SAMPLE_REPORT.find('[') + 1);
  const auto manyEvents = [](int count) {
    std::string list;
    while (count--) list += R"(,{"age_ms":5,"kind":"map","zone":null})";
    // Drops the leading comma, so count must be at least 1.
    return "[" + list.substr(1) + "]";
  };
  // Several values sit on an edge: 24 events pass and 25 do not, and an age may reach one hour.
  // 4294967299 is 2^32 + 3 and would look like a party of 3 if cut to 32 bits. An age of 65001
  // after 65000 breaks the order from oldest to newest. 2000 was a leap year and 2100 is not. In
  // the last case the spaces alone push the text past the size limit.
  const std::tuple<std::string, std::string, bool> cases[] = {
      {R"(,"zone":"ZONE_A"},"events)", R"(,"zone":null},"events)", true},
      {R"(,"zone":"ZONE_A"},"events)", R"(},"events)", false},
      {R"("game":)", R"("player":"OXA","game":)", false},
      {"ZONE_A", "Zone_A", false},
      {"ZONE_A", "_A", false},
      {"ZONE_A", std::string(65, 'A'), false},
      {R"("mode":"world")", R"("mode":null)", false},
      {R"("party_size":3)", R"("party_size":7)", false},
      {R"("party_size":3)", R"("party_size":4294967299)", false},
      {R"("party_size":3)", R"("party_size":"3")", false},
      {R"("starter_required":null)", R"("starter_required":false)", true},
      {R"("starter_required":null)", R"("starter_required":0)", false},
      {events, "[]", true},
      {events, "{}", false},
      {events, manyEvents(24), true},
      {events, manyEvents(25), false},
      {"65000", "3600000", true},
      {"65000", "3600001", false},
      {R"("age_ms":0)", R"("age_ms":65001)", false},
      {"-4000-8", "-4aBc-8", false},
      {"-4000-8", "-5000-8", false},
      {"-4000-8", "-4000-c", false},
      {"2024-03-01", "2000-02-29", true},
      {"2024-03-01", "2100-02-29", false},
      {"2024-03-01", "1969-12-31", false},
      {"12:00:00", "24:00:00", false},
      {"12:00:00", "12:00:60", false},
      {"unpackaged", "1.2_rc-3", true},
      {"unpackaged", ".hidden", false},
      {"timeout", "boredom", false},
      {R"("schema_version":1)", R"("schema_version":2)", false},
      {R"("line":0)", R"("line":100001)", false},
      {"}}", "}}" + std::string(Contract::MAX_BODY, ' '), false}};
  for (const auto& [what, with, valid] : cases)
    EXPECT_EQ(Contract::decode(replaced(SAMPLE_REPORT, what, with)).has_value(), valid) << with.substr(0, 60);
}

// Escapes, fractions, exponents and repeated keys are refused, so equal data has one spelling.
// Eleven nested arrays are the deepest allowed.
TEST(StrictJson, RefusesAllThatCouldBeWrittenInTwoWays) {
  const auto nested = [](size_t depth) { return std::string(depth, '[') + "1" + std::string(depth, ']'); };
  for (const std::string& text :
       std::vector<std::string>{R"({"a":1,"a":1})", R"("a\"b")", "\"a\tb\"", "\"é\"", "\"open", "01", "-0", "1.5",
                                "1e3", "+1", "[1,]", R"({"a":1,})", "{} x", "", "\f1", nested(12)})
    EXPECT_FALSE(StrictJson::parse(text, 100)) << text;
  // Encoding sorts the keys and removes the spaces.
  EXPECT_EQ(StrictJson::parse(R"( {"b": [-1, {}], "a": null} )", 100)->encode(), R"({"a":null,"b":[-1,{}]})");
  EXPECT_TRUE(StrictJson::parse(nested(11), 100));
}

TEST(DiagnosticsContract, TakesOnlyTheAcknowledgementOfThisVeryReport) {
  const std::string id = "00000000-0000-4000-8000-000000000000", ack = acknowledge({.body = SAMPLE_REPORT}).body;
  EXPECT_TRUE(Contract::ack(ack, 200, id));
  // Another success code is not enough, even with the right body.
  EXPECT_FALSE(Contract::ack(ack, 202, id));
  // In turn: a false result, another report's id, an extra key and too long a text.
  for (const std::string& other : {replaced(ack, "true", "false"), replaced(ack, "-8000", "-9000"),
                                   replaced(ack, "{", R"({"more":1,)"), ack + std::string(256, ' ')})
    EXPECT_FALSE(Contract::ack(other, 200, id)) << other;
}

TEST(ErrorCategory, KeepsOnlyAPlaceAndAReason) {
  // A place counts only with a known whole file name and a line within range: Game.cpp:100001 is
  // passed over for Game2.cpp:7, and MyGame is not Game. Digits may touch a reason word, but
  // letters and underscores may not. A reason found in the text goes before the fallback, an
  // unknown fallback gives "unknown", and words after the first 4096 characters are not seen.
  const std::tuple<std::string, const char*, const char*> cases[] = {
      {"src/AuthoritativeNet.lua:88: Reset by peer", "", "Transport:88 connection_reset"},
      {"Other.lua:3: Game.cpp:100001: Game2.cpp:7: boom", "", "Game2:7 lua_error"},
      {"Game.lua:7: boom", "connect_failed", "Game:7 connect_failed"},
      {"MyGame.lua:7: boom", "nonsense", "Launcher:0 unknown"},
      {"closed: 4invalid_json2", "", "Launcher:0 protocol_error"},
      {"xinvalid_json invalid_json_", "", "Launcher:0 unknown"},
      {"authority_unavailable", "timeout", "Launcher:0 server_unavailable"},
      {"Quenvik Gen 2 authority opened dialogue and battle together.", "", "Launcher:0 protocol_error"},
      {"closed after it TIMED OUT", "connect_failed", "Launcher:0 timeout"},
      {std::string(4096, '.') + "timeout", "", "Launcher:0 unknown"}};
  for (const auto& [error, fallback, expected] : cases) {
    const auto [source, reason] = errorCategory(error, "Launcher", fallback);
    EXPECT_EQ(source.module + ":" + std::to_string(source.line) + " " + reason, expected);
  }
}

}  // namespace
}  // namespace kirvane
