/*
 * Holds at most one focused text field and leads typed, pasted and erased text into it. Each edit
 * builds the whole new text and hands it to TextField::set, which filters, caps and stores it and
 * then calls onChange. A prompt is a modal on the same path: ask focuses a field that points into
 * prompt_, and its Enter and Escape lead to commitPrompt and closePrompt.
 */
#include "launcher/TextEntry.h"

#include "base/text/Ascii.h"
#include "base/text/Utf8Edit.h"
#include "host/system/Desktop.h"

namespace kirvane::launcher {

void TextField::set(const std::string& whole) const {
  std::string kept = rule == Rule::shareCode ? upperCase(whole) : whole;
  // Filtering comes before the cap, so dropped characters use up none of it. Under shareCode
  // "ab-10z" ends as "ABZ": the hyphen goes, and so do 1 and 0, which lie outside 2 to 9.
  std::erase_if(kept, [&](char c) {
    if (rule == Rule::digits) return !isDigit(c);
    if (rule == Rule::shareCode) return !isLetter(c) && (c < '2' || c > '9');
    return isControl(c) || (rule == Rule::noSpace && isSpace(c));
  });
  *text = utf8Cap(std::move(kept), cap);
  if (onChange) onChange();
}

void TextEntry::focus(TextField field) {
  focused_ = std::move(field);
  setTextInput(true);
}

void TextEntry::blur() {
  // On a desktop typed text stays on for the whole process.
  if (std::exchange(focused_, std::nullopt) && mobile_) setTextInput(false);
}

void TextEntry::type(const std::string& text) {
  if (focused_) focused_->set(*focused_->text + text);
}

void TextEntry::paste() {
  if (const auto text = clipboardText()) type(*text);
}

bool TextEntry::keypressed(const std::string& key, bool withCommandKey) {
  if (!focused_) return false;
  if (key == "backspace") {
    std::string shorter = *focused_->text;
    utf8Back(shorter);
    focused_->set(shorter);
  } else if (key == "v" && withCommandKey) {
    paste();
  } else if (key == "return" || key == "kpenter" || key == "escape") {
    // A copy, since closing or blurring resets focused_ and would destroy the action while it
    // runs.
    const Action action = key == "escape" ? focused_->onEscape : focused_->onEnter;
    action ? action() : blur();
  }
  return true;
}

void TextEntry::ask(Prompt prompt) {
  prompt_ = std::move(prompt);
  asking_ = true;
  focus({.key = prompt_.key + "-field",
         .title = prompt_.title,
         .text = &prompt_.text,
         .cap = prompt_.cap,
         .rule = prompt_.isAddress ? TextField::Rule::noSpace : TextField::Rule::any,
         .onChange = [this] { prompt_.error.clear(); },
         .onEnter = [this] { commitPrompt(); },
         .onEscape = [this] { closePrompt(); }});
}

void TextEntry::commitPrompt() {
  if (!asking_) return;
  const Result<void> taken = prompt_.commit(prompt_.text);
  prompt_.error = taken.message();
  if (taken) closePrompt();
}

void TextEntry::closePrompt() {
  // Clearing asking_ first makes a second call do nothing, so it can't blur a field that was
  // focused since.
  if (std::exchange(asking_, false)) blur();
}

}  // namespace kirvane::launcher
