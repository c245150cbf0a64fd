#include "base/save/SaveService.h"

#include "engine/core/Log.h"
#include "engine/data/Preferences.h"

using engine::Preferences;

namespace orvell {

std::string SaveService::Read(const std::string& key) { return Preferences::GetText(key); }
void SaveService::Write(const std::string& key, const std::string& text) { Preferences::SetText(key, text); }
void SaveService::Say(const std::string& message) {
  engine::Log::Info("OrvellGames.SaveSystem.SaveService:{}", message);
}

bool SaveService::Has(const std::string& key) { return !key.empty() && Preferences::Has(key); }

void SaveService::Delete(const std::string& key) {
  if (key.empty()) return;
  const bool isThere = Preferences::Has(key);
  if (isThere) Preferences::Delete(key);
  Say((isThere ? "Key deleted successfully: " : "Key does not exist: ") + key);
}

void SaveService::DeleteSave() {
  try {
    Preferences::DeleteAll();
    Preferences::Save();
    Say("Save deleted successfully.");
  } catch (const std::exception& error) {
    Say(std::string("Deleting error: ") + error.what());
  }
}

}  // namespace orvell
