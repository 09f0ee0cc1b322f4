/*
 * Keeps the installed carts of each edition and the one picked as active, and derives save slot
 * scope and mod plan from that pick. refreshCarts rebuilds the lists from CartStore and drops
 * picks whose cart is gone, so the other lookups can count on a picked edition having a list.
 * Imports, downloads and the save form all end in a CartStore install followed by a refresh. One
 * plan is cached, and it is worked out again when the active cart, the seal or the change count
 * differs. The save form is open for as long as its edition is set.
 */
#include "launcher/mods/Carts.h"

#include "base/FreeName.h"
#include "base/text/Ascii.h"
#include "base/text/Semver.h"
#include "core/Strings.h"
#include "host/system/FilePicker.h"
#include "launcher/EditionLook.h"
#include "mods/installed/LauncherMods.h"
#include "save/PersistenceRoot.h"
#include "sync/SyncState.h"

namespace kirvane::launcher {

namespace {

constexpr Name ACTIVE_CART{"activeCart"};

const CartRecord* cartById(const std::vector<InstalledCart>& carts, const std::string& id) {
  const auto found = std::ranges::find_if(carts, [&](const InstalledCart& one) { return one.cart.id == id; });
  return found == carts.end() ? nullptr : &found->cart;
}

}  // namespace

// The first call lists the carts of all editions at once. The reference lasts until the next
// refreshCarts, which clears the map.
const std::vector<InstalledCart>& Carts::ensureCarts(const std::string& edition) {
  if (!carts_.contains(edition)) refreshCarts();
  return carts_[edition];
}

void Carts::refreshCarts() {
  carts_.clear();
  // Gives an edition without carts an empty list. Without it ensureCarts would not find the
  // edition and would refresh again.
  for (const EditionRecord& edition : GameVersion::all()) carts_[edition.id];
  for (const InstalledCart& installed : CartStore().list()) carts_[installed.cart.base].push_back(installed);
  // Has to come after the lists are filled: with empty lists it would drop all the picks.
  std::erase_if(activeCart_, [&](const auto& active) { return !cartById(carts_[active.first], active.second); });
  revision_++;
  uses_.modChanges.note();
}

std::string Carts::activeId(const std::string& edition) const {
  const auto found = activeCart_.find(edition);
  return found == activeCart_.end() ? "" : found->second;
}

// at() finds a list because selectCart calls ensureCarts before it stores a pick, and refreshCarts
// keeps the two maps in step. The pointer goes into carts_, so it must not be kept across a
// refresh.
const CartRecord* Carts::activeCartRow(const std::string& edition) const {
  return activeCart_.contains(edition) ? cartById(carts_.at(edition), activeId(edition)) : nullptr;
}

// A cart has a scope of its own, so its slots are listed apart from those of the base game, whose
// scope is the edition's id.
std::string Carts::slotScope(const std::string& edition) const {
  return activeCart_.contains(edition) ? SaveScope::cart(activeId(edition)).key() : edition;
}

// An empty id goes back to the base game. An id that is not installed leaves the pick as it was.
// Pass a copy of listedEdition, not the member itself, as closeList empties it before edition is
// read.
void Carts::selectCart(const std::string& edition, const std::string& id) {
  closeList();
  uses_.notices.end(Notices::CART_FILL);
  if (id.empty())
    activeCart_.erase(edition);
  else if (cartById(ensureCarts(edition), id))
    activeCart_[edition] = id;
  uses_.modChanges.note();
  uses_.slots.forgetAll();
  // slotScope is asked after the pick has changed, so this is the page of the scope being entered,
  // not of the one being left.
  uses_.pages.erase("slots-" + slotScope(edition));
}

// Goes through selectCart, so a stored id whose cart has since been removed is passed over and the
// edition stays on the base game.
void Carts::restoreActiveCarts(const Options& options) {
  for (const EditionRecord& edition : GameVersion::all())
    if (const std::string id = options.table(ACTIVE_CART).get(edition.id).text(); !id.empty())
      selectCart(edition.id, id);
}

void Carts::storeActiveCarts(Options options) const {
  // Emptied first because activeCart_ has no entry for an edition on the base game, whose old id
  // would otherwise stay in the table.
  options.set(ACTIVE_CART, {});
  for (const auto& [edition, id] : activeCart_) options.ensure(ACTIVE_CART).set(edition, id);
}

const SlotListing* Carts::sealSlot(const std::string& edition) {
  const SaveSlots::List& list = uses_.slots.of(slotScope(edition));
  return list.find(list.active);
}

CartReport Carts::planFor(const std::string& id, bool broken) {
  const auto installed = CartStore().get(id);
  // A cart that is not installed is planned as null. The report still gets the id, and the id as
  // its title if none was filled in, so that messages have something to call it.
  CartReport report = planCart(installed ? &installed->cart : nullptr, LauncherMods::installedVersions(), broken);
  report.id = id;
  if (report.title.empty()) report.title = id;
  return report;
}

// Works the plan out again in three cases: the cached one is for another cart, the active slot's
// seal differs, or a change was noted since. The pointer is to the one cached plan, so asking for
// another edition's cart overwrites what it points to.
const CartReport* Carts::ensurePlan(const std::string& edition) {
  if (!activeCart_.contains(edition)) return nullptr;
  // Comes before sealSlot, which looks in the slot list that this call makes ready.
  uses_.slots.ensureSlots(slotScope(edition));
  const bool broken = sealSlot(edition) && sealSlot(edition)->sealBroken;
  if (!cartPlan(edition) || plan_->broken != broken || planAsOf_ != uses_.modChanges.count) {
    planAsOf_ = uses_.modChanges.count;
    plan_ = planFor(activeId(edition), broken);
    plan_->broken = broken;
  }
  return &*plan_;
}

// Compares ids only, so it may return a plan older than the latest change. Back on the base game
// activeId is empty and matches no plan, as selectCart never stores an empty id.
const CartReport* Carts::cartPlan(const std::string& edition) const {
  return plan_ && plan_->id == activeId(edition) ? &*plan_ : nullptr;
}

ActionQueue::Target Carts::sealTarget(const std::string& edition) {
  return {"seal", sealSlot(edition) ? sealSlot(edition)->id : "", slotScope(edition)};
}

void Carts::breakCartSeal(const std::string& edition) {
  if (!activeCart_.contains(edition)) return;
  const std::string scope = slotScope(edition);
  // The seal is marked on a slot, not on the cart, so one is made when the scope has none.
  if (!sealSlot(edition)) uses_.slots.newSlot(scope);
  if (!sealSlot(edition)) return;  // none could be made, and the slot card says why
  uses_.slots.markSealBroken(scope);
  // The mod rows are listed again when the change count moves, and they hold whether a pin can be
  // toggled.
  uses_.modChanges.note();
}

void Carts::openList(const std::string& edition) {
  refreshCarts();  // files may have been dropped into the folder
  uses_.notices.end(Notices::CARTS);
  listedEdition = edition;
}

void Carts::closeList() {
  uses_.notices.end(Notices::CARTS);
  listedEdition.clear();
}

void Carts::chooseCart() {
  FilePicker::available() ? uses_.picks.choose({Picks::Kind::cart}) : tellWhereToDrop();
}

void Carts::tellWhereToDrop() {
  // Made before it is named, so the player finds the folder there. A failure is ignored and the
  // path is told all the same.
  static_cast<void>(Files::game().createFolder(CartManifest::DIR));
  tell({true, Strings::get("Drop .dvlcart files in %s, then reopen this list.",
                           Files::game().saveFolder() + "/" + CartManifest::DIR)});
}

// The list is where it is told.
void Carts::importCart(const PickedFile::Held& file) {
  // Comes before the first notice, because openList ends those already in the list.
  if (listedEdition.empty()) openList(uses_.tabs.game().id);
  const auto text = FilePicker::read(file->path);
  if (!text) return tell({false, Strings::get("Could not read %s", FilePicker::basename(file->path))});
  // Takes its own copy of file, since install may call this much later, once the player has
  // answered a question.
  install(*text, [this, file](const Result<InstalledCart>& installed) {
    if (!installed)
      return tell({false, file->named(Strings::get("That cart could not be imported: %s", installed.message()))});
    const CartRecord& cart = installed->cart;
    // Moves the list to the cart's own edition, which may not be the one it was opened for. A game
    // that isn't offered leaves it where it is.
    if (uses_.games.offers(GameVersion::info(cart.base))) listedEdition = cart.base;
    tell({true, Strings::get("Imported %s. It is in this list now.", cart.title)});
  });
}

// Undecodable text, a new id and an older version go straight to CartStore, and end gets its
// result. For the same or a newer version, another base is refused, the same author replaces
// without asking, and another author needs a yes.
void Carts::install(const std::string& text, InstallEnd end) {
  // Refreshes before end runs, so whatever end shows is drawn from the new lists. This happens on
  // failure too.
  const auto conclude = [this, end = std::move(end)](const Result<InstalledCart>& installed) {
    refreshCarts();
    end(installed);
  };
  // Copies the text and the end, as the question may run it after install has returned.
  const Action replace = [text, conclude] { conclude(CartStore().install(text)); };
  const Result<CartRecord> cart = CartManifest::decode(text);
  // A decoding failure is passed on as a failed lookup, so one test below covers both. Past that
  // test, cart and mine are both there. With 1.2.0 installed, a file at 1.1.0 leaves there too.
  const Result<InstalledCart> mine = cart ? CartStore().get(cart->id) : cart.failure();
  if (!mine || Semver::compare(cart->version, mine->cart.version) == -1) return replace();  // which may fail
  if (mine->cart.base != cart->base)
    return conclude(Failure{
        Strings::get("it has the id of %s, which is a cart for %s", mine->cart.title, gameLabel(mine->cart.base))});
  if (mine->cart.author == cart->author) return replace();
  const auto line = [](const char* whose, const CartRecord& one) {
    return Strings::get(whose, Strings::get("%s v%s by %s", one.title, one.version, one.author));
  };
  uses_.questions.ask({Strings::get("Replace your cart?"),
                       {line("Yours: %s", mine->cart), line("This one: %s", *cart),
                        Strings::get("The save slots of yours go along with it.")},
                       Strings::get("Replace"),
                       replace});
}

void Carts::exportCart(const std::string& id) {
  const auto text = CartStore().export_(id);
  if (!text) return tell({false, text.message()});
  const std::string saveFolder = Files::game().saveFolder();
  // The app's own copy is written first on all platforms. The name and path told below come from
  // the result, not from id, so they are those of the file that was written.
  const auto written = writeBeside(persistenceFs(), "exports/carts/" + id + CartManifest::EXT, *text);
  if (!written) return tell({false, Strings::get("Could not write the export: %s", written.message())});
  const std::string name = FilePicker::basename(*written), path = persistenceFolder() + "/" + *written;
  const auto exported = [this] { tell({true, Strings::get("Cart exported.")}); };
  // saveAs is called while this notice is being built, and only on mobile. If it can't start, the
  // notice falls back to the copy already written; if it does, exported tells the end.
  tell({true, uses_.traits.isNX
                  ? Strings::get("Exported to %s\nDBI MTP → 1: SD Card/%sexports/carts/", path, mtpHintPath(saveFolder))
              : !uses_.traits.mobile                      ? Strings::get("Exported to %s", path)
              : uses_.picks.saveAs(name, *text, exported) ? Strings::get("Pick where to save %s...", name)
                                                          : Strings::get("Exported inside the app folder: %s", path)});
}

// Runs of other characters become one underscore: "Ma's  Cart!" gives "ma_s_cart_", then
// "ma_s_cart". "!!!" comes out empty, which saveForm refuses.
std::string Carts::idFromTitle(const std::string& title) {
  std::string id;
  for (const char c : lowerCase(title))
    if (isLetter(c) || isDigit(c))
      id += c;
    else if (!id.ends_with('_'))
      id += '_';
  // Cut before the end is trimmed, as the cut itself may leave an underscore last.
  id = id.substr(0, CartManifest::MAX_ID);
  if (id.ends_with('_')) id.pop_back();
  return id.starts_with('_') ? id.substr(1) : id;
}

// Besides returning the cart, leaves the unresolved pins and whether it can be published on the
// form. When capturing fails, those two keep their former values.
Result<CartRecord> Carts::capture(const std::string& id, const std::string& title) {
  const kit::Rgb color = form_.edition == "belmire" ? kit::PAL::green : cartColor(form_.edition);
  const Table identity = Table::make({{"id"_n, id},
                                      {"title"_n, title},
                                      {"version"_n, NEW_VERSION},
                                      {"author"_n, form_.author},
                                      {"base"_n, form_.edition},
                                      {"shell"_n, formatText("#%02x%02x%02x", color.red, color.green, color.blue)},
                                      {"seal"_n, PinnedMods::SEALED}});
  const auto captured = CartStore::capture(identity, form_.mods, form_.modOptions);
  if (!captured) return captured.failure();
  form_.unresolved = captured->unresolved;
  form_.publishable = static_cast<bool>(CartManifest::publishable(captured->cart));
  return captured->cart;
}

void Carts::beginCartSave(const std::string& edition) {
  const std::string device = SyncState::sanitize(OptionsFile().load().get(SyncState::KEY)).deviceLabel;
  form_ = {.edition = edition,
           .author = trimmed(device).empty() ? "Unknown" : device,
           .modOptions = LauncherMods::modOptions()};
  // Disabled mods are taken along with their state. A mod is left out only when it is known not to
  // target this edition.
  for (const LauncherModRow& row : LauncherMods::list(edition))
    if (row.targetsHere != false)
      form_.mods.push_back(
          {row.manifest.id, row.manifest.name, row.manifest.version, row.enabled, row.manifest.github});
  // A trial run under a placeholder id, so that the form can show problems before a title is
  // typed. Nothing is installed by it.
  form_.error = capture("preview", "Preview").message();
  // The field edits form_.text through a pointer and its callbacks hold this, so the Carts object
  // must stay where it is while the field has focus.
  uses_.text.focus({.key = "cartsave-field",
                    .title = Strings::get("Cart title"),
                    .text = &form_.text,
                    .cap = CartManifest::MAX_TITLE,
                    .onChange = [this] { form_.error.clear(); },
                    .onEnter = [this] { commitCartSave(); },
                    .onEscape = [this] { cancelCartSave(); }});
}

// Emptying the edition is what closes the form: commitCartSave does nothing after that.
void Carts::cancelCartSave() {
  form_ = {};
  uses_.text.blur();
}

Result<void> Carts::saveForm() {
  const std::string title(trimmed(form_.text)), id = idFromTitle(title);
  if (title.empty()) return Failure{Strings::get("Type a title for this cart.")};
  if (id.empty()) return Failure{Strings::get("That title has no letters or numbers to build an id from.")};
  // Unlike an import, a save never replaces a cart. "My Cart" and "my-cart" both give my_cart, so
  // the second is refused.
  if (const auto taken = CartStore().get(id))
    return Failure{Strings::get("%s already uses the id %s. Pick a different title.", taken->cart.title, id)};
  const auto cart = capture(id, title);
  if (!cart) return cart.failure();
  if (const auto installed = CartStore().install(CartManifest::encode(*cart)); !installed) return installed.failure();
  // Refreshes, so the new cart is listed, and ends old notices, so the success has to be told
  // after it.
  openList(form_.edition);
  tell({true, Strings::get("Saved %s. It is in this list now.", title)});
  return {};
}

// On failure the form stays open with its text and the reason. On success the whole form is
// cleared.
void Carts::commitCartSave() {
  if (form_.edition.empty()) return;
  const Result<void> saved = saveForm();
  form_.error = saved.message();
  if (saved) cancelCartSave();
}

}  // namespace kirvane::launcher
