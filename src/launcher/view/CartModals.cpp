/*
 * Builds two dialogs: one lists a game's carts to choose, export or import, the other saves the
 * enabled mods as a new cart. Both read what they show from Carts and hand the work back to it
 * through their buttons' actions, so nothing is remembered here between calls. The contents are
 * given to kit::dialog as functions that fill a column, one for the body and one for the foot.
 */
#include "host/system/FilePicker.h"
#include "launcher/EditionLook.h"
#include "launcher/view/Panels.h"

namespace kirvane::launcher {

namespace {

// Names four mods at most, so that a long list can't crowd out the rest of the dialog: of seven,
// four are listed and the last line counts 3 more. An empty list leaves no card behind.
void buildUnresolvedPins(Column& column, const std::vector<CartStore::UnresolvedPin>& pins) {
  constexpr size_t MOST_PINS = 4;
  if (pins.empty()) return;
  column.card(
      [&](Column& card) {
        card.gap = card.kit.m.px(2);
        card.text(Font::strong,
                  pins.size() == 1 ? Strings::get("1 mod could only be pinned to this install:")
                                   : Strings::get("%d mods could only be pinned to this install:", pins.size()),
                  PAL::yellow);
        // The id stands in for a mod without a name.
        for (size_t index = 0; index < std::min(pins.size(), MOST_PINS); index++)
          card.text(
              Font::micro,
              Strings::get("%s - %s", pins[index].name.empty() ? pins[index].id : pins[index].name, pins[index].reason),
              PAL::detail, 2);
        if (pins.size() > MOST_PINS)
          card.line(Font::micro, Strings::get("...and %d more.", pins.size() - MOST_PINS), PAL::detail);
      },
      Card::warn, 10);
}

}  // namespace

void buildCartModal(View& view) {
  constexpr int MOST_ROWS = 8;
  Carts& carts = view.app.carts;
  const kit::Metrics& m = view.m;
  const std::string edition = carts.listedEdition;
  const std::vector<InstalledCart>& listed = carts.ensureCarts(edition);
  // An empty id stands for the game without a cart, and is highlighted when activeId is empty too.
  // The action copies the edition and the id, because these locals are gone once the dialog is
  // built; Carts belongs to the app and can be held by reference.
  const auto choice = [&](const std::string& key, std::string label, const std::string& id) {
    return Button{key, std::move(label), [&carts, edition, id] { carts.selectCart(edition, id); },
                  carts.activeId(edition) == id ? Kind::primary : Kind::ghost};
  };
  const auto body = [&](Column& column) {
    view.notices(column, Notices::CARTS);
    view.stack(column, {choice("cartpop-vanilla", GameVersion::info(edition)->displayName, "")});
    if (listed.empty())
      column.text(Font::small, Strings::get("No carts installed for this game yet."), PAL::muted, 2, Align::centre);
    // The edition is part of the key, so the lists of two games don't share one.
    view.paged(
        column, "cartpop-" + edition, std::ssize(listed), view.rowsInDialog(m.btnH, 200, MOST_ROWS), [&](int index) {
          const CartRecord& cart = listed[index].cart;
          const std::string key = "cartpop-id-" + cart.id;
          const Button exporter{key + "-export", Strings::get("Export"),
                                [&carts, id = cart.id] { carts.exportCart(id); }, Kind::accent};
          const Rect line = column.take(m.btnH);
          // Export gets the width its label needs, up to 35% of the line, and the cart's own
          // button takes what is left after the gap. On a line of 400 a long label is held to 140.
          const double width = std::min(view.widthOf(exporter), 0.35 * line.width);
          view.btn(
              {line.x, line.y, line.width - width - m.px(6), line.height},
              choice(key, Strings::get("%s - v%s - %s", cart.title, cart.version, Strings::get(cart.seal)), cart.id));
          view.btn({line.right() - width, line.y, width, line.height}, exporter);
        });
  };
  const auto foot = [&](Column& column) {
    // The label depends on whether there is a file picker, but the action is chooseCart either
    // way.
    view.sideBySide(column,
                    {{"cartpop-more", Strings::get(FilePicker::available() ? "Import a cart" : "Get more carts"),
                      [&carts] { carts.chooseCart(); }, Kind::accent},
                     view.closeButton("cartpop-close", [&carts] { carts.closeList(); })});
  };
  kit::dialog(view.kit, {"cartpop", 480, kit::titled(Strings::get("Custom Carts")), body, foot});
}

void buildCartSaveModal(View& view) {
  Carts& carts = view.app.carts;
  const Carts::SaveForm& form = carts.form();
  const auto body = [&](Column& column) {
    // Worked out from the title whenever the body is built, so the id shown keeps up with the
    // typing. A title that yields no id brings up the hint instead.
    const std::string game = gameLabel(form.edition), id = Carts::idFromTitle(form.text);
    column.text(Font::small,
                form.mods.size() == 1
                    ? Strings::get("This freezes the 1 mod enabled for %s into a cart.", game)
                    : Strings::get("This freezes the %d mods enabled for %s into a cart.", form.mods.size(), game),
                PAL::detail);
    // Without a focused text field there is no input line, though the id below is still made from
    // the form's own text.
    if (const auto& field = view.app.text.focused()) view.textField(column.take(view.m.btnH), *field, false);
    column.line(Font::micro,
                id.empty() ? Strings::get("Type a title - the cart id is built from it.")
                           : Strings::get("id %s - v%s - by %s", id, Carts::NEW_VERSION, form.author),
                PAL::muted);
    view.notice(column, {false, form.error});
    buildUnresolvedPins(column, form.unresolved);
    // "Those mods" are the ones on the card just above, so this text has to come after it.
    column.text(Font::small,
                Strings::get(form.publishable ? "Every mod is pinned to a release, so this cart can be shared."
                                              : "This cart can be saved and played here while those mods stay "
                                                "installed at these versions, and cannot be shared."),
                form.publishable ? PAL::green : PAL::yellow);
  };
  const auto foot = [&](Column& column) {
    view.sideBySide(
        column, {{"cartsave-cancel", Strings::get("Cancel"), [&carts] { carts.cancelCartSave(); }},
                 {"cartsave-ok", Strings::get("Save as cart"), [&carts] { carts.commitCartSave(); }, Kind::primary}});
    column.text(Font::micro, Strings::get("Enter to save - Esc to cancel"), PAL::muted, 2, Align::centre);
  };
  kit::dialog(view.kit, {"cartsave", 520, kit::titled(Strings::get("Save as cart")), body, foot});
}

}  // namespace kirvane::launcher
