#pragma once
#include <gtest/gtest.h>

#include "app/Home.h"
#include "support/peers/GatewayPeer.h"

namespace kirvane {

// Whole runs of the game against a server's script.
class OnlineGame : public testing::Test {
 protected:
  explicit OnlineGame(const std::string& edition) : edition_(edition), home(Home::Imported::practice, edition) {}

  // With a driver of drivers/online. Neither progress nor a ticket is left behind.
  std::string run(const std::string& driver, const GatewayPeer::Script& script, const Home::Variables& variables);
  // Whatever comes of it, with the server's complaint.
  std::pair<ProcessEnd, std::string> attempt(const std::string& driver, const GatewayPeer::Script& script,
                                             Home::Variables variables = {});
  // While one member of one of the server's first so many messages is missing, wrong, huge or new. The session goes on
  // or is lost, and the sanitizers see nothing.
  void damage(int seed, int messages, const std::string& driver, const GatewayPeer::Script& script);
  void expectNoTicketIn(const std::string& output);

  std::map<std::string, std::string> progress();

 private:
  std::vector<std::string> allFiles();
  const std::string edition_;

 protected:
  Home home;
};

}  // namespace kirvane
