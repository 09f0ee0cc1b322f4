#pragma once
#include "base/Numbers.h"
#include "host/net/Fetch.h"

// What the readers of release lists and of indexes have in common.
namespace kirvane {

constexpr size_t LARGEST_LIST = 4 << 20;  // as it is sent; what is read of it lands in the options file

// A list as it was fetched, or as the options had it.
template <class List>
struct Fetched {
  List list;
  bool fromCache = false;
  bool stale = false;  // it stands in for a fetch that failed
  double checkedAt = 0;
  std::string fault = {};  // of an index: why there is no newer one
};

// A job of the fetch pool, which is stopped when nobody waits for it any more.
class AwaitedJob {
 public:
  AwaitedJob() = default;
  explicit AwaitedJob(Fetch::Id id) : id_(id) {}
  AwaitedJob(AwaitedJob&& other) noexcept : id_(std::exchange(other.id_, 0)) {}
  AwaitedJob& operator=(AwaitedJob other) noexcept { return std::swap(id_, other.id_), *this; }
  ~AwaitedJob();

  bool running() const { return id_ != 0; }
  FetchJob poll();  // releases one that has ended

 private:
  Fetch::Id id_ = 0;
};

bool isWebAddress(std::string_view text);
// An address that a list names, or nothing when it may not be followed: a list that came over https leads only there.
// Archives have no digest, so the way that they come is all that vouches for them.
std::string followable(const std::string& address, std::string_view listAddress);

constexpr const char* NO_TRANSPORT = "no network transport on this platform";
Result<std::string> getBlocking(const std::string& url, const HttpOptions& options);
Result<std::string> bodyOf(const FetchJob& ended, const char* whenItSaysNothing);
Result<Table> decodeList(std::string_view body, const char* whenNoTable);

std::string_view leadingRuns(std::string_view text, char separator);  // three of digits, or else nothing

}  // namespace kirvane
