#include "ui/widgets/Consent.h"

#include "base/BoundTo.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

static const ObjectClass& consentType() {
  static thread_local const ObjectClass shown({});
  return shown;
}

Consent::Consent() : Object(consentType()) {}

void Consent::ask(Game& game, const std::string& text, const Function& answer) {
  const auto consent = Held<Consent>::make();
  const Function decide =
      boundTo(consent.face(), [answer](const Values& given) { return answer({objectOf<Consent>(given[0])->given}); });
  TextBox::ask(game, text, decide, Table::make({{"defaultNo"_n, true}, {FIELD, consent.face()}}));
}

}  // namespace kirvane
