#include "host/net/HttpWorkers.h"

#include <pthread.h>

#include "host/Channel.h"
#include "host/net/HttpBridges.h"

namespace kirvane {

struct HttpWorkers::Queue {
  struct Task {
    std::stop_source stop;
    std::function<void()> run;
  };

  void work() {
    while (!closing.stop_requested()) {
      auto task = tasks.pop(std::chrono::hours(1));
      if (!task) continue;
      const std::stop_callback stopIt(closing.get_token(), [&] { task->stop.request_stop(); });
      if (!task->stop.stop_requested()) task->run();
    }
  }

  Channel<Task> tasks;
  std::stop_source closing;
};

HttpWorkers::HttpWorkers(const std::string& name, int count) : queue_(std::make_shared<Queue>()) {
  HostHttp::haveCurl();  // its first call changes the environment, which no worker should
  try {
    while (std::ssize(threads_) < count) {
      threads_.emplace_back([queue = queue_] { queue->work(); });
      pthread_setname_np(threads_.back().native_handle(), name.c_str());
    }
  } catch (const std::system_error&) {
    // Those that have started do the work.
  }
}

HttpWorkers::~HttpWorkers() {
  queue_->closing.request_stop();
  for (size_t woken = 0; woken < threads_.size(); woken++) run({}, nullptr);
  for (std::thread& thread : threads_) HttpBridges::systemHasThem() ? thread.detach() : thread.join();
}

void HttpWorkers::run(std::stop_source stop, std::function<void()> task) {
  queue_->tasks.push({std::move(stop), std::move(task)});
}

}  // namespace kirvane
