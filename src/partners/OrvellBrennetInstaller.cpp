#include "partners/OrvellBrennetInstaller.h"

#include "engine/App.h"
#include "engine/core/Services.h"
#include "partners/BrennetAppConfiguration.h"
#include "partners/BrennetAssetsService.h"
#include "partners/BrennetBillingService.h"
#include "partners/BrennetHandler.h"
#include "partners/BrennetLiveOpsCalendar.h"
#include "partners/BrennetPlayerCommService.h"
#include "partners/BrennetPrivacyService.h"
#include "partners/BrennetSessionService.h"
#include "partners/BrennetStorageService.h"
#include "partners/ServerRequestHandler.h"

using namespace engine;

namespace orvell {

void OrvellBrennetInstaller::InstallBindings() {
  const auto handler = std::make_shared<BrennetHandler>();
  const auto session = std::make_shared<BrennetSessionService>();
  const auto assets = std::make_shared<BrennetAssetsService>();
  Services::Set(handler);
  Services::Set(session);
  Services::Set(std::make_shared<BrennetAppConfiguration>());
  Services::Set(assets);
  Services::Set(std::make_shared<BrennetPlayerCommService>());
  Services::Set(std::make_shared<BrennetLiveOpsCalendar>());
  Services::Set(std::make_shared<BrennetPrivacyService>());
  Services::Set(std::make_shared<BrennetStorageService>());
  Services::Set(std::make_shared<ServerRequestHandler>());
  const auto store = std::make_shared<BrennetBillingService>();
  Services::Set(store);
  Services::Set<IBrennetSessionService>(session);
  Services::Set<IBrennetAssetsService>(assets);
  App::OnTick().Add(handler.get(), &BrennetHandler::Tick);
  store->Init();  // runs in the background
}

}  // namespace orvell
