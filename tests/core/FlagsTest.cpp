/*
 * Checks that a flag holds only when its value is true, and that the event bus hears of real
 * changes alone.
 */
#include "core/Flags.h"

#include <gmock/gmock.h>

#include "hooks/EventBus.h"
#include "hooks/HookBus.h"
#include "hooks/Runtime.h"

namespace kirvane {
namespace {

TEST(Flags, OnlyTrueCountsAndOnlyChangesAreTold) {
  auto events = std::make_shared<EventBus>();
  Runtime::install(events, std::make_shared<HookBus>(), {});
  std::string told;
  events->on("flag.changed", Function([&](const Values& given) {
               const Table change(given[0]);
               told += change.get("name"_n).text() + (change.get("value"_n).isTrue() ? "+ " : "- ");
               return Values{};
             }));
  const Table save = Table::make({{"flags"_n, Table::make({{"odd"_n, 1}, {"strange"_n, "yes"}})}});
  EXPECT_FALSE(Flags::get(save, "odd"));
  Flags::set(save, "odd");
  Flags::set(save, "odd");
  EXPECT_TRUE(Flags::get(save, "odd"));
  Flags::clear(save, "odd");
  Flags::clear(save, "odd");
  // A "yes" never counted as set, so no event is sent, but the entry is still removed. The runtime
  // is reset next because the listener refers to the local text.
  Flags::clear(save, "strange");
  Runtime::reset();
  EXPECT_EQ(told, "odd+ odd- ");
  EXPECT_TRUE(save.table("flags"_n).entries().empty());
}

}  // namespace
}  // namespace kirvane
