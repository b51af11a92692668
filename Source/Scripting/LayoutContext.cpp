/*
 * Applies layout elements to tables bound to LuaLayout objects. RunPass makes a context for one
 * pass; Run makes a table the current subject, and Apply works through inherited layouts before
 * the element itself and calls the object's Layout. That may come back through CreateChild, which
 * runs the same steps for a child. OnPostLoad code is collected on the way and runs when the whole
 * tree is done.
 */
#include "Scripting/LayoutContext.h"
#include "Scripting/LuaState.h"

namespace PLOQ {
static constexpr unsigned DeepestLayout = 100;
// Counted up before use, so no pass has the number 0, which in firstPass means that an object was
// never laid out.
static std::uint64_t passCount = 0;

LayoutContext::LayoutContext(const LayoutStore& layouts, LuaState& scripts)
    : store(layouts), state(scripts), number(++passCount), loadContext(scripts.NewTable()) {}

void LayoutContext::RunPass(const LayoutStore& store, const LayoutElement& element, const LuaObject& table) {
    if (!table.IsTable())
        return;
    LayoutContext context(store, *table.GetState());
    context.Run(element, table);
    // The list no longer grows here: a script that starts another pass gets a context of its own.
    for (const PostLoad& postLoad : context.postLoads)
        context.RunLoadCode(*postLoad.code, postLoad.table);
}

std::optional<LuaObject> LayoutContext::Lookup(const LayoutElement& element, const char* attribute) const {
    const std::optional<String> path = element.ReadText(attribute);
    if (!path)
        return std::nullopt;
    const LuaObject value = current.table.Lookup(*path);
    // An empty path gives nil without a warning, so authors can clear a value on purpose.
    if (value.IsNil() && !path->IsEmpty())
        element.Warn(String(attribute) + "=\"" + *path + "\" leads to nothing");
    return value;
}

LuaObject LayoutContext::CreateChild(const LayoutElement& element) {
    // A raw read sees only the table's own fields, so a member that comes from its class isn't
    // taken for the child.
    LuaObject child = current.table.RawGetField(element.name.ToUTF8());
    if (child.IsNil())
        child = Instantiate(element);
    else if (!child.IsTable())
        element.Warn(String("the name is taken by a ") + child.GetTypeName());
    if (!child.IsTable())
        return {};
    Run(element, child);
    return child;
}

LuaObject LayoutContext::Instantiate(const LayoutElement& element) {
    const String className = store.FindClass(element);
    const LuaObject child = LuaCall(state.GetGlobal(className.ToUTF8()), "New").Evaluate(current.table, element.name);
    if (!child.IsTable())
        element.Warn(className.IsEmpty() ? String("it has no class") : "can't make a \"" + className + "\"");
    return child;
}

void LayoutContext::LayoutChildren(const LayoutElement& element, const char* container) {
    if (const LayoutElement* found = element.FindChild(container))
        for (const RefPointer<LayoutElement>& child : found->children)
            CreateChild(*child);
}

bool LayoutContext::DefineEventMethod(const LayoutElement& element, const char* event, const char* parameters) {
    const LayoutElement* body = element.FindChild(event);
    if (!body)
        return false;
    // For OnClick with the parameters "x, y" this gives "local __obj = ... function
    // __obj:OnClick(x, y) ", then the code. The prefix holds no line feed, so line numbers stay
    // right. The one before "end" keeps a closing "--" comment from swallowing it.
    const AString code =
        AString("local __obj = ... function __obj:") + event + "(" + parameters + ") " + body->GetCode() + "\nend";
    const LuaObject chunk = state.LoadBuffer(code, body->GetFileName().ToUTF8());
    // Compiling alone defines nothing: the chunk must run, with the table as its argument, to
    // store the method.
    return chunk.IsFunction() && LuaCall(chunk).Run(current.table);
}

void LayoutContext::RunOnLoad(const LayoutElement& element) {
    if (const LayoutElement* code = element.FindChild("OnLoad"); code && current.isFirstLayout)
        RunLoadCode(*code, current.table);
}

void LayoutContext::RunLoadCode(const LayoutElement& code, const LuaObject& table) {
    const LuaObject chunk =
        state.LoadBuffer("local self, onLoadContext = ...; " + code.GetCode(), code.GetFileName().ToUTF8());
    if (chunk.IsFunction())
        LuaCall(chunk).Run(table, loadContext);
}

void LayoutContext::Run(const LayoutElement& element, const LuaObject& table) {
    const RefPointer<LuaLayout> object = ObjectOf<LuaLayout>(table);
    if (!object)
        return;
    // An object first met in pass 7 keeps 7, so further elements applied to it in that pass still
    // count as its first layout; in pass 8 they don't.
    if (object->firstPass == 0)
        object->firstPass = number;
    // Children are laid out in the middle of their parent's Layout, so the outer subject has to be
    // put back afterwards. The reference in it also keeps the object alive when a script ends the
    // binding.
    Subject outer = std::exchange(current, {object, table, object->firstPass == number});
    Apply(element);
    current = std::move(outer);
}

void LayoutContext::Apply(const LayoutElement& element) {
    // Only elements still in progress are listed, so siblings may share a layout. This returns
    // before anything is pushed, so there is nothing to pop.
    if (beingApplied.Contains(&element) || beingApplied.Size() == DeepestLayout)
        return element.Warn("it is used inside itself, or nested too deeply");
    beingApplied.PushBack(&element);
    const String scope = element.ReadText("scope").value_or("");
    if (!scope.IsEmpty())
        scopes.PushBack({scope.ToUTF8(), current.table});
    // The table that opens a scope gets the field too, pointing to itself.
    for (const Scope& active : scopes)
        current.table.SetField(active.name, active.table);

    // Inherited layouts come first so that the element's own values are applied over theirs.
    for (const RefPointer<LayoutElement>& inherited : store.FindInherited(element))
        Apply(*inherited);
    if (current.object->GetLuaState())
        current.object->Layout(element, *this);

    if (!scope.IsEmpty())
        scopes.PopBack();
    beingApplied.PopBack();
    // Code of inherited layouts, and of children laid out above, is already queued, so it runs
    // before this element's.
    if (const LayoutElement* code = element.FindChild("OnPostLoad"); code && current.isFirstLayout)
        postLoads.PushBack({current.table, code});
    // If a script has ended the binding, Layout may never have read the attributes, and the
    // warnings would be wrong.
    if (current.object->GetLuaState())
        element.WarnOfUnread();
}
}
