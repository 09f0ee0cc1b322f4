#pragma once
#include "systems/gen2/phone/PhoneContacts.h"
#include "systems/gen2/phone/PhoneState.h"

namespace kirvane::gen2 {

// The player's ten numbers. A slot each is kept for the mother and the professor until they are in it.
class PhoneBook {
 public:
  PhoneBook(const PhoneContacts& contacts, Save save) : contacts_(contacts), save_(std::move(save)) {}

  bool hasContact(int id) const;
  enum class Adding { added, unknown, already, full };
  Adding addContact(int id);
  enum Answer { CONTACT_GOT, CONTACTS_FULL, CONTACT_REFUSED };  // as scripts hear it
  Answer askForNumber(int id, bool accepted);

  bool removeContact(int id);         // a script's, which leaves a gap; false when it was not there
  bool deleteContactAt(int slot);     // the player's, from 1, which closes all gaps; ask PhoneContacts::canDelete first
  PhoneState::List contacts() const;  // as the card shows them, through "phone.contact_list"

 private:
  const PhoneContacts& contacts_;
  Save save_;
};

}  // namespace kirvane::gen2
