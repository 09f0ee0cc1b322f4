#pragma once
#include <string_view>
#include <vector>

#include "core/GameVersion.h"

namespace kirvane {

// The editions that this run offers: all of them, unless the environment narrows the product.
class ProductGames {
 public:
  ProductGames();

  const std::vector<const EditionRecord*>& order() const { return order_; }  // never empty
  bool offers(const EditionRecord* edition) const;
  const EditionRecord& productVersion(std::string_view id) const;  // the first stands in for one that is not offered

 private:
  std::vector<const EditionRecord*> order_;
};

}  // namespace kirvane
