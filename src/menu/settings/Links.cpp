#include "menu/settings/Links.h"

#include "base/settings/OrvellFramework.h"
#include "engine/device/Device.h"
#include "partners/brennet/Server.h"
#include "ui/ToastManager.h"

using brennet::ServicesSettings;

const std::string& Links::Community() { return ServicesSettings::Shipped()->communityAddress; }
const std::string& Links::Privacy() { return ServicesSettings::Shipped()->privacyAddress; }

bool Links::OpenCommunity() {
  if (!orvell::OrvellFramework::HasInternetReachability()) {
    ToastManager::Show("ui_no_connection");
    return false;
  }
  engine::Device::OpenAddress(Community());
  return true;
}
