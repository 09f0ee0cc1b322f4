#pragma once
#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace kirvane {

// What lets the game go online, once: tickets and where they count. An empty text stands for what isn't given.
struct OnlineLaunchBundle {
  std::string runtimeHandoff;  // who has started the game: "ue", the separate 3D client, or "standalone", a launcher
  std::string gameVersion;     // an edition's id
  std::string ticket, address, zone, shard;
  std::string chatTicket, chatUrl;
};

// What the shell around the game offers on a system that is no Linux desktop. Every function is optional, and on Linux
// there is none. A shell fills the record in before the game starts; tests do, to play another system. An empty text
// stands for an argument that is not given.
struct NativeHost {
  using Text = const std::string&;

  std::optional<std::string> system;  // takes the place of the name that the machine tells

  // They count on Android, iOS and UWP only. Workers call them, and they may raise.
  std::function<bool(Text url, Text path, Text userAgent, Text accept)> httpDownload;
  std::function<bool(Text url, Text body, Text contentType, Text userAgent)> httpPost;
  // Takes names and values by turns. Answers "STATUS 200\n" and the body, or "ERROR why\n".
  std::function<std::string(Text url, Text method, const std::vector<std::string>& headers,
                            const std::optional<std::string>& body, Text userAgent)>
      httpRequest;
  // Both answer the status.
  std::function<int(Text url, Text bodyPath, Text responsePath, Text contentType, Text userAgent, int seconds)>
      httpPostFile;
  std::function<int(Text url, Text responsePath, Text userAgent, Text accept, Text authorization, int seconds)>
      httpGetFile;

  std::function<bool()> restartApp;  // Android: true when the relaunch is arranged; it then ends the process
  // Both answer whether their picker has opened. On phones what was picked arrives as a file in the save folder.
  std::function<bool(Text kind, Text destination)> pickFile;
  std::function<bool(Text suggestedName, Text saveFolder)> createFile;
  std::function<std::string()> pickFileKinds;
  std::function<std::optional<std::string>()> getPickedFile, getPickError;        // the store app; each tells only once
  std::function<bool(const std::vector<std::string>& editions)> updateShortcuts;  // Android
  std::function<std::optional<std::string>()> takeLaunchIntent;                   // the edition that a shortcut names
  std::function<bool(Text edition)> beginQuenvikOnline;  // Android: its outcome arrives as a file in the save folder
  // Android: what that has brought. It is handed out once, and the last one ends whatever is left of it.
  std::function<bool(Text edition)> hasQuenvikOnlineRuntime;
  std::function<std::optional<OnlineLaunchBundle>(Text edition)> takeQuenvikOnlineRuntime;
  std::function<void()> endQuenvikOnlineRuntime;
  std::function<bool(Text payload)> launchQuenvikUeRuntimeHandoff;  // Android: opens the 3D client
  // Whether a client beside the game is there and up to date; nothing while that is still being looked into.
  std::function<std::optional<bool>(Text runtime)> preflightRuntime;
  std::function<void(double seconds)> vibrate;
  std::function<void()> syncHealthSteps;  // phones: the count arrives later, as a file in the save folder

  // Android's second display; pixels are red, green, blue and alpha, row by row. Older shells have only the first four.
  std::function<bool()> secondaryReady;
  std::function<void(bool on)> secondaryEnable;
  std::function<void(const void* pixels, int width, int height)> pushSecondary;
  std::function<std::optional<std::string>()> pollSecondaryTouch;
  std::function<bool()> secondaryDetected;
  std::function<bool(const void* pixels, int width, int height, unsigned background, bool cover)> presentSecondary;
  std::function<void(int target)> secondaryTarget;  // 0 is its own choice, 1 the handheld's screen, 2 the other one

  std::function<bool(int request)> setRequestedOrientation;  // of Android's activity; true when the call was made
  std::function<int()> operationMode;                        // of the console: 0 in the hand, 1 docked

  std::function<bool()> hasConsole;              // Windows
  std::function<bool()> openHiddenConsole;       // Windows
  std::function<std::string()> systemDirectory;  // Windows; empty when it does not tell

  // On a desktop DrevTls puts them in.
  std::function<int(Text host, int port)> tlsOpen;
  std::function<int(int handle)> tlsStatus;
  std::function<int(int handle, Text data)> tlsSend;
  std::function<std::string(int handle, std::optional<int> most)> tlsReceive;
  std::function<std::optional<std::string>(int handle)> tlsError;
  std::function<void(int handle)> tlsClose;
};

NativeHost& nativeHost();  // change it only while no worker runs

}  // namespace kirvane
