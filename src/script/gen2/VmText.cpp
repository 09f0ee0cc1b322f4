// The pages that a script shows, and the one name that they can hold.
#include "core/Strings.h"
#include "script/gen2/Vm.h"

namespace kirvane::gen2 {

namespace {

std::string withBuffer(std::string text, const std::string& buffer) {
  constexpr std::string_view MARKER = "{STRBUF}";
  // With an empty buffer the marker stays in the text as it is.
  if (buffer.empty()) return text;
  // The search goes on behind the inserted text, so a buffer that holds the marker itself cannot
  // keep the loop going for ever. In "Got {STRBUF}!" with "TEA", the marker at 4 is replaced and
  // the search resumes at 7.
  for (size_t at = 0; (at = text.find(MARKER, at)) != text.npos; at += buffer.size())
    text.replace(at, MARKER.size(), buffer);
  return text;
}

void showPage(Vm& vm, const std::string& body, bool stay, const Value& hold) {
  const Service show = vm.hook(VmHooks::showText);
  // Without a service to show the page there is nothing to wait for, and the script simply goes
  // on.
  if (!show) return;
  const std::string text = withBuffer(body.empty() ? "..." : body, vm.state().stringBuffer());
  const bool stays = stay || vm.textStays();
  vm.await(Table::make({{"kind"_n, "text"}, {"text"_n, text}, {"stay"_n, stays}, {"hold"_n, hold}}),
           [&](const Function& done) {
             // When the service does not take the page on, the wait is ended here, as nobody else
             // would call done.
             if (!show.begins({text, done, stays, hold})) done({});
           });
}

}  // namespace

void Vm::setStringBuffer(const std::string& text) {
  if (byMod("setStringBuffer"_n, text)) return;
  state().stringBuffer(text);
  hook(VmHooks::setStringBuffer)(text);
}

void Vm::showText(const Value& key) {
  if (byMod("showText"_n, key)) return;
  // The key is remembered even if no text belongs to it, in which case the page reads "...". A
  // call without a key keeps the earlier one.
  if (!key.absent()) state().lastTextKey(key);
  showPage(*this, state().texts().get(key).text(), false, {});
}

void Vm::showRaw(const std::string& text, bool stay, const Value& hold) {
  if (!byMod("showRaw"_n, text, stay, hold)) showPage(*this, text, stay, hold);
}

bool Vm::textStays() const {
  // The page stays when the row below puts a question about it. This rests on runRows having set
  // nextOp and nextSpecial before the present row.
  const std::string next = state().nextOp().text();
  return byMod<bool>("textStays"_n)
      .value_or(next == "yesorno" || next == "askforphonenumber" || state().nextSpecial().is("AskRememberPassword"));
}

void Vm::emitFace(bool wanted) {
  if (!byMod("emitFace"_n, wanted) && wanted) hook(VmHooks::facePlayer)();
}

std::string Vm::pocketName(const Value& item) const {
  if (const auto name = byMod<std::string>("pocketName"_n, item)) return *name;
  constexpr std::pair<std::string_view, const char*> POCKET_NAMES[] = {{"KEY_ITEM", Strings::source("KEY POCKET")},
                                                                       {"BALL", Strings::source("BALL POCKET")},
                                                                       {"TM_HM", Strings::source("TM POCKET")}};
  // No item gives an empty pocket, which matches none of the names and so ends as the ITEM POCKET.
  const std::string pocket = item.absent() ? "" : hook(VmHooks::getItemPocket)(item).text();
  for (const auto& [id, name] : POCKET_NAMES)
    if (id == pocket) return Strings::get(name);
  return Strings::get("ITEM POCKET");
}

std::string Vm::curItemName() const {
  if (const auto name = byMod<std::string>("curItemName"_n)) return *name;
  const Value item = state().curItem();
  return item.absent() ? "" : hook(VmHooks::getItemName)(item).text();
}

}  // namespace kirvane::gen2
