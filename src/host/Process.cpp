/*
 * Runs other programs and collects what they leave. The functions that start a child share spawn,
 * which sets up its arguments, environment and standard streams: runProcess reads its output
 * through a pipe, feedProcess hands it a pipe filled beforehand, and startDetached leaves the
 * waiting to a thread. waitFor then takes the status, without which an ended child would stay in
 * the process table. replaceProcess starts no child and turns this process into the program.
 */
#include "host/Process.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <system_error>
#include <thread>

#include "host/Environment.h"

namespace kirvane {

namespace {

Failure couldNotStart(const std::string& program, int code) {
  return {"could not start " + program + ": " + std::generic_category().message(code)};
}

// The pointers lead into the strings of the command, which must outlive the result. The null at
// the end tells the system where the arguments stop.
std::vector<char*> argumentsOf(const std::vector<std::string>& command) {
  std::vector<char*> arguments;
  for (const std::string& word : command) arguments.push_back(const_cast<char*>(word.c_str()));
  arguments.push_back(nullptr);
  return arguments;
}

// The entries still belong to environ and are not copied. LD_LIBRARY_PATH is dropped only inside
// an AppImage; elsewhere it stays as it was set.
std::vector<char*> childEnvironment() {
  const bool inImage = environment("APPIMAGE").has_value();
  std::vector<char*> kept;
  for (char** entry = environ; *entry; entry++) {
    const std::string_view variable = *entry;
    if (!variable.starts_with("LD_PRELOAD=") && !(inImage && variable.starts_with("LD_LIBRARY_PATH=")))
      kept.push_back(*entry);
  }
  kept.push_back(nullptr);
  return kept;
}

Result<pid_t> spawn(const std::vector<std::string>& command, std::optional<int> output, Complaints complaints,
                    short flags, std::optional<int> input = {}) {
  if (command.empty()) return Failure{"no program to start"};
  const auto arguments = argumentsOf(command);
  posix_spawn_file_actions_t files;
  posix_spawn_file_actions_init(&files);
  // The copy on the standard descriptor stays open in the child, while the close-on-exec original
  // vanishes there.
  if (input)
    posix_spawn_file_actions_adddup2(&files, *input, STDIN_FILENO);
  else
    posix_spawn_file_actions_addopen(&files, STDIN_FILENO, "/dev/null", O_RDONLY, 0);
  if (output)
    posix_spawn_file_actions_adddup2(&files, *output, STDOUT_FILENO);
  else
    posix_spawn_file_actions_addopen(&files, STDOUT_FILENO, "/dev/null", O_WRONLY, 0);
  if (complaints == Complaints::dropped)
    posix_spawn_file_actions_addopen(&files, STDERR_FILENO, "/dev/null", O_WRONLY, 0);
  posix_spawnattr_t attributes;
  posix_spawnattr_init(&attributes);
  posix_spawnattr_setflags(&attributes, flags);
  pid_t process = 0;
  // posix_spawnp returns the error number itself, so errno isn't asked.
  const int code =
      posix_spawnp(&process, arguments[0], &files, &attributes, arguments.data(), childEnvironment().data());
  posix_spawnattr_destroy(&attributes);
  posix_spawn_file_actions_destroy(&files);
  if (code != 0) return couldNotStart(command[0], code);
  return process;
}

// Reads on past the limit, or the program would wait for us for ever.
std::string readToEnd(int descriptor, size_t most) {
  std::string bytes;
  char piece[4096];
  // An interrupted read is tried again; the end or another error stops the loop. Once the limit is
  // reached, most - bytes.size() is 0 and nothing more is added.
  for (ssize_t count; (count = ::read(descriptor, piece, sizeof piece)) > 0 || (count < 0 && errno == EINTR);)
    if (count > 0) bytes.append(piece, std::min<size_t>(count, most - bytes.size()));
  return bytes;
}

std::optional<int> waitFor(pid_t process) {
  int status = 0;
  while (::waitpid(process, &status, 0) < 0)
    if (errno != EINTR) return std::nullopt;
  // A program killed by signal 9 gives 137.
  return WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status);
}

}  // namespace

Result<ProcessEnd> runProcess(const std::vector<std::string>& command, size_t maxOutput, Complaints complaints) {
  int ends[2];
  if (::pipe2(ends, O_CLOEXEC) != 0) return couldNotStart("a program", errno);
  const auto process = spawn(command, ends[1], complaints, 0);
  ::close(ends[1]);
  // Our own writing end had to be closed first, or the read would never see the end. After a
  // failed start nobody writes, and this returns at once.
  std::string output = readToEnd(ends[0], maxOutput);
  ::close(ends[0]);
  if (!process) return process.failure();
  const auto status = waitFor(*process);
  if (!status) return Failure{"the end of " + command[0] + " is not known"};
  return ProcessEnd{*status, std::move(output)};
}

// All of the text lies in the pipe before the program starts, so none that stops reading can hold us up, or end us.
Result<int> feedProcess(const std::vector<std::string>& command, std::string_view input) {
  int ends[2];
  // O_NONBLOCK makes a write that doesn't fit come back short, instead of waiting for a reader
  // that isn't there yet.
  if (::pipe2(ends, O_CLOEXEC | O_NONBLOCK) != 0) return couldNotStart("a program", errno);
  const bool whole = ::write(ends[1], input.data(), input.size()) == static_cast<ssize_t>(input.size());
  ::close(ends[1]);
  ::fcntl(ends[0], F_SETFL, 0);  // the program expects an input that waits
  const auto process =
      whole ? spawn(command, std::nullopt, Complaints::dropped, 0, ends[0]) : Failure{"the text is too long"};
  ::close(ends[0]);
  if (!process) return process.failure();
  return waitFor(*process).value_or(-1);
}

Result<void> startDetached(const std::vector<std::string>& command) {
  const auto process = spawn(command, std::nullopt, Complaints::dropped, POSIX_SPAWN_SETSID);
  if (!process) return process.failure();
  std::thread(waitFor, *process).detach();  // or it would stay in the machine's list of processes once it has ended
  return {};
}

Failure replaceProcess(const std::vector<std::string>& command) {
  if (command.empty()) return {"no program to start"};
  const auto arguments = argumentsOf(command);
  // Text still in our stdio buffers would be lost when the new program takes over the memory.
  std::fflush(nullptr);
  ::execvp(arguments[0], arguments.data());
  return couldNotStart(command[0], errno);
}

}  // namespace kirvane
