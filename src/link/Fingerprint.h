#pragma once
#include "link/ModEntry.h"

namespace kirvane {

// A digest of all in a dataset that decides a battle's turn or how a traded monster is rebuilt, and of the mods that
// say they bear on that. Names, texts, pictures and the order in which tables were built stay out. Two games compare it
// byte for byte, so the text that is digested never changes. Each reports its own: it proves nothing.
struct Fingerprint {
  static std::string digest(std::string_view text);  // 16 hexadecimal digits
  static int generationOf(const Table& data);        // by the data, not by the running edition

  // Without a generation, these take the dataset's.
  static std::string surface(const Table& data, const ModEntries& mods, std::optional<int> generation = {});
  static std::string modKey(const ModEntries& mods);
  // Mods have a say through "link.fingerprint". The answer is kept until the mods or the generation differ.
  static std::string compute(const Table& data, const ModEntries& mods, std::optional<int> generation = {});
  // The digest of each record of a kind ("kirvane", "moves", "held_items"...) by its id; kept, and only to be read.
  // Raises for a kind that the generation lacks.
  static Table records(const Table& data, const std::string& kind, std::optional<int> generation = {});

  static void forget(const Table& data);  // for whoever changes a dataset in place
};

}  // namespace kirvane
