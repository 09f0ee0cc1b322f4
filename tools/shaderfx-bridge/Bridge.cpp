// The two functions that the game calls, and the JSON that a preset becomes.
#include <algorithm>
#include <charconv>
#include <cstring>

#include "Glsl.h"
#include "PresetFile.h"
#include "base/text/Ascii.h"
#include "base/text/Join.h"

namespace bridge {
namespace {

// The refusal in Translation spells this number out, so the two change together.
constexpr int MOST_PASSES = 64;

// A value, already as text.
struct JsonText {
  JsonText() = default;
  JsonText(bool flag) : text(flag ? "true" : "false") {}
  JsonText(int number) : text(std::to_string(number)) {}
  // to_chars writes the shortest text that reads back as the same number, whatever the locale. For
  // a double that is at most 24 characters, so 32 hold it, and the text is then cut to what was
  // written.
  JsonText(double number) : text(32, 0) { text.resize(std::to_chars(&text[0], &text[31], number).ptr - &text[0]); }
  // Needed because a literal would otherwise convert to bool rather than to std::string and come
  // out as true.
  JsonText(const char* words) : JsonText(std::string(words)) {}
  JsonText(const std::string& words) : text("\"") {
    for (const char c : words) {
      if (kirvane::isControl(c))
        text += {'\\', 'u', '0', '0', "01234567"[c >> 4], "0123456789abcdef"[c & 15]};
      else
        text.append(c == '"' || c == '\\', '\\') += c;
    }
    text += '"';
  }
  JsonText(const std::optional<std::string>& words) : JsonText(words ? JsonText(*words) : JsonText()) {}
  JsonText(const std::vector<JsonText>& list)
      : text("[" + kirvane::joinedBy(",", list, [](const JsonText& each) { return each.text; }) + "]") {}
  std::string text = "null";
};

JsonText object(std::initializer_list<std::pair<const char*, JsonText>> members) {
  JsonText made;
  const auto member = [](const auto& each) { return JsonText(each.first).text + ":" + each.second.text; };
  made.text = "{" + kirvane::joinedBy(",", members, member) + "}";
  return made;
}

// What a sampler reads, or whose size a uniform tells.
struct Picture {
  std::string semantic;
  int index = 0;
  std::optional<std::string> texture;
};

class Translation {
 public:
  Translation(const Path& path, bool es) : preset_(path), es_(es), textures_(preset_.names("textures")) {
    const double count = preset_.number("shaders").value_or(0);
    // A preset without the count has 0 and is refused. A fraction is cut off below: 2.5 gives two
    // passes.
    if (count < 1 || count > MOST_PASSES) throw Refusal("a preset needs from 1 to 64 shaders");
    // All sources are read before any pass is described, because a pass may name the alias of a
    // later one, and scaling must know which is the last.
    for (int pass = 0; pass < static_cast<int>(count); pass++) {
      SlangSource& source = sources_.emplace_back(preset_.path(key("shader", pass)));
      // An alias in the preset wins over the name that the source brings along.
      if (const auto alias = preset_.text(key("alias", pass))) source.name = alias;
    }
  }

  JsonText reply() const {
    std::vector<JsonText> passes, textures, overrides;
    std::set<std::string> ids;
    for (const SlangSource& source : sources_) {
      passes.push_back(describePass(static_cast<int>(passes.size())));
      for (const Parameter& parameter : source.parameters) ids.insert(parameter.id);
    }
    // Goes by what the shaders declare, so a number in the preset that is no parameter of theirs
    // is left out.
    for (const std::string& id : ids)
      if (const auto value = preset_.number(id)) overrides.push_back(object({{"name", id}, {"value", *value}}));
    for (const std::string& name : textures_)
      textures.push_back(object({{"name", name},
                                 {"path", preset_.path(name).string()},
                                 {"wrap_mode", wrapMode(name + "_wrap_mode")},
                                 {"filter_mode", filter(name + "_linear")},
                                 {"mipmap", preset_.flag(name + "_mipmap")}}));
    return object({{"pass_count", static_cast<int>(passes.size())},
                   {"passes", passes},
                   {"textures", textures},
                   {"parameter_overrides", overrides}});
  }

 private:
  static std::string key(const std::string& name, int pass) { return name + std::to_string(pass); }
  const char* filter(const std::string& name) const { return preset_.flag(name) ? "linear" : "nearest"; }
  std::string wrapMode(const std::string& name) const {
    // Absent and unknown modes both end as clamp_to_border, without a refusal.
    const std::string mode = preset_.text(name).value_or("");
    return mode == "clamp_to_edge" || mode == "repeat" || mode == "mirrored_repeat" ? mode : "clamp_to_border";
  }

  // A pass that says nothing of its size keeps that of its input, but the last one fills the screen.
  JsonText scaling(int pass, const std::string& axis) const {
    // The key of the axis is asked first, then the common one: scale_type_x0 before scale_type0.
    auto type = preset_.text(key("scale_type_" + axis, pass));
    if (!type) type = preset_.text(key("scale_type", pass));
    auto factor = preset_.number(key("scale_" + axis, pass));
    if (!factor) factor = preset_.number(key("scale", pass));
    if (type && type != "source" && type != "viewport" && type != "absolute" && type != "original")
      throw Refusal("there is no scale type " + *type);
    // A factor counts only beside a type: scale0 = 2 alone gives 1. In a preset of one pass that
    // names no type, that pass is also the last and gets viewport.
    return object({{"scale_type", type.value_or(pass + 1 == std::ssize(sources_) ? "viewport" : "source")},
                   {"factor_kind", type == "absolute" ? "absolute" : "float"},
                   {"factor", type ? factor.value_or(1) : 1.0}});
  }

  // A size is named like its picture, with "Size" before the number or at the end.
  std::optional<Picture> pictureNamed(const std::string& name, const std::string& size) const {
    // Fixed names come first, then aliases, then textures, so an alias called Source is never
    // reached. Samplers are looked up with an empty size, uniforms with "Size".
    for (const std::string semantic : {"Source", "Original"})
      if (name == semantic + size) return Picture{semantic};
    // OriginalHistorySize2 is compared with the numbers 0, 1 and 2 in turn and gives index 2. The
    // whole name must match, so PassOutput64 and PassOutput01 find nothing here.
    for (const std::string semantic : {"OriginalHistory", "PassOutput", "PassFeedback"})
      for (int index = 0; index < MOST_PASSES && name.starts_with(semantic); index++)
        if (name == key(semantic + size, index)) return Picture{semantic, index};
    // With the alias Blur on pass 1, BlurSize is the size of that pass's output and
    // BlurFeedbackSize that of its feedback, both with index 1.
    for (int index = 0; index < std::ssize(sources_); index++) {
      const auto& alias = sources_[index].name;
      if (alias && name == *alias + size) return Picture{"PassOutput", index};
      if (alias && name == *alias + "Feedback" + size) return Picture{"PassFeedback", index};
    }
    // A texture answers to its own name and to its number: the first is also User0, and its size
    // UserSize0.
    for (int index = 0; index < std::ssize(textures_); index++)
      if (name == textures_[index] + size || name == key("User" + size, index))
        return Picture{"User", index, textures_[index]};
    return std::nullopt;
  }

  std::vector<JsonText> describeSamplers(const GlslPass& glsl) const {
    std::vector<JsonText> samplers;
    for (const std::string& name : glsl.samplers) {
      const auto picture = pictureNamed(name, "");
      // A sampler that matches nothing is refused, while describeSizes passes over such a member,
      // as it need not be a size at all.
      if (!picture) throw Refusal("there is no texture " + name);
      samplers.push_back(object({{"name", name},
                                 {"semantic", picture->semantic},
                                 {"index", picture->index},
                                 {"user_name", picture->texture}}));
    }
    return samplers;
  }

  std::vector<JsonText> describeSizes(const GlslPass& glsl) const {
    static const std::map<std::string, std::string> UNIQUE{{"OutputSize", "Output"},
                                                           {"Rotation", "Rotation"},
                                                           {"Gyroscope", "Gyroscope"},
                                                           {"Accelerometer", "Accelerometer"},
                                                           {"AccelerometerRest", "AccelerometerRest"}};
    std::vector<JsonText> sizes;
    for (const auto& [shown, own] : glsl.members) {
      const bool unique = UNIQUE.contains(own);
      if (const auto picture = unique ? Picture{UNIQUE.at(own)} : pictureNamed(own, "Size"))
        sizes.push_back(object({{"name", shown},
                                {"kind", unique ? "unique" : "texture"},
                                {"semantic", picture->semantic},
                                {"index", picture->index}}));
    }
    return sizes;
  }

  // The try covers the whole body, so a refusal from anywhere in it gains the shader's file name
  // in front; other exceptions pass unchanged.
  JsonText describePass(int pass) const try {
    const SlangSource& source = sources_[pass];
    const GlslPass glsl(source, es_);
    std::vector<JsonText> parameters;
    for (const Parameter& parameter : source.parameters)
      parameters.push_back(object({{"id", parameter.id},
                                   {"description", parameter.description},
                                   {"initial", parameter.initial},
                                   {"minimum", parameter.minimum},
                                   {"maximum", parameter.maximum},
                                   {"step", parameter.step}}));
    return object(
        {{"id", std::to_string(pass)},
         {"vertex", glsl.vertex},
         {"fragment", glsl.fragment},
         {"filter", filter(key("filter_linear", pass))},
         {"wrap_mode", wrapMode(key("wrap_mode", pass))},
         {"frame_count_mod", preset_.number(key("frame_count_mod", pass)).value_or(0)},
         {"srgb_framebuffer", preset_.flag(key("srgb_framebuffer", pass)) || source.format.ends_with("_SRGB")},
         {"float_framebuffer", preset_.flag(key("float_framebuffer", pass)) || source.format.ends_with("_SFLOAT")},
         {"mipmap_input", preset_.flag(key("mipmap_input", pass))},
         {"alias", source.name},
         {"scale_x", scaling(pass, "x")},
         {"scale_y", scaling(pass, "y")},
         {"parameters", parameters},
         {"samplers", describeSamplers(glsl)},
         {"size_uniforms", describeSizes(glsl)}});
  } catch (const Refusal& refusal) {
    throw Refusal(preset_.path(key("shader", pass)).filename().string() + ": " + refusal.what());
  }

  // Must stay above textures_, which the constructor fills from it: members are set up in the
  // order of their declaration.
  PresetFile preset_;
  bool es_;
  std::vector<std::string> textures_;
  std::vector<SlangSource> sources_;
};

}  // namespace
}  // namespace bridge

// Null when it is not the preset's fault, as when memory runs out.
extern "C" [[gnu::visibility("default")]] char* librashader_translate_preset(const char* presetPath, int es) {
  using namespace bridge;
  // The caller gets a copy from strdup, because the reply's own string ends with the statement. A
  // refusal comes back as an object with the one key "error".
  try {
    return strdup(Translation(presetPath, es).reply().text.c_str());
  } catch (const Refusal& refusal) {
    return strdup(object({{"error", std::string(kirvane::trimmed(refusal.what()))}}).text.c_str());
  } catch (const std::exception&) {
    return nullptr;
  }
}

// Pairs with the strdup above, which allocates with malloc, so the text must be released with free
// and not with delete. Null is allowed.
extern "C" [[gnu::visibility("default")]] void librashader_free_string(char* text) {
  std::free(text);
}
