#pragma once
#include "hooks/EventBus.h"
#include "support/Lua.h"

namespace kirvane {

// Listens to an event as a mod would, and notes each payload as it was at that moment.
class Overheard {
 public:
  Overheard(EventBus& events, const char* name) {
    events.on(name, Function([heard = heard_](const Values& given) {
                heard->push_back(spelled(given[0]));
                return Values{};
              }));
  }
  const std::vector<std::string>& payloads() const { return *heard_; }

  // To compare with them: EXPECT_EQ(heard.payloads(), Overheard::written({"{ day = 3 }"})).
  static std::vector<std::string> written(const std::vector<std::string>& sources) {
    std::vector<std::string> payloads;
    for (const std::string& source : sources) payloads.push_back(spelled(literal(source)));
    return payloads;
  }

 private:
  std::shared_ptr<std::vector<std::string>> heard_ = std::make_shared<std::vector<std::string>>();
};

}  // namespace kirvane
