#pragma once
#include "base/Result.h"
#include "mods/manifest/CartPin.h"

namespace kirvane {

struct CartLabelArt {
  std::string name;  // may be empty
  std::string png;
};

// A set of mods pinned to one edition, with a look and settings of its own, which players share as one file.
// Texts that it doesn't give are empty.
struct CartRecord : PinnedMods {
  std::string version, author;
  std::string repo;
  std::optional<std::string> summary;  // an empty one is part of the hash
  std::string shell, finish;
  std::vector<int> speeds;  // ascending; none for all
  std::string label;
  std::string base;    // the edition
  std::string engine;  // a range of releases, which nothing holds it to
  Table options;       // the author's settings of the game, or absent
  std::optional<CartLabelArt> labelArt;

  Table record() const;  // as its file has it, without the art
};

// Judges, writes and reads carts. It touches no file.
class CartManifest {
 public:
  static constexpr int SCHEMA = 1;
  static constexpr const char *EXT = ".dvlcart", *FORMAT = "dvlcart", *DIR = "carts";
  static constexpr const char* SEALS[] = {PinnedMods::SEALED, PinnedMods::SEALED_PLUS, PinnedMods::OPEN};
  static constexpr const char* FINISHES[] = {"sparkle", "holo", "sparkle+holo"};
  static constexpr size_t MAX_ID = 64, MAX_TITLE = 48, MAX_AUTHOR = 64, MAX_SUMMARY = 120, MAX_LABEL = 128,
                          MAX_LABEL_ART = 1 << 20, MAX_MODS = 64, MAX_OPTIONS = 64, MAX_OPTION_KEY = 64,
                          MAX_OPTION_TEXT = 256;

  static bool isPinId(std::string_view id);  // of a mod that a cart can name

  // Both fail with the first rule that is broken.
  static Result<CartRecord> parse(const Value& raw);
  static Result<CartLabelArt> parseLabelArt(const Value& raw);
  static Result<void> publishable(const CartRecord& cart);  // others must be able to fetch every pin

  // Saves remember the hash, so this text never changes its form. The art is no part of it.
  static std::string canonical(const CartRecord& cart);
  static std::string hash(const CartRecord& cart);

  static std::string encode(const CartRecord& cart);
  static Result<CartRecord> decode(std::string_view text);  // damaged art is dropped
};

}  // namespace kirvane
