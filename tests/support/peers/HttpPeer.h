#pragma once
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace kirvane {

// A real web server on loopback that answers as a test scripts it. A path that nobody scripted is answered with 404.
//
//   HttpPeer peer;
//   peer.on("/index.json", {.body = "{}"});
//   Fetch::get(peer.url("/index.json"));
class HttpPeer {
 public:
  struct Request {
    std::string method, path;
    std::string target;                          // the path and the query as they were sent
    std::map<std::string, std::string> query;    // decoded
    std::map<std::string, std::string> headers;  // by names in lower case
    std::string body;
  };

  enum class Fault {
    none,
    stalls,     // after half of the body, until `letGo`
    breaksOff,  // after half of the body
    endless     // the body again and again
  };
  struct Reply {
    static Reply redirect(const std::string& to, int status = 302) { return {status, "moved", {{"Location", to}}}; }
    int status = 200;
    std::string body;
    std::map<std::string, std::string> headers;
    Fault fault = Fault::none;
  };

  // With https it signs a certificate of its own, which a test trusts through Addresses::trustedCertificate.
  enum class Speaks { http, https, httpsUnderAnotherName };
  explicit HttpPeer(Speaks speaks = Speaks::http);
  ~HttpPeer();

  void on(const std::string& path, Reply reply);
  void answer(const std::string& path, std::function<Reply(const Request&)> script);  // runs on a thread of the peer
  void letGo();  // what stalls goes on, and nothing stalls from now on

  std::string url(const std::string& path = "") const;
  int port() const;
  std::string certificateFile() const;
  std::vector<Request> requests() const;  // all so far, in the order of their arrival

 private:
  struct Server;
  std::unique_ptr<Server> server_;
};

}  // namespace kirvane
