/*
 * Converts releases and their archives between the tables of the options or a feed and the structs
 * used elsewhere.
 */
#include "mods/releases/ReleaseRecord.h"

#include "base/Tables.h"
#include "mods/releases/Transfers.h"

namespace kirvane {

// The address goes through followable together with that of the list it came from. The key differs
// by source: GitHub's assets use "browser_download_url", stored records "url".
ReleaseArchive ReleaseArchive::from(const Table& record, std::string_view listAddress, const Name& urlKey) {
  return {record.get("name"_n).text(), followable(record.get(urlKey).text(), listAddress),
          finiteNumber(record.get("size"_n))};
}

// A missing zip table gives no archive, rather than one with empty fields.
ReleaseRecord ReleaseRecord::from(const Table& record, std::string_view listAddress, const Name& dayKey) {
  const Table zip = record.table("zip"_n);
  return {.version = record.get("version"_n).text(),
          .tag = record.get("tag"_n).text(),
          .name = record.get("name"_n).text(),
          .body = record.get("body"_n).text(),
          .zip = zip.absent() ? std::nullopt : std::optional(ReleaseArchive::from(zip, listAddress)),
          .prerelease = record.get("prerelease"_n).isTrue(),
          .downloads = finiteNumber(record.get("downloads"_n)),
          .published = record.get(dayKey).text()};
}

// The notes and the download count are left out, though from reads them; writeCache adds them
// itself. Reading back needs the same dayKey, or the day is lost.
Table ReleaseRecord::record(const Name& dayKey) const {
  Table made = Table::make({{"version"_n, orAbsent(version)},
                            {"tag"_n, orAbsent(tag)},
                            {"name"_n, orAbsent(name)},
                            {"prerelease"_n, prerelease},
                            {dayKey, orAbsent(published)}});
  if (zip)
    made.set(
        "zip"_n,
        Table::make({{"name"_n, orAbsent(zip->name)}, {"url"_n, orAbsent(zip->url)}, {"size"_n, orAbsent(zip->size)}}));
  return made;
}

}  // namespace kirvane
