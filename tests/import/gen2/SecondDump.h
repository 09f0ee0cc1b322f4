/*
 * Gives tests a practice cartridge whose bank 0x7F is meant for their own bytes, and reads the
 * package's game revisions as it is built.
 */
#pragma once
#include <gtest/gtest.h>

#include "../Dump.h"
#include "import/gen2/Stages.h"

namespace kirvane::gen2 {

inline constexpr int EMPTY_BANK = 0x7F;
inline constexpr uint8_t A = 0x80, B = 0x81;  // as the cartridge spells

struct SecondDump : DumpFor<RomExtractorGen2> {
  explicit SecondDump(const std::string& edition = "orvo") : DumpFor(edition, EMPTY_BANK) {
    DiskFiles package(practice::packageFolder());
    EXPECT_TRUE(GameVersion::readRevisions(package));
  }
};

}  // namespace kirvane::gen2
