#include "mods/vannor/Vannor.h"

#include "base/PlainFunction.h"
#include "host/Clock.h"

namespace kirvane {

namespace {

Table timerService() {
  return Table::make({{"getTime"_n, plainFunction(monotonicSeconds)}});
}

}  // namespace

Value Vannor::member(const Value& key) {
  return memberInJob(key);
}

Value Vannor::memberInJob(const Value& key) {
  return key.is("timer") ? timerService() : Value();
}

}  // namespace kirvane
