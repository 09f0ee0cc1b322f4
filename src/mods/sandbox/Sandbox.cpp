#include "mods/sandbox/Sandbox.h"

#include <algorithm>
#include <span>

#include "base/BoundForMods.h"
#include "base/CallSite.h"
#include "base/HostObject.h"
#include "base/Merge.h"
#include "base/Method.h"
#include "base/ModCode.h"
#include "base/ModSource.h"
#include "base/Tables.h"
#include "base/text/Format.h"
#include "mods/gen2/Gen2Compat.h"
#include "mods/sandbox/EngineModules.h"
#include "mods/sandbox/ModulePolicy.h"
#include "mods/vannor/Vannor.h"
#include "script/Commands.h"

// Whatever mods can write to is handed to our functions by `boundTo`. Held from C++, it would keep the whole
// environment alive after the session.

namespace kirvane {

namespace {

using NameList = std::span<const char* const>;

constexpr const char* PURE_FUNCTIONS[] = {"ipairs",   "pairs",  "next",  "select", "type",  "tostring",
                                          "tonumber", "assert", "error", "pcall",  "unpack"};
constexpr const char* PURE_LIBRARIES[] = {"math", "string", "table"};
constexpr const char* FURTHER_FUNCTIONS[] = {"xpcall",       "rawequal", "rawget",         "rawset",  "rawlen",
                                             "setmetatable", "print",    "collectgarbage", "_VERSION"};
constexpr const char* FURTHER_LIBRARIES[] = {"coroutine", "bit"};
constexpr const char* SAFE_OS[] = {"time", "date", "clock", "difftime"};
constexpr const char* SAFE_JIT[] = {"on", "off", "flush", "status", "version", "version_num", "os", "arch"};

struct BlockedService {
  const char *name, *advice;
};
constexpr BlockedService BLOCKED_VANNOR[] = {
    {"filesystem", ", use mod.storage, mod:read and mod:list"},
    {"thread", ", use mod.job for background compute or mod.fetch for background HTTP"},
    {"system", ", use mod.device:powerInfo() for battery information, mod.steps for the step bridge"},
    {"event", ""},
};

// Values are taken over as they are. That suits functions and plain values; a library table picked
// this way would be shared between mods, hence `copyLibraries`.
Table picked(const Table& from, NameList names, Table into = Table::make()) {
  for (const Value name : names) into.set(name, from.get(name));
  return into;
}

// A mod that replaces `string.format` changes only its own `string` table. The functions inside
// are still the shared ones.
void copyLibraries(Table env, NameList names) {
  for (const Value name : names) env.set(name, Merge::shallowCopy(globalNames().table(name)));
}

// The copy is all that keeps mods from the classes of the engine's objects.
Values safeGetmetatable(const Values& given) {
  if (given[0].kind() != Kind::table || objectOf<HostObject>(given[0]))
    throw errorAtCaller("mods may inspect metatables only on Lua tables");
  // As in Lua, a `__metatable` field answers in place of the metatable itself.
  const Table meta = Table(given[0]).meta();
  const Value protecting = meta.get("__metatable"_n);
  return {Merge::deepCopy(protecting.absent() ? meta : protecting)};
}

// Absent when a piece is no text.
Value joinedPieces(const Function& reader) {
  std::string text;
  for (;;) {
    // Follows Lua's `load`: the reader is called until it gives nothing or an empty string.
    // Numbers count as text, so the pieces "x=", 1 and "" give "x=1".
    const Value piece = ModCode::run(reader, {})[0];
    if (piece.absent() || piece.is("")) return text;
    if (piece.kind() != Kind::text && piece.kind() != Kind::number) return {};
    text += piece.shown();
  }
}

// (environment, chunk, name)
Values sandboxedLoad(const Values& given) {
  const Value source = given[1].kind() == Kind::function ? joinedPieces(Function(given[1])) : given[1];
  if (source.kind() != Kind::text) return {Value(), "load expects a string or reader"};
  // The environment is the one bound to the function, not an argument of the mod's, so a loaded
  // chunk sees the same globals as the mod. Failures come back as nil and a message instead of
  // being raised.
  const auto chunk = Sandbox::compile(source.text(), given[2].text("=(load)"), Table(given[0]));
  return chunk ? Values{*chunk} : Values{Value(), chunk.message()};
}

// Who may have which module.
struct ModuleGate {
  std::string modId;
  bool mayUseNetwork;
  std::function<void(const std::string&)> session;
  std::vector<std::string> reviewed;

  // Both sides go through `policyName`, so the list may use any spelling.
  bool isReviewed(const Value& name) const { return std::ranges::count(reviewed, policyName(name.text()), policyName); }
  // Raises unless the mod may have it. True for a private one.
  bool admit(const Value& name) const {
    // The denial is worked out even for a reviewed module, because it becomes the result: true
    // tells `sandboxedRequire` to hand the module over uncopied. `session` hears only of modules
    // that got past the refusal, and may still raise.
    const auto denial = moduleDenial(name, mayUseNetwork);
    if (denial && !isReviewed(name)) throw errorAtCaller(formatText("[%s] %s", modId, *denial));
    if (session) session(name.text());
    return denial.has_value();
  }
  Table facade(const std::string& name) const {
    return gen2::Gen2Compat::isBound() ? gen2::Gen2Compat::resolve(name, modId) : Table();
  }
  Table find(const std::string& name) const {
    // Names asked of the compat module pass through `admit` again, so it is no way around the
    // policy. The gate is captured by value because the function outlives this call.
    if (policyName(name) == policyName(gen2::Gen2Compat::MODULE))
      return gen2::Gen2Compat::face(
          [gate = *this](const std::string& served) { return gate.admit(served), gate.facade(served); });
    // The facade comes before the engine's own module, so where it has an answer that one wins.
    // The first generations' verbs are tried last, and only while `Gen2Compat` is bound.
    Table module = facade(name);
    if (module.absent()) module = EngineModules::find(name);
    if (module.absent() && gen2::Gen2Compat::isBound() && policyName(name) == policyName(FIRST_GENERATIONS_VERBS))
      module = Merge::shallowCopy(Commands::table());
    if (module.absent()) throw Error(formatText("module '%s' not found", name));
    return module;
  }
};

Function sandboxedRequire(const Sandbox::Options& options) {
  const ModuleGate gate{options.modId, options.mayUseNetwork, options.gate, options.reviewedModules};
  // The empty table is this environment's store of modules and arrives as `given[0]`. What a mod
  // changes in a copied module is there at its next `require`, but not in another environment.
  return boundForMods(Table::make(), [gate, standIn = options.compat.module](const Values& given) {
    Table copies(given[0]);
    const Value& name = given[1];
    if (const Value module = standIn ? standIn(name) : Value(); !module.absent()) return Values{module};
    // With the canonical name as key, "src.core.Logger" and "src/core/logger" yield the same
    // table.
    const Value key = policyName(name.text());
    // `admit` runs before `find`, and a refusal stores nothing, so the next `require` of that name
    // is checked anew. Once stored, a module no longer passes the gate.
    if (copies.get(key).absent())
      copies.set(key, gate.admit(name) ? gate.find(name.text()) : Merge::deepCopy(gate.find(name.text())));
    return Values{copies.get(key)};
  });
}

// Stays empty, so that every write is seen. Mods read a service in every frame: once it is made, that runs no code of
// ours.
Table vannorFacade(Value (*member)(const Value& key), const Sandbox::Compat& compat) {
  // A read goes from the empty facade to `services`, and to `read` only when `services` lacks the
  // key. A service given by `compat.vannor` therefore answers even under a blocked name such as
  // "thread".
  const Function read([member](const Values& given) {
    const Value& key = given[1];
    for (const auto& [name, advice] : BLOCKED_VANNOR)
      if (key.is(name)) throw errorAtCaller(formatText("vannor.%s is not available to mods%s", name, advice));
    const Value found = member(key);
    // `given[0]` is `services`, where the lookup missed, not the facade; storing there leaves the
    // facade empty. Only tables are kept, so other values are asked for at each read.
    if (found.kind() == Kind::table) Table(given[0]).set(key, found);
    return Values{found};
  });
  // Without `assign`, or when it returns false, the write raises.
  const Function write([assign = compat.assign](const Values& given) {
    if (assign && assign(given[1], given[2])) return Values{};
    throw errorAtCaller(formatText("mods cannot assign vannor.%s", given[1]));
  });
  // Copied because found services are stored in it and it gets a metatable; the caller's table
  // should have neither.
  Table services = Merge::shallowCopy(compat.vannor), facade = Table::make();
  services.meta(Table::make({{"__index"_n, read}}));
  facade.meta(Table::make({{"__index"_n, services}, {"__newindex"_n, write}}));
  return facade;
}

Table baseGlobals() {
  const Table globals = globalNames(), env = picked(globals, FURTHER_FUNCTIONS, Sandbox::pureEnv());
  copyLibraries(env, FURTHER_LIBRARIES);
  // Bound to `env` itself, which is also `_G`, and served under both names of the function.
  const Function load = boundForMods(env, sandboxedLoad);
  return with(env, {{"os"_n, picked(globals.table("os"_n), SAFE_OS)},
                    {"jit"_n, picked(globals.table("jit"_n), SAFE_JIT)},
                    {"getmetatable"_n, Function(safeGetmetatable)},
                    {"load"_n, load},
                    {"loadstring"_n, load},
                    {"_G"_n, env}});
}

}  // namespace

// Makes new tables at each call, so two mods share none of them. It holds no `load`, `require`,
// `vannor` or metatable functions.
Table Sandbox::pureEnv() {
  const Table env = picked(globalNames(), PURE_FUNCTIONS);
  copyLibraries(env, PURE_LIBRARIES);
  return env;
}

Table Sandbox::envFor(const Options& options) {
  return with(baseGlobals(),
              {{"vannor"_n, vannorFacade(Vannor::member, options.compat)}, {"require"_n, sandboxedRequire(options)}});
}

// The empty `Compat` brings no services and no `assign`, so writes to `vannor` raise. `require`
// raises for whatever name it is given.
Table Sandbox::jobEnv(const std::string& modId) {
  const Function refuse([modId](const Values& given) -> Values {
    throw errorAtCaller(formatText(
        "[%s] require(%q) is not available inside a background job; a job takes plain data and returns plain data",
        modId, given[0].shown()));
  });
  return with(baseGlobals(), {{"vannor"_n, vannorFacade(Vannor::memberInJob, {})}, {"require"_n, refuse}});
}

Result<Function> Sandbox::compile(std::string_view source, const std::string& chunkName, const Table& env) {
  return compileModSource(source, chunkName, env, "mods must ship Lua source, not bytecode");
}

Result<Function> Sandbox::loadFile(FileStore& files, const std::string& path, const Table& env) {
  const auto source = files.read(path);
  if (!source) return source.failure();
  // Lua takes a chunk name that starts with "@" as a file name, so error messages show the path.
  return compile(*source, "@" + path, env);
}

}  // namespace kirvane
