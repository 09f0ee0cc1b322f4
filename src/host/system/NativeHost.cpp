#include "host/system/NativeHost.h"

namespace kirvane {

NativeHost& nativeHost() {
  static auto& host = *new NativeHost;  // workers may outlive static objects
  return host;
}

}  // namespace kirvane
