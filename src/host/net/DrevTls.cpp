#include "host/net/DrevTls.h"

#include <dlfcn.h>

#include <algorithm>

#include "base/FileStore.h"
#include "host/net/Addresses.h"
#include "host/system/NativeHost.h"

namespace kirvane {

namespace {

constexpr int USUAL_RECEIVE = 8192, LARGEST_RECEIVE = 65536, LONGEST_TLS_ERROR = 512;

std::vector<const char*> tlsLibraryNames(std::string_view system) {
  if (system == "Windows") return {"drevtls.dll"};
  if (system == "OS X") return {"libdrevtls.dylib", "drevtls.dylib"};
  if (system == "Linux") return {"libdrevtls.so", "drevtls.so"};
  return {"drevtls.dll", "libdrevtls.so", "libdrevtls.dylib"};
}

template <class Signature>
Signature* exported(void* library, const char* name) {
  return reinterpret_cast<Signature*>(::dlsym(library, name));
}

bool installFrom(void* library) {
  const auto open = exported<int(const char*, int)>(library, "drevtls_open");
  const auto status = exported<int(int)>(library, "drevtls_status");
  const auto send = exported<int(int, const char*, int)>(library, "drevtls_send");
  const auto receive = exported<int(int, char*, int)>(library, "drevtls_receive");
  const auto error = exported<int(int, char*, int)>(library, "drevtls_error");
  const auto close = exported<void(int)>(library, "drevtls_close");
  if (!open || !status || !send || !receive || !error || !close) return false;
  if (const auto trust = exported<void(const char*)>(library, "drevtls_trust"))
    trust(Addresses::current().trustedCertificate.c_str());

  NativeHost& host = nativeHost();
  host.tlsOpen = [open](const std::string& name, int port) { return open(name.c_str(), port); };
  host.tlsStatus = status;
  host.tlsSend = [send](int handle, const std::string& data) { return send(handle, data.data(), data.size()); };
  host.tlsReceive = [receive](int handle, std::optional<int> most) {
    static char buffer[LARGEST_RECEIVE];
    const int capacity = std::min(most.value_or(USUAL_RECEIVE), LARGEST_RECEIVE);
    return std::string(buffer, capacity > 0 ? std::max(receive(handle, buffer, capacity), 0) : 0);
  };
  host.tlsError = [error](int handle) {
    char text[LONGEST_TLS_ERROR] = {};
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
    void* library = ::dlopen((parentOf(executable) + "/" + name).c_str(), RTLD_NOW | RTLD_LOCAL);
    if (library && installFrom(library)) return true;
    if (library) ::dlclose(library);
  }
  return false;
}

}  // namespace kirvane
