#pragma once
#include <string_view>

#include "base/Result.h"

namespace kirvane {

// Most artwork that comes as a document is one JPEG on a page. We draw no documents, but find that picture in the
// bytes.
class PdfImage {
 public:
  struct Raster {
    std::string_view data;         // within the document
    double width = 0, height = 0;  // as the document says; 0 when it doesn't
  };
  static Result<Raster> extract(std::string_view bytes);  // the largest one
};

}  // namespace kirvane
