/*
 * Turns the forms of ids, names and words into rules that raise Error with the caller's text, and
 * makes fresh operation ids. The rules only pair a test or a list of words with its limits and
 * hand them to text, textThat or word.
 */
#include "online/wire/Forms.h"

#include "base/text/Utf8.h"
#include "host/system/SecureRandom.h"

namespace kirvane::online {

namespace {

// Both ends belong to a range. The line feed, 0x0A, lies in the first, which is why isVisible has
// to exempt it by itself.
constexpr std::pair<char32_t, char32_t> FORBIDDEN_IN_NAMES[] = {
    {0x00, 0x1F},       {0x7F, 0x9F},       {0xAD, 0xAD},       {0x600, 0x605},     {0x61C, 0x61C},
    {0x6DD, 0x6DD},     {0x70F, 0x70F},     {0x890, 0x891},     {0x8E2, 0x8E2},     {0x180E, 0x180E},
    {0x200B, 0x200F},   {0x2028, 0x202E},   {0x2060, 0x2064},   {0x2066, 0x206F},   {0xFEFF, 0xFEFF},
    {0xFFF9, 0xFFFB},   {0x110BD, 0x110BD}, {0x110CD, 0x110CD}, {0x13430, 0x1343F}, {0x1BCA0, 0x1BCA3},
    {0x1D173, 0x1D17A}, {0xE0001, 0xE0001}, {0xE0020, 0xE007F}};

bool isVisible(std::string_view text, bool mayBreak) {
  if (!isUtf8(text)) return false;
  for (size_t at = 0; at < text.size();) {
    const char32_t character = nextCharacter(text, at);
    // Where breaks are allowed, only the line feed gets through; a tab or carriage return still
    // fails.
    if (isForbiddenInNames(character) && !(mayBreak && character == '\n')) return false;
  }
  return true;
}

}  // namespace

bool isUuid(std::string_view id) {
  // Texts of different lengths are never equal, so only 36 bytes can match.
  return std::ranges::equal(id, std::string_view("xxxxxxxx-xxxx-xxxx-xxxx-xxxxxxxxxxxx"),
                            [](char c, char form) { return form == '-' ? c == '-' : isHexDigit(c); });
}

bool isForbiddenInNames(char32_t character) {
  return std::ranges::any_of(FORBIDDEN_IN_NAMES,
                             [=](const auto& range) { return character >= range.first && character <= range.second; });
}

Rule<std::string> uuid(std::string failure) {
  return textThat(isUuid, std::move(failure));
}

Rule<std::string> ticket(std::string failure) {
  // The rule maker takes a plain function pointer, so this lambda can't capture anything.
  return text(32, 128, std::move(failure), [](char c) { return isNamePart(c) || c == '-'; });
}

Rule<std::string> gameKey(size_t most, std::string failure) {
  return text(1, most, std::move(failure), isKeyCharacter);
}

Rule<Direction> direction(std::string failure) {
  // The index of the word found is cast to the enum, so DIRECTION_NAMES must keep the order of
  // Direction's values.
  return word<Direction>(DIRECTION_NAMES, std::move(failure));
}

Rule<std::string> routeIdentifier(const std::string& label) {
  return text(1, 64, label + " is invalid", isRouteCharacter);
}

Rule<std::string> socialPlayerName(const std::string& label) {
  return visibleText(1, MAX_NAME_BYTES, label + " is invalid");
}

Rule<std::string> visibleText(size_t least, size_t most, std::string failure, bool mayBreak) {
  const auto passes = [=](std::string_view read) {
    // Length comes first, so a text that is too long is refused without being decoded.
    return read.size() >= least && read.size() <= most && isVisible(read, mayBreak);
  };
  return textThat(passes, std::move(failure));
}

// Each call asks for a new id, so a request that is sent again has to keep the one it first got.
std::string nextOperationId() {
  const auto id = randomUuid();
  require(id.has_value(), "the system gave no random bytes for an operation id");
  return *id;
}

}  // namespace kirvane::online
