/*
 * Checks how a mod's imported files are hashed, brought into one byte order, stored, validated
 * again, inspected and read from Lua, and where the mod's cache puts its bytes. The import tests
 * share one manifest and one folder: a test puts or imports a file, calls RequiredImports or runs
 * Lua in the session, then compares the result or the refusal text. Steps within a test build on
 * what earlier steps left in the folder, so their order matters.
 */
#include "ModSession.h"
#include "mods/imports/RequiredImports.h"
#include "mods/imports/StreamMD5.h"
#include "support/Raised.h"
#include "support/TempFolder.h"

namespace kirvane {
namespace {

using namespace std::string_literals;

std::string md5Of(std::string_view bytes) {
  return StreamMD5().update(bytes).final();
}

TEST(StreamMD5Test, GivesTheKnownDigestsHoweverTheMessageIsCut) {
  // MD5 adds one marker byte and an eight-byte length, then fills up 64-byte blocks. 55 bytes is
  // thus the longest message that fits one block (55 + 1 + 8 = 64), 56 forces a second block for
  // the padding, and 64 ends exactly on a block border.
  const std::pair<std::string, std::string> cases[] = {
      {"", "d41d8cd98f00b204e9800998ecf8427e"},
      {"message digest", "f96b697d7cb7938d525a2f31aaf161d0"},
      {std::string(55, '\xff'), "fd696aa639acaba9ce0e0964028fbe81"},
      {std::string(56, '\xff'), "74444b7e7b01632f3277365c8ca35ec2"},
      {std::string(64, '\xff'), "aabd2b2a451504e119a243d8e775fdad"},
      {std::string(200, '\xff'), "d9d210da21772381c487e43b353da8bc"},
  };
  for (const auto& [message, digest] : cases) {
    for (const size_t piece : {1, 7, 64, 1000}) {
      StreamMD5 hash;
      // An empty update in front of a piece must not disturb the state. For the empty message this
      // loop does not run at all, so final() is also tried without any update.
      for (size_t at = 0; at < message.size(); at += piece) hash.update("").update(message.substr(at, piece));
      EXPECT_EQ(hash.final(), digest) << message.size() << " bytes by " << piece;
      EXPECT_EQ(raised([&] { hash.final(); }), "StreamMD5 context already finalized");
    }
  }
}

// The same twelve bytes in three orders: SWAPPED exchanges the bytes of each pair, LITTLE reverses
// each group of four. The literals are split after the fourth byte because a hex escape takes in
// as many hex digits as follow, and the letters a to f would be read as part of it.
const std::string IMAGE =
                      "\x80\x37\x12\x40"
                      "abcdefgh",
                  SWAPPED =
                      "\x37\x80\x40\x12"
                      "badcfehg",
                  LITTLE =
                      "\x40\x12\x37\x80"
                      "dcbahgfe";

struct ImportsTest : testing::Test {
  ImportsTest() {
    // The accepted digest is that of IMAGE, so the other two orders can match only after they have
    // been converted.
    manifest.requiredImports = {
        {.id = "cart", .name = "Cart", .file = "cart.z64", .md5 = {md5Of(IMAGE)}, .format = "n64", .size = 12}};
    manifest.optionalImports = {{.id = "notes", .file = "notes.bin", .md5 = {md5Of("0123456789")}, .required = false}};
  }
  RequiredImports imports() { return RequiredImports(manifest, folder); }

  TempFolder folder;
  // The session keeps a reference to the folder, and the manifest below refers into the session,
  // so these three must stay in this order.
  ModSession session{folder};
  ModManifest& manifest = session.manifest("demo");
  const std::string cart = "mods/demo/baseroms/cart.z64", notes = "mods/demo/baseroms/notes.bin";
};

TEST_F(ImportsTest, AnImageIsStoredInOneOrderWhicheverItCameIn) {
  const std::string header(512, 'h');
  // The last source has 512 + 12 = 524 bytes; its leading header is dropped. The digest returned
  // is that of the stored bytes, not of the source.
  for (const std::string& source : {IMAGE, SWAPPED, LITTLE, header + LITTLE}) {
    EXPECT_EQ(imports().importData("cart", source).valueOr(""), md5Of(IMAGE));
    EXPECT_EQ(folder.read(cart).valueOr(""), IMAGE);
  }
  // Each source gets past one more check than those before it: the sizes 5 and 524 fail, "twelve
  // bytes" has the right 12 but no signature, and the last differs from IMAGE in its final byte
  // alone.
  const std::pair<std::string, std::string> refused[] = {
      {"short", "wrong file size (expected 12 bytes or a 512-byte header, got 5)"},
      {IMAGE + header, "wrong file size (expected 12 bytes, got 524)"},
      {"twelve bytes", "expected an N64 ROM (.z64/.v64/.n64); file signature was not recognized"},
      {IMAGE.substr(0, 11) + "!", "MD5 mismatch (got " + md5Of(IMAGE.substr(0, 11) + "!") + ")"},
  };
  for (const auto& [source, message] : refused) EXPECT_EQ(imports().importData("cart", source).message(), message);
  // The refused sources have left the earlier import as it was.
  EXPECT_EQ(folder.read(cart).valueOr(""), IMAGE);
  EXPECT_EQ(imports().importData("other", IMAGE).message(), "unknown required import: other");
  EXPECT_EQ(RequiredImports::normalizeN64(SWAPPED + "x").message(), "byte-swapped N64 ROM has an odd size");
  EXPECT_EQ(RequiredImports::normalizeN64(LITTLE + "xy").message(), "little-endian N64 ROM size is not word aligned");
  const auto source = RequiredImports::Form::source;
  EXPECT_EQ(RequiredImports::sizeError({}, RequiredImports::MAX_BYTES + 1, source),
            "file is too large (2.0 GiB; hard limit is 2.0 GiB)");
  EXPECT_EQ(RequiredImports::sizeError({.maxSize = 4}, 5, source),
            "file is too large for this import (maximum 4 bytes, got 5)");
}

TEST_F(ImportsTest, AReceiptVouchesOnlyForTheSameFileAndAnAcceptedDigest) {
  ImportSpec& spec = manifest.requiredImports[0];
  const auto validated = [&] {
    const auto valid = imports().validateStored(spec);
    return !valid ? valid.message() : valid->byReceipt ? "receipt" : "hashed";
  };
  const std::string receipt = imports().receiptPath(spec);
  // Putting the file directly skips the conversion in importData; validation refuses the wrong
  // order instead of repairing it.
  folder.put(cart, SWAPPED);
  EXPECT_EQ(validated(), "stored N64 ROM is not canonical; choose the source file again");
  folder.put(cart, IMAGE);
  // The first validation reads the whole file and leaves a receipt, on which the second one
  // relies.
  EXPECT_EQ(validated(), "hashed");
  EXPECT_EQ(validated(), "receipt");
  // This receipt names the right digest and still the file is hashed again, so a matching digest
  // alone is not enough.
  folder.put(receipt, "v1\n" + md5Of(IMAGE) + "\n12\n1000\n");
  EXPECT_EQ(validated(), "hashed");
  // Once the digest is no longer accepted, the receipt does not help: it is deleted, while the
  // imported file stays.
  spec.md5 = {md5Of("")};
  EXPECT_EQ(validated(), "MD5 mismatch (got " + md5Of(IMAGE) + ")");
  EXPECT_FALSE(folder.info(receipt));
  EXPECT_TRUE(folder.info(cart));
}

TEST_F(ImportsTest, ALargeFileIsHashedToItsEndAndReadInLargePieces) {
  const std::string large = std::string(8 * 1024 * 1024, 'x') + "end";
  manifest.optionalImports[0].md5 = {"f9b99ccf0642aca53fa3dafc05624e29"};
  folder.put(notes, large);
  // The x's end at offset 8388607, so four bytes from there cross into "end". The next read asks
  // for 8388608 bytes, the largest length allowed.
  EXPECT_EQ(session.run("return mod.imports:read('notes', 8388607, 4)"), "xend");
  EXPECT_EQ(session.run("return #mod.imports:read('notes', 1, 8388608)"), "8388608");
}

TEST_F(ImportsTest, InspectionTellsWhatIsMissingWrongOrRemoved) {
  // Tells the two missing counts without a gap, then the rows: "11" is one required and one
  // optional file missing.
  const auto inspected = [&] {
    const auto found = imports().inspect();
    std::string told = std::to_string(found.missingRequired) + std::to_string(found.missingOptional);
    for (const auto& row : found.rows)
      told += ", "s + (row.present() ? "present" : "-") + (row.suppressed ? " removed" : "") + row.error;
    return told;
  };
  EXPECT_EQ(inspected(), "11, -, -");
  EXPECT_EQ(imports().acceptStoredDigest("notes", md5Of("0123456789")).message(), "copied import is missing");
  folder.put(cart, "x");
  folder.put(notes, "0123456789");
  EXPECT_EQ(inspected(), "10, -wrong file size (expected 12 bytes, got 1), present");
  // The calls are chained, so the new import is tried only after both removals have succeeded. The
  // removed optional file is then told as removed, not just as missing.
  EXPECT_TRUE(imports().remove("notes") && imports().remove("cart") && imports().importData("cart", IMAGE));
  EXPECT_EQ(inspected(), "01, present, - removed");
  EXPECT_EQ(imports().acceptStoredDigest("cart", "").message(), "MD5 mismatch (got unavailable)");

  FaultyDisk disk;
  disk.put(cart, IMAGE);
  disk.failAt(0, FaultyDisk::Fault::oneFailure);
  EXPECT_EQ(RequiredImports(manifest, disk).remove("cart").message(), "could not remove import: the disk fails");
}

TEST_F(ImportsTest, AModReadsRangesOfWhatItHasDeclared) {
  folder.put(notes, "0123456789");
  // Offset 10 with length 0 is the end of the ten bytes and gives an empty string; offset 11 is
  // outside even for no bytes. Infinity passes the integer check and fails on the bounds, while
  // NaN fails the integer check.
  session.expect({
      {"i = mod.imports return i:read('notes', '7', 3), i:read('notes', 10, 0), i:info('notes').size, "
       "i:info('notes').required",
       "789 |  | 10 | false"},
      {"return i:read('notes', 11, 0)", "nil | import read is out of bounds"},
      {"return i:read('notes', 9, 2)", "nil | import read is out of bounds"},
      {"return i:read('notes', 1/0, 1)", "nil | import read is out of bounds"},
      {"return i:read('notes', 1.5, 1)", "nil | offset must be a non-negative integer"},
      {"return i:read('notes', 0, 0/0)", "nil | length must be a non-negative integer"},
      {"return i:read('notes', 0, 8388609)", "nil | single import read exceeds 8 MiB"},
      {"return i:info('cart')", "nil | file is missing"},
      {"return i:read('../x', 0, 1)", "nil | undeclared import: ../x"},
  });
}

TEST_F(ModServicesTest, TheCacheKeepsBytesInsideTheModsOwnFolder) {
  // Both spellings with a dot reach the same file. A wrong value type is told before the bad path
  // is, and a path leading outside raises instead of returning nil.
  session.expect({
      {"c = mod.cache return c:write('./a/b', 'xyz'), c:read('a/./b'), c:info('a/b').size, c:exists('a/b'), "
       "c:exists('a')",
       "true | xyz | 3 | true | false"},
      {"return c:write('../x', 5)", "nil | mod.cache:write expects a byte string"},
      {"return c:write('a/b/c', '')", "nil | could not create cache directory"},
      {"return c:read('../other/x')", "raised mod.cache:read must stay inside its root, got \"../other/x\""},
      {"return c:write('kept', 'k'), c:delete('a/b'), c:info('a/b'), (c:delete('a'))", "true | true | nil | false"},
  });
  EXPECT_EQ(disk.text("mod_cache/demo/kept"), "k");
}

}  // namespace
}  // namespace kirvane
