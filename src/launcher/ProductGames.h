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
  bool oxaOnly() const { return oxaOnly_; }
  bool offers(const EditionRecord* edition) const;
  const EditionRecord& productVersion(std::string_view id) const;  // the first stands in for one that is not offered

 private:
  bool oxaOnly_;
  std::vector<const EditionRecord*> order_;
};

}  // namespace kirvane
