/*
 * Turns a compile Error into a Failure, and gives code without globals an empty table of its own.
 */
#include "base/ModSource.h"

namespace kirvane {

Result<Function> compileModSource(std::string_view source, const std::string& name, const Table& globals,
                                  const std::string& bytecodeMessage) {
  // Lua reads a chunk that starts with the escape byte as bytecode.
  if (source.starts_with('\x1b')) return Failure{name + ": " + bytecodeMessage};
  try {
    return Function::compile(source, name, globals.absent() ? Table::make() : globals);
  } catch (const Error& error) {
    return Failure{error.what()};
  }
}

}  // namespace kirvane
