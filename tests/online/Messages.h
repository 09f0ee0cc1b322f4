/*
 * Lets a test write messages in short JSON, spoil single members and check how a reader takes
 * them. changed decodes its message anew at each call, so no change carries over to the next case,
 * while expectToSurviveDamage alters one copy and puts each member back. raised turns a refusal
 * into its text, and an empty text stands for success.
 */
#pragma once
#include <gmock/gmock.h>

#include "base/text/Ascii.h"
#include "base/text/Json.h"
#include "support/Raised.h"

namespace kirvane::online {

inline const std::string AN_ID = "0a1b2c3d-0000-4000-8000-00000000000a";
inline const std::string ANOTHER_ID = "0A1B2C3D-0000-1000-0000-00000000000B";

// JSON with single quotes, in which @ stands for AN_ID.
inline Value json(std::string_view written) {
  std::string text;
  // The @ brings its own quotes, so it stands bare, as in 'offer_id':@, and no text in a message
  // can hold an apostrophe.
  for (const char c : written) text += c == '@' ? '"' + AN_ID + '"' : std::string(1, c == '\'' ? '"' : c);
  const auto value = Json::decode(text);
  EXPECT_TRUE(value) << text;
  return value.valueOr({});
}

// A message with changes such as "view.party.1.hp=3; money=null".
inline Table changed(std::string_view written, std::string_view changes) {
  const Table message(json(written));
  const auto cut = [](std::string_view& rest, char mark) {
    const std::string_view head = rest.substr(0, rest.find(mark));
    // The last piece has no mark after it, so one more than its length would run past the end.
    rest.remove_prefix(std::min(head.size() + 1, rest.size()));
    return trimmed(head);
  };
  while (!changes.empty()) {
    std::string_view value = cut(changes, ';'), path = cut(value, '=');
    // A Table shares its contents, so what is set through record shows in message.
    for (Table record = message; !path.empty();) {
      const std::string step(cut(path, '.'));
      // A step that starts with a digit is a place in a list, counted from 1: options.1 is the
      // first option.
      const Value key = isDigit(step[0]) ? Value(std::stoi(step)) : Value(step);
      if (path.empty()) record.set(key, json(value));
      record = record.table(key);
    }
  }
  return message;
}

struct Fault {
  std::string changes, failure;  // none for what passes
};

inline void expectFailures(std::string_view sound, const std::function<void(const Table&)>& read,
                           std::initializer_list<Fault> faults) {
  EXPECT_EQ(raised([&] { read(Table(json(sound))); }), "");
  for (const Fault& fault : faults)
    EXPECT_EQ(raised([&] { read(changed(sound, fault.changes)); }), fault.failure) << fault.changes;
}

// Each member in turn is missing, mistyped or huge. The message may pass or be refused; the sanitizers judge the rest.
inline void expectToSurviveDamage(std::string_view sound, const std::function<void(const Table&)>& read) {
  const Table message(json(sound));
  const std::vector<Value> damages{
      {}, false, "x", -1, 0.5, 4e9, 9007199254740991.0, 1e300, HUGE_VAL, json("[]"), json("[1]"), json("{'a':1}")};
  const std::function<void(Table)> damage = [&](Table record) {
    for (const auto& [key, value] : record.entries()) {
      for (const Value& other : damages) {
        record.set(key, other);
        EXPECT_NO_THROW(raised([&] { read(message); })) << key.shown();
      }
      // Put back before going deeper, so that one member at a time is wrong.
      record.set(key, value);
      damage(Table(value));
    }
  };
  damage(message);
}

}  // namespace kirvane::online
