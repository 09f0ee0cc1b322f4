/*
 * Builds what older mods get for `io`, `os`, `package`, `loadfile` and `dofile`. Most functions
 * are rows that standIns turns into a table, noting those with an advice before they run. File
 * handles are tables of closures around one shared FileBuffer, while the console streams can only
 * write. Where there is nothing real to offer, a fixed answer lets the mod carry on.
 */
#include "mods/legacy/LibraryShims.h"

#include <algorithm>
#include <cstdio>

#include "base/BoundForMods.h"
#include "base/CallSite.h"
#include "base/ModCode.h"
#include "base/Tables.h"
#include "base/text/Ascii.h"
#include "base/text/Format.h"
#include "mods/legacy/FileBuffer.h"
#include "mods/services/Lend.h"

namespace kirvane {

namespace {

constexpr const char *HANDLE_ADVICE = "the handle is backed by mod:read and this mod's private compat storage",
                     *SPAWN_ADVICE = "spawning a process is refused",
                     *LOADFILE_ADVICE = "the chunk is compiled into this mod's sandbox; prefer require or mod:read";
constexpr std::string_view HOME_LIKE[] = {
    "HOME", "APPDATA", "LOCALAPPDATA", "USERPROFILE", "XDG_DATA_HOME", "XDG_CONFIG_HOME", "TMPDIR", "TEMP", "TMP"};
constexpr int NO_SUCH_FILE_NUMBER = 2;

// Ignores its arguments. `giving({})` answers nil, and `giving(giving({}))` answers with an
// iterator that ends at once.
Function giving(const Value& answer) {
  return Function([answer](const Values&) { return Values{answer}; });
}

Table ioFile(FileBuffer opened) {
  // All functions of the handle act on this one buffer, which lives as long as one of them is
  // held.
  const auto buffer = std::make_shared<FileBuffer>(std::move(opened));
  const auto read = [buffer](const Values& given) {
    Values found;
    // Argument 0 is the handle. A bare `file:read()` has size 1, and the bound of 2 still makes
    // one pass; `file:read("n", "l")` has size 3 and gives two results.
    for (size_t at = 1; at < std::max<size_t>(given.size(), 2); at++) found.push_back(buffer->read(given[at]));
    return found;
  };
  const auto write = [buffer](const Values& given) {
    // Stops at the first piece that fails, when the earlier ones are already with the buffer.
    // Success gives the handle back, so that writes can be chained.
    for (size_t at = 1; at < given.size(); at++)
      if (const auto written = buffer->write(given[at].shown()); !written) return nothingBecause(written.message());
    return Values{given[0]};
  };
  const auto seek = [buffer](const Values& given) {
    const auto position = buffer->seek(given[1].text("cur"), given[2].finite());
    return position ? Values{*position} : nothingBecause(position.message());
  };
  const auto flush = [buffer](const Values& given) {
    const auto written = buffer->flush();
    return written ? Values{given[0]} : nothingBecause(written.message());
  };
  return Table::make(
      {{"read"_n, Function(read)},
       {"write"_n, Function(write)},
       {"seek"_n, Function(seek)},
       {"flush"_n, Function(flush)},
       {"lines"_n, Function([buffer](const Values& given) { return Values{piecesOf(buffer, given[1])}; })},
       {"close"_n, Function([buffer](const Values&) { return trueOrFalse(buffer->close()); })},
       {"setvbuf"_n, giving(true)}});
}

// (stream, ...)
Values writeToConsole(const Values& given) {
  for (size_t at = 1; at < given.size(); at++) {
    const std::string text = given[at].shown();
    std::fwrite(text.data(), 1, text.size(), stdout);
  }
  return {given[0]};
}

Table consoleStream() {
  return Table::make({{"write"_n, Function(writeToConsole)},
                      {"flush"_n, Function([](const Values& given) { return Values{given[0]}; })},
                      {"close"_n, giving(true)},
                      {"read"_n, giving({})},
                      {"lines"_n, giving(giving({}))},
                      {"seek"_n, giving(0)},
                      {"setvbuf"_n, giving(true)}});
}

Values ioOpen(const LegacyMod& mod, const Values& given) {
  // A missing mode counts as "r". A failure gives nil, the message and an error number, as Lua's
  // own `io.open` does, but the number is the same whatever the cause.
  auto buffer = FileBuffer::open(mod, given[0], given[1].text("r"));
  return buffer ? Values{ioFile(std::move(*buffer))} : Values{Value(), buffer.message(), NO_SUCH_FILE_NUMBER};
}

Values ioLines(const LegacyMod& mod, const Values& given) {
  // The row of `lines` has no advice, so noting is left to this function. A call without a path
  // goes unnoted and gets an empty iterator; one with a path is counted even if the file then
  // fails to open.
  if (given[0].absent()) return {giving({})};
  mod->note("io.lines", HANDLE_ADVICE);
  auto buffer = FileBuffer::open(mod, given[0], "r");
  // Here a failure is raised, since a `for` loop over the result could not deal with nil and a
  // message.
  if (!buffer) throw errorAtCaller(buffer.message());
  return {piecesOf(std::make_shared<FileBuffer>(std::move(*buffer)), given[1])};
}

Values ioClose(const LegacyMod&, const Values& given) {
  const Table file(given[0]);
  // The handle is not passed along, as the `close` of the tables made here ignores its arguments.
  // A table without such a function answers true.
  return file.look("close"_n).kind() == Kind::function ? file.call("close"_n, {}) : Values{true};
}

Values ioType(const LegacyMod&, const Values& given) {
  const Table file(given[0]);
  // Goes by the members alone, so a handle made here is still a "file" after it has been closed.
  return {file.look("read"_n).truthy() && file.look("close"_n).truthy() ? Value("file") : Value()};
}

Values ioPopen(const LegacyMod&, const Values&) {
  return nothingBecause(formatText("%s is not available to mods; %s", "io.popen", SPAWN_ADVICE));
}

Values ioTmpfile(const LegacyMod& mod, const Values&) {
  // Calls ioOpen directly and not through the row of `open`, so this use is not noted.
  return ioOpen(mod, {mod->files.virtualRoot() + "/io_tmpfile", "w+"});
}

constexpr StandIn IO_STAND_INS[] = {
    {"open", ioOpen, HANDLE_ADVICE},  {"lines", ioLines},     {"close", ioClose}, {"type", ioType},
    {"popen", ioPopen, SPAWN_ADVICE}, {"tmpfile", ioTmpfile},
};

Values osGetenv(const LegacyMod& mod, const Values& given) {
  // Names are compared in upper case: `home` gives the virtual root, while `PATH`, which is not in
  // the list, gives nil.
  return {std::ranges::count(HOME_LIKE, upperCase(given[0].text())) ? Value(mod->files.virtualRoot()) : Value()};
}

// `tmpname` and `setlocale` have no advice and so leave no trace in the report.
constexpr StandIn OS_STAND_INS[] = {
    {"getenv", osGetenv, "the environment is hidden; home-like names answer with this mod's virtual root"},
    {"remove", [](const LegacyMod& mod, const Values& given) { return trueOrNothing(mod->files.remove(given[0])); },
     "the delete lands in this mod's private compat storage"},
    {"rename",
     [](const LegacyMod& mod, const Values& given) { return trueOrNothing(mod->files.rename(given[0], given[1])); },
     "the move lands in this mod's private compat storage"},
    {"tmpname",
     [](const LegacyMod& mod, const Values&) { return Values{mod->files.virtualRoot() + "/tmp/os_tmpname"}; }},
    {"execute", answers<false>, "running a command is refused"},
    {"exit", answers<false>, "a mod cannot end the process; the call does nothing"},
    {"setlocale", [](const LegacyMod&, const Values&) { return Values{"C"}; }},
};

Values runFile(const LegacyMod& mod, const Values& given) {
  const Values chunk = mod->compileFile(given[0]);
  // `loadfile` hands nil and the reason to the mod, but `dofile` has no such result and raises the
  // reason.
  if (chunk[0].absent()) throw errorAtCaller(chunk[1].text());
  return ModCode::run(Function(chunk[0]), {});
}

// `dofile` is noted as `loadfile`, so one call of each makes a single entry with a count of 2.
constexpr StandIn LOADER_STAND_INS[] = {
    {"loadfile", [](const LegacyMod& mod, const Values& given) { return mod->compileFile(given[0]); }, LOADFILE_ADVICE},
    {"dofile", runFile, LOADFILE_ADVICE, "loadfile"},
};

}  // namespace

Table ioShim(const LegacyMod& mod) {
  const Table console = consoleStream();
  // A mod calls `io.write` without a stream, so the console is bound as the first argument, the
  // one that writeToConsole skips and returns. `stdout` and `stderr` are the same table, and both
  // write to the process's stdout.
  const Function theConsole = boundForMods(console, [](const Values& given) { return Values{given[0]}; });
  return with(standIns(mod, "io.", IO_STAND_INS), {{"read"_n, giving({})},
                                                   {"write"_n, boundForMods(console, writeToConsole)},
                                                   {"input"_n, theConsole},
                                                   {"output"_n, theConsole},
                                                   {"stdout"_n, console},
                                                   {"stderr"_n, console},
                                                   {"stdin"_n, consoleStream()}});
}

Table osShim(const LegacyMod& mod) {
  return standIns(mod, "os.", OS_STAND_INS);
}

Table packageShim(const LegacyMod& mod) {
  // These members exist, so reading them does not reach `__index`. Another one, such as
  // `package.searchpath`, is noted and gives nil.
  const Table package = Table::make({{"path"_n, ""},
                                     {"cpath"_n, ""},
                                     {"preload"_n, Table::make()},
                                     {"loaded"_n, Table::make()},
                                     {"loaders"_n, Table::make()}});
  return notingTheRest(package, mod, "package.",
                       "the module loader is sandboxed; use require for the supported engine modules");
}

Table chunkLoaders(const LegacyMod& mod) {
  return standIns(mod, "", LOADER_STAND_INS);
}

}  // namespace kirvane
