#pragma once
#include "base/Value.h"

namespace kirvane {

struct FetchOptions;

// A mod's `fetch` and `postLog`, on the pool that the launcher uses too. The mod gets handles of its own, and never an
// id of the pool.
class ModNet {
 public:
  static constexpr int MAX_INFLIGHT = 4;
  static constexpr double MAX_SECONDS = 30;
  static constexpr size_t MAX_BODY = 512 * 1024;  // of a log
  static std::optional<std::string> urlDenial(const std::string& url);

  ModNet(std::string modId, std::string logUrl) : modId_(std::move(modId)), logUrl_(std::move(logUrl)) {}
  ~ModNet();  // cancels and releases all
  ModNet(const ModNet&) = delete;

  // Both give a handle, or nil and why not.
  Values get(const std::string& url, const Table& options);
  Values postLog(const std::string& body, const Table& options);
  Table poll(const Value& handle);
  bool cancel(const Value& handle);
  bool release(const Value& handle);

 private:
  struct Request {
    Table handle;
    int id;
    bool answers;  // a log's reply is not shown
  };
  std::optional<std::string> denial(const std::string& url) const;
  FetchOptions ownOptions(double seconds) const;
  std::vector<Request>::iterator find(const Value& handle);

  std::string modId_, logUrl_;
  std::vector<Request> requests_;
};

}  // namespace kirvane
