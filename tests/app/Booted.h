#pragma once
#include <gmock/gmock.h>

#include "app/Shell.h"
#include "hooks/EventBus.h"
#include "hooks/HookBus.h"
#include "host/graphics/PixelData.h"
#include "support/TempFolder.h"

namespace kirvane {

// A shell with the practice game in it, inside the test's own process, where the test can play a mod. Its source sees
// `game`, `hook(name, link)`, `on(event, listener)`, `tell(...)`, and `push(screen)`.
class Booted : public testing::Test {
 protected:
  Booted();
  ~Booted() override;

  void boot(const Configuration& configuration = {}, const std::string& edition = "oxa",
            const std::string& cartId = "");
  void play();  // boots, and stands in the bedroom of a new game

  Value lua(const std::string& source);
  std::string told();  // since the last asking, with "; " between
  void frames(int count);
  void key(const std::string& key);
  void deliverEvents();  // those that the host has waiting
  PixelData picture(Size window = {160, 144});
  Table storedOptions() const;

  TempGameFiles files;
  std::optional<Shell> shell;

 private:
  Table globals_ = Table::make();
  std::shared_ptr<EventBus> events_ = std::make_shared<EventBus>();
  std::shared_ptr<HookBus> hooks_ = std::make_shared<HookBus>();
};

}  // namespace kirvane
