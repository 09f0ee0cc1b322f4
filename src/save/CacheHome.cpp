#include "host/Files.h"
#include "save/CacheFs.h"

namespace kirvane {

FileStore& CacheFs::home() {
  return Files::game();
}

}  // namespace kirvane
