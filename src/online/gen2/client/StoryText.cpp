/*
 * Makes the text of a sign or a story from the script texts, and raises an error when anything
 * doesn't fit exactly. For a story, a StoryWriter first works out a word for each binding, then
 * fills the markers text by text and uses the words up. It serves one story only, since its words
 * and counts carry over from one text to the next.
 */
#include "online/gen2/client/StoryText.h"

#include "online/gen2/profile/SpeciesNumbers.h"
#include "online/gen2/protocol/SharedItems.h"
#include "online/wire/PlainText.h"

namespace kirvane::gen2::wire {

namespace {

using Binding = StoryEvent::Binding;
using Slot = std::pair<Binding::Token, int>;

constexpr const char* NO_STORY = "Quenvik Gen 2 local story text is unavailable.";
constexpr const char* RIVAL = "NUVRIN";

std::string speciesName(const Data& data, int number) {
  const Species species = speciesNumbered(data, number);
  return species.name().value_or(species.id());
}

std::string wordFor(const Data& data, const Binding& binding) {
  switch (binding.kind) {
    case Binding::Kind::item: {
      const SharedItem* item = SharedItems::all().find(binding.key);
      // An unknown item gives an empty word, which the constructor of StoryWriter refuses.
      return item ? item->displayName : "";
    }
    case Binding::Kind::species:
      return speciesName(data, binding.number);
    case Binding::Kind::badge: {
      std::string name = binding.key;
      std::ranges::replace(name, '_', ' ');
      return name;
    }
    case Binding::Kind::number:
      return std::to_string(binding.number);
  }
  return "";
}

class StoryWriter {
 public:
  StoryWriter(const Data& data, std::string playerName, const StoryEvent& story) : playerName_(std::move(playerName)) {
    for (const Binding& binding : story.bindings) {
      std::string word = wordFor(data, binding);
      require(!word.empty(), NO_STORY);
      // Two bindings for the same token and occurrence are refused, as one would hide the other.
      require(words_.emplace(Slot(binding.token, binding.occurrence), std::move(word)).second, NO_STORY);
    }
  }

  std::string filled(std::string_view text) {
    std::string whole;
    while (!text.empty()) {
      // For "A{NUM}B" this copies A, looks up NUM and goes on with B, where no brace is found and
      // the rest is taken whole.
      const size_t open = std::min(text.find('{'), text.size());
      require(text.substr(0, open).find('}') == text.npos, NO_STORY);
      whole += text.substr(0, open);
      text.remove_prefix(open);
      if (text.empty()) break;
      const size_t close = text.find('}');
      require(close != text.npos, NO_STORY);
      whole += word(text.substr(1, close - 1));
      text.remove_prefix(close + 1);
    }
    return whole;
  }
  bool hasUsedAll() const { return words_.empty(); }

 private:
  std::string word(std::string_view marker) {
    if (marker == "RIVAL") return RIVAL;
    if (marker == "PLAYER") {
      require(!playerName_.empty(), NO_STORY);
      return playerName_;
    }
    require(marker == "STRBUF" || marker == "NUM", NO_STORY);
    const auto token = marker == "NUM" ? Binding::Token::number : Binding::Token::text;
    // Occurrences count from 1, apart for each token: the first NUM takes number 1, even after two
    // STRBUF. Taking the word out of the map is what lets hasUsedAll notice one that was left
    // over.
    const auto bound = words_.extract(Slot(token, ++met_[token]));  // counted over all texts
    require(!bound.empty(), NO_STORY);
    return bound.mapped();
  }

  const std::string playerName_;
  std::map<Slot, std::string> words_;
  std::map<Binding::Token, int> met_;
};

}  // namespace

std::string signText(const Data& data, const std::string& textRef) {
  const std::string text = data.scriptText().get(Value(textRef)).text();
  // No bindings come with a sign, so a text with a marker in it can't be filled and is refused.
  require(!text.empty() && text.find_first_of("{}") == text.npos,
          "Quenvik Gen 2 interaction text reference is unavailable.");
  return text;
}

std::string storyText(const Data& data, const std::string& playerName, const StoryEvent& story) {
  StoryWriter writer(data, boxText(playerName, MAX_NAME_BYTES), story);
  std::string whole;
  for (const std::string& ref : story.textRefs) {
    const std::string text = data.scriptText().get(Value(ref)).text();
    require(!text.empty(), NO_STORY);
    // Texts have to be filled in the order of textRefs, because the occurrences are numbered in
    // it. A form feed parts them.
    whole += (whole.empty() ? "" : "\f") + writer.filled(text);
  }
  require(!whole.empty() && writer.hasUsedAll(), NO_STORY);
  return whole;
}

}  // namespace kirvane::gen2::wire
