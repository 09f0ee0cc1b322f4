/*
 * Keeps one secret for each pair of purpose and identity in the desktop's keyring, through
 * libsecret. Reading, writing and removing all go through askKeyring, which first makes sure that
 * the service answers and then turns a GError into a Failure. They block until the keyring is
 * done.
 */
#include "host/system/Keyring.h"

#include <libsecret/secret.h>

#include "host/Channel.h"
#include "host/Thread.h"

namespace kirvane {

namespace {

constexpr std::chrono::seconds KEYRING_PATIENCE{5};
const Failure NO_KEYRING{"there is no keyring"};

// These two attributes find a secret again, so all three calls must pass the same names and
// values.
const SecretSchema SECRET_SCHEMA{
    "kirvane.Secret",
    SECRET_SCHEMA_NONE,
    {{"purpose", SECRET_SCHEMA_ATTRIBUTE_STRING}, {"identity", SECRET_SCHEMA_ATTRIBUTE_STRING}}};

// The bus would wait 25 seconds, each time, for a service that is announced and never starts.
bool keyringAnswers() {
  // Runs once, at the first call, and its outcome holds for the whole run: a keyring that did not
  // answer then is not asked again.
  static const SecretService* const service = [] {
    const std::unique_ptr<GCancellable, void (*)(void*)> giveUp(g_cancellable_new(), g_object_unref);
    Channel<bool> answered;
    // Cancels the connection below if no answer comes in time. It is declared last, so it is
    // destroyed before the channel and the cancellable that it uses.
    const Thread watch("keyring", [&] {
      if (!answered.pop(KEYRING_PATIENCE)) g_cancellable_cancel(giveUp.get());
    });
    const SecretService* found = secret_service_get_sync(SECRET_SERVICE_OPEN_SESSION, giveUp.get(), nullptr);
    // Sent whether or not a service was found, so that the watch ends at once and doesn't sit out
    // its full wait.
    answered.push(true);
    return found;  // held for good, so that the calls below share it
  }();
  return service;
}

template <class Call>
Result<void> askKeyring(Call call) {
  if (!keyringAnswers()) return NO_KEYRING;
  GError* error = nullptr;
  call(&error);
  if (!error) return {};
  const Failure failure{error->message};
  g_error_free(error);
  return failure;
}

}  // namespace

Result<std::string> Keyring::read() const {
  std::unique_ptr<char, void (*)(char*)> secret(nullptr, secret_password_free);
  const auto asked = askKeyring([&](GError** error) {
    secret.reset(secret_password_lookup_sync(&SECRET_SCHEMA, nullptr, error, "purpose", purpose_.c_str(), "identity",
                                             identity_.c_str(), nullptr));
  });
  if (!asked) return asked.failure();
  // A secret that isn't there is no error to libsecret: it gives null, which becomes an empty text
  // here.
  return std::string(secret ? secret.get() : "");
}

Result<void> Keyring::write(const std::string& secret) const {
  const std::string label = identity_ + ": " + purpose_;
  bool stored = false;
  const auto asked = askKeyring([&](GError** error) {
    stored =
        secret_password_store_sync(&SECRET_SCHEMA, SECRET_COLLECTION_DEFAULT, label.c_str(), secret.c_str(), nullptr,
                                   error, "purpose", purpose_.c_str(), "identity", identity_.c_str(), nullptr);
  });
  // The store can fail without setting an error, so its own answer is checked as well. An error
  // from the call itself takes precedence.
  return asked && !stored ? Failure{"the keyring stayed locked"} : asked;
}

Result<void> Keyring::remove() const {
  // The result of the clear is not looked at, so removing a secret that doesn't exist succeeds.
  return askKeyring([&](GError** error) {
    secret_password_clear_sync(&SECRET_SCHEMA, nullptr, error, "purpose", purpose_.c_str(), "identity",
                               identity_.c_str(), nullptr);
  });
}

}  // namespace kirvane
