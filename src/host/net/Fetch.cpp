/*
 * Turns HTTP transfers into jobs that workers carry out while the caller polls. A submitted job
 * gets an entry in a map and its work goes to the workers; progress and outcome come back as pairs
 * of id and job through a shared channel. Polling first drains that channel into the map, so the
 * workers never touch the map and it needs no lock. A job leaves the pending state once, and
 * whatever arrives for it afterwards is dropped.
 */
#include "host/net/Fetch.h"

#include <algorithm>

#include "host/Channel.h"
#include "host/Files.h"
#include "host/net/HttpWorkers.h"

namespace kirvane {

namespace {

constexpr int POOL_SIZE = 3;
constexpr double JOB_SECONDS = 20, DOWNLOAD_JOB_SECONDS = 90;
constexpr double PROGRESS_STEP = 0.01, ALMOST_DONE = 0.99;

using JobStatus = FetchJob::Status;
using ShowProgress = std::function<void(double)>;
// Runs on a worker. What it raises fails this job and no other.
using FetchWork = std::function<FetchJob(const HttpOptions&, const ShowProgress&)>;

FetchJob failedJob(std::string why) {
  return {.status = JobStatus::error, .err = std::move(why)};
}

class FetchPool {
 public:
  FetchPool() { HostHttp::haveCurl(); }  // libraries that open before the pool close after its workers have ended

  // The first job or `available` creates the workers. After `shutdown` has emptied the optional,
  // the next call creates them anew.
  bool start() {
    if (!workers_) workers_.emplace("fetch", POOL_SIZE);
    return workers_->any();
  }

  Fetch::Id submit(const FetchOptions& options, double seconds, FetchWork work) {
    const Fetch::Id id = ++lastId_;
    // The entry is made before the workers are tried, so even a job that can't start has an id
    // whose error can be polled.
    Entry& entry = jobs_[id];
    if (!start()) {
      entry.job = failedJob("could not start fetch workers");
      return id;
    }
    // A caller's positive time limit wins; otherwise the job's own is taken, 20 or 90 seconds, so
    // the longer defaults of HostHttp don't apply here. A `maxBytes` of 0 is passed on, and
    // HostHttp fills it in.
    const HttpOptions http{options.userAgent,   options.accept,
                           options.contentType, options.maxSeconds > 0 ? options.maxSeconds : seconds,
                           options.maxBytes,    entry.stop.get_token()};
    // The closure owns copies and a share of the channel but no pointer to the pool or the entry,
    // so a job that was released or outlasts a shutdown still has a place to push to.
    workers_->run(entry.stop, [id, http, work = std::move(work), results = results_] {
      try {
        results->push({id, work(http, [&](double part) { results->push({id, {.progress = part}}); })});
      } catch (const std::exception& failure) {
        results->push({id, failedJob(failure.what())});
      }
    });
    return id;
  }

  // The reference points into the map and ends with `release`, which is why `Fetch::poll` returns
  // a copy.
  const FetchJob& find(Fetch::Id id) {
    static const FetchJob UNKNOWN = failedJob("unknown job");
    drain();
    const auto found = jobs_.find(id);
    return found == jobs_.end() ? UNKNOWN : found->second.job;
  }

  bool busy() {
    drain();
    return std::ranges::any_of(jobs_, [](const auto& entry) { return entry.second.job.pending(); });
  }

  // `find` drains first, so a job whose result already lies in the channel keeps it. An unknown id
  // counts as failed, not pending, so the lookups below never create an entry. The status changes
  // at once, without waiting for the worker.
  void cancel(Fetch::Id id) {
    if (!find(id).pending()) return;
    jobs_[id].stop.request_stop();
    jobs_[id].job.status = JobStatus::cancelled;
  }

  // Destroying a stop_source requests no stop, and `drain` drops results whose id it no longer
  // finds.
  void release(Fetch::Id id) { jobs_.erase(id); }

  void shutdown() {
    // Cancelling changes entries but neither adds nor removes any, so the loop's iterator stays
    // valid.
    for (const auto& [id, entry] : jobs_) cancel(id);
    workers_.reset();
  }

 private:
  struct Entry {
    FetchJob job;
    std::stop_source stop;
  };
  using FetchResult = std::pair<Fetch::Id, FetchJob>;  // a pending one tells the progress

  void drain() {
    while (auto result = results_->pop()) {
      const auto found = jobs_.find(result->first);
      if (found == jobs_.end() || !found->second.job.pending()) continue;
      FetchJob &job = found->second.job, &news = result->second;
      // Progress never falls: an error that carries 0 after 0.4 was shown leaves 0.4, and success
      // sets 1.
      news.progress = news.ok() ? 1 : std::max(news.progress, job.progress);
      job = std::move(news);
    }
  }

  std::map<Fetch::Id, Entry> jobs_;
  Fetch::Id lastId_ = 0;
  std::shared_ptr<Channel<FetchResult>> results_ = std::make_shared<Channel<FetchResult>>();
  // Declared last and therefore destroyed first, while the map and the channel still exist.
  std::optional<HttpWorkers> workers_;
};

FetchPool& fetchPool() {
  static FetchPool pool;
  return pool;
}

FetchJob downloadInto(DiskFiles saves, const std::string& url, const std::string& dest, const FetchOptions& options,
                      const HttpOptions& http, const ShowProgress& show) {
  const std::string& etag = options.etagRel;
  if (dest.empty()) return failedJob("missing path");
  // Both paths are judged before the old file is removed, so a bad tag path doesn't cost the file
  // that lay there.
  for (const std::string& path : {dest, etag}) {
    if (!staysInside(path)) return failedJob("not a path inside the save folder: " + path);
    must(saves.createFolder(parentOf(path)));
  }
  if (saves.info(dest)) must(saves.remove(dest));

  double shown = 0;
  const auto progress = [&](size_t received, size_t announced) {
    // The server's figure goes before the expected size; with neither, nothing is shown. 50 of 200
    // bytes give 0.25, and the next message waits until about 0.26, which keeps the channel short.
    // The cap at 0.99 leaves 1 to the finished job.
    const double whole = announced ? announced : options.size;
    const double part = whole ? std::min(received / whole, ALMOST_DONE) : 0;
    if (part >= shown + PROGRESS_STEP) show(shown = part);
  };
  const std::string root = saves.folder() + "/";
  const auto done = HostHttp::httpDownload(url, {root + dest, etag.empty() ? "" : root + etag, progress}, http);
  if (!done) return failedJob(done.message());
  const bool notModified = *done == Downloaded::notModified;
  if (notModified || saves.info(dest).value_or(FileInfo()).size > 0)
    return {.status = JobStatus::ok, .path = dest, .notModified = notModified};
  // The tag goes too, or the next download could be answered with "not modified" though no content
  // was kept.
  for (const std::string& path : {dest, etag}) (void)saves.remove(path);  // either may be missing
  return failedJob("empty download");
}

}  // namespace

Fetch::Id Fetch::get(const std::string& url, const FetchOptions& options) {
  return fetchPool().submit(options, JOB_SECONDS, [=](const HttpOptions& http, const ShowProgress&) {
    auto body = HostHttp::httpGet(url, http);
    return body ? FetchJob{JobStatus::ok, std::move(*body)} : failedJob(body.message());
  });
}

Fetch::Id Fetch::post(const std::string& url, const std::string& body, const FetchOptions& options) {
  return fetchPool().submit(options, JOB_SECONDS, [=](const HttpOptions& http, const ShowProgress&) {
    const auto sent = HostHttp::httpPost(url, body, http);
    return sent ? FetchJob{JobStatus::ok} : failedJob(sent.message());
  });
}

Fetch::Id Fetch::request(const std::string& url, const HttpRequest& request, const FetchOptions& options) {
  return fetchPool().submit(options, JOB_SECONDS, [=](const HttpOptions& http, const ShowProgress&) {
    auto reply = HostHttp::httpRequest(url, request, http);
    if (!reply) return failedJob(reply.message());
    return FetchJob{.status = JobStatus::ok, .body = std::move(reply->body), .code = reply->status};
  });
}

Fetch::Id Fetch::download(const std::string& url, const std::string& dest, const FetchOptions& options) {
  // The save folder is looked up on the calling thread, not on a worker. If there is none, the job
  // still gets an id and reports the error when polled.
  const std::string saves = Files::game().isOpen() ? Files::game().saveFolder() : "";
  return fetchPool().submit(options, DOWNLOAD_JOB_SECONDS, [=](const HttpOptions& http, const ShowProgress& show) {
    if (saves.empty()) return failedJob("no save directory");
    return downloadInto(DiskFiles(saves), url, dest, options, http, show);
  });
}

FetchJob Fetch::poll(Id id) {
  return fetchPool().find(id);
}

bool Fetch::isPending(Id id) {
  return fetchPool().find(id).pending();
}

void Fetch::cancel(Id id) {
  fetchPool().cancel(id);
}

void Fetch::release(Id id) {
  fetchPool().release(id);
}

bool Fetch::busy() {
  return fetchPool().busy();
}

bool Fetch::available() {
  return fetchPool().start();
}

void Fetch::shutdown() {
  fetchPool().shutdown();
}

}  // namespace kirvane
