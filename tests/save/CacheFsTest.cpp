/*
 * Checks that a CacheFs confines its paths to a folder of a store that several of them share,
 * refuses paths that could lead out of it, and says what blocks a write.
 */
#include "save/CacheFs.h"

#include <gtest/gtest.h>

namespace kirvane {
namespace {

TEST(CacheFs, KeepsEachEditionInItsFolder) {
  MemoryStore files;
  CacheFs oxa("oxa/", files), tulm("tulm/", files), all("", files);
  ASSERT_TRUE(oxa.write("data/generated/maps.lua", "return {}"));
  EXPECT_TRUE(oxa.exists("data/generated/maps.lua"));
  EXPECT_FALSE(oxa.exists("data/generated"));
  EXPECT_FALSE(tulm.exists("data/generated/maps.lua"));
  EXPECT_EQ(all.read("oxa/data/generated/maps.lua").valueOr(""), "return {}");
}

TEST(CacheFs, RefusesPathsThatLeaveTheFolder) {
  MemoryStore files;
  CacheFs cache("oxa/", files);
  ASSERT_TRUE(files.write("secret", "kept"));
  // The file above gives "../secret" something to find if it got through. The path with a zero
  // byte needs its length, or it would end after the "a".
  for (const std::string& path :
       {std::string("/etc/passwd"), std::string("C:/x"), std::string("a\\b"), std::string("../secret"),
        std::string("a/../../secret"), std::string("a/.."), std::string("a\0b", 3), std::string()}) {
    SCOPED_TRACE(path);
    EXPECT_FALSE(cache.write(path, ""));
    EXPECT_FALSE(cache.openWrite(path));
    EXPECT_FALSE(cache.read(path));
    EXPECT_FALSE(cache.exists(path));
  }
  // Dots within a name are no step upwards, so this path is allowed.
  EXPECT_TRUE(cache.write("a..b/..c", ""));
}

TEST(CacheFs, TellsWhatStandsInTheWay) {
  MemoryStore files;
  ASSERT_TRUE(files.write("mods", ""));
  EXPECT_EQ(CacheFs("", files).write("mods/a.lua", "").message(), "could not create mods: a file already exists there");
}

}  // namespace
}  // namespace kirvane
