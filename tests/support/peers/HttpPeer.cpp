/*
 * Answers HTTP or HTTPS requests on a loopback port with the replies that a test has set for each
 * path. `Server::serve` records a request, runs the script for its path and sends the reply whole
 * or with the fault it names. Scripts and requests are shared by the server's threads and the
 * test, so a mutex guards them. The constructor returns once the server runs, and the destructor
 * frees stalled replies before it stops it.
 */
#include "support/peers/HttpPeer.h"

#include <httplib.h>
#include <openssl/pem.h>
#include <openssl/x509v3.h>

#include "base/text/Ascii.h"
#include "support/TempFolder.h"

namespace kirvane {

namespace {

constexpr const char *LOOPBACK = "127.0.0.1", *CERTIFICATE_FILE = "peer.pem";
// A stalled reply keeps its thread until `letGo`; the others can answer further requests
// meanwhile.
constexpr size_t PEER_THREADS = 8;

struct Certificate {
  explicit Certificate(const char* names) {
    constexpr long DAY = 24 * 60 * 60;
    X509_set_version(x509, X509_VERSION_3);
    X509_gmtime_adj(X509_getm_notBefore(x509), -DAY);
    X509_gmtime_adj(X509_getm_notAfter(x509), DAY);
    X509_set_pubkey(x509, key);
    X509_NAME* subject = X509_get_subject_name(x509);
    X509_NAME_add_entry_by_txt(subject, "O", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("Peer"), -1, -1, 0);
    // Subject and issuer are the same and the key signs itself, so a client can verify the
    // certificate with the file that `writeTo` makes.
    X509_set_issuer_name(x509, subject);
    X509_EXTENSION* alternatives = X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, names);
    X509_add_ext(x509, alternatives, -1);
    // `X509_add_ext` has put in a copy, so this one is still ours to free.
    X509_EXTENSION_free(alternatives);
    // The signature covers all that is set above, so it comes last.
    X509_sign(x509, key, EVP_sha256());
  }
  ~Certificate() {
    X509_free(x509);
    EVP_PKEY_free(key);
  }

  void writeTo(const std::string& path) const {
    BIO* file = BIO_new_file(path.c_str(), "w");
    PEM_write_bio_X509(file, x509);
    BIO_free(file);
  }

  EVP_PKEY* key = EVP_EC_gen("P-256");
  X509* x509 = X509_new();
};

}  // namespace

struct HttpPeer::Server {
  void serve(const httplib::Request& got, httplib::Response& response) {
    Request request{got.method, got.path, got.target, {got.params.begin(), got.params.end()}, {}, got.body};
    // Scripts find a header by its lower-case name, however the client wrote it.
    for (const auto& [name, value] : got.headers) request.headers[lowerCase(name)] = value;
    std::unique_lock lock(mutex);
    requests.push_back(request);
    // A copy, since `answer` may replace the script while it runs. An unknown path yields an empty
    // function, which leads to the 404.
    const auto script = scripts[request.path];
    // Released before the script runs, so a script may itself call `answer` or `requests`.
    lock.unlock();

    const Reply reply = script ? script(request) : Reply{404, "no such page"};
    response.status = reply.status;
    for (const auto& [name, value] : reply.headers) response.set_header(name, value);
    constexpr const char* TYPE = "application/octet-stream";
    if (reply.fault == Fault::none) return response.set_content(reply.body, TYPE);
    // The provider is asked again after each write, so the body repeats until the client leaves.
    if (reply.fault == Fault::endless)
      return response.set_chunked_content_provider(
          TYPE, [reply](size_t, httplib::DataSink& sink) { return sink.write(reply.body.data(), reply.body.size()); });
    // The full length is announced in either case. Of 10 bytes 5 are sent; then the reply breaks
    // off, or the rest waits for `letGo`. `reply` is captured by value because this runs after
    // `serve` has returned.
    response.set_content_provider(reply.body.size(), TYPE, [this, reply](size_t, size_t, httplib::DataSink& sink) {
      const size_t half = reply.body.size() / 2;
      if (!sink.write(reply.body.data(), half) || reply.fault == Fault::breaksOff) return false;
      stalling.wait(true);
      return sink.write(reply.body.data() + half, reply.body.size() - half);
    });
  }

  TempFolder folder;
  std::unique_ptr<httplib::Server> http;
  std::string origin;
  int port = 0;
  std::thread listener;
  std::atomic<bool> stalling = true;
  std::mutex mutex;
  std::map<std::string, std::function<Reply(const Request&)>> scripts;
  std::vector<Request> requests;
};

HttpPeer::HttpPeer(Speaks speaks) : server_(std::make_unique<Server>()) {
  Server& server = *server_;
  if (speaks == Speaks::http) {
    server.http = std::make_unique<httplib::Server>();
  } else {
    // The second certificate names another host, so a client that checks names refuses it.
    const Certificate certificate(speaks == Speaks::https ? "IP:127.0.0.1,DNS:localhost" : "DNS:elsewhere.invalid");
    certificate.writeTo(certificateFile());
    // OpenSSL counts references to both, so the server can outlive `certificate`.
    server.http = std::make_unique<httplib::SSLServer>(certificate.x509, certificate.key);
  }
  httplib::Server& http = *server.http;
  const auto serve = [&server](const httplib::Request& got, httplib::Response& response) {
    server.serve(got, response);
  };
  http.Get(".*", serve).Post(".*", serve).Put(".*", serve).Delete(".*", serve);
  // One request to a connection, so an idle client doesn't hold a thread.
  http.set_keep_alive_max_count(1).set_tcp_nodelay(true);
  // The library would share its port with any other test that the machine gives the same number.
  http.set_socket_options([](auto) {});
  http.new_task_queue = [] { return new httplib::ThreadPool(PEER_THREADS); };
  // Bound before the thread starts, so the port is known when the constructor returns.
  server.port = http.bind_to_any_port(LOOPBACK);
  if (server.port < 0) throw std::runtime_error("the peer finds no port");
  server.origin = std::string(speaks == Speaks::http ? "http://" : "https://") + LOOPBACK;
  server.listener = std::thread([&http] { http.listen_after_bind(); });
  while (!http.is_running()) std::this_thread::yield();  // before that it would not hear `stop`
}

HttpPeer::~HttpPeer() {
  // Has to come first: a stalled reply would keep its worker waiting, and the join below would
  // never return.
  letGo();
  server_->http->stop();
  server_->listener.join();
}

void HttpPeer::on(const std::string& path, Reply reply) {
  answer(path, [reply](const Request&) { return reply; });
}

void HttpPeer::answer(const std::string& path, std::function<Reply(const Request&)> script) {
  const std::lock_guard lock(server_->mutex);
  server_->scripts[path] = std::move(script);
}

void HttpPeer::letGo() {
  // Stays false, so replies that would stall later go through without a wait.
  server_->stalling = false;
  server_->stalling.notify_all();
}

std::string HttpPeer::url(const std::string& path) const {
  return server_->origin + ":" + std::to_string(port()) + path;
}

int HttpPeer::port() const {
  return server_->port;
}

std::string HttpPeer::certificateFile() const {
  return server_->folder.pathOf(CERTIFICATE_FILE);
}

std::vector<HttpPeer::Request> HttpPeer::requests() const {
  const std::lock_guard lock(server_->mutex);
  // The copy is made under the lock, so the caller can go through it while more requests arrive.
  return server_->requests;
}

}  // namespace kirvane
