#pragma once
#include <string>
#include <type_traits>
#include <vector>

#include "engine/core/Component.h"
#include "engine/data/Json.h"
#include "engine/data/Record.h"

namespace engine {

// An operation of a component that data may call, with no argument or one constant.
struct ActionInfo {
  const char* name;
  bool takesValue;
  void (*check)(const Json& value);  // throws JsonError when the constant doesn't fit
  void (*run)(Component& component, const Json& value);
};

template <auto Method>
struct ActionOf;
template <class Class, class Result, Result (Class::*Method)()>
struct ActionOf<Method> {
  static ActionInfo Make(const char* name) {
    return {name, false, [](const Json&) {}, [](Component& c, const Json&) { (static_cast<Class&>(c).*Method)(); }};
  }
};
template <class Class, class Result, class Value, Result (Class::*Method)(Value)>
struct ActionOf<Method> {
  static std::remove_cvref_t<Value> Read(const Json& json) {
    std::remove_cvref_t<Value> value{};
    ReadJson(json, value);
    return value;
  }
  static ActionInfo Make(const char* name) {
    return {name, true, [](const Json& json) { Read(json); },
            [](Component& c, const Json& json) { (static_cast<Class&>(c).*Method)(Read(json)); }};
  }
};

// What data binds to a control or a moment: "Close", "Shake(0.5)", "panel.Show(true)", or a list of such texts. Without
// an object's name it is the nearest component with that operation, from the object upwards; with a name it is the
// nearest object so called, since each popup may have a "panel". In a template that others use, "?Close" may stay open
// until it stands below something that has it. Copies of the object keep it.
class BoundActions {
 public:
  bool IsEmpty() const { return calls.empty(); }
  void Run() const;                   // the calls whose component still exists
  void Resolve(SceneObject& object);  // throws JsonError when one names nothing

  struct Call {
    std::string text;
    Ref<Component> target;
    const ActionInfo* action = nullptr;
    Json value;
  };
  std::vector<Call> calls;
};

void ReadJson(const Json& from, BoundActions& actions);
void WriteJson(const BoundActions& actions, Json& to);
void CopyValue(const BoundActions& from, BoundActions& to);

}  // namespace engine

// Beside RECORD: what templates may bind. ACTIONS_OF takes over those of a base.
#define ACTIONS(Class, ...)                                                                          \
 public:                                                                                             \
  template <class Self = Class>                                                                      \
  static const std::vector<::engine::ActionInfo>& Actions() {                                        \
    static const std::vector<::engine::ActionInfo> all{ENGINE_FOR_EACH(ENGINE_ACTION, __VA_ARGS__)}; \
    return all;                                                                                      \
  }
#define ACTIONS_OF(Class, Base, ...)                                                      \
 public:                                                                                  \
  template <class Self = Class>                                                           \
  static const std::vector<::engine::ActionInfo>& Actions() {                             \
    static const std::vector<::engine::ActionInfo> all = [] {                             \
      std::vector<::engine::ActionInfo> own{ENGINE_FOR_EACH(ENGINE_ACTION, __VA_ARGS__)}; \
      own.insert(own.end(), Base::Actions().begin(), Base::Actions().end());              \
      return own;                                                                         \
    }();                                                                                  \
    return all;                                                                           \
  }
#define ENGINE_ACTION(method) ::engine::ActionOf<&Self::method>::Make(#method),
