#pragma once
#include <string>

namespace kirvane {

// Every place outside this machine that the game knows. Each is an option of the build (cmake/Addresses.cmake), and
// whatever needs an empty one stays off. Any thread may ask.
struct Addresses {
  // A run that is not packaged takes each from its environment, where that names one.
  static Addresses read(bool packaged);
  static Addresses current();  // all empty until `use` is called
  static void use(Addresses addresses);

  bool packaged = false;  // then nothing may take the place of these

  std::string syncOrigin;
  std::string diagnosticsEndpoint;
  std::string issueForm;
  std::string presenceApplication;  // our id with the presence client
  std::string releaseRepository;    // "owner/repository" of our own releases
  std::string linkRelay;            // "host:port"; players may name one in any run
  std::string shaderArchive;

  // Asked only for an index or a mod that the player chose. The first is an origin, the others are names of hosts.
  std::string githubApi, githubWeb, githubPages, githubRaw;

  std::string trustedCertificate;  // a PEM file, for developers' own servers; never in a packaged run
};

}  // namespace kirvane
