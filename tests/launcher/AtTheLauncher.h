#pragma once
#include <gmock/gmock.h>

#include "app/Shell.h"
#include "launcher/view/View.h"
#include "support/TestHost.h"
#include "support/Zip.h"

namespace kirvane {

// The real shell with the launcher in it, on a clock of its own. Controls are found by the keys that the kit audits.
class AtTheLauncher : public testing::Test {
 protected:
  enum class Hand { mouse, touch, keys, pad };
  struct Control {
    Rect rect, showing;
  };
  AtTheLauncher();
  ~AtTheLauncher() override;

  void import(const std::string& edition);  // shows its practice cache, which can only be read
  void playAs(NativeHost host);             // another system, from the next `open` on
  void open(Size size = {1024, 768}, double density = 1, const Arguments& arguments = {});
  launcher::Launcher& app();
  bool inGame() const { return shell->mode()->isGame(); }

  void frame(double seconds = 1.0 / 60);
  void send(Event event);  // and lets it take effect
  void key(const std::string& name) { send(event::KeyPressed{name}); }
  void type(const std::string& text) { send(event::TextInput{text}); }
  void pad(const std::string& button);
  void press(const std::string& control);  // as the hand does it, scrolling or moving the ring there first
  void drop(const std::string& name, std::string_view bytes);
  [[nodiscard]] bool until(const std::function<bool()>& happened);
  bool shows(const std::string& control) const { return controls.contains(control); }
  std::string told(const std::string& place);  // the notices that stand there, a line each
  // The first move of the ring on the shortest way to each control that it can reach.
  std::map<std::string, kit::Way> routes();

  static std::string manifest(const std::string& id, const std::string& members = "",
                              const std::string& version = "1.0.0");
  static std::string archive(const std::string& id, const std::string& members = "",
                             const std::string& version = "1.0.0");
  void putMod(const std::string& id, const std::string& members = "");
  std::string putSave(const std::string& edition, const std::string& player);  // gives its slot
  static std::string stored(const std::string& path);                          // of the options: "orvo.frame"

  TempGameFiles files;
  TempFolder machine;
  TempAddresses addresses;
  std::optional<TempHost> otherHost;
  std::optional<Shell> shell;
  bool painting = false;  // otherwise frames go into a speck, which spares a processor the pixels
  Hand hand = Hand::mouse;
  std::map<std::string, Control> controls;  // of the last frame
  kit::Kit* kit = nullptr;                  // whose they are

 private:
  void scrollTo(const std::string& control);
  void moveRingTo(const std::string& control);
  Canvas speck_;
};

}  // namespace kirvane
