#pragma once
#include <map>
#include <string>

#include "launcher/ProductGames.h"

namespace kirvane::launcher {

using Pages = std::map<std::string, int>;  // of each list that has several, from 1

// Which tab shows, and which game is meant: the one that the header names.
class Tabs {
 public:
  explicit Tabs(const ProductGames& games) : games_(games), shown_(games.order()[0]->id) {}

  std::vector<std::string> all() const;
  const std::string& shown() const { return shown_; }                         // an edition's id, or that of a panel
  const EditionRecord* edition() const { return GameVersion::info(shown_); }  // none on a panel's tab
  void show(const std::string& id);

  // On a panel's tab, the one that lists of mods are limited to, or else the first.
  const EditionRecord& game() const { return games_.productVersion(edition() ? shown_ : scope_); }
  // The edition that lists of mods are limited to. Empty for all, until a game is shown again.
  const std::string& scope() const { return scope_; }
  void limitTo(const std::string& edition);

 private:
  const ProductGames& games_;
  std::string shown_, scope_;
};

}  // namespace kirvane::launcher
