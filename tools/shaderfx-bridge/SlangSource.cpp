#include "SlangSource.h"

#include <algorithm>

namespace bridge {

SlangSource::SlangSource(const Path& path) {
  SourceReader reader;
  read(path, reader);
}

// The other stage gets an empty line, so that the compiler's line numbers hold for both.
void SlangSource::append(std::string_view line) {
  vertex.append(inVertex_ ? line : "") += '\n';
  fragment.append(inFragment_ ? line : "") += '\n';
}

// The format includes files before anything else is looked at: inside a comment or a condition as well.
void SlangSource::read(const Path& path, SourceReader& reader) {
  reader.eachLine(path, [&](const std::string_view line) {
    std::string_view rest = line;
    const bool pragma = takeWord(rest, "#pragma"), optional = pragma && takeWord(rest, "include_optional");
    if (pragma && !optional) return append(takePragma(rest) ? "" : line);
    if (!optional && !takeWord(rest, "#include")) return append(line);
    const auto named = takeQuoted(rest);
    if (!named) throw Refusal(path.string() + " includes no file in quotes: " + std::string(line));
    if (!optional || std::filesystem::exists(beside(path, *named))) read(beside(path, *named), reader);
  });
}

bool SlangSource::takePragma(std::string_view line) {
  if (takeWord(line, "stage")) {
    const std::string stage = takeBare(line);
    inVertex_ = stage == "vertex";
    inFragment_ = stage == "fragment";
    if (!inVertex_ && !inFragment_) throw Refusal("there is no stage " + stage);
  } else if (takeWord(line, "name")) {
    name = takeBare(line);
  } else if (takeWord(line, "format")) {
    format = takeBare(line);
  } else if (takeWord(line, "parameter")) {
    addParameter(line);
  } else {
    return false;
  }
  return true;
}

void SlangSource::addParameter(std::string_view line) {
  constexpr double USUAL_STEPS = 10;
  const std::string id = takeBare(line);
  const auto description = takeQuoted(line);
  const auto initial = takeNumber(line), minimum = takeNumber(line), maximum = takeNumber(line);
  if (!description || !initial || !minimum || !maximum) throw Refusal("the parameter " + id + " is incomplete");
  if (std::ranges::count(parameters, id, &Parameter::id)) return;  // a file may be included by both stages
  const double step = takeNumber(line).value_or((*maximum - *minimum) / USUAL_STEPS);
  parameters.push_back({id, *description, *initial, *minimum, *maximum, step});
}

}  // namespace bridge
