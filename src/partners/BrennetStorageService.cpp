#include "partners/BrennetStorageService.h"

#include "engine/core/Services.h"
#include "partners/BrennetSessionService.h"

using namespace engine;

namespace orvell {

Task<> BrennetStorageService::Init() {
  const auto session = Services::Find<BrennetSessionService>()->shared_from_this();
  co_await WaitUntil([&session] { return session->IsReady(); });
  if (!IsReady()) _storage = std::make_shared<brennet::Storage>(session->Session());
}

void BrennetStorageService::Dispose() {
  if (_storage) _storage->Dispose();
  _storage = nullptr;
}

}  // namespace orvell
