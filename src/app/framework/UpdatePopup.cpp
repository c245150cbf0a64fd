#include "app/framework/UpdatePopup.h"

#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "base/texts/LanguageManager.h"
#include "engine/data/Numbers.h"
#include "engine/device/Device.h"
#include "partners/brennet/Server.h"

using engine::Device;

namespace orvell {

COMPONENT(UpdatePopup);

void UpdatePopup::UpdateApp() { Device::OpenAddress(brennet::ServicesSettings::StorePage()); }

void UpdatePopup::Init() {
  text->Write([this] {
    return engine::FillIn(LanguageManager::GetString("ui_update_text"), Device::ProductName(),
                          OrvellFramework::Settings().latestAppVersion.value_or(""),
                          LanguageManager::GetString(storeText));
  });
}

}  // namespace orvell
