/*
 * Covers the services that work behind a mod's back: jobs, network requests and step deliveries.
 * Scripts run in the name of one of three mods and their results are compared as text. Work is
 * started with a handle, polled until it settles, and then released, while limits apply to each
 * mod and, for jobs, to the whole machine. Script globals such as handle and state last from one
 * run to the next, so later checks build on earlier ones.
 */
#include "ModSession.h"
#include "base/Object.h"
#include "mods/services/TimeLimit.h"
#include "support/TestHost.h"
#include "support/peers/HttpPeer.h"

namespace kirvane {
namespace {

using testing::StartsWith;

// Three mods are needed to reach the limit of the whole machine, since each may have only two jobs
// in flight.
struct BackgroundTest : ModServicesTest {
  BackgroundTest() {
    for (const char* id : {"demo", "other", "third"}) {
      session.manifest(id).permissions = {"background", "network", "steps"};
      session.ship(session.manifest(id).path + "/echo.lua", "return ...");
    }
  }

  // Starts something, and waits until it has settled as `state`.
  void settle(const std::string& service, const std::string& start) {
    // The start text brings its own dot or colon, so that mod:postLog fits as well; its request is
    // polled through mod.fetch, hence the separate service name. The Lua assert turns a refusal,
    // nil and a reason, into an error that fails here.
    ASSERT_EQ(session.run("handle = assert(mod" + start + ")"), "");
    ASSERT_TRUE(eventually(
        [&] { return session.run("state = mod." + service + ":poll(handle) return state.status") != "pending"; }));
  }
};

// available can be asked without the permission and says false; the other calls raise an error at
// the line of the caller.
TEST_F(BackgroundTest, WithoutItsPermissionAServiceOnlyAnswersThatItIsNotThere) {
  session.manifest("demo").permissions = {};
  // With a log address set, the missing permission alone must cause the refusal. The last check
  // turns this round: "other" has the permission but no log_url, and gets the same message.
  session.manifest("demo").logUrl = "https://example.invalid/log";
  session.expect({
      {"return mod.job:available(), mod.fetch.available(), mod.steps.available()", "false | false | false"},
      {"mod.job:run('echo.lua')", AT_CALLER + "[demo] mod.job needs the \"background\" permission in manifest.json"},
      {"mod.fetch:get('http://a')", AT_CALLER + "[demo] mod.fetch needs the \"network\" permission in manifest.json"},
      {"mod.steps.poll()", AT_CALLER + "[demo] mod.steps needs the \"steps\" permission in manifest.json"},
      {"mod:postLog('x')",
       AT_CALLER + "[demo] mod.postLog needs the \"network\" permission and a log_url in manifest.json"},
  });
  EXPECT_THAT(session.run("mod:postLog('x')", "other"), testing::HasSubstr("and a log_url"));
}

// Numbers are held between 1 and 30, and text is read as a number where it is one. A missing value
// or one that is not a number, such as 0/0, gives the fallback of 5.
TEST(TimeLimits, LieBetweenOneAndThirtySeconds) {
  for (const auto& [asked, seconds] :
       {std::pair{"0.5", 1.}, {"100", 30}, {"'7'", 7}, {"nil", 5}, {"'nan'", 5}, {"0/0", 5}})
    EXPECT_EQ(timeLimitIn(literal(std::string("{maxSeconds = ") + asked + "}"), 5), seconds) << asked;
}

TEST_F(BackgroundTest, AJobTakesPlainDataAndGivesEachPollItsOwnCopy) {
  // The string holds a zero byte and must arrive with all 3 of its bytes. Passing the table twice
  // is allowed, since sharing is not a cycle, and it arrives as two separate copies: setting
  // r[1][2] leaves r[2][2] at 2.5.
  session.run("shared = {'a\\0b', 2.5, no = false}");
  settle("job", ".job:run('./echo.lua', {shared, shared})");
  session.expect({
      {"local r = state.result r[1][2] = 0 return state.status, #r[1][1], r[2][2], r[2].no", "ok | 3 | 2.5 | false"},
      {"return mod.job:cancel(handle), mod.job:poll(handle).result[1][2]", "true | 2.5"},
      {"return mod.job:release(handle), mod.job:release(handle), mod.job:poll(handle).err",
       "true | false | unknown job"},
  });
}

// Whatever goes wrong inside a job becomes its state and does not raise an error in the mod that
// polls it. A job has the timer but neither io nor graphics.
TEST_F(BackgroundTest, WhatHappensInAJobArrivesAsItsState) {
  const std::pair<std::string, std::string> cases[] = {
      {"return ...", "ok | false | nil"},
      {"return tostring(io) .. tostring(vannor.graphics) .. type(vannor.timer.getTime())", "ok | nilnilnumber | nil"},
      {"return {[true] = 1}", "ok | nil | nil"},
      {"return {print}", "error | nil | a job cannot carry a function, only plain data"},
      {"error('no')", "error | nil | mods/demo/job.lua:1: no"},
      {"require('src.mods.Semver')",
       "error | nil | mods/demo/job.lua:1: [demo] require(\"src.mods.Semver\") is not available inside"},
      {"local f = vannor.filesystem", "error | nil | mods/demo/job.lua:1: vannor.filesystem is not available to mods"},
      {"\x1bLJ", "error | nil | @mods/demo/job.lua: mods must ship Lua source, not bytecode"},
  };
  for (const auto& [script, told] : cases) {
    session.ship("mods/demo/job.lua", script);
    settle("job", ".job:run('job.lua')");
    EXPECT_THAT(session.run("return state.status, state.result, state.err"), StartsWith(told));
  }
  // A missing script does not stop the job from starting; the error arrives with the poll.
  settle("job", ".job:run('gone.lua')");
  EXPECT_EQ(session.run("return state.status"), "error");
}

TEST_F(BackgroundTest, AJobThatCannotStartSaysWhy) {
  const ObjectClass type{};
  // A native object reaches Lua as userdata, which a job cannot take along. It must outlive the
  // scripts that use its face.
  const Object picture(type);
  session.given = picture.face();
  // nested(n) builds n tables, one inside the other. Sixteen levels pass, as the end of the test
  // shows, and seventeen are refused.
  session.run(
      "function nested(levels) return levels > 1 and {nested(levels - 1)} or {} end cycle = {} cycle[1] = cycle");
  session.expect({
      {"return mod.job:run('')", "nil | a job needs a script path inside your mod"},
      {"return mod.job:run('../other/echo.lua')",
       "nil | a job script must stay inside its root, got \"../other/echo.lua\""},
      {"return mod.job:run('echo.lua', {given})", "nil | a job cannot carry a userdata, only plain data"},
      {"return mod.job:run('echo.lua', coroutine.create(nested))",
       "nil | a job cannot carry a thread, only plain data"},
      {"return mod.job:run('echo.lua', cycle)", "nil | a job cannot carry a cycle"},
      {"return mod.job:run('echo.lua', {[true] = 1})", "nil | a job cannot carry a boolean key"},
      {"return mod.job:run('echo.lua', nested(17))", "nil | a job's data is nested too deeply"},
  });
  settle("job", ".job:run('echo.lua', nested(16))");
}

// A job is pending until a poll has seen its end.
TEST_F(BackgroundTest, PlacesForJobsAreFreedByCancelRollbackAndTheEndOfTheSession) {
  // Keeps the first handle in a global so that it can be cancelled later, and says true only if
  // the second job started too.
  const std::string two = "first = mod.job:run('echo.lua') return mod.job:run('echo.lua') and true";
  const std::string full = "nil | the machine is already running as many jobs as it will";
  {
    // This session ends with both of its jobs unreleased. Had their places stayed taken, the two
    // mods below could not start two jobs each within the limit of four.
    ModSession earlier(disk);
    earlier.manifest("demo").permissions = {"background"};
    EXPECT_EQ(earlier.run(two), "true");
  }
  session.expect({{two, "true"},
                  {"return mod.job:run('echo.lua')",
                   "nil | too many jobs in flight (limit 2); poll and release the ones you have"}});
  EXPECT_EQ(session.run(two, "other"), "true");
  EXPECT_EQ(session.run("return mod.job:run('echo.lua')", "third"), full);
  // Frees the two places of "other", which the third mod can then fill. From here on "other"
  // counts as unloaded, and its next call raises an error.
  session.services().release("other");
  EXPECT_EQ(session.run(two, "third"), "true");
  EXPECT_EQ(session.run("mod.job:cancel(first) return mod.job:poll(first).status, type(mod.job:run('echo.lua'))"),
            "cancelled | table");
  EXPECT_EQ(session.run("mod.job:run('echo.lua')", "other"), "raised this mod is no longer loaded");
}

struct ModNetTest : BackgroundTest {
  HttpPeer peer;
  TempAddresses addresses;
  ModNetTest() {
    // Scripts read the peer's address from given, as its port is not known beforehand.
    session.given = peer.url();
    session.manifest("demo").logUrl = peer.url("/log");
  }
};

TEST_F(ModNetTest, AFetchAndALogReachThePeerUnderTheModsName) {
  peer.on("/news", {.body = "today"});
  peer.on("/log", {.body = "a reply that no mod sees"});
  settle("fetch", ".fetch:get(given .. '/news', {accept = 'text/news'})");
  EXPECT_EQ(session.run("return state.status, state.body, state.progress"), "ok | today | 1");
  settle("fetch", ".fetch:get(given .. '/gone')");
  EXPECT_EQ(session.run("return state.status, type(state.err)"), "error | string");
  settle("fetch", ":postLog('it broke')");
  // The peer did send a body, but the reply to a log is withheld from the mod.
  EXPECT_EQ(session.run("return state.status, state.body"), "ok | nil");
  settle("fetch", ":postLog('a \"b\"', {format = 'json'})");

  // Each request was settled before the next began, so they stand in the order of the calls: news,
  // the missing page, the text log and the JSON log.
  auto seen = peer.requests();
  ASSERT_EQ(seen.size(), 4u);
  for (auto& request : seen) EXPECT_EQ(request.headers["user-agent"], "dravelin-mod/demo");
  EXPECT_EQ(seen[0].headers["accept"], "text/news");
  EXPECT_EQ(seen[2].headers["content-type"] + " " + seen[2].body, "text/plain it broke");
  EXPECT_EQ(seen[3].headers["content-type"], "application/json");
  EXPECT_THAT(seen[3].body,
              testing::MatchesRegex(R"(\{"body":"a \\"b\\"","format":"json","mod":"demo","ts":[0-9]+\})"));
}

// Refusals come back as nil and a reason. The scheme is matched without regard to case and has to
// stand at the start, so "://" further along does not count. Line breaks are refused because they
// could add headers of their own. The log limit is 524,288 bytes, and one more is too many.
TEST_F(ModNetTest, RefusesBeforeAnythingIsSent) {
  session.expect({
      {"return mod.fetch:get(5)", "nil | url must be a string"},
      {"return mod.fetch:get('example.invalid/a://b')", "nil | url must start with http:// or https://"},
      {"return mod.fetch:get('FILE:///etc/passwd')",
       "nil | file:// is not allowed; mod.fetch speaks http and https only"},
      {"return mod.fetch:get('HTTPS://')", "nil | url has no host"},
      {"return mod.fetch:get('http:///a')", "nil | url has no host"},
      {"return mod.fetch:get(given .. '/a\\r\\nCookie: b')", "nil | url must not hold control characters"},
      {"return mod.fetch:get(given, {accept = 'a\\nCookie: b'})", "nil | accept must not hold control characters"},
      {"return mod:postLog('')", "nil | log body must be a non-empty string"},
      {"return mod:postLog(('x'):rep(524289))", "nil | log body too large (524289 bytes, limit 524288)"},
      {"return mod:postLog('x', {url = given})", "nil | unknown log option \"url\" (format is the only switch)"},
      {"return mod:postLog('x', {format = 'xml'})", "nil | unknown log format \"xml\" (text and json only)"},
  });
  EXPECT_TRUE(peer.requests().empty());
}

TEST_F(ModNetTest, RequestsAreCountedAndKnownForEachModAlone) {
  // A stalled answer keeps its request in flight, so the count cannot change by itself during the
  // test.
  peer.on("/slow", {.body = "never whole", .fault = HttpPeer::Fault::stalls});
  // The game table is seen by both mods, which lets "other" try a handle that belongs to "demo".
  session.game.set("handles"_n, Table::make());
  session.expect({
      {"for i = 1, 4 do game.handles[i] = mod.fetch:get(given .. '/slow') end return mod:postLog('x')",
       "nil | too many requests in flight (limit 4); poll and release the ones you have"},
      {"local h = game.handles[1] return mod.fetch:cancel(h), mod.fetch:poll(h).status, type(mod.fetch:get(given .. "
       "'/slow'))",
       "true | cancelled | table"},
      {"local h = game.handles[1] return mod.fetch:release(h), mod.fetch:poll(h).err", "true | unknown request"},
  });
  EXPECT_EQ(
      session.run("local h = game.handles[2] return mod.fetch:poll(h).err, mod.fetch:cancel(h), mod.fetch:release(1)",
                  "other"),
      "unknown request | false | false");
  EXPECT_TRUE(Fetch::busy());
  // Releasing the mod ends its requests that are still in flight, with no polling needed.
  session.services().release("demo");
  EXPECT_FALSE(Fetch::busy());
}

TEST_F(BackgroundTest, EveryPermittedModGetsEachDeliveryOfStepsOnce) {
  const std::string file = "steps_pending.json",
                    poll = "local got = mod.steps.poll() return got and got.steps, got and got.from";
  // Permission alone is not enough: without a host that can sync steps, the service reports itself
  // as absent.
  EXPECT_EQ(session.run("return mod.steps.available(), mod.steps.sync()", "other"), "false | false");
  // Stands in for the phone: a sync puts the delivery file on the disk, where the next poll finds
  // it.
  const TempHost phone({.syncHealthSteps = [&] { disk.put(file, R"({"steps": "40", "from": [1]})"); }});
  EXPECT_EQ(session.run("return mod.steps:available(), mod.steps.sync()"), "true | true");

  // A poll that meets a disk error gives nothing, but the delivery must not be lost: the next poll
  // still brings the 40 steps.
  disk.failAt(0, FaultyDisk::Fault::oneFailure);
  EXPECT_EQ(session.run(poll), "nil | nil");
  // The change to got.from stays in this mod's copy, and a second poll finds nothing new. The
  // other mod still gets the delivery, with its original 1.
  EXPECT_EQ(session.run("local got = mod.steps:poll() got.from[1] = 9 return got.steps, mod.steps.poll()"), "40 | nil");
  EXPECT_EQ(session.run(poll, "other"), "40 | " + spelled(literal("{1}")));

  // A delivery without a positive, finite number of steps is thrown away, as is one that cannot be
  // read. The file goes too, or each later poll would meet it again.
  for (const char* dropped : {R"({"steps": 0})", R"({"steps": "nan"})", "[3]", "{", ""}) {
    disk.put(file, dropped);
    EXPECT_EQ(session.run(poll), "nil | nil") << dropped;
    EXPECT_FALSE(disk.info(file));
  }
}

}  // namespace
}  // namespace kirvane
