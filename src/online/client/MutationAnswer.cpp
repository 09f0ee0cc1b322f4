/*
 * Ties an answer from the server to the one lasting request that the fence holds. The constructor
 * refuses an answer of another kind and copies the request, so the rules made by repeats and the
 * wording in tell work from that copy while settle changes the fence. Both settle and tell turn on
 * the reason that the schema has read, so they come after it.
 */
#include "online/client/MutationAnswer.h"

#include "base/text/Format.h"
#include "base/text/Json.h"
#include "online/client/AuthoritativeClient.h"

namespace kirvane::online {

MutationAnswer::MutationAnswer(AuthoritativeClient& client, const AnswerWords& words) : client_(client), words_(words) {
  const auto& pending = client.fence().mutation;
  require(pending && pending->kind == words.kind, words.unsolicited);
  request_ = *pending;
}

Rule<bool> MutationAnswer::repeats(const Name& member) const {
  // Encoded text is compared, so one rule serves whatever type the member has.
  return [asked = Json::encode(request_.request.get(member)), invalid = invalid()](const Value& value) {
    require(Json::encode(value) == asked, invalid);
    return true;
  };
}

Rule<std::string> MutationAnswer::reason() const {
  return [this](const Value& value) -> std::string {
    if (value.absent()) return "";
    const std::string reason = value.text();
    const bool isKnown = std::ranges::any_of(words_.refusals, [&](const auto& row) { return row.first == reason; });
    require(isKnown || (words_.namesSuccess && reason == "applied"), invalid());
    return reason;
  };
}

void MutationAnswer::settle(const MutationResult& result) const {
  auto& pending = client_.fence().mutation;
  // Only a put-off request stays in the fence, and it must still be there, since it's dereferenced
  // below.
  if (result.reason != PUT_OFF) return pending.reset();
  pending->retryable = pending->ambiguous = true;
}

void MutationAnswer::tell(const MutationResult& result, const std::string& done, const std::string& whom) const {
  if (result.applied) return client_.say(done);
  // With namesSuccess an unapplied answer may come without a reason: no row matches then, and the
  // text is empty.
  const auto row = std::ranges::find(words_.refusals, result.reason, &std::pair<std::string, std::string>::first);
  const auto isUnsettled = [&client = client_, id = request_.operationId(), isPutOff = result.reason == PUT_OFF] {
    return !isPutOff || client.fence().isOpen(id);
  };
  client_.say(row == words_.refusals.end() ? "" : formatText(row->second, whom), isUnsettled);
}

}  // namespace kirvane::online
