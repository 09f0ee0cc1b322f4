/*
 * Draws the card of save slots for an edition and the card that tells how its cart stands. Slots
 * are kept by scope, which is the edition's own id or another one chosen by the carts; several
 * slot actions are offered only in the edition's own scope. The slot card measures its head, foot
 * and one model row first, and from these finds how many rows fit on a page. The cart card turns a
 * CartReport into a status, a warning and buttons, with two presses needed to break the seal.
 */
#include "host/system/Desktop.h"
#include "launcher/view/Panels.h"

namespace kirvane::launcher {

namespace {

std::string slotMeta(const SlotListing& slot) {
  const auto& save = slot.summary;
  const std::string meta =
      save ? Strings::get("%d badges - %s - %d caught", save->badges, save->timeText, save->dexCount)
           : Strings::get("empty slot");
  return slot.sealBroken ? Strings::get("%s - seal broken", meta) : meta;
}

// Export needs a save in the edition's own scope, and Edit also needs a ready ROM and a host that
// can edit. Rename is left out on mobile, while Delete is there for every slot, even an empty one.
Buttons slotChips(View& view, const EditionRecord& edition, const std::string& scope, const SlotListing& slot) {
  Launcher& app = view.app;
  const std::string id = slot.id, key = "slot-" + scope + "-" + id;
  const bool editable = slot.summary && scope == edition.id && app.roms.ready(edition.id);
  Buttons chips;
  if (slot.summary && scope == edition.id)
    chips.push_back({key + "-export", Strings::get("Export"), [&app, scope, id] { app.battery.exportSave(scope, id); },
                     Kind::accent});
  if (!app.traits.mobile)
    chips.push_back({key + "-rename", Strings::get("Rename"), [&app, scope, id] { app.slots.beginRename(scope, id); },
                     Kind::accent});
  // The action holds the edition by reference and runs later, so the record must outlive the
  // frame. The scope and id are copies.
  if (editable && app.host.onEditSave)
    chips.push_back({key + "-edit", Strings::get("Edit"), [&app, &edition, id] { app.host.onEditSave(edition, id); },
                     Kind::accent});
  chips.push_back(
      view.deleteButton(key + "-del", {"slot", id, scope}, [&app, scope, id] { app.slots.deleteSlot(scope, id); }));
  return chips;
}

// All rows have the shape of one with every chip.
struct SlotRowShape {
  double margin, textWidth, textHeight, chipsHeight, height;
  bool beside;
};

SlotRowShape slotRowShape(View& view, const Column& column, const EditionRecord& edition) {
  const kit::Metrics& m = view.m;
  // A made-up slot with a summary, in the edition's own scope, brings out the largest set of chips
  // this edition can have now. Arming a delete does not change the width, as widthOf counts both
  // labels.
  const Buttons all = slotChips(view, edition, edition.id, {.summary = SlotSummary{}});
  const double margin = m.px(10), inner = column.w - 2 * margin, rest = inner - view.widthOf(all) - m.gap;
  const double text = view.kit.textHeight(Font::button) + view.kit.textHeight(Font::micro);
  const double chips = Column(view.kit, 0, 0, inner).measure([&](Column& trial) { view.flow(trial, all); });
  const bool beside = rest >= m.px(150);
  // With a margin of 10, text of 34 and chips of 44, a row is 20 + 44 = 64 high when they stand
  // side by side, and 20 + 34 + 8 + 44 = 106 when the chips go below.
  return {margin,
          beside ? rest : inner,
          text,
          chips,
          2 * margin + (beside ? std::max(text, chips) : text + m.px(8) + chips),
          beside};
}

void buildSlotRow(View& view, const Rect& row, const SlotRowShape& shape, const EditionRecord& edition,
                  const std::string& scope, const SlotListing& slot) {
  kit::Kit& kit = view.kit;
  const std::string key = "slot-" + scope + "-" + slot.id;
  const bool selected = view.app.slots.of(scope).active == slot.id;
  const Rect inner = kit::inset(row, shape.margin);
  const double chipsTop =
      shape.beside ? inner.y + (inner.height - shape.chipsHeight) / 2 : inner.bottom() - shape.chipsHeight;
  // Only this part of the row belongs to the row itself: the left side when the chips are beside
  // the text, the strip above them when they are below. A press on a chip must not select the slot
  // as well.
  const Rect own{row.x, row.y, shape.beside ? shape.textWidth + shape.margin : row.width,
                 shape.beside ? row.height : chipsTop - row.y};
  if (kit.row(row, key, selected, own))
    view.queue(key, [&slots = view.app.slots, scope, id = slot.id] { slots.selectSlot(scope, id); });

  Column text(kit, inner.x + view.m.px(2), shape.beside ? inner.y + (inner.height - shape.textHeight) / 2 : inner.y,
              shape.textWidth);
  text.gap = 0;
  Rect name = text.take(kit.textHeight(Font::button));
  const std::string loaded = Strings::get("LOADED");
  const double tagWidth = selected ? kit.tagWidth(loaded) : 0, gap = view.m.px(8);
  // Room for the tag is taken from the name before it is drawn, so a long name is held short of
  // the tag instead of running under it.
  name.width -= tagWidth + gap;
  const double used = kit.textIn(Font::button, SaveSlots::nameOf(slot), name, PAL::heading);
  if (selected) kit.tag({name.x + used + gap, name.y + 1, tagWidth, name.height - 2}, loaded, PAL::green);
  text.line(Font::micro, slotMeta(slot), selected ? PAL::detail : PAL::muted);
  Column chips(kit, inner.x, chipsTop, inner.width);
  view.flow(chips, slotChips(view, edition, scope, slot));
}

// Shows every notice of the scope but only one folder button, for the last notice that names a
// folder.
void buildSaveNotices(View& view, Column& card, const std::string& scope) {
  std::string folder;
  for (const Notice& told : view.app.notices.at(Notices::slots(scope))) {
    view.notice(card, told);
    if (!told.folder.empty()) folder = told.folder;
  }
  if (!folder.empty())
    view.flow(card,
              {{"sav-folder-" + scope, Strings::get("Open folder"), [url = fileUrl(folder)] { openAddress(url); },
                Kind::ghost}},
              Align::left);
}

// Without a label, slot3 becomes 3, since the sentence it goes into already says save slot. Ids of
// another form are used whole.
std::string sealSlotName(const SlotListing& slot) {
  return slot.label.value_or(slot.id.starts_with("slot") ? slot.id.substr(4) : slot.id);
}

// The order of the tests matters: a refused cart is reported as such even if its seal is also
// broken, and only a cart that is neither counts as ready.
void buildSealState(Column& card, const CartReport& plan) {
  const auto say = [&](const std::string& text) { card.text(Font::small, text, PAL::detail); };
  if (plan.refused) {
    card.line(Font::button, Strings::get("This cart will not start"), PAL::red);
    say(plan.message);
    // This advice appears only if pinned mods are missing or mismatched; a cart refused for
    // another reason shows just its message.
    if (!plan.missing.empty() || !plan.mismatched.empty())
      say(Strings::get("Install the mods it pins to play it the way its author built it."));
    say(Strings::get("Break the seal to play it with the mods you have."));
  } else if (plan.broken) {
    card.line(Font::button, Strings::get("Seal broken"), PAL::yellow);
    say(Strings::get(
        "This save loads the cart's pinned mods first, then your other enabled mods. It is marked modified."));
  } else {
    card.line(Font::button, Strings::get(plan.sealed() ? "Sealed - ready to play" : "Open cart - ready to play"),
              PAL::green);
    say(Strings::get(plan.seal == PinnedMods::SEALED_PLUS
                         ? "This cart loads only the mods it pins. You can switch any of them on or off."
                     : plan.sealed() ? "This cart loads only the mods it pins."
                                     : "This cart's pinned mods load first, then your other enabled mods."));
  }
}

// A null slot means the break will apply to a new save slot, and the question is worded for that.
void buildSealWarning(Column& card, const CartReport& plan, const SlotListing* slot) {
  for (const std::string& line :
       {slot ? Strings::get("Break the seal on %s, save slot %s?", plan.title, sealSlotName(*slot))
             : Strings::get("Break the seal on %s, on a new save slot?", plan.title),
        Strings::get("This is permanent and cannot be undone. That save is marked modified from then on."),
        Strings::get("%s still loads its pinned mods first, with your other enabled mods on top.", plan.title)})
    card.text(Font::small, line, PAL::yellow);
}

}  // namespace

void buildSlotCard(View& view, Column& column, const EditionRecord& edition, double room) {
  constexpr int LEAST_ROWS = 1, MOST_ROWS = 12;
  Launcher& app = view.app;
  const kit::Metrics& m = view.m;
  const std::string scope = app.carts.slotScope(edition.id);
  const SaveSlots::List& list = app.slots.of(scope);
  const int count = std::ssize(list.slots);
  const auto head = [&](Column& card) {
    // Import is disabled when the card shows a scope other than the edition's own, or when the ROM
    // is not ready.
    const Button import{"sav-import-" + scope, Strings::get(app.traits.isNX ? "Scan again" : "Import save"),
                        [&app, scope] { app.battery.chooseSaveImport(scope); }, Kind::accent,
                        scope == edition.id && app.roms.ready(scope)};
    const auto caption = [&](Column& left) {
      const Rect line = left.take(m.tapMin);
      const std::string title = Strings::get("SAVE SLOT"),
                        counted = count == 1 ? Strings::get("1 slot") : Strings::get("%d slots", count);
      view.kit.caption(line, title);
      // The count is left out when it would run into the title on a narrow card.
      if (view.kit.textWidth(Font::caption, title) + m.gap + view.kit.textWidth(Font::micro, counted) <= line.width)
        view.kit.textIn(Font::micro, counted, line, PAL::muted, Align::right);
    };
    view.withButtons(card, caption, {import}, 80);
  };
  const auto foot = [&](Column& card) {
    buildSaveNotices(view, card, scope);
    view.stack(card, {{"slot-new-" + scope, Strings::get("+ New save slot"),
                       [&app, scope] { app.slots.newSlot(scope); }, Kind::good}});
  };
  column.card([&](Column& card) {
    const SlotRowShape shape = slotRowShape(view, card, edition);
    // What is left for rows is the room less the head, the foot, the card's padding above and
    // below, and the gaps on either side of the list.
    const double forRows = room - card.measure(head) - card.measure(foot) - 2 * m.px(14) - 2 * card.gap;
    int perPage = kit::Kit::rowsThatFit(forRows, shape.height, card.gap, LEAST_ROWS, MOST_ROWS);
    // The pager needs space only when the slots do not all fit, so the count is made again without
    // that space. With 230 for rows, rows of 64 and a gap of 8, 3 fit; for 4 slots a pager of 44
    // and its gap leave 178, so a page holds 2.
    if (perPage < count)
      perPage = kit::Kit::rowsThatFit(forRows - m.tapMin - card.gap, shape.height, card.gap, LEAST_ROWS, MOST_ROWS);
    head(card);
    if (count == 0)
      view.kit.emptyBox(card.take(m.px(96)), Strings::get("No saves yet - start a new game or import one."));
    view.paged(card, "slots-" + scope, count, perPage, [&](int index) {
      const Rect row = card.take(shape.height);
      // Taking the height is all a measuring pass needs.
      if (!view.kit.measuring()) buildSlotRow(view, row, shape, edition, scope, list.slots[index]);
    });
    foot(card);
  });
}

// An edition without a cart plan gets no card. The seal's target is shared by the button, the
// armed state and the warning, so all of them follow the same press.
void buildCartCard(View& view, Column& column, const EditionRecord& edition) {
  Launcher& app = view.app;
  const CartReport* plan = app.carts.cartPlan(edition.id);
  if (!plan) return;
  const ActionQueue::Target seal = app.carts.sealTarget(edition.id);
  // Being armed counts only while the seal is enforced, so the prompt for a second press goes away
  // once the seal no longer holds.
  const bool armed = plan->enforced() && app.actions.deleteArmed(seal);
  const auto pressBreakSeal = [&app, seal, id = edition.id] {
    app.actions.pressDelete(seal, [&] { app.carts.breakCartSeal(id); });
  };
  Buttons chips;
  // Missing and mismatched mods are counted together, since one button handles both: 1 missing and
  // 2 mismatched read as 3 required mods.
  if (const size_t lacking = plan->missing.size() + plan->mismatched.size())
    chips.push_back(
        {"cart-fill-" + seal.scope,
         lacking == 1 ? Strings::get("Install required mods") : Strings::get("Install %d required mods", lacking),
         [&app, id = edition.id] { app.fill.pressInstallCartMods(id); }, Kind::primary});
  // The other label is the one not shown at the moment, which keeps the chip's width steady when
  // the first press arms it.
  if (plan->enforced())
    chips.push_back({"seal-" + seal.scope, Strings::get(armed ? "Break it" : "Break the seal"), pressBreakSeal,
                     Kind::danger, true, true, Strings::get(armed ? "Break the seal" : "Break it")});
  column.card([&](Column& card) {
    buildSealState(card, *plan);
    // It takes longer to read than the second press may wait, and so it stays.
    if (plan->enforced() && app.actions.pressedLast(seal))
      buildSealWarning(card, *plan, app.carts.sealSlot(edition.id));
    if (armed) card.text(Font::small, Strings::get("Press Break it again to do it."), PAL::yellow);
    view.notices(card, Notices::CART_FILL);
    view.flow(card, chips, Align::left);
  });
}

}  // namespace kirvane::launcher
