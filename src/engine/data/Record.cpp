#include "engine/data/Record.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <map>
#include <set>
#include <typeindex>

#include "engine/data/Json.h"
#include "engine/data/Text.h"

namespace engine {

// ---- Values

namespace {

// Beside the fields of a record: of a list of several classes, and of several places.
constexpr const char* kKindKey = "$kind";
constexpr const char* kMarkKey = "$same";

template <class T>
void ReadWhole(const Json& from, T& value) {
  const int64_t whole = from.IsText() ? json::KeyToWhole(from.AsText()) : from.AsWhole();
  value = static_cast<T>(whole);
  if (value != whole) json::Fail(std::to_string(whole) + " is too large");
}

double ReadNumber(const Json& from) {
  if (!from.IsText()) return from.AsNumber();
  const std::string_view text = Trim(from.AsText());
  if (text == "NaN") return NAN;
  if (text == "Infinity") return INFINITY;
  if (text == "-Infinity") return -INFINITY;
  double value = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  if (error != std::errc() || end != text.data() + text.size()) json::Fail("'" + from.AsText() + "' is no number");
  return value;
}

Map<std::string, Color> namedColors;

template <size_t N, class Number = float>
std::array<Number, N> ReadNumbers(const Json& from) {
  std::array<Number, N> numbers{};
  if (json::CountOf(from) != N) json::Fail("expected " + std::to_string(N) + " numbers");
  ReadJson(from, numbers);
  return numbers;
}

}  // namespace

void ReadJson(const Json& from, bool& value) {
  if (from.IsText()) {
    if (EqualsIgnoringCase(from.AsText(), "true")) return void(value = true);
    if (EqualsIgnoringCase(from.AsText(), "false")) return void(value = false);
  }
  value = from.IsWhole() ? from.AsWhole() != 0 : from.AsBool();
}
void ReadJson(const Json& from, int32_t& value) { ReadWhole(from, value); }
void ReadJson(const Json& from, int64_t& value) { ReadWhole(from, value); }
void ReadJson(const Json& from, float& value) { value = static_cast<float>(ReadNumber(from)); }
void ReadJson(const Json& from, double& value) { value = ReadNumber(from); }
void ReadJson(const Json& from, std::string& value) {
  value = from.IsNull() ? "" : from.IsNumber() || from.IsBool() ? from.ToText() : from.AsText();
}
void ReadJson(const Json& from, Json& value) { value = from; }

void ReadJson(const Json& from, Vec2& value) {
  const auto [x, y] = ReadNumbers<2>(from);
  value = {x, y};
}
void ReadJson(const Json& from, IVec2& value) {
  const auto [x, y] = ReadNumbers<2, int32_t>(from);
  value = {x, y};
}
void ReadJson(const Json& from, Vec3& value) {
  const auto [x, y, z] = ReadNumbers<3>(from);
  value = {x, y, z};
}
void ReadJson(const Json& from, Quat& value) {
  const auto [x, y, z, w] = ReadNumbers<4>(from);
  value = Quat(w, x, y, z);
}
void ReadJson(const Json& from, Color& value) {
  if (from.IsList()) {
    value = {};
    const std::vector<Json>& parts = from.AsList();
    if (parts.size() < 3 || parts.size() > 4) json::Fail("expected 3 or 4 numbers");
    float* const places[] = {&value.r, &value.g, &value.b, &value.a};
    for (size_t i = 0; i < parts.size(); i++) ReadJson(parts[i], *places[i]);
    return;
  }
  const std::string& text = from.AsText();
  if (const Color* named = namedColors.Find(text)) return void(value = *named);
  uint32_t bits = 0;
  const auto [end, error] = std::from_chars(text.data() + 1, text.data() + text.size(), bits, 16);
  if (text.empty() || text[0] != '#' || error != std::errc() || end != text.data() + text.size() ||
      (text.size() != 7 && text.size() != 9)) {
    json::Fail("'" + text + "' is no color: write #rrggbb, #rrggbbaa or a name of the style");
  }
  if (text.size() == 7) bits = bits << 8 | 0xFF;
  const auto part = [bits](int shift) { return static_cast<float>(bits >> shift & 0xFF) / 255; };
  value = {part(24), part(16), part(8), part(0)};
}

void SetNamedColors(Map<std::string, Color> colors) { namedColors = colors; }

void WriteJson(bool value, Json& to) { to = value; }
void WriteJson(int32_t value, Json& to) { to = value; }
void WriteJson(int64_t value, Json& to) { to = value; }
void WriteJson(float value, Json& to) { to = value; }
void WriteJson(double value, Json& to) { to = value; }
void WriteJson(const std::string& value, Json& to) { to = value; }
void WriteJson(const char* value, Json& to) { to = value; }
void WriteJson(const Json& value, Json& to) { to = value; }
void WriteJson(Vec2 value, Json& to) { to = Json::List{value.x, value.y}; }
void WriteJson(IVec2 value, Json& to) { to = Json::List{value.x, value.y}; }
void WriteJson(Vec3 value, Json& to) { to = Json::List{value.x, value.y, value.z}; }
void WriteJson(Quat value, Json& to) { to = Json::List{value.x, value.y, value.z, value.w}; }
void WriteJson(const Color& value, Json& to) { to = Json::List{value.r, value.g, value.b, value.a}; }

// ---- Helpers of the templates

namespace json {
namespace {

std::vector<const void*>& Open() {
  static thread_local std::vector<const void*> records;
  return records;
}

// A record is met a second time only when the first place is written. Its mark is set there afterwards, unless that
// place has moved meanwhile: then all is written once more.
struct Shared {
  struct Written {
    std::shared_ptr<const void> record;  // held, so that no new record gets its address
    Json* place;                         // where the record was written first
    int64_t mark = 0;                    // the number by which other places refer to it; 0: none does
  };
  const Sharing* outermost = nullptr;
  std::unordered_map<const void*, Written> written;
  int64_t count = 0;
  bool hasMoved = false, isRepeating = false;
  std::map<std::pair<int64_t, std::type_index>, std::shared_ptr<void>> read;
};
thread_local Shared shared;

}  // namespace

int ReadEnum(const EnumInfo& info, const std::string& text) {
  const std::optional<int> value = info.Parse(Trim(text));
  if (!value) Fail("'" + text + "' is no " + info.Name());
  return *value;
}

int ReadEnum(const EnumInfo& info, const Json& from) {
  return from.IsText() ? ReadEnum(info, from.AsText()) : static_cast<int>(from.AsWhole());
}

bool IsNull(const Json& from) { return from.IsNull(); }
void SetNull(Json& to) { to = Json(); }
void MakeList(Json& to, int count) {
  to = Json::List();
  to.AsList().reserve(static_cast<size_t>(count));
}
Json& AddTo(Json& list) { return list.AsList().emplace_back(); }
int CountOf(const Json& list) { return static_cast<int>(list.AsList().size()); }
const Json& ItemOf(const Json& list, int index) { return list.AsList()[static_cast<size_t>(index)]; }
void MakeObject(Json& to) { to = Json::Object(); }
Json& AddTo(Json& object, const std::string& key) {
  Json::Object& members = object.AsObject();
  if (members.size() == members.capacity()) {
    shared.hasMoved |= std::ranges::any_of(members, [](const Json::Member& each) { return each.second.IsObject(); });
  }
  return members.emplace_back(key, Json()).second;
}
int CountMembers(const Json& object) { return static_cast<int>(object.AsObject().size()); }
const std::string& KeyOf(const Json& object, int index) { return object.AsObject()[static_cast<size_t>(index)].first; }
const Json& MemberOf(const Json& object, int index) { return object.AsObject()[static_cast<size_t>(index)].second; }
void Fail(const std::string& what) { throw JsonError(what); }

std::function<SceneObject&(const std::string&)> findObject;

SceneObject& ObjectNamed(const Json& name) {
  if (!findObject) Fail("only templates can refer to scene objects");
  return findObject(name.AsText());
}

int64_t KeyToWhole(const std::string& key) {
  const std::string_view text = Trim(key);
  int64_t value = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  if (error != std::errc() || end != text.data() + text.size()) Fail("'" + key + "' is no whole number");
  return value;
}

std::vector<std::string>* faults = nullptr;

namespace {

// "list" and "[1].amount: what" make "list[1].amount: what".
std::string Join(std::string_view place, std::string_view what) {
  const size_t end = what.find_first_of(" :'");
  const bool isDeeper = end != std::string_view::npos && what[end] == ':';
  return std::string(place) + (!isDeeper ? ": " : what[0] == '[' ? "" : ".") + std::string(what);
}

}  // namespace

void TakeFault(std::string_view place) {
  try {
    throw;
  } catch (const JsonError& e) {
    if (!faults) throw JsonError(Join(place, e.what()));
    faults->push_back(Join(place, e.what()));
  }
}

void NameFaults(size_t from, std::string_view place) {
  for (size_t i = from; i < faults->size(); i++) (*faults)[i] = Join(place, (*faults)[i]);
}

void ReadKind(const RecordKinds& kinds, const Json& from, std::shared_ptr<void>& value) {
  const Json* name = from.Find(kKindKey);
  if (!name) Fail("the kind of record is missing");
  const RecordKinds::Kind* kind = kinds.Find(name->AsText());
  if (!kind) Fail("'" + name->AsText() + "' is no kind of record here");
  // A record that is held here through its base class may be held elsewhere through its own.
  if (const std::shared_ptr<void> same = Sharing::Find(from, *kind->type)) {
    value = std::shared_ptr<void>(same, kind->base(same.get()));
    return;
  }
  value = kind->make();
  void* const self = kind->self(value.get());
  kind->record()->Read(from, self);
  Sharing::Keep(from, *kind->type, std::shared_ptr<void>(value, self));
}

void WriteKind(const RecordKinds& kinds, const std::type_info& type, const void* value, Json& to) {
  const RecordKinds::Kind* kind = kinds.Find(type);
  if (!kind) throw Error(std::string("no RECORD_KIND for ") + type.name());
  to = Json::Object();
  to.Set(kKindKey, kind->name);
  kind->record()->Write(kind->self(const_cast<void*>(value)), to);
}

Inside::Inside(const void* record) : isNew(std::find(Open().begin(), Open().end(), record) == Open().end()) {
  if (isNew) Open().push_back(record);
}
Inside::~Inside() {
  if (isNew) Open().pop_back();
}

Sharing::Sharing() {
  if (!shared.outermost) shared.outermost = this;
}
Sharing::~Sharing() {
  if (shared.outermost == this) shared = {};
}
bool Sharing::IsOn() { return shared.outermost; }

bool Sharing::HasToRepeat() {
  if (shared.outermost != this || !shared.hasMoved) return false;
  shared.isRepeating = true;
  return shared.count > 0;
}

void Sharing::Mark(const std::shared_ptr<const void>& record, Json& to) {
  if (!shared.outermost || !to.IsObject()) return;
  const auto [found, isNew] = shared.written.try_emplace(record.get(), record, &to);
  auto& [held, place, mark] = found->second;
  if (!isNew && !shared.isRepeating && mark == 0) {
    mark = ++shared.count;
    if (!shared.hasMoved) place->Set(kMarkKey, mark);
  }
  if (mark > 0) to.Set(kMarkKey, mark);
}

std::shared_ptr<void> Sharing::Find(const Json& from, const std::type_info& type) {
  const Json* mark = shared.outermost ? from.Find(kMarkKey) : nullptr;
  const auto found = mark ? shared.read.find({mark->AsWhole(), type}) : shared.read.end();
  return found == shared.read.end() ? nullptr : found->second;
}

void Sharing::Keep(const Json& from, const std::type_info& type, std::shared_ptr<void> record) {
  const Json* mark = shared.outermost ? from.Find(kMarkKey) : nullptr;
  if (mark) shared.read[{mark->AsWhole(), type}] = std::move(record);
}

}  // namespace json

// ---- Records

namespace {

thread_local TwinRecords* twinRecords = nullptr;

}  // namespace

void FieldInfo::Read(const Json& from, void* record) const {
  if (readThrough) {
    readThrough(record, from);
  } else {
    type->read(from, In(record));
  }
}

void FieldInfo::Write(const void* record, Json& to) const {
  if (writeThrough) {
    writeThrough(record, to);
  } else {
    type->write(In(record), to);
  }
}

RecordInfo::RecordInfo(const char* name, size_t size, Maker makeAt, const RecordInfo* base, ptrdiff_t baseOffset,
                       std::vector<FieldInfo> own)
    : name(name), size(size), makeAt(makeAt) {
  if (base) {
    for (FieldInfo field : base->fields) {
      field.offset += baseOffset;
      fields.push_back(std::move(field));
    }
  }
  fields.insert(fields.end(), own.begin(), own.end());
}

const FieldInfo* RecordInfo::Find(std::string_view fieldName) const {
  const auto found =
      std::find_if(fields.begin(), fields.end(), [&](const FieldInfo& f) { return fieldName == f.name; });
  return found == fields.end() ? nullptr : &*found;
}

const FieldInfo* RecordInfo::FindKey(std::string_view key) const {
  const auto search = [&](auto&& equals) -> const FieldInfo* {
    for (const FieldInfo& field : fields) {
      if (equals(field.key, key)) return &field;
    }
    for (const FieldInfo& field : fields) {
      for (const char* other : field.otherKeys) {
        if (equals(other, key)) return &field;
      }
    }
    return nullptr;
  };
  const FieldInfo* exact = search([](std::string_view a, std::string_view b) { return a == b; });
  return exact ? exact : search(EqualsIgnoringCase);
}

void RecordInfo::Read(const Json& from, void* record) const {
  const json::Sharing sharing;
  // Of several members for one field its own key comes before a former one, and a later member before an earlier one.
  std::vector<const Json*> chosen(fields.size());
  std::vector<bool> isOwn(fields.size());
  for (const auto& [key, value] : from.AsObject()) {
    const FieldInfo* field = FindKey(key);
    if (!field || !field->isStored) continue;
    const auto place = static_cast<size_t>(field - fields.data());
    const bool hasOwnKey = EqualsIgnoringCase(key, field->key);
    if (isOwn[place] && !hasOwnKey) continue;
    chosen[place] = &value;
    isOwn[place] = hasOwnKey;
  }
  for (const auto& [key, value] : from.AsObject()) {
    const FieldInfo* field = FindKey(key);
    if (field && field->isStored) {
      if (chosen[static_cast<size_t>(field - fields.data())] != &value) continue;
      json::At(key, [&, &value = value] { field->Read(value, record); });
    } else if (json::faults && !key.starts_with('$')) {  // our own files must not name what isn't there
      json::faults->push_back(key + ": a " + name + " has no such field");
    }
  }
}

void RecordInfo::Write(const void* record, Json& to) const {
  if (!to.IsObject()) to = Json::Object();
  Json::Object& members = to.AsObject();
  const size_t given = members.size();
  members.reserve(given + fields.size() + 1);  // one more: several holders of a record share it by a mark
  json::WriteWhole([&] {
    members.resize(given);
    for (const FieldInfo& field : fields) {
      if (field.isStored) field.Write(record, members.emplace_back(field.key, Json()).second);
    }
  });
}

void RecordInfo::Copy(const void* from, void* to) const {
  for (const FieldInfo& field : fields) {
    TwinRecords* const active = std::exchange(twinRecords, field.isStored ? twinRecords : nullptr);
    field.type->copy(field.In(from), field.In(to));
    twinRecords = active;
  }
}

TwinRecords::TwinRecords() { twinRecords = this; }
TwinRecords::~TwinRecords() { twinRecords = nullptr; }
bool TwinRecords::IsOn() { return twinRecords; }

std::shared_ptr<void> TwinRecords::Of(const std::shared_ptr<void>& original, const RecordKinds::Kind& kind) {
  std::shared_ptr<void>& twin = twinRecords->twins[original.get()];
  if (!twin) {
    twin = kind.make();
    kind.record()->Copy(kind.self(original.get()), kind.self(twin.get()));
  }
  return twin;
}

void RecordInfo::CopyByName(const void* from, const RecordInfo& other, void* to) const {
  for (const FieldInfo& field : fields) {
    const FieldInfo* target = other.Find(field.name);
    if (target && target->type == field.type) field.type->copy(field.In(from), target->In(to));
  }
}

bool RecordInfo::HoldsReferences() const {
  static std::set<const RecordInfo*> asked;  // records may contain others of their kind
  if (!asked.insert(this).second) return false;
  const bool holds =
      std::any_of(fields.begin(), fields.end(), [](const FieldInfo& f) { return f.type->holdsReferences(); });
  asked.erase(this);
  return holds;
}

void RecordKinds::Add(Kind kind) { kinds.push_back(kind); }

const RecordKinds::Kind* RecordKinds::Find(std::string_view kindName) const {
  const auto found = std::find_if(kinds.begin(), kinds.end(), [&](const Kind& k) { return kindName == k.name; });
  return found == kinds.end() ? nullptr : &*found;
}

const RecordKinds::Kind* RecordKinds::Find(const std::type_info& type) const {
  const auto found = std::find_if(kinds.begin(), kinds.end(), [&](const Kind& k) { return type == *k.type; });
  return found == kinds.end() ? nullptr : &*found;
}

}  // namespace engine
