/*
 * Turns a preset file into the artifact from which it later runs. convert applies the source
 * patches, has a C function of a native library translate the file, decodes the JSON reply and
 * passes it to keepTranslation, which writes it once it proves valid. The library is looked for
 * while the bridge is constructed and is held as a Result, so a search without success comes back
 * as the failure of each conversion.
 */
#include "display/shaders/ShaderBridge.h"

#include <algorithm>

#include "base/text/Format.h"
#include "base/text/Join.h"
#include "base/text/Json.h"
#include "core/ReleaseRuntime.h"
#include "display/shaders/ShaderPreset.h"
#include "display/shaders/ShaderSourcePatches.h"
#include "host/Environment.h"
#include "host/Files.h"

namespace kirvane {
namespace {

constexpr const char *TRANSLATE_PRESET = "librashader_translate_preset", *FREE_STRING = "librashader_free_string";
constexpr const char* BRIDGE_DIR = "tools/shaderfx-bridge";
using TranslatePreset = char*(const char*, int);

std::vector<std::string> bridgeFileNames() {
  const std::string_view system = operatingSystem();
  if (system == "iOS") return {};
  if (system == "Windows") return {"librashader_bridge.dll"};
  if (system == "OS X") return {"liblibrashader_bridge.dylib", "librashader_bridge.dylib"};
  return {"liblibrashader_bridge.so", "librashader_bridge.so"};
}

// The first path that opens is taken; whether it has both functions is found out in translate.
// After the paths comes the executable itself, for a bridge that is linked in. On iOS
// bridgeFileNames gives no names, so that is what remains there unless the environment names a
// path.
Result<NativeLibrary> ensureLib(const std::vector<std::string>& candidates) {
  for (const std::string& path : candidates)
    if (const auto library = NativeLibrary::open(path)) return *library;
  if (NativeLibrary::executable().exported<TranslatePreset>(TRANSLATE_PRESET)) return NativeLibrary::executable();
  std::string message = formatText("librashader bridge not found; ffi.C has no %s", TRANSLATE_PRESET);
  if (!candidates.empty()) return Failure{message + "; looked in " + joinedBy(", ", candidates)};
  if (!bridgeFileNames().empty()) message += "; looked in trusted absolute package/source paths (none available)";
  return Failure{message};
}

// Nothing is written unless both checks pass, so an older artifact outlives a bad reply. The count
// is compared first, to have both numbers in the message, such as 3 against 2.
Result<void> keepTranslation(const Table& preset, const std::string& artifact) {
  const int passes = preset.table("passes"_n).length();
  if (!preset.get("pass_count"_n).is(passes))
    return Failure{formatText("pass_count metadata (%s) disagrees with passes array length (%d)",
                              preset.get("pass_count"_n), passes)};
  if (const auto valid = validatePreset(preset); !valid)
    return Failure{"translated preset is invalid: " + valid.message()};
  return writeArtifact(artifact, preset);
}

}  // namespace

bool defaultEs() {
  return isPhoneSystem(operatingSystem());
}

ShaderBridge& ShaderBridge::shared() {
  static ShaderBridge bridge(candidates(ReleaseRuntime::isFused()));
  return bridge;
}

std::vector<std::string> ShaderBridge::candidates(bool packaged) {
  std::vector<std::string> paths;
  const auto add = [&](const std::string& path) {
    if (path.starts_with('/') && !std::ranges::count(paths, path)) paths.push_back(path);
  };
  const Files& files = Files::game();
  const std::string beside = parentOf(executablePath());
  const auto folders = packaged ? std::vector{beside, files.packageFolder()}
                                : std::vector{files.packageSource(), files.packageFolder(), beside};
  if (!packaged) add(environment("LIBRASHADER_BRIDGE_DLL").value_or(""));
  // Names go before folders, and ensureLib stops at the first path that opens. With two names and
  // a packaged run in folders A and B, the order is A/first, B/first, A/second, B/second.
  for (const std::string& name : bridgeFileNames())
    for (const std::string& folder : folders) {
      if (folder.empty()) continue;
      add(folder + "/" + name);
      if (!packaged) add(formatText("%s/%s/target/release/%s", folder, BRIDGE_DIR, name));
    }
  return paths;
}

ShaderBridge::ShaderBridge(const std::vector<std::string>& candidates) : library_(ensureLib(candidates)) {}

Result<Value> ShaderBridge::translate(const std::string& fullPath, bool es) const {
  if (!library_) return library_.failure();
  const auto translatePreset = library_->exported<TranslatePreset>(TRANSLATE_PRESET);
  const auto freeString = library_->exported<void(char*)>(FREE_STRING);
  if (!translatePreset || !freeString)
    return Failure{formatText("the bridge has no %s", translatePreset ? FREE_STRING : TRANSLATE_PRESET)};
  // The reply is the library's memory, so its own function has to free it. That happens when
  // translate returns, by which time the text has been decoded.
  const std::unique_ptr<char, void (*)(char*)> reply(translatePreset(fullPath.c_str(), es), freeString);
  if (!reply) return Failure{"librashader_translate_preset returned NULL"};
  const auto decoded = Json::decode(reply.get());
  return decoded ? decoded : Failure{"JSON decode failed: " + decoded.message()};
}

Conversion ShaderBridge::convert(ShaderPresetEntry& entry, bool es) const {
  ShaderSourcePatches::apply(entry);
  const auto reply = translate(entry.fullPath, es);
  if (!reply) return {reply.failure()};
  // The folder comes without a slash at its end: for "/x/y.json" it is "/x", and the name to
  // remove starts at 2 + 1, "y.json".
  const std::string artifact = entry.artifactPath(), folder = parentOf(artifact);
  // An error named in the reply is the one case that drops the older artifact. A missing library,
  // unreadable JSON or an invalid translation leaves both the artifact and the converted flag as
  // they were.
  if (const Value error = Table(*reply).get("error"_n); error.truthy()) {
    entry.converted = false;
    (void)DiskFiles(folder).remove(artifact.substr(folder.size() + 1));  // there may be none
    return {Failure{"translate_preset reported an error: " + error.shown()}, true};
  }
  const Result<void> kept = keepTranslation(Table(*reply), artifact);
  if (kept) entry.converted = true;
  return {kept};
}

}  // namespace kirvane
