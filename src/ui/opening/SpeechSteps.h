#pragma once
#include <string>

#include "base/Record.h"

namespace kirvane {

// One thing that the professor says, shows or asks at the start of a new game. Mods write these too.
class SpeechStep : public Record {
 public:
  using Record::Record;
  Value id() const { return get("id"_n); }
  std::string kind() const { return get("kind"_n).truthy() ? get("kind"_n).shown() : "say"; }
  std::string words(const Table& data) const;  // its `text`, or that of its `textKey`
  Value pic() const { return get("pic"_n); }
  bool namesRival() const { return get("who"_n).text() == "rival"; }
  Table offeredNames(const Table& data) const;
};

// The speech as a list of such steps.
struct SpeechSteps {
  static constexpr const char *DEMO_TEXT = "_SpeechDemoText", *CLOSING_TEXT = "_SpeechClosingText";

  static Table defaults();
  // The dataset's text; of the speech's own there is a copy for a dataset that lacks them. Empty for an unknown key.
  static std::string text(const Table& data, const std::string& key);

  // Each gives the list. A step whose anchor is not there goes to the end.
  static Table insertBefore(Table steps, const Value& anchorId, const Table& step);
  static Table insertAfter(Table steps, const Value& anchorId, const Table& step);
  static Table removeId(Table steps, const Value& id);
};

}  // namespace kirvane
