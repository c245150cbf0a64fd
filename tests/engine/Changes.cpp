/*
 * Turns a tree of scene objects into a list of named texts and reports how it differs from the
 * list kept at the last report. Tell walks the tree and writes the entries, Now collects them, and
 * Since compares them with the old ones and keeps the new. A key without a space stands for an
 * object's place, one with a space for a detail of it; Since relies on this.
 */
#include "Changes.h"

#include <cmath>
#include <map>

#include "engine/core/SceneObject.h"
#include "engine/data/Json.h"
#include "engine/data/Record.h"
#include "engine/ui/Rect.h"

using namespace engine;

namespace {

// Adding 0.0 turns a negative zero into a plain one: -0.001 gives "0.00", not "-0.00".
std::string TextOf(double number) { return fmt::format("{:.2f}", std::round(number * 100) / 100 + 0.0); }

std::string TextOf(const Json& value) {
  std::string text;
  if (value.IsNumber()) return TextOf(value.AsNumber());
  if (value.IsText()) return '"' + value.AsText() + '"';
  if (value.IsList()) {
    for (const Json& each : value.AsList()) text += TextOf(each) + " ";
  } else if (value.IsObject()) {
    for (const auto& [key, member] : value.AsObject()) text += key + " " + TextOf(member) + " ";
  } else {
    return value.ToText();
  }
  // Drops the space after the last member; an empty list or object has none. [1, 2.5] becomes
  // "1.00 2.50".
  if (!text.empty()) text.pop_back();
  return text;
}

template <class Values>
void Tell(const SceneObject& object, const std::string& name, Values& values) {
  const Vec3 place = object.Position(), scale = object.WorldScale();
  std::string where = fmt::format("at {} {} {}", TextOf(place.x), TextOf(place.y), TextOf(place.z));
  if (const Rect* rect = object.Get<Rect>()) {
    where += fmt::format(" size {} {}", TextOf(rect->Size().x), TextOf(rect->Size().y));
    values.emplace_back(name + " pressed", TextOf(rect->pressed));
  }
  values.emplace_back(name, object.IsActive() ? where : "hidden");
  values.emplace_back(name + " scale", fmt::format("{} {}", TextOf(scale.x), TextOf(scale.y)));
  values.emplace_back(name + " turned", TextOf(object.Euler().z));
  for (Component* each : object.Components()) {
    values.emplace_back(fmt::format("{} {}", name, each->Type().name), each->IsEnabled() ? "on" : "off");
    // A Rect's place and size are told above, so its fields are left out.
    if (!each->Type().record || dynamic_cast<const Rect*>(each)) continue;
    Json fields;
    each->Type().record()->Write(each->Type().self(each), fields);
    if (!fields.IsObject()) continue;
    for (const auto& [field, value] : fields.AsObject())
      values.emplace_back(fmt::format("{} {}.{}", name, each->Type().name, field), TextOf(value));
  }
  std::map<std::string, int> same;
  for (const SceneObject* child : object.Children()) {
    // Siblings of one name are numbered from the second on: coin, coin2, coin3.
    const int number = ++same[child->Name()];
    Tell(*child, name + "/" + child->Name() + (number > 1 ? std::to_string(number) : ""), values);
  }
}

}  // namespace

// Leaves the kept list alone, so looking does not affect the next report.
Changes::Values Changes::Now() const {
  Values values;
  Tell(top, top.Name(), values);
  return values;
}

std::string Changes::Since() {
  Values now = Now();
  std::map<std::string, std::string> old(before.begin(), before.end());
  std::string text;
  for (const auto& [name, value] : now) {
    const auto found = old.find(name);
    const bool isPlace = name.find(' ') == std::string::npos;  // for a new object its place tells enough
    if (found == old.end() ? isPlace : found->second != value) text += fmt::format("  {}: {}\n", name, value);
    // What is still in the map after this loop no longer exists in the scene.
    if (found != old.end()) old.erase(found);
  }
  for (const auto& [name, value] : old) {
    // A vanished object gets one line; its details, or a component taken from a living object, get
    // none.
    if (name.find(' ') == std::string::npos) text += fmt::format("  {}: gone\n", name);
  }
  before = std::move(now);
  return text;
}
