#pragma once
#include "host/net/HostHttp.h"

namespace kirvane {

// What is left empty or 0 is the pool's default, or is not sent.
struct FetchOptions {
  std::string userAgent, accept, contentType;
  double maxSeconds = 0;  // 20, and 90 for a download
  size_t maxBytes = 0;    // of the reply: 64 MiB in memory, 1 GiB in a file
  size_t size = 0;        // what a download is expected to have, for its progress where the server does not tell
  std::string etagRel;    // a file of the save folder that makes a download conditional
};

struct FetchJob {
  enum class Status { pending, ok, error, cancelled };
  bool pending() const { return status == Status::pending; }
  bool ok() const { return status == Status::ok; }

  Status status = Status::pending;
  std::string body;  // of a get or a request
  std::string err;
  std::string path;          // of a download, in the save folder
  int code = 0;              // the status of a request's reply, whatever it is
  bool notModified = false;  // then no file was written
  double progress = 0;       // 1 once it has succeeded
};

// HTTP that holds up no frame: three workers take the jobs in turn. Start one, poll it once a frame, and release it
// when it has ended. Main thread only.
class Fetch {
 public:
  using Id = int;  // from 1, and never given twice

  static Id get(const std::string& url, const FetchOptions& options = {});
  static Id post(const std::string& url, const std::string& body, const FetchOptions& options = {});
  static Id request(const std::string& url, const HttpRequest& request, const FetchOptions& options = {});
  // To a path in the save folder. What lay there goes first; the new file appears whole or not at all.
  static Id download(const std::string& url, const std::string& dest, const FetchOptions& options = {});

  static FetchJob poll(Id id);  // one that is not known has failed with "unknown job"
  static bool isPending(Id id);
  static void cancel(Id id);   // stops a pending one, which then writes nothing
  static void release(Id id);  // forgets it; one that still runs goes on to its end
  static bool busy();
  static bool available();  // starts the workers

  static void shutdown();  // cancels all, and waits for no transfer; a later job starts the workers again
};

}  // namespace kirvane
