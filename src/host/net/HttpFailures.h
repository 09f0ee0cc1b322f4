#pragma once
#include <string>
#include <string_view>

#include "base/Result.h"

namespace kirvane {

// An address may carry a name and a password ("https://ann:secret@host/"), which are nobody else's business.
std::string withoutLogin(std::string address);

// How a failed transfer is told, whichever transport carried it. The detail is cut to one short line.
Failure fetchFailed(const std::string& url, std::string_view detail);
Failure statusFailure(int status, const std::string& url, std::string_view detail);

constexpr const char* CANNOT_SIGN = "this app build cannot make signed requests: update the app to use save sync";

}  // namespace kirvane
