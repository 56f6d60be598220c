// Inside of host/jam only: the functions that scripts call.
#pragma once
#include <duktape.h>

namespace KYR::JAM {
duk_ret_t call_member(duk_context*);  // any member of a class; the function's number tells which
duk_ret_t see_as_class(duk_context*); // QVOpen.Weld.WeldManager(part)
duk_ret_t find_object(duk_context*);  // QVOpen.find("O12/F.2")
duk_ret_t ask_is_new(duk_context*);   // list.filter(QVOpen.isNew): what was made in this session
duk_ret_t print_line(duk_context*);
duk_ret_t join_ranges(duk_context*);   // QVOpen.ranges(["SPW1", "SPW2", "SPW3"])
duk_ret_t read_size(duk_context*);     // what QVOpen.length and QVOpen.number make of a text; NaN: it is none
duk_ret_t find_file(duk_context*);     // QVOpen.exists("columns.txt")
duk_ret_t find_script(duk_context*);   // the file of a script, beside the nearest caller that has it there
duk_ret_t include_file(duk_context*);  // QVOpen.include("shared/faces.js")
duk_ret_t call_for_each(duk_context*); // QVOpen.forEach(joints, function (joint) { weld(joint); })
duk_ret_t call_quietly(duk_context*);  // QVOpen.quietly(function () { return lay(); })
duk_ret_t name_object(duk_context*);   // how print() shows an object

// QVOpen.getProperty(object, "first_leg"), setProperty(object, name, value), getProperties(object or class name),
// setProperties(object, {Name: value}). The function's number tells which.
enum class PropertyAccess { get_one, set_one, get_all, set_all };
duk_ret_t access_properties(duk_context*);
} // namespace KYR::JAM
