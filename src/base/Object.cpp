/*
 * Ties C++ objects to the Lua tables that mods hold as their faces, and settles which function
 * runs when a mod has put its own over a built-in method. A face inherits its class's methods,
 * while a parallel chain of originals keeps the built-in ones within reach. An object holds its
 * face until giveToFace turns this round and leaves its deletion to the collector. A mod's
 * function runs first; MethodCall records let ours step in when it fails.
 */
#include "base/Object.h"

#include "base/MethodCall.h"
#include "base/ModCode.h"
#include "base/SparseLog.h"

namespace kirvane {

namespace {

// Two tables of the registry lead from a face to its object, and from an object that its face owns to the face.
// Neither keeps a face alive.
const char objects = 0, faces = 0;

using Stage = MethodCall::Stage;

// Leaves the table on the stack, making it on first use. The key is the address of `which`, so it
// doesn't matter that both constants hold 0.
void pushWeak(lua_State* lua, const char& which, const char* mode) {
  lua_pushlightuserdata(lua, const_cast<char*>(&which));
  lua_rawget(lua, LUA_REGISTRYINDEX);
  if (!lua_isnil(lua, -1)) return;
  lua_pop(lua, 1);
  lua_newtable(lua);
  lua_newtable(lua);
  lua_pushstring(lua, mode);
  lua_setfield(lua, -2, "__mode");
  lua_setmetatable(lua, -2);
  lua_pushlightuserdata(lua, const_cast<char*>(&which));
  lua_pushvalue(lua, -2);
  lua_rawset(lua, LUA_REGISTRYINDEX);
}

// From what mods see of a class to its own methods.
Table& originals() {
  static thread_local Table byMethods = Table::make();
  return byMethods;
}

Table originalsOf(const Table& face) {
  return originals().table(face.meta().get("__index"_n));
}

// Takes what stands for the object, or nil, from the top of the stack.
void bind(lua_State* lua, const Table& face) {
  pushWeak(lua, objects, "k");
  face.push(lua);
  // The stack holds the value, the weak table and the face, so -3 is the value. A nil stored this
  // way removes the entry.
  lua_pushvalue(lua, -3);
  lua_rawset(lua, -3);
  lua_pop(lua, 2);
}

void inherit(const Table& table, const Table& meta) {
  lua_State* lua = currentLua();
  table.push(lua);
  meta.push(lua);
  lua_setmetatable(lua, -2);
  lua_pop(lua, 1);
}

Values runOriginal(const ObjectClass::Method& original, Object& object, const Name& name, const Values& arguments) {
  // Looked up before `call` joins the chain, or this run would find itself.
  MethodCall* caller = MethodCall::innermost(object, name);
  const MethodCall call(object, name, Stage::entering);
  if (!caller || caller->stage != Stage::replacement) return original(object, arguments);
  try {
    // Kept for the replacement that is still running: should it fail later, callReplacement gives
    // this answer and ours need not run twice.
    caller->answered = original(object, arguments);
    caller->raised = nullptr;
    return *caller->answered;
  } catch (const std::exception&) {
    caller->raised = std::current_exception();
    throw;
  }
}

}  // namespace

ObjectClass::ObjectClass(std::initializer_list<std::pair<Name, Method>> methods, const ObjectClass* base)
    : base_(base), methods_(Table::make()), meta_(Table::make()), originals_(Table::make()) {
  static constexpr Name INDEX{"__index"};
  for (const auto& [name, method] : methods) {
    // It captures `this`, so the class must outlive every call that mods can make through it.
    const Function function = Function([this, name = name, method = method](const Values& arguments) {
      Object* object = Object::of(arguments[0]);
      if (!object || !object->type_.isA(*this)) throw Error("this object is gone or of another kind");
      // An object was found behind the first argument, so there is one to skip.
      return runOriginal(method, *object, name, Values(arguments.begin() + 1, arguments.end()));
    });
    methods_.set(name, function);
    // The same function stands in both tables, which lets replaced() spot a mod's own by comparing
    // identity.
    originals_.set(name, function);
  }
  meta_.set(INDEX, methods_);
  originals().set(methods_, originals_);
  if (!base) return;
  inherit(methods_, base->meta_);
  // The base's meta_ won't do here: it leads to the methods that mods see, and an original must be
  // found past those.
  Table meta = Table::make();
  meta.set(INDEX, base->originals_);
  inherit(originals_, meta);
}

bool ObjectClass::isA(const ObjectClass& type) const {
  return this == &type || (base_ && base_->isA(type));
}

Object::Object(const ObjectClass& type) : type_(type), face_(Table::make()) {
  inherit(face_, type.meta_);
  lua_pushlightuserdata(currentLua(), this);
  bind(currentLua(), face_);
}

Object::~Object() {
  // The face is absent once giveToFace has run; the collector is then deleting the object, and
  // there is nothing to unbind.
  if (face_.kind() == Kind::absent) return;
  lua_pushnil(currentLua());
  bind(currentLua(), face_);
}

void Object::giveToFace(std::unique_ptr<Object> object) {
  lua_State* lua = currentLua();
  pushWeak(lua, faces, "v");
  lua_pushlightuserdata(lua, object.get());
  object->face_.push(lua);
  lua_rawset(lua, -3);
  lua_pop(lua, 1);

  // If the object went on holding its face, it would keep its own owner alive and neither would be
  // collected.
  Table face = std::exchange(object->face_, {});
  *static_cast<Object**>(lua_newuserdata(lua, sizeof(Object*))) = object.release();
  // True only the first time in a Lua state, so the finalizer is set once.
  if (luaL_newmetatable(lua, "object")) {
    lua_pushcfunction(lua, [](lua_State* closing) {
      const CalledFrom collector(closing);
      delete *static_cast<Object**>(lua_touserdata(closing, 1));
      return 0;
    });
    lua_setfield(lua, -2, "__gc");
  }
  lua_setmetatable(lua, -2);
  // This puts the userdata in place of the bare pointer. When the face is collected its weak entry
  // goes, then the userdata, whose __gc deletes the object.
  bind(lua, face);
}

Table Object::face() const {
  if (face_.kind() != Kind::absent) return face_;
  for (const Heap::Asked& asked : heap().asked)
    if (asked.object == this) return Table(asked.face);
  lua_State* lua = currentLua();
  pushWeak(lua, faces, "v");
  lua_pushlightuserdata(lua, const_cast<Object*>(this));
  lua_rawget(lua, -2);
  Table face(Value::fromStack(lua, -1));
  lua_pop(lua, 2);
  // A ring: ask number 0 and ask number size() share slot 0, so the newest face replaces the
  // oldest.
  if (!face.absent()) heap().asked[heap().asks++ % heap().asked.size()] = {this, face};
  return face;
}

Object* Object::of(const Value& face) {
  if (face.kind() != Kind::table) return nullptr;
  lua_State* lua = currentLua();
  pushWeak(lua, objects, "k");
  face.push(lua);
  lua_rawget(lua, -2);
  void* found = lua_touserdata(lua, -1);
  // The entry is the object's own address at first, and after giveToFace a userdata that holds the
  // address. A table that is no face gives null.
  auto* object = static_cast<Object*>(lua_islightuserdata(lua, -1) || !found ? found : *static_cast<Object**>(found));
  lua_pop(lua, 2);
  return object;
}

bool Object::replaced(const Name& method) const {
  // Answers are kept only while changes() stays the same.
  if (std::exchange(foundAt_, changes()) != changes()) found_.clear();
  for (const auto& [name, answer] : found_)
    if (name == method.text()) return answer;
  lua_State* lua = currentLua();
  face().push(lua);
  lookField(lua, method);
  type_.originals_.push(lua);
  lookField(lua, method);
  // A name that neither side knows is nil on both, and so counts as not replaced.
  bool same = lua_rawequal(lua, -1, -2);
  lua_pop(lua, 2);
  found_.emplace_back(method.text(), !same);
  return !same;
}

// What ours goes on to call is the mod's again: it sees the screen that another pushes as it enters.
bool Object::oursIsDue(const Name& method) const {
  MethodCall* call = MethodCall::innermost(*this, method);
  if (!call || call->stage == Stage::original) return false;
  // The first question in a run of ours gets true and moves the stage on, so a second one in the
  // same run gets false.
  if (call->stage == Stage::entering) call->stage = Stage::original;
  return true;
}

std::optional<Values> Object::callReplacement(const Name& method, const Values& arguments,
                                              bool (*fits)(const Value&)) const {
  const Table self = face();
  const Function replacement(self.look(method));
  if (replacement.absent()) return std::nullopt;
  // It must be in the chain before the mod's code runs, as runOriginal looks for it there.
  MethodCall call(*this, method, Stage::replacement);
  try {
    Values answer = ModCode::run(replacement, argumentsOf(self, arguments));
    if (!fits(answer[0])) throw Error("it answered " + answer[0].shown());
    return answer;
  } catch (const std::exception& failure) {
    // When ours was what failed last, its own exception goes on to the caller and the mod is not
    // blamed in the log.
    if (call.raised) std::rethrow_exception(call.raised);
    SparseLog::error("%sa mod's %s failed: %s -- the built-in one takes over", ModCode::tagOf(replacement),
                     method.text(), failure.what());
    // Empty when the replacement never got an answer from ours, which tells the caller to run the
    // built-in one now.
    return std::move(call.answered);
  }
}

Values callMethod(const Object& object, const Table& face, const Name& method, const Values& arguments) {
  const Values all = argumentsOf(face, arguments);
  if (object.replaced(method)) {
    const Function theirs(face.look(method));
    if (ModCode::isOurs(theirs)) return ModCode::run(theirs, all);
    if (const auto answer = object.byMod<Values>(method, arguments)) return *answer;
  }
  // Looking on the face would find the mod's function again.
  const Function ours(originalsOf(face).look(method));
  return ours.absent() ? Values{} : ModCode::run(ours, all);
}

}  // namespace kirvane
