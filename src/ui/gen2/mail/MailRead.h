#pragma once
#include "kirvane/gen2/Mail.h"
#include "ui/gen2/MonPicture.h"
#include "ui/gen2/Panel.h"

namespace kirvane::gen2 {

// A letter on its stationery. Options: entry, onClose.
class MailRead : public Page {
 public:
  MailRead(Game& game, const Table& options);
  void update(double) override;
  void draw() override;

 private:
  Rgb paper() const override;
  MailEntry letter() const { return MailEntry(get("entry"_n)); }
  int stationery() const { return Mail::indexOf(letter().type()).value_or(0); }

  MonPicture carrier_;  // on a postcard
};

}  // namespace kirvane::gen2
