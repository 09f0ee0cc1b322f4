#pragma once
#include "online/client/Dispatch.h"
#include "online/client/Fence.h"

namespace kirvane::online {

// What the answers to all lasting requests tell.
struct MutationResult {
  bool applied = false;
  std::string reason;
};

// How one kind of answer is worded.
struct AnswerWords {
  Mutation kind;
  std::string label;                                          // "authoritative item discard result"
  std::string unsolicited;                                    // the failure when there is no such request
  std::vector<std::pair<std::string, std::string>> refusals;  // each reason, with what the player reads
  bool namesSuccess = false;                                  // what was applied has the reason "applied", and not none
};

// The answer to the request that is under way. All twelve kinds are handled alike:
//
//   void discardItemState(AuthoritativeClient& client, const Message& message) {
//     const MutationAnswer answer(client, WORDS);
//     const auto result = answer.schema<Discarded>({"item_key"_n, "quantity"_n})
//                             .field("remaining_amount"_n, &Discarded::remaining, whole(...))(message.body);
//     ... checks against `answer.request()`, and then the changes
//     answer.settle(result);
//     answer.tell(result, "...");
//   }
class MutationAnswer {
 public:
  MutationAnswer(AuthoritativeClient& client, const AnswerWords& words);

  const PendingMutation& request() const { return request_; }  // a copy, good after `settle` too
  std::string invalid() const { return words_.label + " is invalid"; }

  // The members that every answer has, among them those of the request that it must repeat. R derives from
  // MutationResult. It isn't kept: it holds the request.
  template <class R>
  Schema<R> schema(const std::vector<Name>& repeated) const {
    auto schema = exactMessage<R>(words_.label).expect("operation_id"_n, repeats("operation_id"_n));
    for (const Name& member : repeated) schema = std::move(schema).expect(member, repeats(member));
    return std::move(schema)
        .field("applied"_n, &R::applied, flag(invalid()))
        .field("reason"_n, &R::reason, reason())
        .check([namesSuccess = words_.namesSuccess](
                   const R& read) { return read.applied == (read.reason == (namesSuccess ? "applied" : "")); },
               invalid());
  }

  // The request is done with, or may be made again.
  void settle(const MutationResult& result) const;
  // What was done, or else why it wasn't. A refusal may have a %s for whom it is about.
  void tell(const MutationResult& result, const std::string& done, const std::string& whom = "") const;

 private:
  static constexpr auto PUT_OFF = "backend_unavailable";
  Rule<bool> repeats(const Name& member) const;
  Rule<std::string> reason() const;

  AuthoritativeClient& client_;
  const AnswerWords& words_;
  PendingMutation request_;
};

}  // namespace kirvane::online
