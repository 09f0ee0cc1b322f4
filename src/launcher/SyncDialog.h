#pragma once
#include "launcher/HostTraits.h"
#include "launcher/SaveSlots.h"
#include "launcher/find/Catalogue.h"
#include "sync/SyncEngine.h"

namespace kirvane::launcher {

// The launcher's side of save sync: a pass when it opens, and the dialog, which a conflict raises by itself, once.
class SyncDialog {
 public:
  enum class Page { home, link, mods };
  struct Uses {
    const HostTraits& traits;
    Notices& notices;
    TextEntry& text;
    SaveSlots& slots;
    ModChanges& modChanges;
    Catalogue& find;
  };
  explicit SyncDialog(Uses uses);
  ~SyncDialog();

  SyncEngine* engine() const { return engine_; }  // none in a build without a sync service
  bool supported() const { return supported_; }
  bool inConflict() const;
  void resolve(const std::string& save, SyncEngine::Choice choice);
  bool hasStopped() const;  // saves are no longer exchanged, and the dialog says why
  void update(double seconds);

  void open();
  void close();
  bool isOpen() const { return open_; }
  Page page() const { return page_; }
  void show(Page page);
  TextField codeField(int which);  // 1 or 2

  void create();
  void link();
  void unlink();

  TextField shareField();
  bool withOptions = true;  // a list that is shared carries the mods' options
  void getShare();
  void applyMods();
  std::string progress;  // while a list is being applied

 private:
  std::string deviceLabel() const;

  Uses uses_;
  bool supported_;
  SyncEngine* engine_;
  bool open_ = false, conflictShown_ = false, wasBusy_ = false;
  Page page_ = Page::home;
  std::string code1_, code2_, share_;
};

}  // namespace kirvane::launcher
