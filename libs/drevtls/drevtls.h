#pragma once

// TLS connections for a caller that may never wait. Every call also moves its connection on. The server must show a
// certificate for the host's name that leads to one the system trusts. One thread at a time.
extern "C" {

enum { DREVTLS_FAILED = -1, DREVTLS_CONNECTING = 0, DREVTLS_OPEN = 1, DREVTLS_CLOSED = 2 };

int drevtls_open(const char* host, int port);  // a handle above 0, also for one that fails
int drevtls_status(int handle);                // closed only once all that came has been received
// How many bytes it has taken to send, also while it connects: fewer when too many wait, and -1 once it has ended.
int drevtls_send(int handle, const char* data, int length);
int drevtls_receive(int handle, char* buffer, int capacity);
int drevtls_error(int handle, char* buffer, int capacity);  // 0 when there is none
void drevtls_close(int handle);

void drevtls_trust(const char* pemFile);  // one more certificate, for the connections to come; empty for none
}
