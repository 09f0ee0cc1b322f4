#pragma once
#include "base/text/Format.h"

namespace kirvane {

// The engine's own words, as the player reads them. Every text stands in English where it is used and is its own key:
// what a translation lacks shows in English. Translations come from mods; without any this costs nothing.
//
//   Strings::get("Enemy %s", name)
//   Strings::in("options.musicFilter", "OFF")   for a text that means something else elsewhere
class Strings {
 public:
  static std::string get(std::string_view source) { return lookup(source); }  // as it stands, "%%" too
  // As mods ask: for a source without directives, a single text is a context.
  static std::string get(std::string_view source, const Values& given);
  template <class... T>
  static std::string get(std::string_view source, const T&... given) {
    return formatText(fillable(source), given...);
  }
  static std::string in(std::string_view context, std::string_view source);

  // Marks a text of a table, which is translated only where it is shown, for whoever collects the texts.
  static constexpr const char* source(const char* text) { return text; }

  // Takes the field `strings` of this record, by reference: what mods add to it later counts at once. A record without
  // any turns translation off.
  static void load(const Table& record);
  static bool active();
  static std::string lookup(std::string_view source);

 private:
  // The translation if the same values fit it, otherwise the source.
  static std::string fillable(std::string_view source);
};

}  // namespace kirvane
