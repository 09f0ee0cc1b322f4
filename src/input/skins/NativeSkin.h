#pragma once
#include "base/Result.h"
#include "base/Value.h"
#include "input/skins/Skin.h"

namespace kirvane {

// Our own format: one data text beside the pictures. It is read, never run.
class NativeSkin {
 public:
  static constexpr const char* NATIVE_NAME = "skin.lua";

  static Result<SkinRecord> parseNative(std::string_view text);
  static Table toNative(const SkinRecord& skin);
  static std::string serialize(const SkinRecord& skin);
};

}  // namespace kirvane
