#pragma once
#include "carts/CartManifest.h"
#include "host/Files.h"

namespace kirvane {

struct InstalledCart {
  CartRecord cart;
  std::string hash;
};

// The installed carts: a file each, which is the truth, and a registry in the options that spares opening them.
class CartStore {
 public:
  explicit CartStore(FileStore& files = Files::game()) : files_(files) {}
  static std::string fileFor(const std::string& id);

  Result<InstalledCart> get(const std::string& id) const;
  Result<CartLabelArt> labelArt(const std::string& id) const;
  Result<std::string> export_(const std::string& id) const;  // the text of its file

  Result<InstalledCart> install(std::string_view bytes);  // over one of the same id, unless that is newer
  Result<void> uninstall(const std::string& id);          // its saves and settings stay

  // All three go by title. The index reads only the registry: {id, title, version, author, base, seal, shell, finish,
  // speeds, summary, hash, file}. The lists read every file, also those dropped into the folder, and mend the registry.
  static std::vector<Table> index();
  std::vector<InstalledCart> list() const;
  std::vector<InstalledCart> listFor(const std::string& edition) const;

  struct Available {
    std::string id, name, version;
    bool enabled = true;
    std::string github = {}, sha256 = {};  // where its release can be fetched, and the digest of that archive
  };
  struct UnresolvedPin {
    std::string id, name, version, reason;
  };
  struct Captured {
    CartRecord cart;
    std::vector<UnresolvedPin> unresolved;  // those that could only be pinned to this install
  };
  // Makes a cart of the player's mods, in this order. The identity has all its other fields, as a file would.
  static Result<Captured> capture(const Table& identity, const std::vector<Available>& available,
                                  const Table& modOptions);

 private:
  FileStore& files_;
};

}  // namespace kirvane
