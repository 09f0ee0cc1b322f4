/*
 * Checks what Platform derives from the system's name and the callbacks present in the host, and
 * which addresses are read from the environment. Each row replaces the host, adds the bridges
 * where wanted, then compares the table returned to scripts with the C++ functions.
 */
#include "host/system/Platform.h"

#include <gtest/gtest.h>

#include "base/Value.h"
#include "support/TempFolder.h"
#include "support/TestHost.h"

namespace kirvane {
namespace {

TEST(Platform, FollowsFromTheSystemAndItsBridges) {
  // An empty name is reported as "Unknown" and cannot start processes. UWP can fetch only with its
  // bridges, while NX keeps "save-directory" even when a file picker is set.
  const struct {
    const char* system;
    bool bridges;
    const char* importMode;
    bool spawns, updates, fetches;
  } cases[] = {{"Linux", false, "desktop", true, true, true},
               {"Windows", false, "desktop", true, true, true},
               {"", false, "desktop", false, true, true},
               {"iOS", false, "desktop", false, true, true},
               {"Android", true, "native-picker", false, true, true},
               {"NX", true, "save-directory", false, false, true},
               {"UWP", false, "desktop", false, false, false},
               {"UWP", true, "native-picker", false, false, true}};
  for (const auto& row : cases) {
    SCOPED_TRACE(row.system);
    const TempHost host({.system = row.system});
    if (row.bridges) {
      // Both callbacks return false, so it is their presence that counts and not what they answer.
      nativeHost().pickFile = [](auto&, auto&) { return false; };
      nativeHost().httpDownload = [](auto&...) { return false; };
    }
    const Table caps(Function(Platform::face().get("detect"_n))({})[0]);
    EXPECT_EQ(caps.get("os"_n).text(), *row.system ? row.system : "Unknown");
    EXPECT_EQ(caps.get("romImportMode"_n).text(), row.importMode);
    EXPECT_EQ(Platform::canSpawnProcess(), row.spawns);
    EXPECT_EQ(Platform::networkValidated(), row.updates);
    EXPECT_EQ(Platform::canFetchRemote(), row.fetches);
  }
}

TEST(Addresses, ComeFromTheEnvironmentOnlyForDevelopersButForTheRelay) {
  const TempVariable sync("OSTREVAN_SYNC_URL", "http://127.0.0.1:1"), trust("OSTREVAN_TRUST_CERT", "/mine.pem"),
      relay("OSTREVAN_RELAY_ADDR", "127.0.0.1:2");
  // The argument is true for a player's build. It ignores the sync address and the certificate
  // from the environment but still takes the relay.
  const Addresses developer = Addresses::read(false), player = Addresses::read(true);
  EXPECT_EQ(developer.syncOrigin, "http://127.0.0.1:1");
  EXPECT_EQ(developer.trustedCertificate, "/mine.pem");
  EXPECT_NE(player.syncOrigin, developer.syncOrigin);
  EXPECT_EQ(player.trustedCertificate, "");
  EXPECT_EQ(player.linkRelay, "127.0.0.1:2");
}

}  // namespace
}  // namespace kirvane
