#include "partners/OrvellBrennetInstaller.h"

#include "engine/App.h"
#include "engine/core/Services.h"
#include "partners/BrennetHandler.h"

using namespace engine;

namespace orvell {

void OrvellBrennetInstaller::InstallBindings() {
  const auto handler = std::make_shared<BrennetHandler>();
  Services::Set(handler);
  App::OnTick().Add(handler.get(), &BrennetHandler::Tick);
}

}  // namespace orvell
