#pragma once
#include "import/gen2/Stages.h"

namespace kirvane::gen2::stages {

// A text of the cartridge is a small program. This gives what it prints, in the markup of the text box, and raises
// where it leaves its bank. `buffers`, when it is a list, gets the name of what each {STRBUF} of the memory stands for.
std::string decodeGen2Text(const RomExtractorGen2& in, RomPlace at, Table buffers = {});

// What a letter says, which has characters only.
std::string readMailMessage(const RomExtractorGen2& in, RomPlace at);

}  // namespace kirvane::gen2::stages
