/*
 * Checks the client of the sync service against a peer that keeps its requests: how they are
 * spelled and signed, what is refused before sending, how replies are judged, and which origin a
 * packaged run talks to. The fixture's replyTo takes a started request through polling to its
 * release and yields the reply. Whatever needs a device calls createAccount first, which gives the
 * client the credentials from the service's answer.
 */
#include "sync/SyncClient.h"

#include <gmock/gmock.h>

#include "support/Lua.h"
#include "support/TestHost.h"
#include "support/peers/SyncPeer.h"

namespace kirvane {
namespace {

struct Client : testing::Test {
  SyncReply replyTo(const SyncClient::Started& started) {
    // A request that did not start comes back as an error with its reason, and there is nothing to
    // poll or release.
    SyncReply reply{SyncReply::Status::error, 0, {}, started.message()};
    if (!started) return reply;
    EXPECT_TRUE(eventually([&] { return (reply = client.poll(*started)).status != SyncReply::Status::pending; }));
    client.release(*started);
    return reply;
  }
  void createAccount() { client.setAuth(SyncAuth::sanitize(replyTo(client.create("")).data)); }

  SyncPeer service;
  TempAddresses addresses;
  // The slashes at the end must be dropped: the targets expected below begin with a single one.
  SyncClient client{service.url() + "//"};
};

TEST_F(Client, SpellsEachRequestAndSignsOnlyThoseOfADevice) {
  createAccount();
  const Table mods = literal("{mods = {'a'}}");
  const SyncSaveEntry entry{"oxa", "slot1", "p", "return {}", {.playthroughId = "p"}};
  const std::string meta = R"("meta":{"playthroughId":"p","summary":{"badges":0,"dexCount":0,"timeText":""}})";
  // Functions, so that each request starts only in its turn and is the last one that the service
  // has seen when it is compared. The codes lose their blanks and hyphens on the way, and an
  // upload without a known revision has no baseRev at all.
  const std::pair<std::function<SyncClient::Started()>, std::string> cases[] = {
      {[&] { return client.link("1234 5678", "8765-4321", "Desk"); },
       R"(POST /sync/link {"code1":"12345678","code2":"87654321","device":"Desk"})"},
      {[&] { return client.getSave("oxa", "a b&é"); }, "signed GET /sync/save?id=a%20b%26%C3%A9&version=oxa "},
      {[&] { return client.putSave(entry, {}); },
       R"(signed PUT /sync/save {"blob":"return {}",)" + meta + R"(,"slot":"slot1","version":"oxa"})"},
      {[&] { return client.putSave(entry, 4); },
       R"(signed PUT /sync/save {"baseRev":4,"blob":"return {}",)" + meta + R"(,"slot":"slot1","version":"oxa"})"},
      {[&] { return client.putMods(mods); }, R"(signed PUT /sync/mods {"manifest":{"mods":["a"]}})"},
      {[&] { return client.getMods(); }, "signed GET /sync/mods "},
      {[&] { return client.shareMods(mods); }, R"(signed POST /sync/modshare {"manifest":{"mods":["a"]}})"},
      {[&] { return client.fetchShare(" abc 234 "); }, "GET /sync/modshare?code=ABC234 "},
      {[&] { return client.unlink(""); }, "signed POST /sync/unlink []"}};
  for (const auto& [start, expected] : cases) {
    replyTo(start());
    const auto got = service.http().requests().back();
    // The token header alone decides what counts as signed here.
    EXPECT_EQ((got.headers.contains("x-sync-token") ? "signed " : "") + got.method + " " + got.target + " " + got.body,
              expected);
  }
}

TEST_F(Client, RefusesWhatTheServiceWould) {
  // Must come before createAccount, since a linked client would start this request.
  EXPECT_EQ(client.fetchState().message(), "this device is not linked");
  createAccount();
  const auto upload = [&](size_t size) { return client.putSave({.blob = std::string(size, 'x')}, {}); };
  // All of these are refused at the start, so the reason can be read without polling. A table with
  // a function in it has no JSON form, and the size of a save is tested one byte above the limit.
  const std::pair<SyncClient::Started, const char*> cases[] = {
      {client.link("1234567", "12345678", ""), "both codes are 8 digits"},
      {client.fetchShare("ABC231"), "share codes are 6 characters"},
      {client.fetchShare("ABC23"), "share codes are 6 characters"},
      {client.putMods(literal("{print}")), "could not encode the request"},
      {upload(0), "missing save data"},
      {upload(SyncClient::MAX_BLOB + 1), "this save is too large to sync"}};
  for (const auto& [started, why] : cases) EXPECT_EQ(started.message(), why);
  // A save of exactly the largest size still goes through.
  EXPECT_EQ(replyTo(upload(SyncClient::MAX_BLOB)).code, 200);
}

TEST_F(Client, TellsEveryKindOfReplyApart) {
  // Two characters and MAX_RESPONSE - 2 blanks make exactly the limit, and blanks after the value
  // keep it valid JSON. One blank more is too large.
  const std::string largest = "{}" + std::string(SyncClient::MAX_RESPONSE - 2, ' ');
  // The last member tells whether the reply has data: a refusal in JSON keeps it, so a 409 can
  // still tell its revision. An error that isn't text falls back to the status. The redirect is
  // not followed; its own body is judged.
  const std::tuple<HttpPeer::Reply, const char*, bool> cases[] = {
      {{200, largest}, "", true},
      {{200, largest + " "}, "the reply was too large", false},
      {{200, R"({"error":"over quota"})"}, "over quota", true},
      {{200, R"({"error":5})"}, "the server answered 200", true},
      {{409, R"({"rev":3})"}, "the server answered 409", true},
      {{500, "<html>"}, "the server answered 500", false},
      {{200, "<html>"}, R"(the response was an HTML page, not JSON (it starts with "<html>"))", false},
      {HttpPeer::Reply::redirect("/sync/state"), R"(the response was plain text, not JSON (it starts with "moved"))",
       false}};
  for (const auto& [sent, err, hasData] : cases) {
    service.http().on("/sync/create", sent);
    const SyncReply reply = replyTo(client.create(""));
    EXPECT_EQ(reply.err, err);
    // Succeeding and having no error text must go together, even where the status is 200.
    EXPECT_EQ(reply.status == SyncReply::Status::ok, !*err);
    EXPECT_EQ(!reply.data.absent(), hasData);
  }
}

TEST_F(Client, OfAPackagedRunTalksOnlyToTheOriginOfItsBuild) {
  SyncPeer origin;
  Addresses::use({.packaged = true, .syncOrigin = origin.url()});
  // Given the address of the other service on purpose: being linked without a request there shows
  // that the account came from the origin.
  client = SyncClient(service.url());
  createAccount();
  EXPECT_TRUE(client.isLinked());
  EXPECT_TRUE(service.http().requests().empty());
}

}  // namespace
}  // namespace kirvane
