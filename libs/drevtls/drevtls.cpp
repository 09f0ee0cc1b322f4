/*
 * Runs TLS client connections behind a small C interface of integer handles, without waiting for
 * the network. Apart from the name lookup nothing moves by itself: status, send, receive and error
 * first push their connection on, so the caller has to keep asking. A push leads from lookup to
 * socket to handshake, and then carries bytes between the socket, OpenSSL's memory and three
 * strings. No lock guards the table of connections, so calls must not overlap on different
 * threads.
 */
#include "drevtls.h"

#include <netdb.h>
#include <openssl/err.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cstring>
#include <map>
#include <memory>
#include <string>
#include <thread>

namespace {

using Clock = std::chrono::steady_clock;
constexpr auto LONGEST_OPENING = std::chrono::seconds(15);
constexpr size_t MOST_WAITING = 1 << 20;  // bytes, in each direction
constexpr int PIECE = 16384;

// Read while a connection is being made, so a change affects only those opened later.
std::string trustedFile;

// The system looks a name up only by waiting, so a thread does that. It may outlive the connection.
struct Lookup {
  ~Lookup() {
    if (found) freeaddrinfo(found);
  }
  addrinfo* found = nullptr;
  int code = 0;
  // Set last, after both results, so whoever reads true here can read them without a lock.
  std::atomic<bool> done = false;
};

// OpenSSL sees only memory: on a socket of its own it would end the process when the other side has gone.
class Connection {
 public:
  Connection(const std::string& host, int port) {
    if (host.empty() || port < 1 || port > 65535) {
      fail("no host and port to connect to");
    } else if (!prepare(host)) {
      fail("TLS cannot be set up");
    } else {
      lookUp(host, port);
    }
  }
  ~Connection() {
    if (status_ == DREVTLS_OPEN && SSL_shutdown(ssl_) >= 0) flush();
    SSL_free(ssl_);
    if (socket_ >= 0) close(socket_);
    ERR_clear_error();
  }

  void advance() {
    if (hasEnded()) return;
    if (connected_ || connect()) exchange();
    if (status_ == DREVTLS_CONNECTING && Clock::now() > deadline_) fail("connecting timed out");
  }

  // The server's farewell stays hidden while received bytes wait, so a caller who reads as long as
  // the status is open gets the tail too. A failure is not hidden.
  int status() const { return status_ == DREVTLS_CLOSED && !received_.empty() ? DREVTLS_OPEN : status_; }
  const std::string& error() const { return error_; }

  // Takes what fits and returns that count, so the caller must offer the rest again: with
  // 1,048,000 bytes waiting, 576 of 1,000 are taken. Until the handshake is done they just wait.
  int send(const char* data, size_t length) {
    if (hasEnded()) return -1;
    length = std::min(length, MOST_WAITING - toSend_.size());
    toSend_.append(data, length);
    advance();
    return static_cast<int>(length);
  }

  int receive(char* buffer, size_t capacity) {
    const size_t count = received_.copy(buffer, capacity);
    received_.erase(0, count);
    return static_cast<int>(count);
  }

 private:
  bool hasEnded() const { return status_ == DREVTLS_FAILED || status_ == DREVTLS_CLOSED; }

  // The first ending stands: a later failure neither replaces the message nor turns an orderly
  // close into a failure. exchange() relies on this when the socket ends after the farewell.
  void fail(std::string why) {
    if (hasEnded()) return;
    status_ = DREVTLS_FAILED;
    error_ = std::move(why);
  }

  bool prepare(const std::string& host) {
    const std::unique_ptr<SSL_CTX, void (*)(SSL_CTX*)> context(SSL_CTX_new(TLS_client_method()), SSL_CTX_free);
    if (!context) return false;
    SSL_CTX_set_min_proto_version(context.get(), TLS1_2_VERSION);
    SSL_CTX_set_verify(context.get(), SSL_VERIFY_PEER, nullptr);
    // By its place, as the default paths would let the environment say whom we trust.
    SSL_CTX_load_verify_dir(context.get(), X509_get_default_cert_dir());
    if (!trustedFile.empty()) SSL_CTX_load_verify_file(context.get(), trustedFile.c_str());
    if (!(ssl_ = SSL_new(context.get()))) return false;
    SSL_set_bio(ssl_, BIO_new(BIO_s_mem()), BIO_new(BIO_s_mem()));
    // toSend_ may grow and move in memory between two tries of SSL_write, which OpenSSL would
    // otherwise refuse.
    SSL_set_mode(ssl_, SSL_MODE_ACCEPT_MOVING_WRITE_BUFFER);
    SSL_set_connect_state(ssl_);
    // A numeric address is checked against the addresses in the certificate, and no server name is
    // sent. Anything else counts as a host name.
    if (X509_VERIFY_PARAM_set1_ip_asc(SSL_get0_param(ssl_), host.c_str())) return true;
    return SSL_set1_host(ssl_, host.c_str()) && SSL_set_tlsext_host_name(ssl_, host.c_str());
  }

  void lookUp(const std::string& host, int port) try {
    // The thread holds copies and a share of the lookup, not `this`, as the connection may be gone
    // when the answer comes.
    std::thread([lookup = lookup_, host, service = std::to_string(port)] {
      const addrinfo wanted{.ai_flags = AI_NUMERICSERV, .ai_socktype = SOCK_STREAM};
      lookup->code = getaddrinfo(host.c_str(), service.c_str(), &wanted, &lookup->found);
      lookup->done = true;
    }).detach();
  } catch (const std::exception& failure) {
    fail(failure.what());
  }

  // Each of the host's addresses in turn. Asking again for the same one tells how far it has come.
  bool connect() {
    if (!lookup_->done) return false;
    if (lookup_->code != 0) fail(gai_strerror(lookup_->code));
    if (!address_) address_ = lookup_->found;
    while (address_) {
      if (socket_ < 0) socket_ = socket(address_->ai_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
      if (::connect(socket_, address_->ai_addr, address_->ai_addrlen) == 0 || errno == EISCONN)
        return connected_ = true;
      if (errno == EINPROGRESS || errno == EALREADY) return false;
      // Reads errno before close() can change it. Only the last address's error is reported.
      if (!(address_ = address_->ai_next)) fail(std::strerror(errno));
      if (socket_ >= 0) close(socket_);
      socket_ = -1;
    }
    return false;
  }

  void exchange() {
    char piece[PIECE];
    // Stays 1 if the limit keeps recv from running at all, so full buffers are not taken for a
    // lost connection.
    ssize_t got = 1;
    while (received_.size() + BIO_ctrl_pending(SSL_get_rbio(ssl_)) < MOST_WAITING &&
           (got = recv(socket_, piece, PIECE, 0)) > 0)
      BIO_write(SSL_get_rbio(ssl_), piece, static_cast<int>(got));
    const bool gone = got == 0 || (got < 0 && errno != EAGAIN && errno != EINTR);

    // SSL_get_error also looks at this thread's error queue, where an old entry would pass for a
    // new failure.
    ERR_clear_error();
    if (status_ == DREVTLS_CONNECTING && went(SSL_do_handshake(ssl_))) status_ = DREVTLS_OPEN;
    // Encrypts more only when the earlier ciphertext has left, which bounds onTheWay_. Without
    // partial writes enabled, success means that the whole text was taken, hence the clear.
    if (status_ == DREVTLS_OPEN && !toSend_.empty() && onTheWay_.empty() &&
        went(SSL_write(ssl_, toSend_.data(), static_cast<int>(toSend_.size()))))
      toSend_.clear();
    for (int count; status_ == DREVTLS_OPEN && went(count = SSL_read(ssl_, piece, PIECE));)
      received_.append(piece, count);
    flush();
    // Without the server's own farewell nobody can tell whether all has come.
    if (gone) fail("the connection was cut off");
  }

  // Tells whether a call succeeded, and sorts the rest into waiting and endings. The certificate's
  // verdict comes before the general reason, so that the message names it. WANT_READ only means
  // that more bytes must arrive.
  bool went(int result) {
    if (result > 0) return true;
    const int why = SSL_get_error(ssl_, result);
    if (why == SSL_ERROR_ZERO_RETURN && status_ == DREVTLS_OPEN) {
      status_ = DREVTLS_CLOSED;
    } else if (const long verdict = SSL_get_verify_result(ssl_); verdict != X509_V_OK) {
      fail(std::string("the certificate was refused: ") + X509_verify_cert_error_string(verdict));
    } else if (why != SSL_ERROR_WANT_READ) {
      const char* reason = ERR_reason_error_string(ERR_peek_last_error());
      fail(reason ? reason : "TLS failed");
    }
    return false;
  }

  // A send that fails shows at the next receive.
  void flush() {
    char piece[PIECE];
    for (int count; (count = BIO_read(SSL_get_wbio(ssl_), piece, PIECE)) > 0;) onTheWay_.append(piece, count);
    if (onTheWay_.empty()) return;
    const ssize_t sent = ::send(socket_, onTheWay_.data(), onTheWay_.size(), MSG_NOSIGNAL);
    if (sent > 0) onTheWay_.erase(0, sent);
  }

  const Clock::time_point deadline_ = Clock::now() + LONGEST_OPENING;
  const std::shared_ptr<Lookup> lookup_ = std::make_shared<Lookup>();
  const addrinfo* address_ = nullptr;
  int socket_ = -1;
  bool connected_ = false;
  SSL* ssl_ = nullptr;
  int status_ = DREVTLS_CONNECTING;
  std::string error_;
  std::string toSend_, onTheWay_, received_;  // the middle one is encrypted
};

auto& connections = *new std::map<int, Connection>;  // never destroyed: OpenSSL may be closed by then

Connection* advanced(int handle) {
  const auto found = connections.find(handle);
  if (found == connections.end()) return nullptr;
  found->second.advance();
  return &found->second;
}

}  // namespace

// Always gives a handle, counted from 1, even when the connection has failed at once; the status
// and the error tell of that. The entry stays until drevtls_close.
int drevtls_open(const char* host, int port) {
  static int lastHandle = 0;
  connections.try_emplace(++lastHandle, host ? host : "", port);
  return lastHandle;
}

int drevtls_status(int handle) {
  const Connection* connection = advanced(handle);
  return connection ? connection->status() : DREVTLS_FAILED;
}

int drevtls_send(int handle, const char* data, int length) {
  Connection* connection = advanced(handle);
  return connection && length >= 0 ? connection->send(data, length) : -1;
}

int drevtls_receive(int handle, char* buffer, int capacity) {
  Connection* connection = advanced(handle);
  return connection && capacity > 0 ? connection->receive(buffer, capacity) : 0;
}

// Cuts the message to fit and ends it with a zero: a capacity of 5 turns "no such connection" into
// "no s". The result tells whether there is an error, even if nothing could be copied.
int drevtls_error(int handle, char* buffer, int capacity) {
  const Connection* connection = advanced(handle);
  const std::string error = connection ? connection->error() : "no such connection";
  if (capacity > 0) buffer[error.copy(buffer, capacity - 1)] = '\0';
  return !error.empty();
}

void drevtls_close(int handle) {
  connections.erase(handle);
}

void drevtls_trust(const char* pemFile) {
  trustedFile = pemFile ? pemFile : "";
}
