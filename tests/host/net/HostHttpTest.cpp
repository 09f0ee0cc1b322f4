/*
 * Checks the HTTP functions of HostHttp along two ways out. The Http fixture gives a test its own
 * peer server and scratch folder: a test registers replies by path, makes the call, then looks at
 * the result, at the requests the peer recorded and at the files left behind. The messages there
 * carry curl's error codes. The HttpBridges tests use no peer; TempHost replaces the system name
 * and the host's callbacks, and those callbacks write answer files or return answer text for
 * HostHttp to interpret.
 */
#include "host/net/HostHttp.h"

#include <gmock/gmock.h>

#include "host/Process.h"
#include "support/TempFolder.h"
#include "support/TestHost.h"
#include "support/peers/HttpPeer.h"

namespace kirvane {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Pair;
using testing::StartsWith;
using Fault = HttpPeer::Fault;
using Reply = HttpPeer::Reply;

// Sixteen characters, a length the chat authorization check accepts. Refused values are derived
// from it: substr(1) leaves 15 characters, and a dot at the end is a character that is not
// allowed.
const std::string SESSION = "0123456789abcdef";

struct Http : testing::Test {
  // Both paths lie in the fixture's folder, so a listing shows what a download has left. The tag
  // stays there between calls of one test, which lets a second download send it back.
  Result<Downloaded> download(const std::string& url, const HttpOptions& options = {}) {
    return HostHttp::httpDownload(url, {folder.pathOf("file"), folder.pathOf("tag")}, options);
  }
  HttpPeer peer;
  TempFolder folder;
};

TEST_F(Http, GetsABodyAndSaysWhoAsks) {
  // The length 4 is given because the text holds a zero byte; built from the literal alone, the
  // string would end after "a".
  peer.on("/page", {.body = std::string("a\0b\n", 4)});
  EXPECT_EQ(*HostHttp::httpGet(peer.url("/page"), {.accept = "text/plain"}), std::string("a\0b\n", 4));
  EXPECT_THAT(peer.requests()[0].headers, Contains(Pair("user-agent", "dravelin")));
  EXPECT_THAT(peer.requests()[0].headers, Contains(Pair("accept", "text/plain")));
}

TEST_F(Http, TellsWhatTheServerHeldAgainstIt) {
  const std::string url = peer.url("/page");
  // The text in parentheses comes from the reply's body, trimmed and with each run of whitespace
  // turned into one space. An empty body leaves the parentheses out. 160 characters are shown
  // whole, while 200 are cut to 157 and three dots, which makes 160 again. A 200 without a body
  // counts as a failure too.
  const std::pair<Reply, std::string> cases[] = {
      {{403, " rate\r\n  limited\n"}, "HTTP 403 from " + url + " (rate limited)"},
      {{500, ""}, "HTTP 500 from " + url},
      {{404, std::string(160, 'x')}, "HTTP 404 from " + url + " (" + std::string(160, 'x') + ")"},
      {{404, std::string(200, 'x')}, "HTTP 404 from " + url + " (" + std::string(157, 'x') + "...)"},
      {{200, ""}, "empty response from " + url}};
  for (const auto& [reply, message] : cases) {
    peer.on("/page", reply);
    EXPECT_EQ(HostHttp::httpGet(url).message(), message);
  }
  peer.on("/page", {400, "no"});
  // A rejected post has a fixed text in the parentheses; the peer's "no" does not show up in it.
  EXPECT_EQ(HostHttp::httpPost(url, "log").message(), "HTTP 400 from " + url + " (log post rejected)");
  // A download reports curl's own code 22, which curl gives for an HTTP error status, and leaves
  // neither a body nor a tag in the folder.
  EXPECT_THAT(download(url).message(), StartsWith("HTTP 400 from " + url + " (curl: (22)"));
  EXPECT_THAT(folder.list(""), ElementsAre());
}

TEST_F(Http, SendsARequestAsItIsAndKeepsAnyStatus) {
  peer.on("/save", {409, "taken"});
  // A body of nothing but line ends would come out shorter or longer if any step on the way
  // stripped or converted them.
  const std::string body(2000, '\n');
  const auto reply = HostHttp::httpRequest(peer.url("/save"),
                                           {"put", headerLines({{"x-b", "2"}, {"Content-Type", "text/plain"}}), body});
  // An error status is a result here and not a failure, unlike with httpGet, so the caller has to
  // look at it. The method was given as "put" and reaches the peer as "PUT".
  EXPECT_EQ(reply->status, 409);
  EXPECT_EQ(reply->body, "taken");
  const auto got = peer.requests()[0];
  EXPECT_EQ(got.method, "PUT");
  EXPECT_EQ(got.body, body);
  EXPECT_THAT(got.headers, Contains(Pair("x-b", "2")));
}

TEST_F(Http, RefusesWhatCouldBeReadAsSomethingElseBeforeItSends) {
  const std::string url = peer.url("/page");
  // The calls run while this array is built, before the loop compares anything. A line break in an
  // address or a header could start a header line of its own, which is why "\r\nHost: b" and "a:
  // b\nc: d" are turned down. A session is refused at 15 and at 65 characters.
  const std::pair<std::string, const char*> cases[] = {
      {HostHttp::httpGet("").message(), "missing url"},
      {HostHttp::httpGet(url + "\r\nHost: b").message(), "the address holds a control character"},
      {HostHttp::httpGet(url + std::string(1, '\0') + "x").message(), "the address holds a control character"},
      {HostHttp::httpGet(url, {.accept = "a\nb: c"}).message(), "bad request header"},
      {HostHttp::httpDownload(url, {}).message(), "missing path"},
      {HostHttp::httpRequest(url, {"M-SEARCH"}).message(), "bad request method"},
      {HostHttp::httpRequest(url, {"GET", {"a: b\nc: d"}}).message(), "bad request header"},
      {HostHttp::httpRequest(url, {"GET", {"no colon"}}).message(), "bad request header"},
      {HostHttp::httpGetStatus(url, {}, SESSION.substr(1)).message(), "invalid chat authorization"},
      {HostHttp::httpGetStatus(url, {}, std::string(65, 'a')).message(), "invalid chat authorization"},
      {HostHttp::httpGetStatus(url, {}, SESSION + ".").message(), "invalid chat authorization"}};
  for (const auto& [message, expected] : cases) EXPECT_EQ(message, expected);
  // The calls above have all returned by now, so an empty list shows that they were refused before
  // anything was sent.
  EXPECT_TRUE(peer.requests().empty());

  // The file exists and can be read, so a transport that did open file addresses would return its
  // text and no error. Code 1 is curl's answer to a protocol it does not support or may not use;
  // it has to come both for a direct request and for a redirect to such an address.
  folder.put("secret", "of the machine");
  peer.on("/page", Reply::redirect("file://" + folder.pathOf("secret")));
  EXPECT_THAT(HostHttp::httpGet("file://" + folder.pathOf("secret")).message(), HasSubstr("curl: (1)"));
  EXPECT_THAT(HostHttp::httpGet(url).message(), HasSubstr("curl: (1)"));
}

TEST_F(Http, FollowsRedirectsOnlyWithoutCredentials) {
  peer.on("/old", Reply::redirect("/new"));
  peer.on("/new", {.body = "here"});
  const std::string url = peer.url("/old");
  // These three calls carry a token header, a session or a posted body, and hand the 302 back to
  // the caller instead of going on to /new.
  EXPECT_EQ(HostHttp::httpRequest(url, {"GET", {"x-sync-token: t"}})->status, 302);
  EXPECT_EQ(HostHttp::httpGetStatus(url, {}, SESSION)->status, 302);
  EXPECT_EQ(HostHttp::httpPostStatus(url, "{}")->status, 302);
  // One request for each call, so nothing was sent on to the redirect's target. Index 1 below is
  // the call with the session.
  ASSERT_EQ(peer.requests().size(), 3u);
  EXPECT_THAT(peer.requests()[1].headers, Contains(Pair("authorization", "Bearer " + SESSION)));

  // The same address is followed to /new when the call carries no header of its own and no
  // session.
  EXPECT_EQ(*HostHttp::httpGet(url), "here");
  EXPECT_EQ(HostHttp::httpRequest(url, {})->body, "here");
  EXPECT_EQ(HostHttp::httpGetStatus(url)->body, "here");
  EXPECT_TRUE(HostHttp::httpPost(url, "log"));
  // The last request recorded still has the body, so it is not lost on the way through the
  // redirect.
  EXPECT_EQ(peer.requests().back().body, "log");
  EXPECT_TRUE(download(url));
  EXPECT_EQ(*folder.read("file"), "here");
}

TEST_F(Http, LeavesNoPartOfAReplyThatNeverEndsWell) {
  HttpPeer secure(HttpPeer::Speaks::https);
  // The secure peer's certificate has to be trusted here, or /up would already fail at its first
  // step and never reach the redirect back to plain HTTP.
  const TempAddresses addresses({.trustedCertificate = secure.certificateFile()});
  const std::string body(4000, 'x');
  peer.on("/stalls", {.body = body, .fault = Fault::stalls});
  // The ETag arrives with a body that breaks off. Were it kept, the next download could be told
  // that nothing has changed since a file that never arrived whole.
  peer.on("/cut", {.body = body, .headers = {{"ETag", "new"}}, .fault = Fault::breaksOff});
  peer.on("/endless", {.body = body, .fault = Fault::endless});
  peer.on("/round", Reply::redirect("/round"));
  // This goes from http to https and back to http. The step up is allowed, the step down is what
  // must be refused.
  peer.on("/up", Reply::redirect(secure.url("/down")));
  secure.on("/down", Reply::redirect(peer.url("/plain")));
  peer.on("/plain", {.body = body});
  // The body has 4000 bytes, so a limit of 3999 is one too small, and the last line of the test
  // shows that exactly 4000 passes. The message for the broken reply names 2000 of those bytes.
  const std::tuple<const char*, HttpOptions, const char*> cases[] = {
      {"/stalls", {.maxSeconds = 0.1}, "curl: (28)"},
      {"/cut", {}, "2000 bytes"},
      {"/endless", {.maxBytes = 100000}, "the reply was too large"},
      {"/plain", {.maxBytes = 3999}, "the reply was too large"},
      {"/round", {}, "too many redirects"},
      {"/up", {}, "a redirect away from https was refused"}};
  // An earlier file is in place, because a failed download must neither replace it nor leave a
  // partial file or a tag beside it.
  folder.put("file", "old");
  for (const auto& [path, options, why] : cases) {
    // The message names the address that was asked for, even where a redirect led elsewhere before
    // the failure.
    const auto told = testing::AllOf(StartsWith("fetch failed for " + peer.url(path) + ": "), HasSubstr(why));
    EXPECT_THAT(HostHttp::httpGet(peer.url(path), options).message(), told);
    EXPECT_THAT(download(peer.url(path), options).message(), told);
    EXPECT_THAT(folder.list(""), ElementsAre("file"));
    EXPECT_EQ(*folder.read("file"), "old");
  }
  EXPECT_TRUE(HostHttp::httpGet(peer.url("/plain"), {.maxBytes = 4000}));
}

TEST_F(Http, DownloadsAgainOnlyWhatHasChanged) {
  peer.answer("/pack", [](HttpPeer::Request request) {
    return request.headers["if-none-match"] == "\"v1\"" ? Reply{304} : Reply{200, "pack", {{"ETag", "\"v1\""}}};
  });
  EXPECT_EQ(*download(peer.url("/pack")), Downloaded::written);
  // The tag stays although the file is gone. The second download still sends "v1", gets a 304 and
  // writes nothing, so what decides is the tag and not whether the file exists.
  must(folder.remove("file"));
  EXPECT_EQ(*download(peer.url("/pack")), Downloaded::notModified);
  EXPECT_THAT(folder.list(""), ElementsAre("tag"));
}

TEST_F(Http, TrustsOnlyAKnownCertificateForTheRightName) {
  HttpPeer secure(HttpPeer::Speaks::https), impostor(HttpPeer::Speaks::httpsUnderAnotherName);
  secure.on("/page", {.body = "safe"});
  // curl takes certificates and a proxy from these variables. They would make the secure peer
  // trusted and lead the request through the plain peer, yet the request must still fail over the
  // certificate. The two exception variables are unset so that they cannot switch the proxy off
  // unnoticed.
  const TempVariable file("SSL_CERT_FILE", secure.certificateFile()),
      bundle("CURL_CA_BUNDLE", secure.certificateFile()), proxy("all_proxy", peer.url()),
      noExceptions("no_proxy", std::nullopt), noOthers("NO_PROXY", std::nullopt);
  EXPECT_THAT(HostHttp::httpGet(secure.url("/page")).message(), HasSubstr("certificate"));
  {
    // The certificate itself is trusted in this block, so the name in it is the one thing left to
    // fail on.
    const TempAddresses addresses({.trustedCertificate = impostor.certificateFile()});
    EXPECT_THAT(download(impostor.url("/page")).message(), HasSubstr("subject name"));
  }
  const TempAddresses addresses({.trustedCertificate = secure.certificateFile()});
  EXPECT_EQ(HostHttp::httpGet(secure.url("/page")).valueOr(""), "safe");
  // The connection ends at the certificate check, before a request has been sent.
  EXPECT_TRUE(impostor.requests().empty());
}

TEST_F(Http, SendsAnAnonymousReportOnlyInItsOneForm) {
  HttpPeer secure(HttpPeer::Speaks::https);
  const std::string url = secure.url("/support/client-diagnostics");
  // The one accepted set of options. The cases below change a single thing each: the address, the
  // body's size, the fourth value from 4 to 5, the agent or the content type.
  const HttpOptions usual{HostHttp::DIAGNOSTICS_AGENT, "", "application/json", 4};
  // The final true asks for the strict rules that this test is about; the same function without it
  // takes other addresses and options.
  const auto post = [](const std::string& to, size_t size, const HttpOptions& options) {
    return HostHttp::httpPostStatus(to, std::string(size, 'x'), options, true);
  };
  const TempAddresses addresses({.diagnosticsEndpoint = url, .trustedCertificate = secure.certificateFile()});
  for (const auto& refused : {post(secure.url("/other"), 1, usual), post(url, 16385, usual),
                              post(url, 1, {usual.userAgent, "", usual.contentType, 5}),
                              post(url, 1, {"", "", usual.contentType, 4}), post(url, 1, {usual.userAgent, "", "", 4})})
    EXPECT_EQ(refused.message(), "invalid diagnostic request");
  // 16384 bytes is the largest body that passes, one fewer than the refused 16385. The peer has no
  // reply for this path yet, so its 404 proves that the request went out.
  EXPECT_EQ(post(url, 16384, usual)->status, 404);
  secure.on("/support/client-diagnostics", {.body = std::string(1025, 'x')});
  EXPECT_THAT(post(url, 1, usual).message(), HasSubstr("too large"));

  // The endpoint now equals the address posted to, but it is plain HTTP. The match alone is not
  // enough, and the peer must see no request.
  Addresses::use({.diagnosticsEndpoint = peer.url()});
  EXPECT_FALSE(post(peer.url(), 1, usual));
  EXPECT_TRUE(peer.requests().empty());
}

// Names under .invalid are reserved and do not resolve, so a call that passed the bridge by and
// used the network could not succeed.
const std::string URL = "https://phone.invalid/a";

// Writes the file before it throws, so for any address other than URL it leaves a partial file
// that the caller has to remove. The agent goes into the text to show what the bridge was given.
bool bridgedDownload(const std::string& url, const std::string& path, const std::string& agent, const std::string&) {
  must(writeMachineFile(path, agent + " got it"));
  if (url != URL) throw std::runtime_error("broke off");
  return true;
}

TEST(HttpBridges, CountOnlyOnPhonesAndInTheStoreApp) {
  // The bridge is set for all four systems, but on NX it does not count as a way to fetch.
  for (const auto& [system, fetches] : {std::pair{"Android", true}, {"iOS", true}, {"UWP", true}, {"NX", false}}) {
    const TempGameFiles files;
    const TempHost host({.system = system, .httpDownload = bridgedDownload});
    EXPECT_EQ(HostHttp::canFetch(), fetches);
    EXPECT_FALSE(HostHttp::canHttpRequest());
    EXPECT_STREQ(HostHttp::httpPostTransport(), "none");
    // A request without a method, headers or a body can be served by the download bridge, even
    // though canHttpRequest is false.
    const auto reply = HostHttp::httpRequest(URL, {});
    EXPECT_EQ(reply ? reply->body : reply.message(),
              fetches ? "dravelin got it" : "no network transport on this platform");
  }
}

TEST(HttpBridges, ThatAreMissingOrFailAreNamedAndLeaveNoFile) {
  TempGameFiles files;
  const TempHost host({.system = "Android", .httpDownload = bridgedDownload});
  // Adding "b" to the address makes the bridge throw after it has written. Its own "broke off"
  // does not reach the message. With maxBytes at 3, the 15 bytes of "dravelin got it" are too
  // many, though the bridge itself succeeded.
  const std::pair<std::string, std::string> cases[] = {
      {HostHttp::httpGet(URL + "b").message(), "download failed for " + URL + "b"},
      {HostHttp::httpDownload(URL + "b", {files.saves.pathOf("file")}).message(), "download failed for " + URL + "b"},
      {HostHttp::httpGet(URL, {.maxBytes = 3}).message(), "fetch failed for " + URL + ": the reply was too large"},
      {HostHttp::httpPost(URL, "").message(), "no POST transport on this platform"},
      {HostHttp::httpRequest(URL, {"PUT"}).message(),
       "this app build cannot make signed requests: update the app to use save sync"},
      {HostHttp::httpPostStatus(URL, "").message(), "POST needs curl; this platform has no POST transport yet"},
      {HostHttp::httpGetStatus(URL).message(), "native authenticated GET transport is unavailable"}};
  for (const auto& [message, expected] : cases) EXPECT_EQ(message, expected);
  EXPECT_THAT(files.saves.list(""), ElementsAre());
  EXPECT_TRUE(HostHttp::httpDownload(URL, {files.saves.pathOf("file")}));
  EXPECT_THAT(files.saves.list(""), ElementsAre("file"));
}

TEST(HttpBridges, AnswerARequestInOneText) {
  std::string answer;
  // The answer is captured by reference, so this one bridge returns the text of whichever case the
  // loop has set.
  const TempHost host({.system = "iOS", .httpRequest = [&](auto&, auto& method, auto& headers, auto& body, auto&) {
                         EXPECT_EQ(method, "PUT");
                         // The header " a : b:c " is split at its first colon and trimmed on both
                         // sides. Names and values follow one another in a flat list.
                         EXPECT_THAT(headers, ElementsAre("a", "b:c"));
                         EXPECT_EQ(body, "save");
                         return answer;
                       }});
  const std::string failed = "fetch failed for " + URL + ": ";
  // A good answer is "STATUS", a number and a line break, and the rest is the body with its own
  // line breaks kept. Without the line break it is unreadable. Any other first line becomes the
  // reason, less a leading "ERROR ". An empty text is treated as if there were no bridge.
  const std::pair<const char*, std::string> cases[] = {
      {"STATUS 204\n", "204 "},
      {"STATUS 409\na\nb", "409 a\nb"},
      {"ERROR timeout\n", failed + "timeout"},
      {"STATUS 2x\n", failed + "STATUS 2x"},
      {"\n", failed + "no response"},
      {"STATUS 200", failed + "unreadable reply from the network bridge"},
      {"", "this app build cannot make signed requests: update the app to use save sync"}};
  for (const auto& [text, expected] : cases) {
    answer = text;
    const auto reply = HostHttp::httpRequest(URL, {"put", {" a : b:c "}, "save"});
    EXPECT_EQ(reply ? std::to_string(reply->status) + " " + reply->body : reply.message(), expected);
  }
  // PATCH must not reach the bridge, whose expectation of "PUT" would fail.
  EXPECT_EQ(HostHttp::httpRequest(URL, {"PATCH"}).message(), "no request transport for PATCH on this platform");
}

TEST(HttpBridges, PassBodiesInFilesThatOnlyWeMayReadAndThatGoAfterwards) {
  TempGameFiles files;
  int status = 401;
  const TempHost host({.system = "UWP",
                       .httpPostFile =
                           [&](auto&, auto& body, auto& response, auto& type, auto& agent, int seconds) {
                             // Mode 600 lets only the owner read and write the file. It is checked
                             // inside the callback because the file is gone once the call returns.
                             EXPECT_EQ(runProcess({"stat", "-c", "%a", body})->output, "600\n");
                             // The caller asks for 500 seconds and the bridge gets 120, so longer
                             // waits are cut to that.
                             EXPECT_EQ(seconds, 120);
                             must(writeMachineFile(response, *readMachineFile(body) + type + agent));
                             return status;
                           },
                       .httpGetFile =
                           [&](auto&, auto& response, auto&, auto&, auto& authorization, int) {
                             must(writeMachineFile(response, authorization));
                             return status;
                           }});
  // The reply is the body, the content type and the agent joined together, which shows the values
  // used when the options name neither. The 401 does not turn the call into a failure.
  EXPECT_EQ(HostHttp::httpPostStatus(URL, "{}", {.maxSeconds = 500})->body, "{}application/jsonquenvik-chat");
  EXPECT_EQ(HostHttp::httpGetStatus(URL, {}, SESSION)->body, "Bearer " + SESSION);
  // A status of 0 means that the bridge failed, so the response file it wrote is not used, but it
  // still has to be removed.
  status = 0;
  EXPECT_EQ(HostHttp::httpGetStatus(URL).message(), "fetch failed for " + URL + ": native GET failed");
  EXPECT_THAT(files.saves.list(""), ElementsAre());
}

}  // namespace
}  // namespace kirvane
