#pragma once
#include <memory>
#include <set>

#include "launcher/HostTraits.h"
#include "launcher/Notices.h"
#include "launcher/Waits.h"

namespace kirvane::launcher {

// A file that the player has given. When the last who holds it lets go, a copy that was made for us is cleared away: so
// it is still there while a question about it is open.
struct PickedFile {
  using Held = std::shared_ptr<PickedFile>;
  static Held at(std::string path, std::function<void(bool taken)> retire = {});
  std::string named(const std::string& said) const;  // with its name before it, where that tells which is meant
  ~PickedFile() {
    if (retire) retire(taken);
  }

  std::string path;  // of the machine, or among the game's files
  std::function<void(bool taken)> retire;
  bool taken = false;        // set by whoever has installed or imported it
  bool amongOthers = false;  // that were dropped with it
};

// The pickers of the shell around the game. The store app's answers a query; a phone's leaves its copy in the save
// folder, and may never give the focus back, so that folder is looked into twice a second.
class Picks {
 public:
  static constexpr const char *ROM = "picked_rom.gb", *ROM_READY = "picked_rom.ready";
  static constexpr const char* NOT_OPENED = "Could not open the file picker.";
  static constexpr const char* NO_DIALOG = "No file dialog is installed here. Drop the file on this window instead.";
  enum class Kind { rom, mod, skin, requiredImport, sav, cart };
  struct Request {
    Kind kind = Kind::rom;
    std::string modId, importId;  // of a required import
    std::string destination;      // where a phone may stream that to
    bool asRom = false;           // an older Android shell has no picker of its own for it
    std::string edition;          // that gets a battery save
  };
  // Takes what has been picked. Where a phone has restarted us while its picker was open, the request is lost, and only
  // its kind is known.
  class Receiver {
   public:
    virtual ~Receiver() = default;
    virtual void receive(const Request& request, const PickedFile::Held& file) = 0;
    virtual void fail(const Request& request, const std::string& why) = 0;
    virtual void failToCopy(const std::string& why) = 0;                                // whatever it was
    virtual void receiveCopied(const Request& request, const std::string& marker) = 0;  // it is in its place already
    virtual bool receiveRom(bool justPicked) = 0;  // true when there was one in the save folder
  };
  struct Uses {
    const HostTraits& traits;
    const Waits& waits;
  };
  explicit Picks(Uses uses);
  void deliverTo(Receiver& receiver) { receiver_ = &receiver; }  // before the first file can come

  bool answersByQuery() const;
  static bool pickerHasKind(const std::string& kind);
  bool open(Request request);  // false when no picker has opened
  // Obtains a file of this kind in the way of this system, other than the console's, and delivers it.
  void choose(Request request);
  // Offers the bytes in a phone's picker for saving. False when that doesn't open.
  bool saveAs(const std::string& name, std::string_view bytes, Action onSaved);

  void update(double seconds);
  bool consume();  // on phones: takes up the first thing that has arrived; true when there was one

 private:
  PickedFile::Held staged(const std::string& name, bool isOurCopy);
  Request takeRequest() { return std::exchange(pending_, std::nullopt).value_or(Request{}); }
  bool awaits(Kind kind) const { return pending_ && pending_->kind == kind; }
  void dispatchQuery();
  void poll();
  bool consumePickError();
  bool consumeRequiredImport();

  Uses uses_;
  Receiver* receiver_ = nullptr;
  std::optional<Request> pending_;
  std::optional<double> pickTimer_;  // while the save folder is being watched
  // The player's own files that have failed. An open question may hold one for longer than this lives.
  std::shared_ptr<std::set<std::string>> pickSkip_ = std::make_shared<std::set<std::string>>();
  std::weak_ptr<PickedFile> inUse_;
  Action onSaved_;
};

}  // namespace kirvane::launcher
