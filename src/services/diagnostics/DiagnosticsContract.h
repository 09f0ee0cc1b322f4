#pragma once
#include <set>

#include "services/diagnostics/StrictJson.h"

namespace kirvane {

// All that a failure report tells: codes, small numbers and the names of maps. Nothing of the player, the device or a
// log is in it.
struct DiagnosticsReport {
  struct Source {
    std::string module = "unknown";
    int line = 0;
    bool operator==(const Source&) const = default;
  };
  struct Context {
    std::optional<std::string> zone;
    std::string mode = "unknown";
    std::optional<int> partySize;
    std::optional<bool> starterRequired;
  };
  struct Event {
    std::string kind;
    int ageMs = 0;
    std::optional<std::string> zone;
  };

  std::string reportId, occurredAt, build, game, platform, phase, reason;
  Source source;
  Context context;
  std::vector<Event> events;  // oldest first
};

// Version 1 of what we and the diagnostics endpoint agree on. Any thread may ask.
class DiagnosticsContract {
 public:
  static constexpr size_t MAX_BODY = 16384, MOST_EVENTS = 24;
  static constexpr int OLDEST_AGE_MS = 3600000, LAST_LINE = 100000, LARGEST_PARTY = 6;
  using Codes = std::set<std::string, std::less<>>;
  static const Codes games, platforms, phases, reasons, modules, modes, kinds;

  static bool valid(const DiagnosticsReport& report);
  static std::optional<std::string> encode(const DiagnosticsReport& report);  // its one text; only of a valid one
  static std::optional<DiagnosticsReport> decode(std::string_view text);
  static std::optional<DiagnosticsReport> read(const StrictJson& json);
  static bool ack(std::string_view reply, int status, const std::string& reportId);  // the endpoint has stored it

  static bool zone(std::string_view text);
  static bool uuid(std::string_view text);
  static bool timestamp(std::string_view text);
  static bool build(std::string_view text);
};

}  // namespace kirvane
