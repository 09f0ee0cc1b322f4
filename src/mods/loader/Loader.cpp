/*
 * Takes the mods of a boot from discovery to the merged dataset. load() runs once: it chooses the
 * mods, gates and validates them, runs their entries in the resolved order, checks map scripts,
 * drops what failed, merges and freezes. State lies in ModCommons, which the mods' API tables are
 * built on too. A mod whose entry throws is marked and rolled back while the others go on; other
 * exceptions during these steps end the load.
 */
#include "mods/loader/Loader.h"

#include "base/Logger.h"
#include "base/ModCode.h"
#include "base/text/Join.h"
#include "base/text/Json.h"
#include "core/Assets.h"
#include "core/Game.h"
#include "core/GameVersion.h"
#include "core/ProcessTrust.h"
#include "hooks/ModTag.h"
#include "hooks/Runtime.h"
#include "host/Files.h"
#include "mods/api/ModApi.h"
#include "mods/content/Builtins.h"
#include "mods/content/Schemas.h"
#include "mods/installed/BundledMods.h"
#include "mods/installed/LauncherMods.h"
#include "mods/loader/ContentMerge.h"
#include "mods/manifest/Manifest.h"
#include "save/CacheFs.h"
#include "save/CartInPlay.h"
#include "script/MapScripts.h"

namespace kirvane {

namespace {

constexpr const char* SCHEMA_EXPORT = "mod_option_schemas.json";

ModTarget targetOfBoot(std::optional<int> generation) {
  const EditionRecord& edition = GameVersion::active();
  // A tool may ask for another generation than the active edition's. The edition id is then left
  // empty, and the target stands for the generation alone.
  const int wanted = generation.value_or(edition.generation);
  return {wanted == edition.generation ? edition.id : "", wanted};
}

FileStore& filesWithPortableFolder() {
  // The result is dropped: the call is made for its effect, before the store is handed out.
  CacheFs::root();
  return Files::game();
}

}  // namespace

Loader::Loader(LoaderOptions options)
    : Object(type()), options_(std::move(options)), choices_(targetOfBoot(options_.generation)) {
  commons_ = std::make_shared<ModCommons>(options_.files ? *options_.files : filesWithPortableFolder(),
                                          targetOfBoot(options_.generation), options_.developer, options_.game);
  commons_->modOptions = choices_.modOptions();
  showFields();
}

// The buses may be a tool's, and outlive the session.
Loader::~Loader() {
  for (const auto& [id, mod] : roster().all()) {
    commons_->events->removeOwner(id);
    commons_->hooks->removeOwner(id);
  }
}

Loader* Loader::of(const Game& game) {
  return objectOf<Loader>(game.face().get("mods"_n));
}

int Loader::generation() const {
  return commons_->content.generation();
}
const ModTarget& Loader::target() const {
  return commons_->target;
}
const Roster& Loader::roster() const {
  return commons_->roster;
}
Table Loader::errors() const {
  return commons_->errors;
}
Registries& Loader::content() {
  return commons_->content;
}
EventBus& Loader::events() {
  return *commons_->events;
}
Table Loader::migrations() const {
  return commons_->migrations;
}

bool Loader::load(const Table& data) {
  // The flag is set before anything can fail, so a load that threw cannot be repeated on this
  // loader.
  if (std::exchange(begun_, true)) throw Error("mod loader may be initialized only once");
  ModCommons& commons = *commons_;
  commons.data = data;
  Builtins::install(commons.content, data);
  choose();
  Runtime::install(commons.events, commons.hooks, commons.errors);
  try {
    commons.roster.gateGeneration(choices_.forced());
    commons.roster.validate(commons.files);
    // Without a cart, all mods rank 0 and the cart has no say in the order.
    runEntries(commons.roster.resolve([&](const std::string& id) { return cart_ ? cart_->rank(id) : 0; }));
    validateScripts();
    // Has to come before the merge, or the dataset would get content of mods that have just failed
    // over their scripts.
    dropFailed();
    if (!data.absent()) merge(data);
  } catch (const std::exception&) {
    // The runtime was installed before the try block and would otherwise outlast the failed load.
    Runtime::reset();
    throw;
  }
  commons.content.freeze();
  ModTag::remember(commons.content.owners());
  settled_ = true;

  std::vector<ModFolder> folders;
  for (const ModRecord* mod : loaded_) {
    commons.services.runTransform(mod->manifest);
    folders.push_back({mod->id(), mod->manifest.path});
  }
  // The lambda owns a copy of the list and doesn't look at `loaded_` again.
  Assets::installLoader([folders] { return folders; });
  showFields();
  commons.events->emit("mods.loaded"_n, Table::make({{"loader"_n, face()}, {"data"_n, data}}));
  writeOptionSchemas();
  // A refused cart and a record that could not be placed also count as errors; what was only
  // logged as a warning does not.
  return commons.errors.length() == 0;
}

// The online restriction comes last, so that no pin brings back what it has switched off.
void Loader::choose() {
  Roster& roster = commons_->roster;
  if (!options_.files) LauncherMods::prepare();
  choices_.read();
  // Fills the roster, so the choices can be applied only after it.
  roster.discover(commons_->files);
  choices_.applyTo(roster);
  if (!CartInPlay().id().empty() && !safeMode()) applyCart();
  // In safe mode mayRun is false for each id, so this switches every mod off.
  for (auto& [id, mod] : roster.all())
    if (!mayRun(id)) mod.switchTo(false);
}

bool Loader::mayRun(const std::string& id) const {
  return !safeMode() && (!options_.reviewedOnly || BundledMods::shipped().isReviewedSource(id));
}

void Loader::applyCart() {
  const CartInPlay played;
  InstalledVersions installed;
  for (const auto& [id, mod] : roster().all()) installed[id] = mod.manifest.version;
  // Without a reader the cart counts as unreadable with an empty message, and the text that
  // planCart gives for a null cart is used below.
  const Result<PinnedMods> cart = options_.readCart ? options_.readCart(played.id()) : Failure{};
  cart_ = planCart(cart ? &*cart : nullptr, installed, played.sealBroken());
  // For a null cart planCart leaves the id empty, so it is filled in here.
  cart_->id = played.id();
  if (!cart)
    cart_->message = formatText("%s: %s", played.id(), cart.message().empty() ? cart_->message : cart.message());
  if (cart_->refused) {
    // The boot goes on, but this entry makes load() return false.
    errors().append(cart_->message);
    Logger::error("cart %s refused: %s", played.id(), cart_->message);
  } else if (!cart_->message.empty()) {
    Logger::warn("cart %s: %s", played.id(), cart_->message);
  }
  choices_.applyCart(commons_->roster, *cart_);
}

void Loader::runEntries(const std::vector<ModRecord*>& order) {
  for (ModRecord* mod : order) {
    // Asked anew at each turn, because dropFailed at the end of an earlier turn may have blocked
    // this mod over its dependency.
    if (!mod->active()) continue;
    Runtime::currentMod = mod->id();
    try {
      runEntry(mod->manifest);
      mod->state = ModState::loaded;
      // The steps after this can still throw. The mod is then marked as failed, and dropFailed
      // takes it off the list again.
      loaded_.push_back(mod);
      content().keepWhatIsLent(mod->id());
      checkLinkClaims(mod->manifest);
      Logger::info("loaded mod %s %s", mod->id(), mod->manifest.version);
    } catch (const std::exception& failure) {
      commons_->roster.fail(*mod, ModState::failed, failure.what());
    }
    // Stands after the catch, so that a failed entry doesn't leave its name behind for code that
    // runs later.
    Runtime::currentMod = {};
    if (mod->failed) dropFailed();
  }
}

Function Loader::compile(const ModManifest& manifest, const std::string& file) {
  // Comes before the loading, so that a chunk that fails to compile has marked the process as
  // well.
  if (!BundledMods::shipped().isReviewedSource(manifest.id)) ProcessTrust::markUnreviewedMod();
  const Result<Function> chunk = commons_->services.loadFile(manifest, manifest.path + "/" + file);
  if (!chunk) throw Error(chunk.message());
  ModCode::claim(*chunk, manifest.id);
  return *chunk;
}

void Loader::runEntry(const ModManifest& manifest) {
  const Function entry = compile(manifest, manifest.entry);
  const Table mod = makeModApi(commons_, manifest);
  // An entry may return a function, which is then called with the same table. The exports are
  // stored after both calls, so what either of them sets is included, and an entry that throws
  // stores none.
  if (const Function second(ModCode::run(entry, {mod})[0]); !second.absent()) ModCode::run(second, {mod});
  commons_->exports.set(manifest.id, mod.get("exports"_n));
}

void Loader::checkLinkClaims(const ModManifest& manifest) {
  // Only an explicit false is a claim; a manifest that leaves the field out is not checked. The
  // first registry with writes ends the search, so there is one warning at most.
  if (!manifest.raw.get("affects_link"_n).isFalse()) return;
  for (const char* name : Manifest::LINK_REGISTRIES)
    if (content()[name].hasWritesOf(manifest.id))
      return Logger::warn("[%s] declares affects_link = false but writes to %s", manifest.id, name);
}

// Only now are all verbs known.
void Loader::validateScripts() {
  const Registry &scripts = content()["map_scripts"], &verbs = content()["commands"];
  for (const std::string& mapId : scripts.writtenIds()) {
    for (const auto& [contribution, owner] : scripts.chain(mapId).contributions) {
      const auto findings =
          MapScripts::validateContribution(contribution, [&](const std::string& verb) { return verbs.has(verb); });
      if (findings.empty()) continue;
      const std::string reason = formatText("map_scripts %s: %s", mapId, joinedBy("; ", findings));
      // Failing a mod here only marks it. The dropFailed that follows in load() takes its content
      // back. isStrict is false for an owner that isn't in the roster, so `find` gives a record
      // here.
      if (isStrict(owner))
        commons_->roster.fail(*commons_->roster.find(owner), ModState::failed, reason);
      else
        Logger::warn("[%s] %s", owner, reason);
    }
  }
}

// Also those that ran before a dependency failed; and those that failed earlier once more, as others may have called
// what they left behind.
void Loader::dropFailed() {
  // Goes first, since it settles which mods are blocked, and both steps below go by that.
  commons_->roster.enforceDependencies();
  std::erase_if(loaded_, [](const ModRecord* mod) { return mod->failed; });
  for (const auto& [id, mod] : roster().all())
    if (mod.state == ModState::failed || mod.state == ModState::blockedDependency) commons_->rollback(id);
}

bool Loader::isStrict(const std::string& owner) {
  // The engine and owners that the roster doesn't know count as not strict.
  const ModRecord* mod = owner == Schemas::ENGINE ? nullptr : commons_->roster.find(owner);
  return mod && mod->manifest.strict();
}

void Loader::merge(const Table& data) {
  const auto report = [&](const ContentProblem& problem, bool asError) {
    const std::string line = formatText("%s: %s", problem.owner, problem.message);
    if (!asError) return Logger::warn("%s", line);
    errors().append(line);
    Logger::error("%s", line);
  };
  const auto ownerRecord = [&](const std::string& owner) {
    if (owner == Schemas::ENGINE) return Table::make();
    return Table::make({{"modId"_n, owner}, {"strict"_n, isStrict(owner) ? Value(true) : Value()}});
  };
  // A record that could not be placed is an error whoever wrote it. A dangling reference is one
  // only for a strict owner and a warning for others. The references are checked after the merge.
  for (const ContentProblem& unplaced : mergeContent(content(), data, ownerRecord)) report(unplaced, true);
  for (const ContentProblem& dangling : content().crossValidate()) report(dangling, isStrict(dangling.owner));
}

Table Loader::optionSchemaFor(const std::string& id) {
  const ModRecord* mod = commons_->roster.find(id);
  if (!mod) return {};
  Table schemas = commons_->optionSchemas;
  // The rows are made on first demand and kept, also for a mod that isn't loaded, as long as it
  // may run. If the code throws, nothing is kept and the next call tries again; the failure is
  // only logged and doesn't reach the errors.
  if (schemas.get(id).absent() && !mod->manifest.optionsSchema.empty() && mayRun(id)) {
    try {
      schemas.set(id, Table(ModCode::run(compile(mod->manifest, mod->manifest.optionsSchema), {})[0]));
    } catch (const std::exception& failure) {
      Logger::debug("[%s] no option rows: %s", id, failure.what());
    }
  }
  return schemas.table(id);
}

// For native shells, which show mods' settings and must not run their code.
void Loader::writeOptionSchemas() {
  Table schemas = Table::make();
  for (const ModRecord* mod : loaded_) schemas.set(mod->id(), optionSchemaFor(mod->id()));
  FileStore& files = SaveState::shared().files();
  // Without rows and without an earlier export there is nothing to do. An earlier export is
  // overwritten even by an empty list, or a shell would go on showing settings of mods that are
  // gone.
  if (schemas.empty() && !files.info(SCHEMA_EXPORT)) return;
  std::string text;
  try {
    text = Json::encode(Table::make({{"schema_version"_n, 1}, {"mods"_n, schemas}}));
  } catch (const Error& failure) {
    return Logger::warn("mod option schema export: failed to encode: %s", failure.what());
  }
  if (const Result<void> written = files.write(SCHEMA_EXPORT, text); !written)
    Logger::warn("mod option schema export: failed to write: %s", written.message());
}

Table Loader::liveOptions() const {
  return options_.game ? options_.game->options() : Table();
}

bool Loader::isCartEnforced() const {
  return cart_ && cart_->enforced();
}

Loader::Toggled Loader::setEnabled(const std::string& id, bool enabled) {
  ModRecord* mod = commons_->roster.find(id);
  // Until load() has finished, `settled_` is not set and the switch is refused.
  if (!mod || safeMode() || !settled_ || !choices_.mayBeSwitched(id)) return Toggled::refused;
  // Changes the record and the stored choice only: no entry is run and nothing is rolled back
  // here. If storing fails, the record keeps the new value, which the caller learns as
  // `thisBootOnly`.
  mod->enabled = enabled;
  return choices_.storeEnabled(id, enabled, liveOptions()) ? Toggled::stored : Toggled::thisBootOnly;
}

Loader::Toggled Loader::setGen2Forced(const std::string& id, bool forced) {
  // Unlike setEnabled, this doesn't wait for the end of load(), and an enforced cart refuses it
  // for all mods.
  if (!commons_->roster.find(id) || safeMode() || isCartEnforced()) return Toggled::refused;
  return choices_.storeForced(id, forced, liveOptions()) ? Toggled::stored : Toggled::thisBootOnly;
}

void Loader::adoptBuckets(Table modData, bool seed) {
  // Seeding has to precede the assignment, which replaces the old buckets. It fills gaps only:
  // with `a` and `b` held now and `b` in the new table, `a` is carried over and the new `b` stays.
  if (seed)
    for (const auto& [id, bucket] : commons_->modSave.entries())
      if (modData.get(id).absent()) modData.set(id, bucket);
  commons_->modSave = modData;
}

void Loader::releaseModInput() {
  commons_->input.releaseAll();
}

}  // namespace kirvane
