/*
 * Rebuilds each received message as a new table. The entry point, sanitize, reads the type, finds
 * its schema in a map and lets the schema make the fields. A schema is a tree of small rules,
 * functions from a received value to a cleaned or an absent one; record, object, entry and list
 * combine them, and most leaves end in num, str or name. A type without a schema goes through
 * plain, a copy of limited depth. Bad fields are left out, clamped or given a default, while a bad
 * type, or a spectate without a usable inner message, rejects the whole.
 */
#include "link/Wire.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "base/Tables.h"
#include "base/text/Ascii.h"
#include "render/font/Characters.h"

namespace kirvane {

namespace {

Table plainFrom(const Table& source, size_t longestText, int level) {
  // Levels count from 0 at the top, so with a limit of 8 a table at level 8 is still copied and
  // one at level 9 comes back absent. The limit also bounds the recursion.
  if (source.absent() || level > Wire::MAX_EXTRA_DEPTH) return {};
  Table copy = Table::make();
  for (const auto& [key, value] : source.entries()) {
    // Number keys are kept too, so lists survive the copy. Values that are no number, flag, text
    // or table match none of the lines below and drop out.
    if (key.kind() != Kind::text && key.kind() != Kind::number) continue;
    if (value.kind() == Kind::number || value.kind() == Kind::boolean) copy.set(key, value);
    if (value.kind() == Kind::text) copy.set(key, *Wire::str(value, longestText));
    if (value.kind() == Kind::table) copy.set(key, plainFrom(Table(value), longestText, level + 1));
  }
  return copy;
}

// The words of the catalogue. A rule makes a field's value of what was received, or leaves it absent.
namespace wire_rules {

using Rule = std::function<Value(const Value&)>;
using Fields = std::vector<std::pair<Name, Rule>>;
constexpr int BYTE = 255, WORD = 65535;

// What is out of range is clamped and not refused: whole(1, 32) makes 1 of 0 and 32 of 99. What
// num cannot read as a number becomes absent.
Rule whole(int lowest = 0, int highest = Wire::MAX_INT) {
  return [=](const Value& given) { return orAbsent(Wire::num(given, lowest, highest)); };
}
Value text(const Value& given) {
  return orAbsent(Wire::str(given));
}
Value name(const Value& given) {
  return orAbsent(Wire::name(given));
}
// Cleaned like a name, but with room for 64 bytes instead of 40.
Value shownText(const Value& given) {
  return orAbsent(Wire::name(given, Wire::MAX_STRING));
}
Value flag(const Value& given) {
  return given.kind() == Kind::boolean ? given : Value();
}
// Text is cleaned as a name, and a number is rounded down, so 2.7 becomes 2.
Value version(const Value& given) {
  return given.kind() == Kind::text ? name(given) : whole()(given);
}
// The fallback replaces an absent value alone, so a received false or 0 stays. A record runs its
// rules for missing fields as well, and that is how a default gets into a message that lacked the
// field.
template <class Default>
Rule orElse(Rule rule, Default otherwise) {
  return [=](const Value& given) {
    const Value value = rule(given);
    return value.absent() ? Value(otherwise) : value;
  };
}
// For rules such as digests, which make an empty table even of nothing. Here a missing heldItems
// stays missing, and whyNotShared then skips the item.
Rule ifPresent(Rule rule) {
  return [=](const Value& given) { return given.absent() ? given : rule(given); };
}

// Of anything: what is no object has no fields.
Rule record(Fields fields) {
  // This walks the schema and not the received table, so a key that the schema does not name is
  // dropped.
  return [=](const Value& given) {
    const Table source(given);
    Table made = Table::make();
    for (const auto& [key, rule] : fields) made.set(key, rule(source.get(key)));
    return made;
  };
}
// Unlike record, this is absent for anything but a table, and a list then leaves the element out.
Rule object(Fields fields) {
  return [rule = record(fields)](const Value& given) { return given.kind() == Kind::table ? rule(given) : Value(); };
}
// In a list whose positions must not shift.
Rule entry(Fields fields) {
  // An empty table holds the place, because list closes the gap that an absent element leaves, and
  // a pick by index would then hit the wrong monster.
  return
      [rule = record(fields)](const Value& given) { return given.kind() == Kind::table ? rule(given) : Table::make(); };
}
Rule list(int most, Rule rule) {
  return [=](const Value& given) {
    const Table source(given);
    Table made = Table::make();
    // The limit counts the elements looked at, including those that the rule refuses. With the
    // rule `name`, the list "A", 5, "B" becomes "A", "B".
    for (int i = 1, count = std::min(source.length(), most); i <= count; i++)
      if (const Value element = rule(source.get(i)); !element.absent()) made.append(element);
    return made;
  };
}
// Each digest ends up as text: the number 12 becomes "12", and what is neither text nor number
// becomes "0". Ids that are not text are passed over and do not count towards MAX_RECORDS.
Value digests(const Value& given) {
  Table made = Table::make();
  int kept = 0;
  for (const auto& [id, digest] : Table(given).entries()) {
    if (id.kind() != Kind::text) continue;
    if (++kept > Wire::MAX_RECORDS) break;
    made.set(id, Wire::str(digest).value_or(std::to_string(Wire::num(digest).value_or(0))));
  }
  return made;
}
// A spectate message carries another message, which goes through sanitize in its turn. The list
// does not contain "spectate", so the nesting ends after one level.
Value copiedMessage(const Value& given) {
  constexpr std::string_view WATCHED[] = {"action", "replace", "bye", "forfeit", "hello", "party", "hash"};
  return std::ranges::count(WATCHED, LinkMessage(given).type()) ? Wire::sanitize(given) : Value();
}

// The stats are a record, so dvs and statExp are tables even when nothing came for them. A broken
// move becomes an empty entry, and the moves behind it keep their slots.
Rule monster() {
  const Rule word = whole(0, WORD), byte = whole(0, BYTE);
  const Rule stats =
      record({{"hp"_n, word}, {"attack"_n, word}, {"defense"_n, word}, {"speed"_n, word}, {"special"_n, word}});
  const Rule move = entry({{"id"_n, text}, {"pp"_n, byte}, {"ppUps"_n, byte}, {"maxPp"_n, byte}});
  return entry({{"species"_n, shownText},
                {"level"_n, word},
                {"exp"_n, whole()},
                {"experience"_n, whole()},
                {"hp"_n, word},
                {"status"_n, text},
                {"nickname"_n, name},
                {"dvs"_n, stats},
                {"statExp"_n, stats},
                {"moves"_n, list(Wire::MAX_MOVES, move)},
                {"ot"_n, name},
                {"otId"_n, whole()},
                {"item"_n, text},
                {"happiness"_n, word},
                {"voskrus"_n, word},
                {"caughtLevel"_n, word},
                {"isEgg"_n, flag},
                {"eggSteps"_n, whole()},
                {"extra"_n, [](const Value& given) { return Wire::plain(given); }}});
}

// Adds the limits to a copy of the caller's fields. A limit that was not sent stays absent, which
// differs from a limit of 0.
Rule withTournamentRules(Fields fields) {
  fields.emplace_back("requiredPartySize"_n, whole(0, BYTE));
  for (const Name& key : {"minLevel"_n, "maxLevel"_n, "turnLimit"_n, "forceLevel"_n})
    fields.emplace_back(key, whole(0, WORD));
  return record(fields);
}

// Rules are copied into the records that use them, so the shared ones declared here need not
// outlive the call.
std::map<std::string, Rule> catalogue() {
  const Rule word = whole(0, WORD), place = whole(1, Wire::MAX_PARTY), round = orElse(whole(0, Wire::MAX_ROUNDS), 0);
  const Rule textOrEmpty = orElse(text, ""), names = list(Wire::MAX_MATCHES, name);
  const Rule mod = object({{"id"_n, name}, {"version"_n, version}, {"affectsLink"_n, flag}, {"language"_n, flag}});
  const Rule match =
      object({{"a"_n, name}, {"b"_n, name}, {"winner"_n, name}, {"bye"_n, orElse(flag, false)}, {"state"_n, text}});
  const Rule rounds =
      list(Wire::MAX_ROUNDS, object({{"round"_n, round}, {"matches"_n, list(Wire::MAX_MATCHES, match)}}));
  const Rule bracket = withTournamentRules(
      {{"code"_n, name}, {"status"_n, text}, {"round"_n, round}, {"champion"_n, name}, {"rounds"_n, rounds}});
  const Rule refusal = withTournamentRules({{"reason"_n, textOrEmpty}});
  // The index of a pick may be 0 or negative: clamping it to 1 would turn a bad pick into the
  // first monster, whereas pickResolves refuses it. A confirm without a proper flag counts as a
  // NO.
  return {
      // Between the two players.
      {"hello", record({{"protocol"_n, whole()},
                        {"name"_n, name},
                        {"mode"_n, text},
                        {"engineVersion"_n, shownText},
                        {"apiVersion"_n, text},
                        {"generation"_n, whole(0, BYTE)},
                        {"fingerprint"_n, text},
                        {"linkModified"_n, flag},
                        {"mods"_n, list(Wire::MAX_MODS, mod)}})},
      {"records", record({{"kirvane"_n, digests}, {"moves"_n, digests}, {"heldItems"_n, ifPresent(digests)}})},
      {"party", record({{"mons"_n, list(Wire::MAX_PARTY, monster())},
                        {"seed"_n, whole()},
                        {"forceLevel"_n, word},
                        {"ruleset"_n, shownText}})},
      {"pick", record({{"index"_n, whole(-Wire::MAX_INT)}})},
      {"confirm", record({{"ok"_n, orElse(flag, false)}})},
      {"action", record({{"kind"_n, textOrEmpty}, {"slot"_n, whole(1, Wire::MAX_MOVES)}, {"index"_n, place}})},
      {"hash", record({{"turn"_n, orElse(whole(), 0)},
                       {"value"_n, text},
                       {"parts"_n, object({{"actives"_n, text}, {"volatile"_n, text}, {"bench"_n, text}})}})},
      {"replace", record({{"index"_n, orElse(place, 1)}})},
      {"forfeit", record({})},
      {"bye", record({})},

      // Of the relay's rooms, where a transport passes them on.
      {"hosted", record({{"code"_n, name}})},
      {"paired", record({})},
      {"join_error", record({{"reason"_n, orElse(shownText, "")}})},
      {"peer_gone", record({})},

      // Of its tournaments.
      {"tournament_hosted", withTournamentRules({{"code"_n, name}, {"participating"_n, flag}})},
      {"tournament_host_error", refusal},
      {"tournament_join_error", refusal},
      {"tournament_roster", withTournamentRules({{"players"_n, names}, {"spectators"_n, names}})},
      {"bracket_update", record({{"tournament"_n, bracket}})},
      {"match_start",
       record({{"opponent"_n, name}, {"round"_n, round}, {"turnLimit"_n, word}, {"role"_n, textOrEmpty}})},
      {"match_start_spectate", record({{"round"_n, round}, {"playerHost"_n, name}, {"playerGuest"_n, name}})},
      {"tournament_bye", record({{"round"_n, round}})},
      {"tournament_over", record({{"champion"_n, name}})},
      {"spectate", record({{"side"_n, textOrEmpty}, {"msg"_n, copiedMessage}})},
  };
}

}  // namespace wire_rules
}  // namespace

LinkMessage Wire::sanitize(const Value& received) {
  // Built on the first call. A rule may call sanitize again through copiedMessage, but by then the
  // map is complete; doing so while catalogue still runs would re-enter this initialisation.
  static const auto SCHEMAS = wire_rules::catalogue();
  const Value type = Table(received).get("type"_n);
  if (type.kind() != Kind::text || type.text().size() > MAX_STRING) return {};
  const auto schema = SCHEMAS.find(type.text());
  // A type that is not in the catalogue still gets through, as plain data with its texts cut to 64
  // bytes. The "farewell" of a trade arrives this way.
  LinkMessage message(schema == SCHEMAS.end() ? plain(received, MAX_STRING) : schema->second(received));
  if (type.text() == "spectate" && message.get("msg"_n).absent()) return {};
  // No schema lists "type", so it has to be put back.
  message.set("type"_n, type);
  return message;
}

std::optional<int> Wire::num(const Value& value, int lowest, int highest) {
  const auto number = value.numeric();
  if (!number || std::isnan(*number)) return std::nullopt;
  // The clamp works on the double, before the cast, because casting a value outside the range of
  // int is undefined. So 1e12 gives `highest`; -0.5 is floored to -1 and, with a lowest of 0, ends
  // as 0. NaN has no place in a range and was refused above.
  return static_cast<int>(std::clamp<double>(std::floor(*number), lowest, highest));
}

std::optional<std::string> Wire::str(const Value& value, size_t most) {
  if (value.kind() != Kind::text) return std::nullopt;
  // Say `most` is 40 and a two-byte character lies at offsets 39 and 40. The byte at 40 continues
  // it, so the cut moves back to 39 and the character goes as a whole. A text that fits is not
  // touched.
  const std::string text = value.text();
  while (most > 0 && most < text.size() && continuesCharacter(text[most])) most--;
  return text.substr(0, most);
}

std::optional<std::string> Wire::name(const Value& value, size_t most) {
  auto text = str(value, most);
  // One byte replaces one byte, so the text stays within the length that str allowed.
  if (text)
    for (char& c : *text) c = c == '{' ? '(' : c == '}' ? ')' : isControl(c) ? ' ' : c;
  return text;
}

Table Wire::plain(const Value& value, size_t longestText) {
  return plainFrom(Table(value), longestText, 0);
}

}  // namespace kirvane
