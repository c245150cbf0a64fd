#include "partners/BrennetPrivacyService.h"

#include "base/settings/OrvellLog.h"
#include "engine/core/Services.h"
#include "partners/BrennetSessionService.h"
#include "partners/brennet/Privacy.h"

using namespace engine;
using brennet::TosDialog;

namespace orvell {

namespace {

constexpr const char* kTag = "BrennetPrivacyService";
constexpr float kLimit = 5;  // seconds for the publisher's answer; the player has as long as he likes

}  // namespace

Task<> BrennetPrivacyService::Init() {
  const auto* session = Services::Find<BrennetSessionService>();
  if (!session || !session->IsReady()) co_return;
  dialog = std::make_shared<TosDialog>();
  asking = Ask();
  co_await asking;
}

// The terms come back until the player has accepted them.
Task<> BrennetPrivacyService::Ask() {
  using enum TosDialog::TosState;
  TosDialog::TosState state = TosStateUnknown;
  try {
    state = co_await WithTimeout(dialog->Initialize(), kLimit, &Time::UnscaledNow);
  } catch (const std::exception& e) {
    OrvellLog::LogW(kTag, std::string("The terms can't be asked for: ") + e.what());
    co_return;
  }
  while (state != TosStateAccepted) state = co_await dialog->Show();
}

void BrennetPrivacyService::Dispose() {
  asking.Cancel();
  if (dialog) dialog->Dispose();
  dialog = nullptr;
}

}  // namespace orvell
