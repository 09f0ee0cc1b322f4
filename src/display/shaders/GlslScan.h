/*
 * Scans shader source with simple rules instead of a full parser. A scan holds a view of the text
 * and a position; its methods look past blanks, and on a match move the position behind what they
 * took. The static rewrite walks a whole text, tries a rule at each token's start and copies what
 * the rule refuses, and replace is the rule for a fixed row of tokens. The text must outlive the
 * scan, and a token must not be empty.
 */
#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "base/text/Ascii.h"

namespace kirvane {

// Reads a shader's text token by token, past the blanks between them. What doesn't match takes nothing.
class GlslScan {
 public:
  GlslScan(std::string_view text, size_t at = 0) : text_(text), at_(at) {}
  size_t at() const { return at_; }

  bool take(std::string_view token) {
    const size_t from = afterBlanks(), end = from + token.size();
    if (text_.substr(from, token.size()) != token) return false;
    // A token that ends like a name must end the name too: "in" is not taken from "int", while "("
    // may be followed by anything.
    if (isNamePart(token.back()) && end < text_.size() && isNamePart(text_[end])) return false;
    at_ = end;
    return true;
  }
  template <class... More>
  bool take(std::string_view token, std::string_view next, More... more) {
    return take(token) && take(next, more...);
  }
  // A run of letters, digits and underscores.
  bool word(std::string& found) {
    size_t end = afterBlanks();
    while (end < text_.size() && isNamePart(text_[end])) end++;
    return end > afterBlanks() && upTo(end, found);
  }
  // With its parentheses.
  bool group(std::string& found) {
    size_t end = afterBlanks();
    if (end == text_.size() || text_[end] != '(') return false;
    // In "(a(b)) c" the depth goes 1, 2, 1, 0, so "(a(b))" is found. A group that never closes
    // gives false.
    for (int depth = 0; end < text_.size(); end++)
      if ((depth += (text_[end] == '(') - (text_[end] == ')')) == 0) return upTo(end + 1, found);
    return false;
  }
  bool until(char last, std::string& found) {
    const size_t end = text_.find(last, at_);
    return end != text_.npos && upTo(end + 1, found);
  }
  bool lineEnd() {
    const size_t end = text_.find_first_not_of(" \t\r", at_);
    if (end != text_.npos && text_[end] != '\n') return false;
    // The line feed is taken as well, and the end of the text counts as a line's end.
    at_ = end == text_.npos ? text_.size() : end + 1;
    return true;
  }

  // Tries a rule at the start of every token, and puts what it answers in the place of what it has taken.
  using Replacement = std::optional<std::string>;
  template <class Rule>
  static std::string rewrite(std::string_view text, Rule rule) {
    std::string rewritten;
    for (size_t at = 0; at < text.size();) {
      // Without this, replacing "in" would also change the end of "main". Blanks are copied one by
      // one, or the scan would swallow them along with the token.
      const bool inWord = at > 0 && isNamePart(text[at - 1]) && isNamePart(text[at]);
      GlslScan scan(text, at);
      // Each try has a scan of its own, so what a refused rule took is forgotten. A rule that
      // answers must have taken something, or the loop would stay where it is.
      if (const Replacement replacement = inWord || isSpace(text[at]) ? std::nullopt : rule(scan)) {
        rewritten += *replacement;
        at = scan.at_;
      } else {
        rewritten += text[at++];
      }
    }
    return rewritten;
  }
  template <class... Tokens>
  static std::string replace(std::string_view text, const std::string& by, Tokens... tokens) {
    return rewrite(text, [&](GlslScan& scan) { return scan.take(tokens...) ? Replacement(by) : std::nullopt; });
  }

 private:
  size_t afterBlanks() const {
    size_t from = at_;
    while (from < text_.size() && isSpace(text_[from])) from++;
    return from;
  }
  bool upTo(size_t end, std::string& found) {
    const size_t from = afterBlanks();
    found = text_.substr(from, end - from);
    at_ = end;
    return true;
  }
  std::string_view text_;
  size_t at_;
};

}  // namespace kirvane
