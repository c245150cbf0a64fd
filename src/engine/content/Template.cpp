#include "engine/content/Template.h"

#include <algorithm>
#include <map>
#include <set>

#include "engine/content/Action.h"
#include "engine/data/Text.h"

namespace engine {
namespace {

using Keys = std::map<std::string, std::function<void(SceneObject&, const Json&)>, std::less<>>;

void SetScale(SceneObject& object, const Json& value) {
  Vec3 scale(1);
  if (value.IsNumber()) {
    scale = Vec3(static_cast<float>(value.AsNumber()));
  } else {
    ReadJson(value, scale);
  }
  object.SetLocalScale(scale);
}

template <class T>
T Read(const Json& json) {
  T value{};
  ReadJson(json, value);
  return value;
}

void SetLayer(SceneObject& object, const Json& value) {
  const int layer = Read<int>(value);
  if (layer < 0 || layer >= SceneObject::kLayers) throw Error("there are layers 0 to 31, not " + std::to_string(layer));
  object.layer = layer;
}

Keys& ModuleKeys() {
  static Keys keys{
      {"active", [](SceneObject& o, const Json& value) { o.SetActive(value.AsBool()); }},
      {"layer", SetLayer},
      {"position", [](SceneObject& o, const Json& value) { o.SetLocalPosition(Read<Vec3>(value)); }},
      {"rotation", [](SceneObject& o, const Json& value) { o.SetLocalEuler(Read<Vec3>(value)); }},
      {"scale", SetScale},
  };
  return keys;
}

// Reads one file. References and actions are bound when the whole tree stands.
class TemplateReader {
 public:
  TemplateReader() = default;
  TemplateReader(const TemplateReader&) = delete;
  TemplateReader& operator=(const TemplateReader&) = delete;
  ~TemplateReader() { json::findObject = nullptr; }

  Template Read(const Json& json, const std::string& path) {
    const std::string name = NameOf(json, path.substr(path.rfind('/') + 1));
    std::shared_ptr<SceneObject> top;
    std::string slot;
    if (const Json* use = json.Find("use")) {
      const std::shared_ptr<const Template> used = Used(*use);
      top = used->Prototype().CopyAsPrototype();
      top->SetName(name);
      slot = used->Slot();
    } else {
      top = SceneObject::MakePrototype(name);
    }
    if (!slot.empty()) slots[top.get()] = Nearest(*top, slot);
    Fill(*top, json, slot);
    if (const Json* own = json.Find("slot")) json::At("slot", [&] { Nearest(*top, slot = own->AsText()); });
    for (const Pending& each : pending) BindGiven(*top, each);
    for (Component* component : own) {
      RequireNeeds(*component);
      BindByName(*component);
    }
    BindActions(*top);
    return Template(top, slot);
  }

 private:
  struct Pending {
    Component* component;
    const FieldInfo* field;
    Json value;
  };

  static std::string NameOf(const Json& json, const std::string& fallback) {
    const Json* name = json.Find("name");
    return name ? name->AsText() : fallback;
  }

  std::shared_ptr<const Template> Used(const Json& path) {
    try {
      return Assets::Load<Template>(path.AsText());
    } catch (const Error& e) {
      const std::string faults = e.what();  // one line is enough: all faults are told with the file itself
      throw JsonError("can't use '" + path.AsText() + "': " + faults.substr(0, faults.find('\n')));
    }
  }

  void Fill(SceneObject& object, const Json& json, const std::string& slot) {
    for (const auto& [key, value] : json.AsObject()) {
      if (key == "name" || key == "use" || key == "slot" || key == "children" || key == "set") continue;
      json::At(key, [&, &key = key, &value = value] { Apply(object, key, value); });
    }
    if (const Json* children = json.Find("children")) {
      json::At("children", [&] {
        SceneObject& parent = slot.empty() ? object : *Nearest(object, slot);
        for (size_t i = 0; i < children->AsList().size(); i++) {
          json::At(static_cast<int>(i), [&] { AddChild(parent, children->AsList()[i]); });
        }
      });
    }
    if (const Json* changes = json.Find("set")) {
      json::At("set", [&] {
        for (const auto& [path, value] : changes->AsObject()) {
          json::At(path, [&, &path = path, &value = value] { Set(object, path, value); });
        }
      });
    }
  }

  void AddChild(SceneObject& parent, const Json& json) {
    SceneObject* child;
    std::string slot;
    if (const Json* use = json.Find("use")) {
      const std::shared_ptr<const Template> used = Used(*use);
      child = used->Copy(&parent);
      child->SetName(NameOf(json, child->Name()));
      slot = used->Slot();
      if (!slot.empty()) slots[child] = Nearest(*child, slot);
    } else {
      child = SceneObject::Make(NameOf(json, ""), &parent);
    }
    written.insert(child);
    Fill(*child, json, slot);
  }

  void Apply(SceneObject& object, const std::string& key, const Json& value) {
    if (const ComponentType* type = ComponentType::Find(key)) {
      Component* component = ComponentOf(object, *type);
      if (!component) added.insert(component = object.Add(*type, true));
      ReadFields(*component, value);
    } else if (const auto found = ModuleKeys().find(key); found != ModuleKeys().end()) {
      found->second(object, value);
    } else {
      throw JsonError("no component and no key has this name");
    }
  }

  static Component* ComponentOf(const SceneObject& object, const ComponentType& type) {
    for (Component* component : object.Components()) {
      if (&component->Type() == &type) return component;
    }
    return nullptr;
  }

  void ReadFields(Component& component, const Json& json) {
    if (std::find(own.begin(), own.end(), &component) == own.end()) own.push_back(&component);
    const ComponentType& type = component.Type();
    for (const auto& [key, value] : json.AsObject()) {
      json::At(key, [&, &key = key, &value = value] {
        if (key == "enabled") return component.SetEnabled(value.AsBool());
        const FieldInfo* field = type.record ? type.record()->FindKey(key) : nullptr;
        if (!field) throw JsonError(std::string("a ") + type.name + " has no such field");
        if (field->type->holdsReferences()) {
          pending.push_back({&component, field, value});
        } else {
          field->Read(value, type.self(&component));
        }
      });
    }
  }

  // "text.Text.key": down through names to a component's field, or to a key of an object.
  // "look.size" is a value of the record in the field "look".
  static Json Nested(std::string_view path, const Json& value) {
    const size_t dot = path.find('.');
    return Json::Object{{std::string(path.substr(0, dot)),
                         dot == std::string_view::npos ? value : Nested(path.substr(dot + 1), value)}};
  }

  void Set(SceneObject& object, std::string_view path, const Json& value) {
    const size_t dot = path.find('.');
    const std::string first(path.substr(0, dot));
    if (dot == std::string_view::npos) return Apply(object, first, value);
    const std::string_view rest = path.substr(dot + 1);
    const ComponentType* type = ComponentType::Find(first);
    if (Component* component = type ? ComponentOf(object, *type) : nullptr) {
      ReadFields(*component, Nested(rest, value));
    } else {
      Set(*Nearest(object, first), rest, value);
    }
  }

  // Finds the descendant of that name on the nearest level that has one; if `Objects` are given, only among them.
  using Objects = std::set<const SceneObject*>;
  static SceneObject* FindNearest(const SceneObject& object, std::string_view name, const Objects* among = nullptr) {
    std::vector<SceneObject*> level = object.Children();
    while (!level.empty()) {
      SceneObject* found = nullptr;
      std::vector<SceneObject*> next;
      for (SceneObject* each : level) {
        if (each->Name() == name && (!among || among->contains(each))) {
          if (found) throw JsonError("two objects on one level are named '" + std::string(name) + "'");
          found = each;
        }
        next.insert(next.end(), each->ChildrenInPlace().begin(), each->ChildrenInPlace().end());
      }
      if (found) return found;
      level = std::move(next);
    }
    return nullptr;
  }
  // What this file puts into the slot of a template comes before what the template has itself: a popup's `title` is not
  // that of its frame when it brings one.
  SceneObject* FindOwn(const SceneObject& object, std::string_view name) const {
    const auto slot = slots.find(&object);
    SceneObject* added = slot == slots.end() ? nullptr : FindNearest(*slot->second, name, &written);
    return added ? added : FindNearest(object, name);
  }
  static SceneObject* Nearest(const SceneObject& object, std::string_view name) {
    SceneObject* found = FindNearest(object, name);
    if (!found) throw JsonError("there is no object named '" + std::string(name) + "'");
    return found;
  }

  static std::string PlaceOf(const Component& component, const FieldInfo& field) {
    return component.Object().Name() + "." + component.Type().name + "." + field.name;
  }

  static void Point(Component& component, const FieldInfo& field, SceneObject& target) {
    if (!field.type->refer(field.In(component.Type().self(&component)), target)) {
      throw JsonError("'" + target.Name() + "' lacks the component that belongs there");
    }
  }

  // "." is the object itself; others are looked for below it, then in the whole file. A path "a/b" goes down by names.
  static SceneObject& Named(SceneObject& top, SceneObject& from, const std::string& path) {
    if (path == ".") return from;
    SceneObject* object = &from;
    bool isFirst = true;
    for (const std::string_view name : Split(path, '/')) {
      SceneObject* next = FindNearest(*object, name);
      if (!next && isFirst) next = top.Name() == name ? &top : Nearest(top, name);
      if (!next) throw JsonError("there is no object named '" + path + "'");
      object = next;
      isFirst = false;
    }
    return *object;
  }

  static void RequireNeeds(const Component& component) {
    const ComponentType& type = component.Type();
    if (!type.needs || ComponentOf(component.Object(), *type.needs)) return;
    json::At(component.Object().Name() + "." + type.name,
             [&] { throw JsonError(std::string("does nothing on an object without a ") + type.needs->name); });
  }

  void BindGiven(SceneObject& top, const Pending& each) {
    json::At(PlaceOf(*each.component, *each.field), [&] {
      given.insert({each.component, each.field});
      json::findObject = [&](const std::string& name) -> SceneObject& {
        return Named(top, each.component->Object(), name);
      };
      each.field->Read(each.value, each.component->Type().self(each.component));
    });
  }

  void BindByName(Component& component) {
    if (!component.Type().record) return;
    for (const FieldInfo& field : component.Type().record()->Fields()) {
      if (!field.type->refer || given.contains({&component, &field})) continue;
      json::At(PlaceOf(component, field), [&] {
        SceneObject* target = FindOwn(component.Object(), field.name);
        const bool isOwn = added.contains(&component);
        if (!target && isOwn && !field.isOptional) throw JsonError("there is no object named like this field");
        if (!target) return;
        const auto isNew = [this](const SceneObject* each) { return written.contains(each); };
        if (!isOwn && !isNew(target) && !(field.type->reset && std::ranges::any_of(target->Children(), isNew))) return;
        if (!field.type->reset) return Point(component, field, *target);
        field.type->reset(field.In(component.Type().self(&component)));
        for (SceneObject* child : target->Children()) Point(component, field, *child);
      });
    }
  }

  void BindActions(SceneObject& object) {
    for (Component* component : object.Components()) {
      if (!component->Type().record) continue;
      for (const FieldInfo& field : component->Type().record()->Fields()) {
        if (field.type != &TypeOf<BoundActions>()) continue;
        json::At(PlaceOf(*component, field),
                 [&] { static_cast<BoundActions*>(field.In(component->Type().self(component)))->Resolve(object); });
      }
    }
    for (SceneObject* child : object.Children()) BindActions(*child);
  }

  std::vector<Pending> pending;
  std::vector<Component*> own;                       // components that this file makes or changes
  std::set<const Component*> added;                  // components that this file makes
  Objects written;                                   // objects that this file adds, without what is in them
  std::map<const SceneObject*, SceneObject*> slots;  // by object whose template has a slot: that slot
  std::set<std::pair<const Component*, const FieldInfo*>> given;
};

std::shared_ptr<void> MakeTemplate(const std::string& path, const Json& data) {
  const AssetReading reading;
  auto made = std::make_shared<Template>(TemplateReader().Read(data, path));
  reading.ThrowFaults();
  return made;
}

const bool isKnown = (Assets::AddKind({&typeid(Template), "Template", MakeTemplate}), true);

}  // namespace

void AddTemplateKey(const char* key, std::function<void(SceneObject&, const Json&)> apply) {
  ModuleKeys()[key] = std::move(apply);
}

}  // namespace engine
