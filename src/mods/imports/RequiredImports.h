#pragma once
#include "host/Files.h"
#include "mods/manifest/ModManifest.h"
#include "save/CacheFs.h"

namespace kirvane {

// The files that only the player can give a mod, such as the dump of another cartridge. They are known by size and
// digest, and lie in the mod's folder "baseroms". A receipt beside each spares hashing it again while its size and time
// stay the same. Main thread only.
class RequiredImports {
 public:
  static constexpr int64_t MAX_BYTES = 2LL * 1024 * 1024 * 1024;
  static constexpr int64_t LARGE_WARN_BYTES = 128 * 1024 * 1024;  // above it the player is asked about free space

  static std::string sizeLabel(int64_t bytes);
  enum class Form { source, stored };  // as the player has it, which may be with a header; or as it is kept
  static std::optional<std::string> sizeError(const ImportSpec& spec, int64_t size, Form form);
  static Result<std::string> normalizeN64(std::string bytes);  // big-endian, without a copier's header

  struct Canonical {
    std::string bytes, digest;
  };
  static Result<Canonical> validateData(const ImportSpec& spec, std::string bytes);

  explicit RequiredImports(const ModManifest& manifest, FileStore& files = Files::game());
  const std::vector<ImportSpec>& specs() const { return specs_; }  // the required ones, then the optional ones
  const ImportSpec* spec(std::string_view id) const;
  std::string path(const ImportSpec& spec) const { return folder_ + spec.file; }
  std::string receiptPath(const ImportSpec& spec) const { return notePath(spec, ".validated"); }

  struct Validated {
    std::string digest;
    int64_t size = 0;
    bool byReceipt = false;
  };
  Result<Validated> validateStored(const ImportSpec& spec) const;  // a failure never removes the file

  struct Row {
    ImportSpec spec;
    std::string path;
    std::string digest, error;  // both are empty when the file is missing
    bool suppressed = false;    // the player has removed it
    bool present() const { return !digest.empty(); }
  };
  struct Inspection {
    std::vector<Row> rows;
    int missingRequired = 0, missingOptional = 0;
  };
  Inspection inspect() const;

  // Both give the digest. The second is for a file that its caller has copied into place, hashing it on the way.
  Result<std::string> importData(std::string_view id, std::string bytes) const;
  Result<std::string> acceptStoredDigest(std::string_view id, std::string_view digest) const;
  Result<void> remove(std::string_view id) const;

 private:
  std::string notePath(const ImportSpec& spec, const char* ending) const;
  std::string markerPath(const ImportSpec& spec) const { return notePath(spec, ".removed"); }
  std::optional<FileInfo> storedFile(const ImportSpec& spec) const;
  Result<std::string> hashStored(const ImportSpec& spec) const;
  void writeReceipt(const ImportSpec& spec, const std::string& digest) const;
  void forget(const std::string& note) const { static_cast<void>(home_.remove(note)); }

  std::vector<ImportSpec> specs_;
  std::string folder_;
  FileStore& files_;
  CacheFs home_;
};

}  // namespace kirvane
