#include "engine/data/Preferences.h"

#include "engine/core/Guard.h"
#include "engine/core/Static.h"
#include "engine/core/Time.h"
#include "engine/data/Files.h"
#include "engine/data/Json.h"

namespace engine {
namespace {

constexpr double kSaveAfter = 3;  // seconds from the first unwritten change

struct Store {
  Json values;
  bool isLoaded = false;
  double changedAt = -1;  // negative: all is written
};
Static<Store> store;

std::string Path() { return Files::PersistentFolder() + "/preferences.json"; }

Json& Values() {
  if (!store->isLoaded) {
    store->values = Json::Object();
    try {
      Files::ReadKept(Path(),
                      [](const std::string& text) { store->values = Json::Object(Json::Parse(text).AsObject()); });
    } catch (const Error& e) {  // the game goes on without them; the damaged file is kept
      Log::Error("{}", e.what());
      Guarded("putting the preferences aside", [] { Files::PutAside(Path()); });
    }
    store->isLoaded = true;
  }
  return store->values;
}

void Changed() {
  if (store->changedAt < 0) store->changedAt = Time::RealNow();
}

// Many values are set to what they are: that must not wait for the disk.
void Set(std::string_view key, Json value) {
  if (const Json* before = Values().Find(key); before && *before == value) return;
  Values().Set(key, std::move(value));
  Changed();
}

}  // namespace

int Preferences::GetInt(std::string_view key, int fallback) {
  const Json* value = Values().Find(key);
  return value && value->IsWhole() ? static_cast<int>(value->AsWhole()) : fallback;
}

std::string Preferences::GetText(std::string_view key, const std::string& fallback) {
  const Json* value = Values().Find(key);
  return value && value->IsText() ? value->AsText() : fallback;
}

void Preferences::SetInt(std::string_view key, int value) { Set(key, value); }
void Preferences::SetText(std::string_view key, const std::string& value) { Set(key, value); }
bool Preferences::Has(std::string_view key) { return Values().Find(key); }

void Preferences::Delete(std::string_view key) {
  if (Values().Remove(key)) Changed();
}

void Preferences::DeleteAll() {
  Values() = Json::Object();
  Changed();
}

void Preferences::Save() {
  if (store->changedAt < 0) return;
  Files::WriteKeeping(Path(), Values().ToText(true));
  store->changedAt = -1;
}

void Preferences::ReadAgain() { *store = {}; }

void Preferences::PutAside() {
  for (const std::string& each : {Path(), Files::PreviousOf(Path())}) Files::PutAside(each);
  ReadAgain();
}

void Preferences::Step() {
  if (store->changedAt < 0 || Time::RealNow() < store->changedAt + kSaveAfter) return;
  if (!Guarded("saving the preferences", Save)) store->changedAt = Time::RealNow();  // tries again later
}

}  // namespace engine
