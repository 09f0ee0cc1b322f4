/*
 * Checks the files that a player supplies by size and digest, and keeps two small notes for each:
 * a receipt that spares the next hash, and a marker that the player removed it. New bytes pass
 * through validateData into canonical form, are written, and end in acceptStoredDigest, which
 * writes the receipt. Later looks go through validateStored, which goes by a fitting receipt or
 * else hashes. Reads use `files_` and writes use `home_`, which may be different stores.
 */
#include "mods/imports/RequiredImports.h"

#include <algorithm>

#include "base/text/Ascii.h"
#include "base/text/Format.h"
#include "mods/imports/StreamMD5.h"

namespace kirvane {

namespace {

constexpr size_t COPIER_HEADER = 512, HASHED_AT_ONCE = 4 * 1024 * 1024, LONGEST_RECEIPT = 256;

// In each order the bytes of every `group` are reversed.
struct ImageOrder {
  std::string_view signature;
  size_t group;
  const char* unevenSize;
};
constexpr ImageOrder N64_ORDERS[] = {
    {"\x80\x37\x12\x40", 1, ""},
    {"\x37\x80\x40\x12", 2, "byte-swapped N64 ROM has an odd size"},
    {"\x40\x12\x37\x80", 4, "little-endian N64 ROM size is not word aligned"},
};

bool isN64(const ImportSpec& spec) {
  return spec.format == "n64";
}

// The comparison heeds case, so the spec must list its digests in lowercase, as StreamMD5 gives
// them. An empty list accepts nothing.
Result<std::string> accepted(const ImportSpec& spec, const std::string& digest) {
  if (std::ranges::count(spec.md5, digest)) return digest;
  return Failure{formatText("MD5 mismatch (got %s)", digest.empty() ? "unavailable" : digest)};
}

Failure unknownImport(std::string_view id) {
  return {formatText("unknown required import: %s", id)};
}

// validateStored compares this text as a whole, so changing its form voids the receipts on the
// disk and has those files hashed once more.
std::string receiptText(const std::string& digest, const FileInfo& file) {
  return "v1\n" + digest + "\n" + std::to_string(file.size) + "\n" + std::to_string(file.modified) + "\n";
}

}  // namespace

std::string RequiredImports::sizeLabel(int64_t bytes) {
  constexpr double MIB = 1024 * 1024, GIB = 1024 * MIB;
  return bytes >= GIB ? formatText("%.1f GiB", bytes / GIB) : formatText("%.1f MiB", bytes / MIB);
}

std::optional<std::string> RequiredImports::sizeError(const ImportSpec& spec, int64_t size, Form form) {
  if (size > MAX_BYTES)
    return formatText("file is too large (%s; hard limit is %s)", sizeLabel(size), sizeLabel(MAX_BYTES));
  // Only an N64 file as the player has it may be 512 bytes longer: for a size of 1048576, 1049088
  // passes as source but not as stored.
  const int64_t allowance = form == Form::source && isN64(spec) ? COPIER_HEADER : 0;
  if (spec.size && size != *spec.size && size != *spec.size + allowance)
    return formatText("wrong file size (expected %d bytes%s, got %d)", *spec.size,
                      allowance ? " or a 512-byte header" : "", size);
  if (spec.maxSize && size > *spec.maxSize + allowance)
    return formatText("file is too large for this import (maximum %d bytes, got %d)", *spec.maxSize, size);
  return std::nullopt;
}

Result<std::string> RequiredImports::normalizeN64(std::string bytes) {
  // Looks for a signature at the start first, then behind 512 bytes. The size is tested before
  // `compare`, which throws when its start lies past the end.
  for (const size_t header : {size_t{0}, COPIER_HEADER}) {
    for (const auto& [signature, group, unevenSize] : N64_ORDERS) {
      if (bytes.size() < header || bytes.compare(header, signature.size(), signature) != 0) continue;
      // The condition itself cuts off the header. Both ways on from here return, so no later
      // signature is tried on the shortened bytes.
      if (bytes.erase(0, header).size() % group != 0) return Failure{unevenSize};
      // Pairs turn 37 80 40 12 into 80 37 12 40, the first order. The size is a multiple of
      // `group` by now, so `at` lands exactly on the end.
      for (auto at = bytes.begin(); group > 1 && at != bytes.end(); at += group) std::reverse(at, at + group);
      return bytes;
    }
  }
  return Failure{"expected an N64 ROM (.z64/.v64/.n64); file signature was not recognized"};
}

Result<RequiredImports::Canonical> RequiredImports::validateData(const ImportSpec& spec, std::string bytes) {
  if (const auto wrong = sizeError(spec, bytes.size(), Form::source)) return Failure{*wrong};
  auto canonical = isN64(spec) ? normalizeN64(std::move(bytes)) : std::move(bytes);
  if (!canonical) return canonical.failure();
  // Checked again, because a source 512 bytes too long passed above even if it had no header to
  // lose.
  if (const auto wrong = sizeError(spec, canonical->size(), Form::stored)) return Failure{*wrong};
  const auto digest = accepted(spec, StreamMD5().update(*canonical).final());
  if (!digest) return digest.failure();
  return Canonical{std::move(*canonical), *digest};
}

// The game's files show a portable folder, but write to the save folder.
RequiredImports::RequiredImports(const ModManifest& manifest, FileStore& files)
    : specs_(manifest.requiredImports),
      folder_(manifest.path + "/baseroms/"),
      files_(files),
      home_("", &files == &Files::game() ? CacheFs::home() : files) {
  specs_.insert(specs_.end(), manifest.optionalImports.begin(), manifest.optionalImports.end());
}

// The required ones come first, so one of them wins over an optional one with the same id. The
// pointer leads into `specs_` and lasts no longer than this object.
const ImportSpec* RequiredImports::spec(std::string_view id) const {
  const auto found = std::ranges::find(specs_, id, &ImportSpec::id);
  return found == specs_.end() ? nullptr : &*found;
}

std::string RequiredImports::notePath(const ImportSpec& spec, const char* ending) const {
  return folder_ + ".required-import-" + spec.id + ending;
}

std::optional<FileInfo> RequiredImports::storedFile(const ImportSpec& spec) const {
  const auto found = files_.info(path(spec));
  return found && found->type == FileInfo::Type::file ? found : std::nullopt;
}

// Without one the file is only hashed again.
void RequiredImports::writeReceipt(const ImportSpec& spec, const std::string& digest) const {
  if (const auto file = storedFile(spec); file && file->modified)
    static_cast<void>(home_.write(receiptPath(spec), receiptText(digest, *file)));
}

Result<std::string> RequiredImports::hashStored(const ImportSpec& spec) const {
  if (isN64(spec)) {
    const auto stored = files_.read(path(spec));
    if (!stored) return stored;
    const auto canonical = validateData(spec, *stored);
    if (!canonical) return canonical.failure();
    // validateData also accepts a swapped dump, whose digest is right once it is normalized. But
    // `read` of ImportAccess gives out the stored bytes as they lie, so they must already be
    // canonical.
    if (canonical->bytes != *stored) return Failure{"stored N64 ROM is not canonical; choose the source file again"};
    return canonical->digest;
  }
  StreamMD5 hash;
  for (size_t from = 0;; from += HASHED_AT_ONCE) {
    const auto piece = files_.read(path(spec), HASHED_AT_ONCE, from);
    if (!piece) return piece;
    hash.update(*piece);
    // Only a piece shorter than 4 MiB ends the loop, so a file of exactly 8 MiB takes a third read
    // at its end.
    if (piece->size() < HASHED_AT_ONCE) return accepted(spec, hash.final());
  }
}

Result<RequiredImports::Validated> RequiredImports::validateStored(const ImportSpec& spec) const {
  const auto file = storedFile(spec);
  const auto wrong = file ? sizeError(spec, file->size, Form::stored) : "file is missing";
  if (!wrong && file->modified) {
    // A receipt may lack its last line break. A missing one becomes a lone line break, which
    // matches nothing. To count, it must name a digest that the spec still lists.
    std::string receipt = lowerCase(files_.read(receiptPath(spec), LONGEST_RECEIPT).valueOr(""));
    if (!receipt.ends_with('\n')) receipt += '\n';
    for (const std::string& digest : spec.md5)
      if (receipt == receiptText(digest, *file)) return Validated{digest, file->size, true};
  }
  // Dropped before the hash, so that a file which fails it keeps no old receipt.
  forget(receiptPath(spec));
  if (wrong) return Failure{*wrong};
  const auto digest = hashStored(spec);
  if (!digest) return digest.failure();
  writeReceipt(spec, *digest);
  return Validated{*digest, file->size};
}

RequiredImports::Inspection RequiredImports::inspect() const {
  Inspection found;
  for (const ImportSpec& each : specs_) {
    const auto valid = validateStored(each);
    // The second look at the file tells a missing one, which gets no error text, from a wrong one.
    // Both are counted below.
    found.rows.push_back({each, path(each), valid ? valid->digest : "", storedFile(each) ? valid.message() : "",
                          files_.info(markerPath(each)).has_value()});
    if (!valid) (each.required ? found.missingRequired : found.missingOptional)++;
  }
  return found;
}

Result<std::string> RequiredImports::importData(std::string_view id, std::string bytes) const {
  const ImportSpec* wanted = spec(id);
  if (!wanted) return unknownImport(id);
  const auto canonical = validateData(*wanted, std::move(bytes));
  if (!canonical) return canonical.failure();
  forget(receiptPath(*wanted));  // first, so that none vouches for a copy that broke off
  if (const auto written = home_.write(path(*wanted), canonical->bytes); !written)
    return Failure{formatText("could not copy import: %s", written.message())};
  return acceptStoredDigest(id, canonical->digest);
}

// Hashes nothing: the digest only has to be listed, and the file to be there with a fitting size.
// The receipt then makes validateStored accept it too, so the digest must come from the very bytes
// that were written.
Result<std::string> RequiredImports::acceptStoredDigest(std::string_view id, std::string_view digest) const {
  const ImportSpec* wanted = spec(id);
  if (!wanted) return unknownImport(id);
  const auto known = accepted(*wanted, lowerCase(digest));
  if (!known) return known;
  const auto file = storedFile(*wanted);
  if (!file) return Failure{"copied import is missing"};
  if (const auto wrong = sizeError(*wanted, file->size, Form::stored)) return Failure{*wrong};
  forget(markerPath(*wanted));
  writeReceipt(*wanted, *known);
  return known;
}

Result<void> RequiredImports::remove(std::string_view id) const {
  const ImportSpec* wanted = spec(id);
  if (!wanted) return unknownImport(id);
  // The file goes first: when that fails, receipt and marker stay as they were. When the marker
  // fails, the file is already gone although a failure is told.
  if (const auto removed = home_.remove(path(*wanted)); !removed)
    return Failure{formatText("could not remove import: %s", removed.message())};
  forget(receiptPath(*wanted));
  if (const auto marked = home_.write(markerPath(*wanted), "removed\n"); !marked)
    return Failure{formatText("could not remember removal: %s", marked.message())};
  return {};
}

}  // namespace kirvane
