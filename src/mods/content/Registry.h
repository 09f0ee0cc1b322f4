#pragma once
#include <unordered_map>

#include "mods/content/RegistrySpec.h"

namespace kirvane {

// One kind of content that mods may change. It never edits the dataset while they load: each write joins a log kept for
// its id, and the id's value is that log folded over what the dataset has. So writes stack in load order, and to undo a
// mod is to drop its writes. Values are held as they are given; whoever writes has asked `spec().check` first.
class Registry {
 public:
  using Verb = RegistrySpec::Verb;
  using Entry = std::pair<std::string, Value>;
  using Base = std::function<Table()>;  // the dataset's node, asked at every use: it may come to be later

  explicit Registry(const RegistrySpec& spec, Base base = {}) : spec_(spec), base_(std::move(base)) {}
  Registry(RegistrySpec&&, Base = {}) = delete;  // the spec has to outlive the registry
  const RegistrySpec& spec() const { return spec_; }
  const std::string& name() const { return spec_.name; }

  // An owner is a mod's id or Schemas::ENGINE. A refusal raises Error and changes nothing.
  void write(Verb verb, const std::string& id, const Value& value, const std::string& owner);
  void register_(const std::string& id, const Value& value, const std::string& owner) {
    write(Verb::register_, id, value, owner);
  }
  void override(const std::string& id, const Value& value, const std::string& owner) {
    write(Verb::override, id, value, owner);
  }
  void patch(const std::string& id, const Value& partial, const std::string& owner) {
    write(Verb::patch, id, partial, owner);
  }
  void remove(const std::string& id, const std::string& owner) { write(Verb::remove, id, {}, owner); }
  void rollback(const std::string& owner);
  // No more writes. Mods may still change the records themselves.
  void freeze() {
    frozen_ = true;
    lent_.clear();
  }

  // No copy: for an id that nobody wrote, the dataset's own record. Once read, it stays until the id is written again.
  // Of a compose registry, the head of the chain.
  Value get(const std::string& id) const;
  // The same record for a mod, which may write to it: `rollback` undoes that, until the mod is known to be sound.
  Value lend(const std::string& id, const std::string& owner);
  void keepWhatIsLent(const std::string& owner) { lent_.erase(owner); }
  bool has(const std::string& id) const { return !get(id).absent(); }
  // The dataset's ids and then the written ones, also those that were removed: for a walk that reads as it goes.
  std::vector<std::string> ids() const;
  std::vector<Entry> each() const;  // those of them that have a value

  std::vector<std::string> writtenIds() const;       // in the order in which each was first written
  std::string ownerOf(const std::string& id) const;  // the last writer; empty when there is none
  bool isWritten(const std::string& id) const { return !logOf(id).empty(); }
  bool hasWritesOf(const std::string& owner) const;
  // Sets the key of each written id, and takes out those that have no value.
  void storeIn(Table node) const;

  struct Contribution {
    Value value;
    std::string owner;
  };
  struct ComposeChain {
    std::vector<Contribution> contributions;  // the highest `priority` first; among equals, the earlier write
    bool replacesBase = false;                // it was cleared once, so the engine's own contribution goes too
  };
  ComposeChain chain(const std::string& id) const;  // raises unless the registry composes

 private:
  struct RegistryOp {
    Verb verb;
    Value value;
    std::string owner;
  };
  using Log = std::vector<RegistryOp>;
  const Log& logOf(const std::string& id) const;
  bool composes() const { return spec_.semantics == RegistrySpec::Semantics::compose; }
  Table baseNode() const { return base_ ? base_() : Table(); }
  void refuseUnsound(Verb verb, const std::string& id, const Value& value) const;
  Value fold(const std::string& id) const;

  const RegistrySpec& spec_;
  Base base_;
  std::unordered_map<std::string, Log> logs_;  // a log stays when it is emptied, so its id keeps its place in the order
  std::vector<std::string> order_;
  mutable std::unordered_map<std::string, Value> folded_;
  std::unordered_map<std::string, Table> lent_;  // by owner: each record, and a copy of what it was
  bool frozen_ = false;
};

}  // namespace kirvane
