// Players who trade over a line that delays and loses packets, or dies between their two YES.
#include "support/peers/PoorLine.h"

#include <gtest/gtest.h>

#include "host/net/Endpoint.h"
#include "kirvane/Save.h"
#include "link/LinkData.h"
#include "link/net/Net.h"
#include "link/screens/LinkState.h"
#include "support/TestHost.h"

namespace kirvane {
namespace {

constexpr const char *HOSTS = "KINDLET", *GUESTS = "NIBBIN";

class Trader {
 public:
  Trader(const Table& data, const char* owned, LinkRole role, Net::Opened way) : game_(data) {
    game_.save().set("party"_n, partyOf(data, {owned}));
    game_.stack().push(Table::make());
    if (!way) throw std::runtime_error(way.message());
    LinkState::newFromSession(game_, std::move(*way), Hello::TRADE, role);
  }
  ~Trader() { game_.stack().clear(); }

  std::string stage() const { return game_.stack().top().call("tradeStage"_n, {})[0].text(); }
  bool isOver() const { return !game_.stack().top().get("net"_n).truthy(); }
  std::string owned() { return Save(game_.save()).party().at(1).species(); }

  // Picks the only monster, and then says YES unless told to wait.
  void step(bool mayConfirm) {
    constexpr Button PICK[] = {Button::a, Button::right, Button::a};
    if (isOver()) return;
    const std::string reached = stage();
    if (reached == "picking")
      game_.press(PICK[presses_++ % std::size(PICK)]);
    else if (reached == "confirming" && mayConfirm)
      said_ = true, game_.press(Button::a);
    game_.step();
  }
  bool hasSaidYes() const { return said_; }

 private:
  TestGame game_;
  int presses_ = 0;
  bool said_ = false;
};

struct Line {
  int pairs;
  PoorLine::Quality quality;
  bool dies = false;  // once the host has said YES, and before the guest does
};

class OverAPoorLine : public testing::TestWithParam<Line> {
 public:
  static void TearDownTestSuite() { collectAllGarbage(); }

 protected:
  struct Pair {
    std::unique_ptr<PoorLine> line;
    std::unique_ptr<Trader> host, guest;
    bool isOver() const { return host->isOver() && guest->isOver(); }
  };

  Pair meet(const Table& data) const {
    auto hosting = Net::host(0);
    const int port = hosting ? Endpoint::parse(*(*hosting)->state().address, 0).port : 0;
    auto line = std::make_unique<PoorLine>(port, GetParam().quality);
    auto joining = Net::join("127.0.0.1:" + std::to_string(line->port()));
    return {std::move(line), std::make_unique<Trader>(data, HOSTS, LinkRole::host, std::move(hosting)),
            std::make_unique<Trader>(data, GUESTS, LinkRole::guest, std::move(joining))};
  }
};

TEST_P(OverAPoorLine, ATradeHappensOnBothSidesOrOnNeither) {
  const Table data = linkDataset();
  std::vector<Pair> pairs;
  for (int i = 0; i < GetParam().pairs; i++) pairs.push_back(meet(data));
  EXPECT_TRUE(eventually([&] {
    for (Pair& pair : pairs) {
      pair.host->step(true);
      pair.guest->step(!GetParam().dies || pair.host->hasSaidYes());
      if (GetParam().dies && pair.host->hasSaidYes()) pair.line->cut();
    }
    return std::ranges::all_of(pairs, &Pair::isOver);
  }));

  std::map<std::string, int> outcomes;
  for (const Pair& pair : pairs) outcomes[pair.host->owned() + " " + pair.guest->owned()]++;
  const std::string traded = std::string(GUESTS) + " " + HOSTS, kept = std::string(HOSTS) + " " + GUESTS;
  EXPECT_EQ(outcomes[traded] + outcomes[kept], GetParam().pairs);
  if (GetParam().dies)
    EXPECT_EQ(outcomes[traded], 0);
  else
    EXPECT_GT(outcomes[traded], outcomes[kept]);
}

INSTANTIATE_TEST_SUITE_P(Link, OverAPoorLine, testing::Values(Line{6, {60, 0.1}}, Line{3, {20, 0}, true}));
INSTANTIATE_TEST_SUITE_P(Long, OverAPoorLine,
                         testing::Values(Line{25, {300, 0.15}}, Line{25, {300, 0}}, Line{25, {300, 0.15}, true}));

}  // namespace
}  // namespace kirvane
