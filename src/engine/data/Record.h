#pragma once
#include <array>
#include <bit>
#include <concepts>
#include <cstdint>
#include <cstdio>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeinfo>
#include <unordered_map>
#include <vector>

#include "engine/core/List.h"
#include "engine/core/Map.h"
#include "engine/core/Math.h"
#include "engine/core/Ref.h"
#include "engine/core/Set.h"
#include "engine/data/Enum.h"

// One list of fields per record serves the save file, configuration, designer data, templates, copying and listing:
//
//   struct WallInfo {
//     int StageIndex = 0;
//     float HalfHeight = 0;
//     RECORD(WallInfo, StageIndex, HalfHeight)
//   };
//
// It stands at the end of the class: whatever follows is public again.
// RECORD_OF(Derived, Base, more, fields) takes over the fields of a base. A field that needs more carries marks:
//   RECORD(Item, (cost, Key("gold_cost")), (cache, NotStored()))
namespace engine {

class Json;
class Component;
class RecordInfo;
class SceneObject;

// What the engine can do with a value whose type it learns only at run time.
struct ValueType {
  enum class Kind { Flag, Whole, Whole64, Single, Double, Text, Enum, Record, List, Other, Reference };

  Kind kind = Kind::Other;
  const char* name = "";
  size_t size = 0;
  void (*read)(const Json& from, void* value) = nullptr;  // throws JsonError
  void (*write)(const void* value, Json& to) = nullptr;
  void (*copy)(const void* from, void* to) = nullptr;  // deep; see CopyValue
  const EnumInfo* (*names)() = nullptr;                // enumerations
  const RecordInfo* (*record)() = nullptr;             // records
  const ValueType* (*element)() = nullptr;             // the type that a list, map, pointer or the like holds
  // References to scene objects and components, which templates fill in.
  bool (*refer)(void* value, SceneObject& object) = nullptr;  // false when the object has no such component
  void (*reset)(void* value) = nullptr;                       // a list of references: makes it an empty one
  bool (*holdsReferences)() = nullptr;                        // whether there are references, however deep
};

template <class T>
const ValueType& TypeOf();

// Marks that the engine knows nothing of derive from this; their readers ask for them.
class FieldMark {
 public:
  virtual ~FieldMark() = default;
};

class FieldInfo {
 public:
  const char* name = "";
  const char* key = "";                // in JSON; the name unless marked otherwise
  std::vector<const char*> otherKeys;  // other keys that are read as well
  const ValueType* type = nullptr;
  ptrdiff_t offset = 0;
  bool isStored = true;
  bool isOptional = false;                                        // templates: a reference that may stay empty
  void (*readThrough)(void* record, const Json& from) = nullptr;  // called instead of reading into the field
  void (*writeThrough)(const void* record, Json& to) = nullptr;

  std::vector<std::shared_ptr<const FieldMark>> marks;
  template <class Mark>
  const Mark* Find() const {
    for (const std::shared_ptr<const FieldMark>& each : marks) {
      if (const auto* found = dynamic_cast<const Mark*>(each.get())) return found;
    }
    return nullptr;
  }

  void* In(void* record) const { return static_cast<char*>(record) + offset; }
  const void* In(const void* record) const { return static_cast<const char*>(record) + offset; }
  void Read(const Json& from, void* record) const;
  void Write(const void* record, Json& to) const;
};

// A field's key in files.
struct Key {
  explicit Key(const char* key) : key(key) {}
  void operator()(FieldInfo& field) const { field.key = key; }
  const char* key;
};
struct AlsoKey {  // read, never written
  explicit AlsoKey(const char* key) : key(key) {}
  void operator()(FieldInfo& field) const { field.otherKeys.push_back(key); }
  const char* key;
};
struct NotStored {
  void operator()(FieldInfo& field) const { field.isStored = false; }
};
struct Optional {
  void operator()(FieldInfo& field) const { field.isOptional = true; }
};
// Reading runs an operation of the record with the value: Through<&Bundle::SetCommon, &Bundle::GetCommon>().
template <auto Set, auto Get>
struct Through;

class RecordInfo {
 public:
  // Makes a fresh record at that place, for as long as the result lives.
  using Maker = std::shared_ptr<void> (*)(void* place);

  RecordInfo(const char* name, size_t size, Maker makeAt, const RecordInfo* base, ptrdiff_t baseOffset,
             std::vector<FieldInfo> own);

  const char* Name() const { return name; }
  size_t Size() const { return size; }
  Maker MakeAt() const { return makeAt; }  // null for classes that nobody makes without arguments
  const std::vector<FieldInfo>& Fields() const { return fields; }  // inherited ones first
  const FieldInfo* Find(std::string_view fieldName) const;         // exact; null when unknown
  const FieldInfo* FindKey(std::string_view key) const;            // exact first, then in any letter case

  // Unknown keys are ignored, missing ones leave their field. A value that does not fit throws JsonError with its
  // place.
  void Read(const Json& from, void* record) const;
  void Write(const void* record, Json& to) const;
  void Copy(const void* from, void* to) const;
  // Fields of the other record that have the name and type of one here.
  void CopyByName(const void* from, const RecordInfo& other, void* to) const;
  bool HoldsReferences() const;

 private:
  const char* name;
  size_t size;
  Maker makeAt;
  std::vector<FieldInfo> fields;
};

template <class T>
concept Record = requires { T::Record(); };

template <Record T>
const RecordInfo& RecordOf() {
  return T::Record();
}

// Classes whose records may stand in one list, told apart by a tag. In the .cpp of each: RECORD_KIND(Item, Gear).
class RecordKinds {
 public:
  struct Kind {
    const char* name;
    const std::type_info* type;
    std::shared_ptr<void> (*make)();  // a record, as its base
    const RecordInfo* (*record)();
    void* (*self)(void* base);  // the record itself, from a pointer to the base
    void* (*base)(void* self);  // from the record to its base
  };
  template <class Base, class T>
  static Kind KindOf(const char* name) {
    return {name,
            &typeid(T),
            []() -> std::shared_ptr<void> { return std::static_pointer_cast<Base>(std::make_shared<T>()); },
            [] { return &T::Record(); },
            [](void* base) -> void* { return static_cast<T*>(static_cast<Base*>(base)); },
            [](void* self) -> void* { return static_cast<Base*>(static_cast<T*>(self)); }};
  }
  void Add(Kind kind);
  const Kind* Find(std::string_view name) const;
  const Kind* Find(const std::type_info& type) const;
  bool IsEmpty() const { return kinds.empty(); }

 private:
  std::vector<Kind> kinds;
};

template <class Base>
RecordKinds& KindsOf() {
  static RecordKinds kinds;
  return kinds;
}

template <class Base, class T>
bool AddRecordKind(const char* name) {
  KindsOf<Base>().Add(RecordKinds::KindOf<Base, T>(name));
  return true;
}

// ---- Values in JSON. A type of its own joins by overloads of ReadJson, WriteJson (and CopyValue) beside it.

void ReadJson(const Json& from, bool& value);
void ReadJson(const Json& from, int32_t& value);
void ReadJson(const Json& from, int64_t& value);
void ReadJson(const Json& from, float& value);
void ReadJson(const Json& from, double& value);
void ReadJson(const Json& from, std::string& value);
void ReadJson(const Json& from, Json& value);
void ReadJson(const Json& from, Vec2& value);
void ReadJson(const Json& from, IVec2& value);
void ReadJson(const Json& from, Vec3& value);
void ReadJson(const Json& from, Quat& value);
void ReadJson(const Json& from, Color& value);  // [r, g, b, a], "#rrggbb[aa]" or a name
void WriteJson(bool value, Json& to);
void WriteJson(int32_t value, Json& to);
void WriteJson(int64_t value, Json& to);
void WriteJson(float value, Json& to);
void WriteJson(double value, Json& to);
void WriteJson(const std::string& value, Json& to);
void WriteJson(const char* value, Json& to);
void WriteJson(const void* value, Json& to) = delete;  // a pointer is no flag
void WriteJson(const Json& value, Json& to);
void WriteJson(Vec2 value, Json& to);
void WriteJson(IVec2 value, Json& to);
void WriteJson(Vec3 value, Json& to);
void WriteJson(Quat value, Json& to);
void WriteJson(const Color& value, Json& to);

void SetNamedColors(Map<std::string, Color> colors);

namespace json {

int ReadEnum(const EnumInfo& info, const Json& from);
int ReadEnum(const EnumInfo& info, const std::string& text);
bool IsNull(const Json& from);
void SetNull(Json& to);
void MakeList(Json& to, int count);  // empty, with room
Json& AddTo(Json& list);
int CountOf(const Json& list);  // throws when it is no list
const Json& ItemOf(const Json& list, int index);
void MakeObject(Json& to);
Json& AddTo(Json& object, const std::string& key);
int CountMembers(const Json& object);
const std::string& KeyOf(const Json& object, int index);
const Json& MemberOf(const Json& object, int index);
[[noreturn]] void Fail(const std::string& what);
// Set by templates while their whole tree stands; references can be read only then.
extern std::function<SceneObject&(const std::string&)> findObject;
SceneObject& ObjectNamed(const Json& name);
void ReadKind(const RecordKinds& kinds, const Json& from, std::shared_ptr<void>& value);
void WriteKind(const RecordKinds& kinds, const std::type_info& type, const void* value, Json& to);
int64_t KeyToWhole(const std::string& key);

// Where faults are gathered, each with its place; while it is null the first one is thrown.
extern std::vector<std::string>* faults;
void TakeFault(std::string_view place);  // the exception being handled: gathered, or thrown again with its place
void NameFaults(size_t from, std::string_view place);

template <class Function>
void At(std::string_view place, Function&& function) {
  const size_t before = faults ? faults->size() : 0;
  try {
    function();
  } catch (...) {
    return TakeFault(place);
  }
  if (faults && faults->size() > before) NameFaults(before, place);
}
template <class Function>
void At(int index, Function&& function) {
  char place[16];
  At(std::string_view(place, static_cast<size_t>(std::snprintf(place, sizeof(place), "[%d]", index))), function);
}

// False when the record, list or map is being written already: one that meets itself inside its own tree is left out
// there.
class Inside {
 public:
  explicit Inside(const void* record);
  ~Inside();
  explicit operator bool() const { return isNew; }

 private:
  bool isNew;
};

// A record that stands in several places of what is written carries a mark there, by which reading makes one of it
// again. Only the outermost of these objects does anything; when it finds such records, all has to be written again
// with marks.
class Sharing {
 public:
  Sharing();
  ~Sharing();
  Sharing(const Sharing&) = delete;
  Sharing& operator=(const Sharing&) = delete;

  static bool IsOn();
  bool HasToRepeat();
  static void Mark(const std::shared_ptr<const void>& record, Json& written);
  // Null, or the record that was read by this mark, for pointers of this type.
  static std::shared_ptr<void> Find(const Json& from, const std::type_info& type);
  static void Keep(const Json& from, const std::type_info& type, std::shared_ptr<void> record);
};

template <class Function>
void WriteWhole(Function&& write) {
  Sharing sharing;
  write();
  if (sharing.HasToRepeat()) write();
}

}  // namespace json

template <NamedEnum T>
void ReadJson(const Json& from, T& value) {
  value = static_cast<T>(json::ReadEnum(EnumInfoOf(value), from));
}
template <NamedEnum T>
void WriteJson(T value, Json& to) {
  WriteJson(EnumName(value), to);
}

// If it throws, the value is unchanged.
template <Record T>
void ReadJson(const Json& from, T& value) {
  if constexpr (std::is_copy_constructible_v<T>) {
    if (!json::Sharing::IsOn() && !json::faults) {  // the outermost record
      T trial = value;
      T::Record().Read(from, &trial);
    }
  }
  T::Record().Read(from, &value);
}
template <Record T>
void WriteJson(const T& value, Json& to) {
  T::Record().Write(&value, to);
}

// Makes it point to the object, or to the component of its kind on the object; false when there is none.
template <class T>
bool ReferTo(Ref<T>& value, SceneObject& object);  // in SceneObject.h

template <class T>
void ReadJson(const Json& from, std::optional<T>& value);
template <class T>
void WriteJson(const std::optional<T>& value, Json& to);
template <class T>
void ReadJson(const Json& from, std::shared_ptr<T>& value);
template <class T>
void WriteJson(const std::shared_ptr<T>& value, Json& to);
template <class T>
void ReadJson(const Json& from, List<T>& value);
template <class T>
void WriteJson(const List<T>& value, Json& to);
template <class T, size_t N>
void ReadJson(const Json& from, std::array<T, N>& value);
template <class T, size_t N>
void WriteJson(const std::array<T, N>& value, Json& to);
template <class T>
void ReadJson(const Json& from, Set<T>& value);
template <class T>
void WriteJson(const Set<T>& value, Json& to);
template <class K, class V>
void ReadJson(const Json& from, Map<K, V>& value);
template <class K, class V>
void WriteJson(const Map<K, V>& value, Json& to);
// The name of an object in the template that is being read.
template <class T>
void ReadJson(const Json& from, Ref<T>& value) {
  value = nullptr;
  SceneObject* object = json::IsNull(from) ? nullptr : &json::ObjectNamed(from);
  if (object && !ReferTo(value, *object)) json::Fail("the object named there lacks the component that belongs here");
}
template <class T>
void WriteJson(const Ref<T>&, Json& to) {
  json::SetNull(to);
}

template <class T>
void ReadJson(const Json& from, std::optional<T>& value) {
  value.reset();
  if (!json::IsNull(from)) ReadJson(from, value.emplace());
}
template <class T>
void WriteJson(const std::optional<T>& value, Json& to) {
  if (value) WriteJson(*value, to);
}

template <class T>
void ReadJson(const Json& from, std::shared_ptr<T>& value) {
  using Made = std::remove_const_t<T>;
  if (json::IsNull(from)) return void(value = nullptr);
  const json::Sharing sharing;
  std::shared_ptr<void> made = json::Sharing::Find(from, typeid(T));
  if (made) {
    value = std::static_pointer_cast<Made>(made);
    return;
  }
  if (!KindsOf<Made>().IsEmpty()) {
    json::ReadKind(KindsOf<Made>(), from, made);
  } else if constexpr (std::is_default_constructible_v<Made>) {
    const auto fresh = std::make_shared<Made>();
    ReadJson(from, *fresh);
    made = fresh;
  }
  value = std::static_pointer_cast<Made>(made);
  json::Sharing::Keep(from, typeid(T), made);
}
template <class T>
void WriteJson(const std::shared_ptr<T>& value, Json& to) {
  if (!value) return;
  const json::Inside inside(value.get());
  if (!inside) return;
  if (!KindsOf<std::remove_const_t<T>>().IsEmpty()) {
    json::WriteKind(KindsOf<std::remove_const_t<T>>(), typeid(*value), value.get(), to);
  } else {
    WriteJson(*value, to);
  }
  json::Sharing::Mark(value, to);
}

template <class T>
void ReadJson(const Json& from, List<T>& value) {
  if (json::IsNull(from)) return void(value = nullptr);
  const json::Sharing sharing;
  const int count = json::CountOf(from);
  List<T> read = List<T>::New(count);
  for (int i = 0; i < count; i++) {
    json::At(i, [&] { ReadJson(json::ItemOf(from, i), read[i]); });
  }
  value = read;
}
template <class T>
void WriteJson(const List<T>& value, Json& to) {
  if (!value) return;
  const json::Inside inside(value.Identity());
  if (!inside) return;
  json::WriteWhole([&] {
    json::MakeList(to, value.Count());
    for (const T& each : value) WriteJson(each, json::AddTo(to));
  });
}

template <class T, size_t N>
void ReadJson(const Json& from, std::array<T, N>& value) {
  const int count = json::CountOf(from);
  if (count > static_cast<int>(N)) json::Fail("more than " + std::to_string(N) + " values");
  for (int i = 0; i < count; i++) ReadJson(json::ItemOf(from, i), value[static_cast<size_t>(i)]);
}
template <class T, size_t N>
void WriteJson(const std::array<T, N>& value, Json& to) {
  json::MakeList(to, static_cast<int>(N));
  for (const T& each : value) WriteJson(each, json::AddTo(to));
}

template <class T>
void ReadJson(const Json& from, Set<T>& value) {
  List<T> values;
  ReadJson(from, values);
  value = nullptr;
  if (!values) return;
  value = Set<T>::New();
  for (const T& each : values) value.Add(each);
}
template <class T>
void WriteJson(const Set<T>& value, Json& to) {
  if (value) WriteJson(List<T>(value.Values()), to);
}

// Keys that are texts, numbers or enumerations make an object; others make pairs.
template <class K>
constexpr bool IsTextKey = std::is_same_v<K, std::string> || std::is_integral_v<K> || std::is_enum_v<K>;

template <class K>
K ReadKey(const std::string& text) {
  if constexpr (std::is_same_v<K, std::string>) {
    return text;
  } else if constexpr (std::is_enum_v<K>) {
    return static_cast<K>(json::ReadEnum(EnumInfoOf(K{}), text));
  } else {
    const int64_t whole = json::KeyToWhole(text);
    if (static_cast<K>(whole) != whole) json::Fail(text + " is too large");
    return static_cast<K>(whole);
  }
}

template <class K, class V>
void ReadJson(const Json& from, Map<K, V>& value) {
  if (json::IsNull(from)) return void(value = nullptr);
  const json::Sharing sharing;
  Map<K, V> read = Map<K, V>::New();
  const auto readEntry = [&read](const K& key, const Json& entry) {
    V fresh{};  // if a key appears twice, the later entry counts
    ReadJson(entry, fresh);
    read[key] = std::move(fresh);
  };
  if constexpr (IsTextKey<K>) {
    for (int i = 0; i < json::CountMembers(from); i++) {
      const std::string& key = json::KeyOf(from, i);
      json::At(key, [&] { readEntry(ReadKey<K>(key), json::MemberOf(from, i)); });
    }
  } else {
    for (int i = 0; i < json::CountOf(from); i++) {
      json::At(i, [&] {
        const Json& pair = json::ItemOf(from, i);
        if (json::CountOf(pair) != 2) json::Fail("expected a pair of key and value");
        K key;
        ReadJson(json::ItemOf(pair, 0), key);
        readEntry(key, json::ItemOf(pair, 1));
      });
    }
  }
  value = read;
}
template <class K, class V>
void WriteJson(const Map<K, V>& value, Json& to) {
  if (!value) return;
  const json::Inside inside(value.Identity());
  if (!inside) return;
  json::WriteWhole([&] {
    if constexpr (IsTextKey<K>) {
      json::MakeObject(to);
      for (const auto& [key, each] : value) {
        if constexpr (std::is_same_v<K, std::string>) {
          WriteJson(each, json::AddTo(to, key));
        } else if constexpr (std::is_enum_v<K>) {
          WriteJson(each, json::AddTo(to, EnumName(key)));
        } else {
          WriteJson(each, json::AddTo(to, std::to_string(key)));
        }
      }
    } else {
      json::MakeList(to, value.Count());
      for (const auto& [key, each] : value) {
        Json& pair = json::AddTo(to);
        json::MakeList(pair, 2);
        WriteJson(key, json::AddTo(pair));
        WriteJson(each, json::AddTo(pair));
      }
    }
  });
}

// ---- Copies: lists and maps anew, absent stays absent. Shared pointers keep pointing to the same record.
//
// While a tree of scene objects is copied, references inside it point into the copy, and each shared record becomes one
// of the copy's own. What a component only shows stays the same: it is held as `shared_ptr<const T>`, as assets are, or
// its field is NotStored().

Tracked* TwinOf(const Tracked* original);  // null outside such a copy

class TwinRecords {
 public:
  TwinRecords();
  ~TwinRecords();
  TwinRecords(const TwinRecords&) = delete;
  TwinRecords& operator=(const TwinRecords&) = delete;

  static bool IsOn();
  // The copy of a record, made on the first call.
  static std::shared_ptr<void> Of(const std::shared_ptr<void>& original, const RecordKinds::Kind& kind);

 private:
  std::unordered_map<const void*, std::shared_ptr<void>> twins;
};

template <class T>
void CopyValue(const T& from, T& to);
template <class T>
void CopyValue(const Ref<T>& from, Ref<T>& to);
template <class T>
void CopyValue(const std::shared_ptr<T>& from, std::shared_ptr<T>& to);
template <class T>
void CopyValue(const std::optional<T>& from, std::optional<T>& to);
template <class T, size_t N>
void CopyValue(const std::array<T, N>& from, std::array<T, N>& to);
template <class T>
void CopyValue(const List<T>& from, List<T>& to);
template <class K, class V>
void CopyValue(const Map<K, V>& from, Map<K, V>& to);
template <class T>
void CopyValue(const Set<T>& from, Set<T>& to);

template <class T>
void CopyValue(const T& from, T& to) {
  if constexpr (Record<T>) {
    T::Record().Copy(&from, &to);
  } else {
    to = from;
  }
}
template <class T>
void CopyValue(const Ref<T>& from, Ref<T>& to) {
  to = from;
  if constexpr (std::is_convertible_v<T*, const Tracked*>) {
    if (Tracked* twin = from ? TwinOf(from.Get()) : nullptr) to = static_cast<T*>(twin);
  } else {
    if (Tracked* twin = from ? TwinOf(dynamic_cast<const Tracked*>(from.Get())) : nullptr) to = dynamic_cast<T*>(twin);
  }
}
template <class T>
void CopyValue(const std::shared_ptr<T>& from, std::shared_ptr<T>& to) {
  to = from;
  if constexpr (!std::is_const_v<T> && Record<T>) {
    if (!from || !TwinRecords::IsOn()) return;
    const std::type_info& type = typeid(*from);
    if (const RecordKinds::Kind* kind = KindsOf<T>().Find(type)) {
      to = std::static_pointer_cast<T>(TwinRecords::Of(from, *kind));
    } else if constexpr (std::is_default_constructible_v<T>) {
      if (type == typeid(T)) to = std::static_pointer_cast<T>(TwinRecords::Of(from, RecordKinds::KindOf<T, T>("")));
    }
  }
}
template <class T>
void CopyValue(const std::optional<T>& from, std::optional<T>& to) {
  to.reset();
  if (from) CopyValue(*from, to.emplace());
}
template <class T, size_t N>
void CopyValue(const std::array<T, N>& from, std::array<T, N>& to) {
  for (size_t i = 0; i < N; i++) CopyValue(from[i], to[i]);
}
template <class T>
void CopyValue(const List<T>& from, List<T>& to) {
  List<T> copy = from ? List<T>::New(from.Count()) : nullptr;
  for (int i = 0; i < from.Count(); i++) CopyValue(from[i], copy[i]);
  to = copy;
}
template <class K, class V>
void CopyValue(const Map<K, V>& from, Map<K, V>& to) {
  Map<K, V> copy = from ? Map<K, V>::New() : nullptr;
  for (const auto& [key, value] : from) {
    K newKey{};
    CopyValue(key, newKey);
    CopyValue(value, copy[newKey]);
  }
  to = copy;
}
template <class T>
void CopyValue(const Set<T>& from, Set<T>& to) {
  to = from.Copy();
}

template <class T>
List<T> List<T>::Copy() const {
  List copy;
  CopyValue(*this, copy);
  return copy;
}
template <class K, class V>
Map<K, V> Map<K, V>::Copy() const {
  Map copy;
  CopyValue(*this, copy);
  return copy;
}

// ---- What RECORD builds its table from.

template <class T>
struct IsList : std::false_type {};
template <class T>
struct IsList<List<T>> : std::true_type {
  using Element = T;
};
template <class T>
struct IsRef : std::false_type {};
template <class T>
struct IsRef<Ref<T>> : std::true_type {
  using Target = T;
};

// Types of a container's items.
template <class... Held>
struct Parts {
  static bool HoldReferences();
};
template <class T>
struct PartsOf : Parts<> {};
template <class T>
struct PartsOf<List<T>> : Parts<T> {};
template <class T>
struct PartsOf<Set<T>> : Parts<T> {};
template <class K, class V>
struct PartsOf<Map<K, V>> : Parts<K, V> {};
template <class T>
struct PartsOf<std::optional<T>> : Parts<T> {
  static_assert(!IsRef<T>::value, "a reference can be empty by itself");
};
template <class T, size_t N>
struct PartsOf<std::array<T, N>> : Parts<T> {
  static_assert(!IsRef<T>::value, "references stand in a List, which templates can fill by name");
};

template <class T>
struct ElementOf {};
template <class T>
struct ElementOf<List<T>> : std::type_identity<T> {};
template <class K, class V>
struct ElementOf<Map<K, V>> : std::type_identity<V> {};
template <class T, size_t N>
struct ElementOf<std::array<T, N>> : std::type_identity<T> {};
template <class T>
struct ElementOf<std::optional<T>> : std::type_identity<T> {};
template <class T>
struct ElementOf<std::shared_ptr<T>> : std::type_identity<std::remove_const_t<T>> {};

template <class T>
bool HoldsReferences() {
  if constexpr (Record<T>) {
    return T::Record().HoldsReferences();
  } else {
    return IsRef<T>::value || PartsOf<T>::HoldReferences();
  }
}
template <class... Held>
bool Parts<Held...>::HoldReferences() {
  return (HoldsReferences<Held>() || ...);
}

template <class T>
const ValueType& TypeOf() {
  static const ValueType type = [] {
    using Kind = ValueType::Kind;
    ValueType made;
    made.name = typeid(T).name();
    made.size = sizeof(T);
    made.read = [](const Json& from, void* value) { ReadJson(from, *static_cast<T*>(value)); };
    made.write = [](const void* value, Json& to) { WriteJson(*static_cast<const T*>(value), to); };
    made.copy = [](const void* from, void* to) { CopyValue(*static_cast<const T*>(from), *static_cast<T*>(to)); };
    made.holdsReferences = &HoldsReferences<T>;
    if constexpr (std::is_same_v<T, bool>) made.kind = Kind::Flag;
    if constexpr (std::is_same_v<T, int32_t>) made.kind = Kind::Whole;
    if constexpr (std::is_same_v<T, int64_t>) made.kind = Kind::Whole64;
    if constexpr (std::is_same_v<T, float>) made.kind = Kind::Single;
    if constexpr (std::is_same_v<T, double>) made.kind = Kind::Double;
    if constexpr (std::is_same_v<T, std::string>) made.kind = Kind::Text;
    if constexpr (NamedEnum<T>) {
      made.kind = Kind::Enum;
      made.names = [] { return &EnumInfoOf(T{}); };
    }
    if constexpr (Record<T>) {
      made.kind = Kind::Record;
      made.record = [] { return &T::Record(); };
    }
    if constexpr (IsRef<T>::value) {
      made.kind = Kind::Reference;
      made.refer = [](void* value, SceneObject& object) { return ReferTo(*static_cast<T*>(value), object); };
    }
    if constexpr (requires(const Json& from, typename ElementOf<T>::type& element) { ReadJson(from, element); }) {
      made.element = [] { return &TypeOf<typename ElementOf<T>::type>(); };
    }
    if constexpr (IsList<T>::value) {
      using Element = typename IsList<T>::Element;
      made.kind = Kind::List;
      if constexpr (IsRef<Element>::value) {
        made.reset = [](void* value) { *static_cast<T*>(value) = T::New(); };
        made.refer = [](void* value, SceneObject& object) {
          Element element;
          const bool found = ReferTo(element, object);
          if (found) static_cast<T*>(value)->Add(element);
          return found;
        };
      }
    }
    return made;
  }();
  return type;
}

template <class Mark>
void AddMark(FieldInfo& field, const Mark& mark) {
  if constexpr (std::is_base_of_v<FieldMark, Mark>) {
    field.marks.push_back(std::make_shared<Mark>(mark));
  } else {
    mark(field);
  }
}

// The field may belong to a base of the record.
template <class T, class Owner, class Value, class... Marks>
FieldInfo MakeField(const char* name, Value Owner::* field, Marks... marks) {
  FieldInfo made;
  made.name = made.key = name;
  made.type = &TypeOf<Value>();
  made.offset = std::bit_cast<ptrdiff_t>(static_cast<Value T::*>(field));
  (AddMark(made, marks), ...);
  return made;
}

template <auto Set, auto Get>
struct Through {
  template <class T, class Value>
  static void Apply(FieldInfo& field, void (T::*)(Value), auto) {
    field.readThrough = [](void* record, const Json& from) {
      std::remove_cvref_t<Value> value{};
      ReadJson(from, value);
      (static_cast<T*>(record)->*Set)(value);
    };
    field.writeThrough = [](const void* record, Json& to) { WriteJson((static_cast<const T*>(record)->*Get)(), to); };
  }
  void operator()(FieldInfo& field) const { Apply(field, Set, Get); }
};

template <class T>
constexpr RecordInfo::Maker MakerOf() {
  if constexpr (std::is_default_constructible_v<T>) {
    return [](void* place) {
      void* const made = ::new (place) T;
      return std::shared_ptr<void>(made, [](void* record) { static_cast<T*>(record)->~T(); });
    };
  } else {
    return nullptr;
  }
}

template <class Derived, class Base>
ptrdiff_t BaseOffset() {
  constexpr uintptr_t kSomewhere = 4096;  // any address will do: only the difference counts
  return static_cast<ptrdiff_t>(
      reinterpret_cast<uintptr_t>(static_cast<Base*>(reinterpret_cast<Derived*>(kSomewhere))) - kSomewhere);
}

// True for a record that is derived from another one: that a RECORD there would hide the inherited fields from all who
// ask. Each record declares a friend OwnerOfRecord; of those only the ones of bases accept what is passed here.
template <class T>
struct AsBaseOf {
  template <class Base>
    requires(std::is_base_of_v<Base, T> && !std::is_same_v<Base, T>)
  operator const Base*() const;
};
struct NoRecord {};
NoRecord OwnerOfRecord(...);
template <class T>
concept InheritsRecord = !requires(AsBaseOf<T> base) {
  { OwnerOfRecord(base) } -> std::same_as<NoRecord>;
};

}  // namespace engine

#define RECORD_KIND(Base, Class) \
  [[maybe_unused]] static const bool recordKind##Class = ::engine::AddRecordKind<Base, Class>(#Class)

// The table is a template, so that it only costs something where it is used.
#define RECORD(Class, ...)                                                                        \
 public:                                                                                          \
  ENGINE_RECORD_NAME(Class)                                                                       \
  template <class Self = Class>                                                                   \
  static const ::engine::RecordInfo& Record() {                                                   \
    using namespace ::engine; /* the marks */                                                     \
    static_assert(!InheritsRecord<Self>,                                                          \
                  #Class " inherits the fields of a record: use RECORD_OF(" #Class ", Base, …)"); \
    static const RecordInfo info(#Class, sizeof(Self), MakerOf<Self>(), nullptr, 0,               \
                                 {ENGINE_FOR_EACH(ENGINE_FIELD, __VA_ARGS__)});                   \
    return info;                                                                                  \
  }
#define RECORD_OF(Class, Base, ...)                                                                                \
 public:                                                                                                           \
  ENGINE_RECORD_NAME(Class)                                                                                        \
  template <class Self = Class>                                                                                    \
  static const ::engine::RecordInfo& Record() {                                                                    \
    using namespace ::engine;                                                                                      \
    static const RecordInfo info(#Class, sizeof(Self), MakerOf<Self>(), &Base::Record(), BaseOffset<Self, Base>(), \
                                 {ENGINE_FOR_EACH(ENGINE_FIELD, __VA_ARGS__)});                                    \
    return info;                                                                                                   \
  }
#define ENGINE_RECORD_NAME(Class)                                    \
  [[maybe_unused]] static constexpr const char* RecordName = #Class; \
  [[maybe_unused]] friend void OwnerOfRecord(const Class*) {}

// ENGINE_FIELD(name) or ENGINE_FIELD((name, marks)): told apart by the number of arguments that the parentheses give.
#define ENGINE_FIELD(field) ENGINE_CHOOSE(ENGINE_HAS_MARKS field, ENGINE_MARKED, ENGINE_PLAIN)(field)
#define ENGINE_HAS_MARKS(...) ~, ~
#define ENGINE_CHOOSE(...) ENGINE_CHOOSE_(__VA_ARGS__)
#define ENGINE_CHOOSE_(first, second, third, ...) third
#define ENGINE_PLAIN(field) ::engine::MakeField<Self>(#field, &Self::field),
#define ENGINE_MARKED(field) ENGINE_MARKED_ field
#define ENGINE_MARKED_(field, ...) ::engine::MakeField<Self>(#field, &Self::field, __VA_ARGS__),

// Calls the macro for each argument, up to 4^5 of them.
#define ENGINE_EXPAND(...) ENGINE_EXPAND4(ENGINE_EXPAND4(ENGINE_EXPAND4(ENGINE_EXPAND4(__VA_ARGS__))))
#define ENGINE_EXPAND4(...) ENGINE_EXPAND3(ENGINE_EXPAND3(ENGINE_EXPAND3(ENGINE_EXPAND3(__VA_ARGS__))))
#define ENGINE_EXPAND3(...) ENGINE_EXPAND2(ENGINE_EXPAND2(ENGINE_EXPAND2(ENGINE_EXPAND2(__VA_ARGS__))))
#define ENGINE_EXPAND2(...) ENGINE_EXPAND1(ENGINE_EXPAND1(ENGINE_EXPAND1(ENGINE_EXPAND1(__VA_ARGS__))))
#define ENGINE_EXPAND1(...) __VA_ARGS__
#define ENGINE_PARENS ()
#define ENGINE_FOR_EACH(macro, ...) __VA_OPT__(ENGINE_EXPAND(ENGINE_FOR_EACH_(macro, __VA_ARGS__)))
#define ENGINE_FOR_EACH_(macro, first, ...) \
  macro(first) __VA_OPT__(ENGINE_FOR_EACH_AGAIN ENGINE_PARENS(macro, __VA_ARGS__))
#define ENGINE_FOR_EACH_AGAIN() ENGINE_FOR_EACH_
