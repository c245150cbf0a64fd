#include "base/content/AddressableCatalogFixer.h"

#include "base/content/AddressableService.h"
#include "base/content/StreamingAssetReader.h"
#include "engine/core/Guard.h"
#include "engine/data/Files.h"
#include "engine/data/Preferences.h"
#include "engine/device/Device.h"

using namespace engine;

COMPONENT(AddressableCatalogFixer);

namespace {

constexpr const char* CATALOG_VERSION_KEY = "cached_addressables_catalog_version";

std::optional<std::string> ReadBytes(const std::string& file) {
  try {
    return Files::Read(file);
  } catch (const Error&) {
    return std::nullopt;
  }
}

void Replace(const std::string& shipped, const std::string& target) {
  const std::optional<std::string> bytes = ReadBytes(StreamingAssetReader::Folder() + "/" + shipped);
  if (!bytes) return;
  Files::Write(AddressableService::CatalogLocation() + "/" + target, *bytes);
}

}  // namespace

void AddressableCatalogFixer::Repair() {
  if (Preferences::GetText(CATALOG_VERSION_KEY) == Device::Version()) return;
  // A full or locked disk keeps the old catalogue; the next start tries again.
  Guarded("AddressableCatalogFixer", [] {
    Replace("catalog.json", AddressableService::CATALOG);
    Replace("catalog.hash", AddressableService::CATALOG_HASH);
    Preferences::SetText(CATALOG_VERSION_KEY, Device::Version());
  });
}
