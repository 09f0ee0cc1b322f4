#pragma once
#include "mods/manifest/CartPin.h"
#include "mods/releases/ReleaseRecord.h"

namespace kirvane {

struct DownloadStats {
  std::optional<double> total = {}, recent = {}, windowDays = {};
  std::string asOf = {};
};

// A mod or a cart as an index lists it. It is what somebody says: the archive is judged when it is installed. Texts
// that the listing doesn't give are empty, and so are addresses that may not be followed.
struct IndexEntry {
  using Texts = std::vector<std::string>;

  bool cart = false;
  std::string id, folder, title, author, version, summary, license;
  std::string repo, github, downloadURL;
  std::string gameVersion;
  Texts tags;
  std::string thumbnail, descriptionUrl;  // for ModIndex::joinUrl
  std::optional<DownloadStats> downloads;
  std::string firstRelease, lastRelease;
  std::optional<ReleaseRecord> latest;
  std::string updateCheck = "pending";  // "ok" when the feed has found `latest`

  // Of a mod
  Texts categories, games, permissions;
  std::optional<double> api;
  std::string profile;
  bool affectsLink = false, experimental = false;
  Table dependencies, conflicts;  // as a manifest has them

  // Of a cart
  std::string base, seal, shell, finish, fixedReleaseTag;
  std::vector<double> speeds;
  bool automaticVersionCheck = true;
  std::vector<CartPin> mods;
  Texts loadOrder;

  // The feed and the options spell it alike. Nothing for a listing that lacks what it must have.
  static std::optional<IndexEntry> from(const Table& listing, bool cart, std::string_view feed);
  Table record() const;
};

IndexEntry::Texts textsIn(const Value& list);  // anything else in it is dropped

}  // namespace kirvane
