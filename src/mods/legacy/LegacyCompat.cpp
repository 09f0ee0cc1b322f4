#include "mods/legacy/LegacyCompat.h"

#include "base/CallSite.h"
#include "base/Merge.h"
#include "base/Tables.h"
#include "base/text/Format.h"
#include "mods/legacy/HostShims.h"
#include "mods/legacy/LibraryShims.h"
#include "mods/services/Lend.h"
#include "mods/vannor/HostCallbacks.h"

namespace kirvane {

namespace {

constexpr std::pair<const char*, const char*> REFUSED_CALLBACKS[] = {
    {"run", "vannor.run is the engine's fixed-step loop; use mod.hooks and mod.events"},
    {"errorhandler", "vannor.errorhandler is how a crash reaches the player; use mod.events"},
};

bool assignCallback(LegacyContext& mod, const Value& key, const Value& value) {
  const std::string call = "vannor." + key.shown() + " assignment";
  for (const auto& [name, refusal] : REFUSED_CALLBACKS) {
    if (!key.is(name)) continue;
    // Noted before the throw, so that a refused assignment is in the report as well.
    mod.note(call, refusal);
    throw errorAtCaller(formatText("[%s] %s", mod.modId, refusal));
  }
  // False means that the assignment wasn't handled here. Nil passes this check, so a mod can also
  // take its callback away.
  if (!HostCallbacks::isOne(key) || (!value.absent() && value.kind() != Kind::function)) return false;
  mod.note(
      call,
      "the callback lands on the real vannor table the way it did before the sandbox; prefer mod.hooks and mod.events");
  HostCallbacks::set(mod.modId, key, Function(value));
  return true;
}

// Looks into `modules` at the time of the call, as the constructor fills it only after this hook
// is handed over.
Value legacyModule(LegacyContext& mod, const Value& name) {
  const Value module = name.kind() == Kind::text ? mod.modules.get(name) : Value();
  if (!module.absent())
    mod.note("require(\"" + name.text() + "\")", "it now answers with the compat stand-in, not the real module");
  return module;
}

}  // namespace

LegacyCompat::LegacyCompat(Sandbox::Options options, LegacyFiles files)
    : context_(std::make_shared<LegacyContext>(options.modId, std::move(files))) {
  // Weak, since the context holds the environment, which can hold these hooks: with a strong
  // pointer the context would never be freed.
  const std::weak_ptr lent = context_;
  const Table services = hostShims(context_), io = ioShim(context_);
  options.compat = {
      services, [lent](const Value& key, const Value& value) { return assignCallback(*stillLoaded(lent), key, value); },
      [lent](const Value& name) { return legacyModule(*stillLoaded(lent), name); }};
  context_->env = with(Sandbox::envFor(options), {{"io"_n, io}, {"package"_n, packageShim(context_)}});
  Merge::layOver(env(), chunkLoaders(context_));
  const Table os = env().table("os"_n);
  Merge::layOver(os, osShim(context_));
  // These are the tables that the mod also sees as globals, so what it gets from require("os") is
  // its own `os`, shims included.
  context_->modules = Table::make({{"io"_n, io}, {"os"_n, os}});
  // The entry "filesystem" is found as "vannor.filesystem", the name that a mod passes to require.
  for (const auto& [name, service] : services.entries()) context_->modules.set(Value("vannor." + name.text()), service);
}

Table LegacyCompat::report() const {
  Table rows = Table::make();
  for (const auto& [call, advice, count] : context_->calls)
    rows.append(Table::make({{"call"_n, call}, {"advice"_n, advice}, {"count"_n, count}}));
  return rows;
}

}  // namespace kirvane
