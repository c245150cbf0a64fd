#include "partners/BrennetStorageService.h"

#include "engine/core/Services.h"
#include "partners/BrennetSessionService.h"

using namespace engine;

namespace orvell {

Task<> BrennetStorageService::Init() {
  const auto session = co_await Services::Find<BrennetSessionService>()->WhenReady();
  if (!IsReady()) storage = std::make_shared<brennet::Storage>(session);
}

void BrennetStorageService::Dispose() {
  if (storage) storage->Dispose();
  storage = nullptr;
}

}  // namespace orvell
