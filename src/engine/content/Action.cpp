#include "engine/content/Action.h"

#include <algorithm>

#include "engine/core/SceneObject.h"

namespace engine {
namespace {

const ActionInfo* FindAction(const Component& component, std::string_view name) {
  if (!component.Type().actions) return nullptr;
  for (const ActionInfo& action : component.Type().actions()) {
    if (action.name == name) return &action;
  }
  return nullptr;
}

bool Bind(BoundActions::Call& call, const SceneObject& object, std::string_view name) {
  for (Component* component : object.Components()) {
    if (const ActionInfo* action = FindAction(*component, name)) {
      call.target = component;
      call.action = action;
      return true;
    }
  }
  return false;
}

BoundActions::Call ParseCall(const std::string& text) {
  BoundActions::Call call;
  call.text = text;
  const size_t open = text.find('(');
  if (open != std::string::npos) {
    if (!text.ends_with(')')) throw JsonError("'" + text + "' lacks its closing bracket");
    const std::string value = text.substr(open + 1, text.size() - open - 2);
    if (!value.empty()) call.value = Json::Parse(value);
  }
  return call;
}

}  // namespace

void BoundActions::Run() const {
  const std::vector<Call> all = calls;  // the component may go or be changed meanwhile
  for (const Call& call : all) {
    if (call.target && !call.target->IsDoomed()) call.action->run(*call.target, call.value);
  }
}

void BoundActions::Resolve(SceneObject& object) {
  for (Call& call : calls) {
    if (call.target) continue;
    std::string_view name = call.text;
    const bool mayStayOpen = name.starts_with('?');
    if (mayStayOpen) name.remove_prefix(1);
    name = name.substr(0, name.find('('));
    bool isBound = false;
    if (const size_t dot = name.find('.'); dot != std::string_view::npos) {
      const std::string_view wanted = name.substr(0, dot);
      for (const SceneObject* each = &object; each && !isBound; each = each->Parent()) {
        const SceneObject* named = each->Name() == wanted ? each : each->FindDescendant(wanted);
        isBound = named && Bind(call, *named, name.substr(dot + 1));
      }
    } else {
      for (const SceneObject* each = &object; each && !isBound; each = each->Parent())
        isBound = Bind(call, *each, name);
    }
    if (!isBound && !mayStayOpen) throw JsonError("no component here has the action '" + std::string(name) + "'");
    if (!isBound) continue;
    if (call.action->takesValue == call.value.IsNull()) {
      throw JsonError("'" + call.text + "' " + (call.action->takesValue ? "needs a value" : "takes no value"));
    }
    call.action->check(call.value);
  }
}

void ReadJson(const Json& from, BoundActions& actions) {
  actions.calls.clear();
  if (from.IsList()) {
    for (const Json& each : from.AsList()) actions.calls.push_back(ParseCall(each.AsText()));
  } else if (!from.IsNull()) {
    actions.calls.push_back(ParseCall(from.AsText()));
  }
}

void WriteJson(const BoundActions& actions, Json& to) {
  Json::List texts;
  for (const BoundActions::Call& call : actions.calls) texts.push_back(call.text);
  to = std::move(texts);
}

void CopyValue(const BoundActions& from, BoundActions& to) {
  to = from;
  for (BoundActions::Call& call : to.calls) CopyValue(Ref<Component>(call.target), call.target);
}

}  // namespace engine
