#pragma once
#include "import/gen2/scripts/ScriptData.h"

namespace kirvane::gen2::stages {

// Turns the bytes of an event script into the rows that the game runs. Bytes that make no sense end it with a row that
// says so, "unknown" or "truncated". What it points at goes to `data`, further scripts too.
Table decodeScript(const RomExtractorGen2& in, RomPlace at, ScriptData& data, const Table& stdScripts);

}  // namespace kirvane::gen2::stages
