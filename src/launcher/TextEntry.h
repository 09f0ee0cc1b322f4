#pragma once
#include "base/Result.h"
#include "launcher/Action.h"

namespace kirvane::launcher {

// A text of the launcher's state that can be typed into. The text outlives the field.
struct TextField {
  enum class Rule { any, noSpace, digits, shareCode };
  std::string key, title;  // of its control; its placeholder, and what the keyboard on the screen is headed with
  std::string* text = nullptr;
  size_t cap = 24;  // in characters
  Rule rule = Rule::any;
  bool onPage = false;  // not in a modal, and so it loses the keyboard to one
  Action onChange;
  Action onEnter, onEscape;  // without one, that key only leaves the field

  void set(const std::string& whole) const;  // under its rule and its cap
};

// A modal that asks for one text.
struct Prompt {
  std::string key, title, hint, text;
  std::string okLabel = "Save", footnote = "Enter to save - Esc to cancel";
  size_t cap = 24;
  bool isAddress = false;                                  // has no white space, and offers "Paste"
  std::function<Result<void>(const std::string&)> commit;  // a failure keeps it open, and is shown
  std::string error;
};

// Gives typed text to the one field that has the keyboard.
class TextEntry {
 public:
  explicit TextEntry(bool mobile) : mobile_(mobile) {}

  void focus(TextField field);
  void blur();
  void toggle(const TextField& field) { typing(field.key) ? blur() : focus(field); }
  const std::optional<TextField>& focused() const { return focused_; }
  bool typing(const std::string& key) const { return focused_ && focused_->key == key; }
  void type(const std::string& text);
  void paste();
  bool keypressed(const std::string& key, bool withCommandKey);  // a focused field takes every key

  void ask(Prompt prompt);
  const Prompt* prompt() const { return asking_ ? &prompt_ : nullptr; }
  void commitPrompt();
  void closePrompt();

 private:
  bool mobile_;
  std::optional<TextField> focused_;
  Prompt prompt_;
  bool asking_ = false;
};

}  // namespace kirvane::launcher
