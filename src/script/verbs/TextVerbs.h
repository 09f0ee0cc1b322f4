#pragma once
#include "script/ScriptContext.h"

namespace kirvane {

// The verbs that other verbs talk through.

// A text is a label of the dataset, a constant of the map, or itself.
std::string resolveText(const ScriptContext& ctx, const Value& text);
// Shows a box and waits for it to close.
// `substitutions` fill tokens by name, and `extraOptions` go over those that earlier rows have armed.
void showText(ScriptContext ctx, Value text, Table substitutions = {}, Table extraOptions = {});
bool askText(ScriptContext ctx, const Value& text, const Table& substitutions = {});  // true for YES
void textSound(ScriptContext ctx, Value sound);                                       // ends the next box

}  // namespace kirvane
