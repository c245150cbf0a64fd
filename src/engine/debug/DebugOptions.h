#pragma once
#include <functional>
#include <string>
#include <vector>

#include "engine/data/ToJson.h"

namespace engine {

// What a developer may change and call while the game runs, shown by the debug panel in this order.
class DebugOptions {
 public:
  struct Option {
    std::string category, name;
    std::function<void()> run;  // an action; options without it are values
    std::function<Json()> get;  // the kind of value decides how it is edited
    std::function<void(const Json&)> set;
    const EnumInfo* names = nullptr;  // names of the choices
  };

  void Category(std::string name) { category = std::move(name); }  // the category of all options that follow
  void Action(std::string name, std::function<void()> run) { Add({category, std::move(name), std::move(run), {}, {}}); }
  // A flag, number, text or enumeration.
  template <class T, class Get, class Set>
  void Value(std::string name, Get get, Set set) {
    Option option{category,
                  std::move(name),
                  {},
                  [get = std::move(get)] { return ToJson(get()); },
                  [set = std::move(set)](const Json& value) { set(FromJson<T>(value)); }};
    if constexpr (NamedEnum<T>) option.names = &EnumInfoOf(T{});
    Add(std::move(option));
  }
  template <class T>
  void Value(std::string name, T& value) {
    Value<T>(std::move(name), [&value] { return value; }, [&value](const T& v) { value = v; });
  }
  void Add(Option option) { options.push_back(std::move(option)); }

  const std::vector<Option>& All() const { return options; }

 private:
  std::string category;
  std::vector<Option> options;
};

}  // namespace engine
