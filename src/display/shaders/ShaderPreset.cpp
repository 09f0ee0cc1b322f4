/*
 * Checks presets that come as JSON values, and keeps them on disk as artifacts. A bridge's reply
 * and an artifact read back both pass through validatePreset, so the same rules hold on either
 * way. Inside, the first broken rule raises an Error that names the place, and validatePreset
 * turns it into a Failure; no half-read preset gets out. The artifact wraps the preset with a
 * format number, which is compared before the preset is looked at.
 */
#include "display/shaders/ShaderPreset.h"

#include <algorithm>
#include <cmath>

#include "base/text/Format.h"
#include "base/text/Json.h"
#include "host/DiskFiles.h"

namespace kirvane {
namespace {

// Raising the format makes readArtifact refuse the artifacts already on disk, so their presets
// have to be converted again. The other limits are inclusive.
constexpr int ARTIFACT_FORMAT = 1, MOST_PASSES = 64, MOST_TEXTURES = 256, MOST_ROWS = 4096;

// One object of the reply. A member that breaks its rule raises the object's complaint.
class CheckedObject {
 public:
  CheckedObject(const Value& value, std::string complaint) : fields_(value), complaint_(std::move(complaint)) {}
  Value any(const Name& key) const { return fields_.get(key); }
  std::string text(const Name& key) const { return of(key, Kind::text).text(); }
  // Only a missing member counts as none; one of another kind than text is still refused.
  std::string textOrNone(const Name& key) const { return any(key).absent() ? "" : text(key); }
  bool flag(const Name& key) const { return of(key, Kind::boolean).truthy(); }
  // A member without a number falls back to NAN, so the one test refuses it along with infinities.
  double finite(const Name& key) const {
    require(std::isfinite(any(key).number(NAN)));
    return any(key).number();
  }
  // A whole number written as 2.0 passes, and 1.5 does not.
  int integer(const Name& key) const {
    require(finite(key) == std::floor(finite(key)));
    return any(key).integer(-1);
  }
  void require(bool holds) const {
    if (!holds) throw Error(complaint_);
  }

 private:
  Value of(const Name& key, Kind kind) const {
    require(any(key).kind() == kind);
    return any(key);
  }
  Table fields_;
  std::string complaint_;
};

// A table with named members but no elements has length 0 without being empty, and is refused; a
// truly empty one passes.
Table denseArray(const Value& value, const std::string& label, int limit) {
  const Table list(value);
  if (list.absent()) throw Error(label + " must be an array");
  if (list.length() > limit) throw Error(formatText("%s has %d entries (max %d)", label, list.length(), limit));
  if (list.length() == 0 && !list.empty()) throw Error(label + " must be a dense array");
  return list;
}

// Positions count from 1, and labels grow with the nesting, so a complaint reads like
// "passes[2].samplers[3] is invalid". The type of the rows follows from what the reader returns.
template <class Read>
auto readRows(const Value& value, const std::string& label, Read read) {
  const Table list = denseArray(value, label, MOST_ROWS);
  std::vector<decltype(read(std::declval<CheckedObject>()))> rows;
  for (int index = 1; index <= list.length(); index++)
    rows.push_back(read(CheckedObject(list.get(index), formatText("%s[%d] is invalid", label, index))));
  return rows;
}

// The position in TYPES is cast to Scaling::Of, and resolveScale uses the same number to pick its
// base, so the three orders have to agree: "source" is 2 in each.
ShaderPass::Scaling validateScaling(const Value& value, const std::string& label) {
  constexpr std::array<std::string_view, 4> TYPES{"absolute", "viewport", "source", "original"};
  const CheckedObject scaling(value, label + " is invalid");
  const auto type = std::ranges::find(TYPES, scaling.text("scale_type"_n));
  scaling.require(type != TYPES.end());
  // This is read for its check alone; the kind has to be text but isn't kept.
  scaling.text("factor_kind"_n);
  return {static_cast<ShaderPass::Scaling::Of>(type - TYPES.begin()), scaling.finite("factor"_n)};
}

ShaderParameter readParameter(const CheckedObject& row) {
  return {row.text("id"_n),        row.text("description"_n), row.finite("initial"_n),
          row.finite("minimum"_n), row.finite("maximum"_n),   row.finite("step"_n)};
}

ShaderPass::Sampler readSampler(const CheckedObject& row) {
  return {row.text("name"_n), row.text("semantic"_n), row.integer("index"_n), row.textOrNone("user_name"_n)};
}

ShaderPass::SizeUniform readSizeUniform(const CheckedObject& row) {
  return {row.text("name"_n), row.text("kind"_n), row.text("semantic"_n), row.integer("index"_n)};
}

// The mipmap flag is checked and dropped. Any filter text other than "linear" counts as not
// linear.
ShaderPreset::Lookup readLookup(const CheckedObject& row) {
  row.flag("mipmap"_n);
  return {row.text("name"_n), row.text("path"_n), row.text("wrap_mode"_n), row.text("filter_mode"_n) == "linear"};
}

std::pair<std::string, double> readOverride(const CheckedObject& row) {
  return {row.text("name"_n), row.finite("value"_n)};
}

ShaderPass readPass(const Value& value, const std::string& label) {
  const CheckedObject pass(value, label + " has invalid scalar fields");
  // These travel with it, and nothing applies them.
  for (const Name& key : {"id"_n, "wrap_mode"_n}) pass.text(key);
  for (const Name& key : {"srgb_framebuffer"_n, "float_framebuffer"_n, "mipmap_input"_n}) pass.flag(key);
  pass.finite("frame_count_mod"_n);
  pass.textOrNone("alias"_n);
  return {pass.text("vertex"_n),
          pass.text("fragment"_n),
          pass.text("filter"_n) == "linear",
          validateScaling(pass.any("scale_x"_n), label + ".scale_x"),
          validateScaling(pass.any("scale_y"_n), label + ".scale_y"),
          readRows(pass.any("parameters"_n), label + ".parameters", readParameter),
          readRows(pass.any("samplers"_n), label + ".samplers", readSampler),
          readRows(pass.any("size_uniforms"_n), label + ".size_uniforms", readSizeUniform)};
}

ShaderPreset readPreset(const Value& value) {
  if (value.kind() != Kind::table) throw Error("preset must be an object");
  // The complaint speaks of pass_count, so the other members are fetched with any, which raises
  // nothing, and denseArray then refuses them under their own names.
  const CheckedObject fields(value, "pass_count must be a positive integer");
  fields.integer("pass_count"_n);
  fields.require(fields.finite("pass_count"_n) >= 1);
  const Table passes = denseArray(fields.any("passes"_n), "passes", MOST_PASSES);
  if (passes.length() != fields.finite("pass_count"_n)) throw Error("pass_count does not match passes");
  const Table textures = denseArray(fields.any("textures"_n), "textures", MOST_TEXTURES);
  const Table overrides = denseArray(fields.any("parameter_overrides"_n), "parameter_overrides", MOST_ROWS);

  ShaderPreset preset;
  // A parameter found in several passes keeps the initial value of the last one, and the preset's
  // overrides are applied after all passes. With gain at 1 in the first pass, 1.5 in the second
  // and an override of 2, the default is 2.
  for (int index = 1; index <= passes.length(); index++) {
    preset.passes.push_back(readPass(passes.get(index), formatText("passes[%d]", index)));
    for (const ShaderParameter& each : preset.passes.back().parameters) preset.defaults[each.id] = each.initial;
  }
  preset.textures = readRows(textures, "textures", readLookup);
  for (const auto& [id, number] : readRows(overrides, "parameter_overrides", readOverride))
    preset.defaults[id] = number;
  return preset;
}

}  // namespace

// Only an Error becomes a Failure here; other exceptions pass through.
Result<ShaderPreset> validatePreset(const Value& preset) {
  try {
    return readPreset(preset);
  } catch (const Error& violation) {
    return Failure{violation.what()};
  }
}

// The bound for reading is one byte above the largest artifact, so that a file over the limit can
// be told by its size from one that just fits.
Result<ShaderPreset> readArtifact(const std::string& path) {
  const auto text = readMachineFile(path, LARGEST_SHADER_ARTIFACT + 1);
  if (!text) return text.failure();
  if (text->empty()) return Failure{"artifact could not be read"};
  if (text->size() > LARGEST_SHADER_ARTIFACT) return Failure{"artifact is too large"};
  const auto decoded = Json::decode(*text);
  // Failed decoding gives an absent table, as does valid JSON that is no table, such as a bare
  // number; the message then says "nil" for the latter.
  const Table artifact(decoded.valueOr({}));
  if (artifact.absent()) return Failure{"artifact JSON is invalid: " + (decoded ? "nil" : decoded.message())};
  if (!artifact.get("format"_n).is(ARTIFACT_FORMAT) || artifact.table("preset"_n).absent())
    return Failure{"artifact format is unsupported"};
  auto preset = validatePreset(artifact.get("preset"_n));
  if (!preset) return Failure{"artifact schema is invalid: " + preset.message()};
  return preset;
}

Result<void> writeArtifact(const std::string& path, const Value& preset) {
  // The limit is the one that readArtifact applies, so nothing is written that would be too large
  // to read back. The comparison with the old file reads one byte more than the text has, so a
  // longer file with the same beginning counts as different. An unreadable file gives "", which
  // never equals a text that ends in a line break.
  const std::string text = Json::encode(Table::make({{"format"_n, ARTIFACT_FORMAT}, {"preset"_n, preset}})) + '\n';
  if (text.size() > LARGEST_SHADER_ARTIFACT) return Failure{"artifact is too large"};
  // Every start converts again, mostly to the same bytes, and a write waits for the disk.
  if (readMachineFile(path, text.size() + 1).valueOr("") == text) return {};
  const auto written = writeMachineFile(path, text);
  return written ? written : Failure{"artifact write failed: " + written.message()};
}

}  // namespace kirvane
