// Mod lists on their way to the service and back, and the application of one that has come.
#include <algorithm>

#include "base/Logger.h"
#include "base/text/Format.h"
#include "base/text/Join.h"
#include "sync/SyncEngine.h"

namespace kirvane {

namespace {

// Takes the steps done and the steps in total, both as int.
constexpr const char* APPLYING_MODS = "Applying mods... %d of %d";

// A step that throws becomes a failed one, so the steps after it still run.
SyncModStep::Outcome outcomeOf(const SyncModStep& step) try {
  return step.run();
} catch (const std::exception& failure) {
  return Failure{failure.what()};
}

const char* nothingToApply(const SyncModPlan& plan) {
  return plan.missing.empty() ? "Mods already match" : "The missing mods are in none of your indexes";
}

// The last argument tells the listener that all is done, which 0 of 0 is too. A listener that
// throws costs a log line and doesn't stop the mods.
void tellProgress(const SyncEngine::ModProgress& progress, int done, int total, const std::string& label) try {
  if (progress) progress(done, total, label, done == total);
} catch (const std::exception& failure) {
  Logger::warn("the progress of a mod list could not be shown: %s", failure.what());
}

}  // namespace

// The link is checked first, so a device without one hears of that even while another request
// runs.
Result<void> SyncEngine::readyForAccountRequest() const {
  if (!linked()) return NOT_LINKED;
  if (busy()) return BUSY;
  return {};
}

Result<void> SyncEngine::uploadMods(bool includeOptions) {
  if (Result<void> ready = readyForAccountRequest(); !ready) return ready;
  show(Phase::uploading, includeOptions ? "Uploading the mod list and options..." : "Uploading the mod list...");
  return request(client_.putMods(SyncMods::build(includeOptions)),
                 [this](const Table&) { show(Phase::idle, "Mod list synced"); });
}

Result<void> SyncEngine::fetchModPlan() {
  if (Result<void> ready = readyForAccountRequest(); !ready) return ready;
  show(Phase::downloading, "Reading the mod list...");
  return request(client_.getMods(), [this](const Table& answer) { takeModPlan(answer); });
}

Result<void> SyncEngine::shareMods(bool includeOptions) {
  if (Result<void> ready = readyForAccountRequest(); !ready) return ready;
  show(Phase::uploading, includeOptions ? "Sharing the mod list and options..." : "Sharing the mod list...");
  return request(client_.shareMods(SyncMods::build(includeOptions)), [this](const Table& answer) {
    const std::string code = answer.get("code"_n).text();
    // An answer without a code also clears the code of an earlier share.
    shareCode_ = code.empty() ? std::nullopt : std::optional(code);
    show(Phase::idle, shareCode_ ? "Share code " + code : "The server sent no share code");
  });
}

// Needs no linked account, unlike the other requests here, so only a running request stands in its
// way.
Result<void> SyncEngine::fetchShare(const std::string& code) {
  if (busy()) return BUSY;
  show(Phase::downloading, "Fetching that mod list...");
  return request(client_.fetchShare(code), [this](const Table& answer) { takeModPlan(answer); });
}

void SyncEngine::takeModPlan(const Table& answer) {
  const Table document = answer.table("manifest"_n);
  // The list may lie under "manifest" or be the answer itself.
  modPlan_ = SyncMods::plan(document.absent() ? answer : document);
  // Options come first in the status, as the player still has to decide on them. The new plan
  // replaces any earlier one.
  if (const int withOptions = modPlan_->options.size())
    show(Phase::idle, formatText("This list carries options for %d mods.", withOptions));
  else
    show(Phase::idle, modPlan_->empty() ? nothingToApply(*modPlan_) : "Mod changes ready to apply");
}

// Empty once the player has answered, whether with yes or no, since either gives `applyOptions` a
// value.
std::vector<std::string> SyncEngine::modOptionsAsk() const {
  std::vector<std::string> ids;
  if (modPlan_ && !modPlan_->applyOptions)
    for (const SyncModPlan::OptionValues& mod : modPlan_->options) ids.push_back(mod.id);
  return ids;
}

// False means that no options will be imported, be it by the player's choice or because there was
// nothing to ask.
bool SyncEngine::answerModOptions(bool importThem) {
  if (!modPlan_ || modPlan_->options.empty()) return false;
  modPlan_->applyOptions = importThem;
  status_ = importThem ? "Their mod options will be imported too" : "Their mod options will be skipped";
  return importThem;
}

// Only sets the work up. The steps themselves run one by one in `stepModApply`.
Result<void> SyncEngine::applyModPlan(ModProgress progress) {
  if (!modPlan_) return Failure{"no mod plan"};
  if (applyingMods()) return Failure{"the mods are already being applied"};
  // No answer counts as no. It is settled before the steps are made from the plan.
  modPlan_->applyOptions = modPlan_->applyOptions.value_or(false);
  if (modPlan_->empty()) {
    status_ = nothingToApply(*modPlan_);
    modPlan_.reset();
    // The plan is gone by now, so the listener finds nothing left to apply.
    tellProgress(progress, 0, 0, "");
    return {};
  }
  modApply_ = std::make_shared<ModApplication>(ModApplication{SyncMods::steps(*modPlan_), std::move(progress)});
  show(Phase::applying, formatText(APPLYING_MODS, 0, static_cast<int>(modApply_->steps.size())));
  return {};
}

// Runs the current step once. It needs an application under way with a step left. A failure is
// noted and the next step follows, so one bad mod doesn't hold up the others.
void SyncEngine::stepModApply() {
  const auto running = modApply_;  // whoever hears of its progress may cancel it
  const SyncModStep::Outcome outcome = outcomeOf(running->steps[running->done]);
  // No outcome yet: the same step runs again at the next call.
  if (!outcome) return;
  // A copy, as `planWithNewIndexes` may append to the steps and so move them in memory.
  const std::string label = running->steps[running->done].label;
  if (!*outcome) running->failures.push_back(outcome->message());
  running->done++;
  // Must come before the total is read. If the second of 2 steps is done and 3 are added, the
  // status goes on with 2 of 5 instead of ending.
  if (running->done == static_cast<int>(running->steps.size())) planWithNewIndexes();
  const int total = running->steps.size();
  if (running->done < total) {
    show(Phase::applying, formatText(APPLYING_MODS, running->done, total));
  } else {
    std::vector<std::string> missing;
    for (const SyncModPlan::Missing& mod : modPlan_->missing) missing.push_back(mod.id);
    // All missing mods make one entry among the failures, with their ids joined by commas.
    if (!missing.empty()) running->failures.push_back(joinedBy(", ", missing) + ": in none of your indexes");
    modApply_.reset();
    modPlan_.reset();
    show(Phase::idle, running->failures.empty()
                          ? "Mods applied"
                          : "Some mods could not be applied: " + joinedBy("; ", running->failures));
  }
  // Comes last, when the members are settled, as the listener may call back into the engine.
  tellProgress(running->progress, running->done, total, label);
}

// Plans the same document again after the last step and appends what the added indexes now make
// possible. `modApply_` must still be set.
void SyncEngine::planWithNewIndexes() {
  // Also what ends the repetition: the second plan has its indexes cleared, so the next call
  // returns here.
  if (modPlan_->indexes.empty()) return;
  SyncModPlan rest = SyncMods::plan(modPlan_->document);
  rest.indexes.clear();  // those that could not be read have had their chance
  // The new plan knows nothing of the player's answer, so it is carried over.
  rest.applyOptions = modPlan_->applyOptions;
  modPlan_ = std::move(rest);
  std::ranges::move(SyncMods::steps(*modPlan_), back_inserter(modApply_->steps));
}

}  // namespace kirvane
