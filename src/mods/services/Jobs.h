#pragma once
#include <list>

#include "base/FileStore.h"
#include "base/Value.h"

namespace kirvane {

// A mod's `job`: a script of its own runs on a worker, in a heap of its own, with plain data in and plain data out.
// Nothing stops a worker and nothing waits for one. A budget only bounds how long the mod waits.
class Jobs {
 public:
  static constexpr int MAX_INFLIGHT = 2, MAX_GLOBAL = 4;
  static constexpr double DEFAULT_SECONDS = 5;

  Jobs(FileStore& files, std::string modId, std::string modPath);
  ~Jobs();  // frees the places of those still pending

  Values run(const Value& script, const Value& argument, const Table& options);  // a handle, or nil and why not
  Table poll(const Value& handle);
  bool cancel(const Value& handle);
  bool release(const Value& handle);

 private:
  struct Job;
  Job* find(const Value& handle);

  FileStore& files_;
  std::string modId_, modPath_;
  std::list<Job> jobs_;
};

}  // namespace kirvane
