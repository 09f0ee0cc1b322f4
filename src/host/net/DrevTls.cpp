/*
 * Loads the TLS library from the executable's directory and puts its functions into the
 * NativeHost. `install` tries the file names for the system in turn until `installFrom` finds one
 * with all six functions. Functions that are already there are kept, so a second call changes
 * nothing.
 */
#include "host/net/DrevTls.h"

#include <algorithm>

#include "base/FileStore.h"
#include "host/net/Addresses.h"
#include "host/system/NativeHost.h"
#include "host/system/NativeLibrary.h"

namespace kirvane {

namespace {

constexpr int USUAL_RECEIVE = 8192, LARGEST_RECEIVE = 65536, LONGEST_TLS_ERROR = 512;

std::vector<const char*> tlsLibraryNames(std::string_view system) {
  if (system == "Windows") return {"drevtls.dll"};
  if (system == "OS X") return {"libdrevtls.dylib", "drevtls.dylib"};
  if (system == "Linux") return {"libdrevtls.so", "drevtls.so"};
  // For an unknown system one name of each kind is tried.
  return {"drevtls.dll", "libdrevtls.so", "libdrevtls.dylib"};
}

bool installFrom(const NativeLibrary& library) {
  const auto open = library.exported<int(const char*, int)>("drevtls_open");
  const auto status = library.exported<int(int)>("drevtls_status");
  const auto send = library.exported<int(int, const char*, int)>("drevtls_send");
  const auto receive = library.exported<int(int, char*, int)>("drevtls_receive");
  const auto error = library.exported<int(int, char*, int)>("drevtls_error");
  const auto close = library.exported<void(int)>("drevtls_close");
  // Checked before the host is touched, so a library that lacks a function leaves it unchanged.
  // `drevtls_trust` is optional and runs ahead of any open.
  if (!open || !status || !send || !receive || !error || !close) return false;
  if (const auto trust = library.exported<void(const char*)>("drevtls_trust"))
    trust(Addresses::current().trustedCertificate.c_str());

  NativeHost& host = nativeHost();
  host.tlsOpen = [open](const std::string& name, int port) { return open(name.c_str(), port); };
  host.tlsStatus = status;
  host.tlsSend = [send](int handle, const std::string& data) { return send(handle, data.data(), data.size()); };
  host.tlsReceive = [receive](int handle, std::optional<int> most) {
    // One buffer serves all connections, which holds because calls come from the main thread only
    // and the bytes are copied into the string.
    static char buffer[LARGEST_RECEIVE];
    // No limit means 8192 and 100000 becomes 65536. For 0 or less the library is not called, and a
    // negative result also gives an empty string.
    const int capacity = std::min(most.value_or(USUAL_RECEIVE), LARGEST_RECEIVE);
    return std::string(buffer, capacity > 0 ? std::max(receive(handle, buffer, capacity), 0) : 0);
  };
  host.tlsError = [error](int handle) {
    char text[LONGEST_TLS_ERROR] = {};
    // The text counts only when the library returns something other than 0.
    return error(handle, text, sizeof text) ? std::optional<std::string>(text) : std::nullopt;
  };
  host.tlsClose = close;
  return true;
}

}  // namespace

bool DrevTls::install(const std::string& executable) {
  if (nativeHost().tlsOpen) return true;
  if (!executable.starts_with('/')) return false;
  for (const char* name : tlsLibraryNames(operatingSystem())) {
    const auto library = NativeLibrary::open(parentOf(executable) + "/" + name);
    if (library && installFrom(*library)) return true;
  }
  return false;
}

}  // namespace kirvane
