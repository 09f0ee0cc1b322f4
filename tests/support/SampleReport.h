#pragma once
#include <string>

#include "support/peers/HttpPeer.h"

namespace kirvane {

// A failure report in its one text.
inline const std::string SAMPLE_REPORT =
    R"({"build":"unpackaged","context":{"mode":"world","party_size":3,"starter_required":null,"zone":"ZONE_A"},)"
    R"("events":[{"age_ms":65000,"kind":"connect","zone":null},{"age_ms":0,"kind":"disconnect","zone":"ZONE_A"}],)"
    R"("game":"oxa","occurred_at":"2024-03-01T12:00:00Z","phase":"world","platform":"linux","reason":"timeout",)"
    R"("report_id":"00000000-0000-4000-8000-000000000000","schema_version":1,"source":{"line":0,"module":"Transport"}})";

constexpr const char* DIAGNOSTICS_PATH = "/support/client-diagnostics";

// What the diagnostics endpoint answers when it has stored a report.
inline HttpPeer::Reply acknowledge(const HttpPeer::Request& request) {
  const std::string member = request.body.substr(request.body.find(R"("report_id")"), 50);
  return {201, R"({"stored": true, "ok": true, )" + member + "}"};
}

}  // namespace kirvane
