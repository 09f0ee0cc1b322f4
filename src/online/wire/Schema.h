#pragma once
#include <memory>

#include "online/wire/Rules.h"

namespace kirvane::online {

// Where a field stands: under a name in an object, or at a position of a list, counted from 1.
class FieldKey {
 public:
  FieldKey(Name name) : name_(name) {}
  FieldKey(int position) : position_(position) {}
  Value in(const Table& record) const { return name_ ? record.get(*name_) : record.get(position_); }
  std::string_view name() const { return name_ ? name_->text() : ""; }

 private:
  std::optional<Name> name_;
  int position_ = 0;
};

using FieldChanges = std::vector<std::pair<std::string_view, Value>>;

// All of a `Schema` that doesn't depend on its struct.
class SchemaSteps {
 public:
  // Gets the member under its key, or the whole record when it has none. False ends the reading.
  using Read = std::function<bool(void* into, const Value& value)>;

  SchemaSteps(std::string notObject, std::string unexpected, bool namesKey);
  void add(std::optional<FieldKey> key, Read read);
  void allowKeysOf(const SchemaSteps& other);
  bool run(void* into, const Value& value) const;
  void patch(void* into, const FieldChanges& changes) const;

 private:
  void checkKeys(const Table& record) const;

  std::string notObject_, unexpected_;
  bool namesKey_;
  std::vector<std::string_view> keys_;
  // Shared, so that a copy of a schema doesn't copy all those inside it.
  std::vector<std::pair<std::optional<FieldKey>, std::shared_ptr<const Read>>> steps_;
};

// How a record of the wire becomes the struct S: its fields, in the order in which they are checked. The first fault
// raises Error. A schema holds nothing of the heap, so it may be a constant; one that needs held state is made on the
// spot, and its tests capture that state.
//
//   Schema<Spot>::exact("spot")
//       .field("x"_n, &Spot::x, whole(0, 99, "spot x is invalid"))
//       .optional("name"_n, &Spot::name, text(1, 64, "spot name is invalid"))
//       .check([](const Spot& spot) { return spot.x > 0 || !spot.name; }, "the origin has no name")
template <class S>
class Schema {
 public:
  using Test = std::function<bool(const S&)>;

  // Members that no field names are passed over.
  static Schema open(std::string notObject = "") { return Schema({std::move(notObject), "", false}); }
  // They fail it, before any field is read.
  static Schema exact(const std::string& label) { return exact(label, label + " must be an object"); }
  static Schema exact(const std::string& label, std::string notObject) {
    return Schema({std::move(notObject), label + " has an unexpected field: ", true});
  }
  // The same with a text that doesn't name the member.
  static Schema closed(std::string notObject, std::string unexpected) {
    return Schema({std::move(notObject), std::move(unexpected), false});
  }
  // A list of exactly so many elements, whose fields are named by position.
  static Schema row(int length, std::string failure) {
    return open(failure).across([=](S&, const Table& list) { require(list.length() == length, failure); });
  }

  // The rule gets an absent member too, and fails it with its own text.
  template <class M, class Base, class R>
  Schema field(FieldKey key, M Base::*member, R rule) && {
    return step(key, [=](S& into, const Value& value) { into.*member = kept<M>(rule(value)); });
  }
  // An absent one is nothing, 0, false or empty.
  template <class M, class Base, class R>
  Schema optional(FieldKey key, M Base::*member, R rule) && {
    return step(key, [=](S& into, const Value& value) { into.*member = value.absent() ? M() : kept<M>(rule(value)); });
  }
  // Checked and not kept.
  template <class R>
  Schema expect(FieldKey key, R rule) && {
    return step(key, [=](S&, const Value& value) { rule(value); });
  }
  Schema present(FieldKey key, std::string failure) && {
    return step(key, [=](S&, const Value& value) { require(!value.absent(), failure); });
  }
  Schema forbid(FieldKey key, std::string failure) && {
    return step(key, [=](S&, const Value& value) { require(value.absent(), failure); });
  }
  // A field whose rule depends on those before it.
  Schema custom(FieldKey key, std::function<void(S&, const Value&)> read) && { return step(key, std::move(read)); }

  // A rule between the fields that have been read.
  Schema check(Test passes, std::string failure) && {
    return step({}, [=](S& into, const Value&) { require(passes(into), failure); });
  }
  // One that raises for itself, or works something out.
  Schema then(std::function<void(S&)> act) && {
    return step({}, [=](S& into, const Value&) { act(into); });
  }
  // One that needs several members as they came.
  Schema across(std::function<void(S&, const Table&)> read) && {
    return step({}, [=](S& into, const Value& record) { read(into, Table(record)); });
  }

  // More fields of the same record: those that several messages share, say.
  Schema also(Schema fields) && {
    return std::move(*this).when([](const S&) { return true; }, std::move(fields));
  }
  // The same, but they count only in one case.
  Schema when(Test holds, Schema fields, Schema otherwise = open()) && {
    steps_.allowKeysOf(fields.steps_);
    steps_.allowKeysOf(otherwise.steps_);
    steps_.add({}, [=](void* into, const Value& record) {
      return (holds(*static_cast<S*>(into)) ? fields : otherwise).steps_.run(into, record);
    });
    return std::move(*this);
  }
  // The fields of a record inside this one, read into the same struct.
  Schema within(FieldKey key, Schema fields) && {
    steps_.add(key, [=](void* into, const Value& record) { return fields.steps_.run(into, record); });
    return std::move(*this);
  }
  // For what is outdated: nothing further is looked at, and `readInto` answers false.
  Schema dropIf(Test holds) && {
    steps_.add({}, [=](void* into, const Value&) { return !holds(*static_cast<S*>(into)); });
    return std::move(*this);
  }

  [[nodiscard]] bool readInto(S& into, const Value& value) const { return steps_.run(&into, value); }
  // As a rule. Not for a schema that drops.
  S operator()(const Value& value) const {
    S read{};
    steps_.run(&read, value);
    return read;
  }
  // Reads these fields anew, in the schema's order, and no others. An absent value takes one away.
  void patch(S& into, const FieldChanges& changes) const { steps_.patch(&into, changes); }

 private:
  explicit Schema(SchemaSteps steps) : steps_(std::move(steps)) {}

  template <class M, class T>
  static M kept(T read) {
    static_assert(!std::is_arithmetic_v<T> || std::is_same_v<M, T> || std::is_same_v<M, std::optional<T>>,
                  "a number's rule bounds it for one type, which must be the member's");
    return read;
  }

  template <class Act>
  Schema step(std::optional<FieldKey> key, Act act) {
    steps_.add(key, [=](void* into, const Value& value) {
      act(*static_cast<S*>(into), value);
      return true;
    });
    return std::move(*this);
  }

  SchemaSteps steps_;
};

}  // namespace kirvane::online
