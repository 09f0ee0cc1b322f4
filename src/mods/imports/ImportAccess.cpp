/*
 * Tells a mod what one of its declared imports is, and gives it the bytes of a range. Both calls
 * look up the id first and then have RequiredImports validate the stored file, so a fitting
 * receipt makes them cheap and the lack of one costs a full hash.
 */
#include "mods/imports/ImportAccess.h"

#include <cmath>

#include "base/text/Format.h"
#include "mods/services/Lend.h"

namespace kirvane {

namespace {

// NaN fails the first comparison. Infinity passes as whole, but the limit or the bounds check in
// `read` refuses it before either cast to size_t.
std::optional<double> byteCount(const Value& given) {
  const auto number = given.numeric();
  return number && *number >= 0 && *number == std::floor(*number) ? number : std::nullopt;
}

Values undeclaredImport(const Value& id) {
  return nothingBecause(formatText("undeclared import: %s", id));
}

}  // namespace

Values ImportAccess::info(const Value& id) {
  const ImportSpec* spec = imports_.spec(id.text());
  if (!spec) return undeclaredImport(id);
  const auto valid = imports_.validateStored(*spec);
  if (!valid) return nothingBecause(valid.message());
  return {Table::make({{"id"_n, spec->id},
                       {"name"_n, spec->name},
                       {"file"_n, spec->file},
                       {"size"_n, valid->size},
                       {"md5"_n, valid->digest},
                       {"required"_n, spec->required}})};
}

Values ImportAccess::read(const Value& id, const Value& offset, const Value& length) {
  const ImportSpec* spec = imports_.spec(id.text());
  if (!spec) return undeclaredImport(id);
  const auto from = byteCount(offset), count = byteCount(length);
  if (!from) return nothingBecause("offset must be a non-negative integer");
  if (!count) return nothingBecause("length must be a non-negative integer");
  // Stands ahead of the validation, so that an oversized request causes no hashing.
  if (*count > MAX_READ_BYTES) return nothingBecause("single import read exceeds 8 MiB");
  const auto valid = imports_.validateStored(*spec);
  if (!valid) return nothingBecause(valid.message());
  // With a size of 100, offset 90 and length 10 pass and length 11 does not; offset 100 with
  // length 0 gives an empty string.
  if (*from + *count > valid->size) return nothingBecause("import read is out of bounds");
  if (*count == 0) return {""};
  const auto bytes = files_.read(imports_.path(*spec), static_cast<size_t>(*count), static_cast<size_t>(*from));
  if (!bytes) return nothingBecause(bytes.message());
  return bytes->size() < *count ? nothingBecause("short import read") : Values{*bytes};
}

}  // namespace kirvane
