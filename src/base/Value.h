#pragma once
#include <functional>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "base/Name.h"

struct lua_State;

namespace kirvane {

enum class Kind { absent, boolean, number, text, table, function, handle };

// One value of the thread's heap: what saves, data, messages and mods are made of. Copying a Value of a table
// gives another hold on the same table. A Value never leaves its thread: used elsewhere, it raises.
class Value {
 public:
  Value() = default;
  template <class Number>
  requires std::is_arithmetic_v<Number> Value(Number value)
      : kind_(std::is_same_v<Number, bool> ? Kind::boolean : Kind::number), number_(static_cast<double>(value)) {}
  Value(std::string_view value);
  Value(const char* value) : Value(std::string_view(value)) {}
  Value(const std::string& value) : Value(std::string_view(value)) {}
  Value(const Value& other);
  Value(Value&& other) noexcept;
  Value& operator=(Value other) noexcept;
  ~Value();

  Kind kind() const { return kind_; }
  bool absent() const { return kind_ == Kind::absent; }
  // As the mod language has it: only absent and false are false.
  bool truthy() const { return kind_ != Kind::absent && !(kind_ == Kind::boolean && number_ == 0); }
  bool isTrue() const { return kind_ == Kind::boolean && number_ != 0; }
  bool isFalse() const { return kind_ == Kind::boolean && number_ == 0; }
  double number(double otherwise = 0) const { return kind_ == Kind::number ? number_ : otherwise; }
  double finite(double otherwise = 0) const;  // the other answer stands for NaN and the infinities as well
  // Rounded down; the other answer stands for what does not fit an int as well.
  int integer(int otherwise = 0) const;
  // Also what a text spells, as mod authors may write 20 or "20"; nothing for any other value.
  std::optional<double> numeric() const;
  std::string text(std::string_view otherwise = "") const;
  // What a log or a message shows of any value. Runs no mod code.
  std::string shown() const;
  // The same value: the same table, not an equal one.
  bool is(const Value& other) const;

  static Value fromStack(lua_State* lua, int index);
  void push(lua_State* lua) const;

 private:
  Kind kind_ = Kind::absent;
  unsigned heap_ = 0;
  double number_ = 0;
  int hold_ = 0;
};

// "nil", "boolean", "number", "string", "table", "function" or "userdata", as mod authors know them.
const char* kindName(Kind kind);

// What a call is given or gives back. One that is not there reads as absent.
struct Values : std::vector<Value> {
  using std::vector<Value>::vector;
  const Value& operator[](size_t index) const;
};

// A raised failure, in C++ and in mod code alike; mods may raise any value. `trace` tells the calls of mod code that
// led to it, where there were any.
struct Error : std::runtime_error {
  explicit Error(Value raised, std::string calls = "");
  Value value;
  std::string trace;
};

// Raised in a run that was told to end: by each wait, when a call into mod code comes back, and when mod code calls
// ours. It is no Error, so that whoever contains failures does not take it for one and go on.
struct RunEnded {};

class Table : public Value {
 public:
  Table() = default;            // absent
  explicit Table(Value value);  // absent unless the value is a table
  static Table make();
  static Table make(std::initializer_list<std::pair<Name, Value>> fields);
  static Table list(std::initializer_list<Value> values);
  // Plain reads and writes: no mod code runs. An absent table reads as an empty one; writing to it raises.
  Value get(const Name& key) const;
  Value get(int index) const;
  Value get(const Value& key) const;
  template <class Key>
  Table table(const Key& key) const {
    return Table(get(key));
  }
  // The table under this key; a new one takes the place of anything else.
  template <class Key>
  Table ensure(const Key& key) {
    Table found = table(key);
    if (found.absent()) set(key, found = make());
    return found;
  }
  void set(const Name& key, const Value& value);
  void set(int index, const Value& value);
  void set(const Value& key, const Value& value);  // raises when the key is absent or not a number
  int length() const;
  bool empty() const { return next({}).first.absent(); }  // no entries of any kind
  void append(const Value& value) { set(length() + 1, value); }
  void insert(int index, const Value& value);  // moves the later ones up
  Value remove(int index);                     // moves the later ones down
  // A snapshot, safe against changes while it is walked. Its order is the heap's own: sort what players see or files
  // hold.
  std::vector<std::pair<Value, Value>> entries() const;
  // The entry after this key, or an absent key at the end, without a copy of the rest; for large tables that nobody
  // changes meanwhile. An absent key asks for the first entry.
  std::pair<Value, Value> next(const Value& key) const;

  // As mod code has it, with what the table inherits: `table.key` and `table:key(...)`. They may run mod code, and are
  // calls as any other. A field that is no function is not called.
  Value look(const Name& key) const;
  Values call(const Name& method, const Values& arguments) const;
  // What it inherits from and how it behaves, as `getmetatable` and `setmetatable` have it; an absent one takes it off.
  Table meta() const;
  void meta(const Table& meta);
};

class Function : public Value {
 public:
  using Native = std::function<Values(const Values&)>;
  Function() = default;
  explicit Function(Value value);
  explicit Function(Native native);
  Values operator()(const Values& arguments) const;  // raises Error for code of ours alone: see ModCode.h
  // Makes a function of source text. Its global names are the fields of `globals`; absent stands for the heap's own.
  // Precompiled code is refused. Raises Error with the compiler's message.
  static Function compile(std::string_view source, const std::string& chunkName, const Table& globals = {});
};

// The heap's own global names, from which sandboxes pick.
Table globalNames();
// One step of the collector, the larger the more it may free; true when it has come round.
bool collectGarbage(int step);
void collectAllGarbage();

}  // namespace kirvane
