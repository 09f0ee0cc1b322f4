#pragma once
#include "base/FileStore.h"
#include "base/text/Format.h"

namespace kirvane {

// Whatever comes in or goes out takes a name of its own. It never takes the place of something without a question.

// The first of these names that nothing has yet. They are numbered from 1.
template <class Named, class Taken>
std::string freeName(const Named& named, const Taken& taken) {
  for (int number = 1;; number++)
    if (std::string name = named(number); !taken(name)) return name;
}

// Writes a file under this path, or with a number behind its name when another has it: "night.sav", "night-2.sav". One
// that holds the very same bytes isn't written again. Gives the path.
Result<std::string> writeBeside(FileStore& files, const std::string& path, std::string_view bytes);

}  // namespace kirvane
