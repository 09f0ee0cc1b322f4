/*
 * Starts scripts on worker threads for one mod and keeps a record of each until the mod releases
 * it. `run` checks the request, copies the argument and hands out a table as the handle, which
 * `poll`, `cancel` and `release` look up again. A job counts against both limits until a poll sees
 * its end or it is cancelled or released.
 */
#include "mods/services/Jobs.h"

#include <algorithm>

#include "base/Tables.h"
#include "base/text/Format.h"
#include "mods/manifest/SafePath.h"
#include "mods/services/Lend.h"
#include "mods/services/ScriptRun.h"
#include "mods/services/TimeLimit.h"

namespace kirvane {

// One of the places that the pending jobs of all mods share.
struct JobSlot {
  static inline int taken = 0;
  JobSlot() { taken++; }
  ~JobSlot() { taken--; }
  JobSlot(const JobSlot&) = delete;
};

// Cannot be moved, because its slot cannot, so the jobs live in a list, where they stay put.
struct Jobs::Job {
  // After this the run is not asked again, so whatever a cancelled worker still delivers is
  // ignored.
  void settle(ScriptRun::Outcome settled) {
    outcome = std::move(settled);
    slot.reset();
  }
  bool pending() const { return slot.has_value(); }

  std::unique_ptr<ScriptRun> run;
  Table handle = Table::make();
  ScriptRun::Outcome outcome{"pending"};
  std::optional<JobSlot> slot{std::in_place};
};

Jobs::Jobs(FileStore& files, std::string modId, std::string modPath)
    : files_(files), modId_(std::move(modId)), modPath_(std::move(modPath)) {}

Jobs::~Jobs() = default;

Values Jobs::run(const Value& script, const Value& argument, const Table& options) try {
  if (script.text().empty()) return nothingBecause("a job needs a script path inside your mod");
  const std::string path = SafePath::join(modPath_, script, "a job script");
  auto data = PlainData::of(argument.absent() ? Value(false) : argument);
  if (const auto* refused = std::get_if<PlainData::Refused>(&data)) return nothingBecause(refused->message);
  if (std::ranges::count_if(jobs_, &Job::pending) >= MAX_INFLIGHT)
    return nothingBecause(
        formatText("too many jobs in flight (limit %d); poll and release the ones you have", MAX_INFLIGHT));
  if (JobSlot::taken >= MAX_GLOBAL) return nothingBecause("the machine is already running as many jobs as it will");

  // A file that cannot be read still gives a handle: the failed read goes along, and `poll`
  // reports it as the job's error.
  auto started = ScriptRun::start({modId_, path, files_.read(path), std::get<PlainData>(std::move(data))},
                                  timeLimitIn(options, DEFAULT_SECONDS));
  if (!started) return nothingBecause("could not start a job thread");
  return {jobs_.emplace_back(std::move(started)).handle};
} catch (const Error& unsafePath) {
  return nothingBecause(unsafePath.what());
}

Jobs::Job* Jobs::find(const Value& handle) {
  const auto found = std::ranges::find_if(jobs_, [&](const Job& job) { return job.handle.is(handle); });
  return found == jobs_.end() ? nullptr : &*found;
}

Table Jobs::poll(const Value& handle) {
  Job* job = find(handle);
  if (!job) return Table::make({{"status"_n, "error"}, {"err"_n, "unknown job"}});
  // A run hands over its outcome once, so it is kept in the job and later polls repeat it.
  if (job->pending())
    if (auto outcome = job->run->poll()) job->settle(std::move(*outcome));
  const auto& [status, result, err, late] = job->outcome;
  return Table::make({{"status"_n, status}, {"result"_n, result.value()}, {"err"_n, orAbsent(err)}});
}

bool Jobs::cancel(const Value& handle) {
  Job* job = find(handle);
  if (job && job->pending()) job->settle({"cancelled"});
  return job;
}

// Dropping a pending job gives its place back through the slot's destructor, though its worker may
// run on.
bool Jobs::release(const Value& handle) {
  return jobs_.remove_if([&](const Job& job) { return job.handle.is(handle); }) > 0;
}

}  // namespace kirvane
