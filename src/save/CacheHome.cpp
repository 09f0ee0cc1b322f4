#include "save/CacheFs.h"
#include "save/PersistenceRoot.h"

namespace kirvane {

FileStore& CacheFs::home() {
  return persistenceFs();
}

}  // namespace kirvane
