#include "base/content/CustomResourceManager.h"

#include "engine/core/Ref.h"
#include "engine/core/Services.h"
#include "engine/core/Static.h"
#include "engine/draw/Sprite.h"
#include "engine/ui/Image.h"

using namespace engine;

namespace {

Static<std::vector<Task<>>> disposables;

void DropDone() {
  std::erase_if(*disposables, [](const Task<>& each) { return each.IsDone(); });
}

}  // namespace

IAddressableService& CustomResourceManager::Service() {
  auto* service = Services::Find<IAddressableService>();
  if (!service) throw Error("there is no content service yet");
  return *service;
}

Task<bool> CustomResourceManager::IsKeyValid(std::string key) {
  auto* service = Services::Find<IAddressableService>();
  co_return service&& co_await service->IsKeyValid(key);
}

void CustomResourceManager::LoadSpriteIntoImage(const AssetRef& sprite, Image* image, bool setNativeSize) {
  LoadAsset<Sprite>(sprite, [sprite, target = Ref<Image>(image), setNativeSize](const std::shared_ptr<Sprite>&) {
    if (!target || target->IsDoomed()) return;
    target->SetPicture(sprite);
    if (setNativeSize) target->TakePictureSize();
  });
}

void CustomResourceManager::UnloadAll() { Service().ReleaseAll(); }

void CustomResourceManager::Dispose() {
  for (Task<>& each : std::exchange(*disposables, {})) each.Cancel();
}

void CustomResourceManager::AddDisposable(Task<> load) {
  DropDone();
  if (load) disposables->push_back(std::move(load));
}

void CustomResourceManager::RemoveDisposable(Task<> load) {
  load.Cancel();
  DropDone();
}

int CustomResourceManager::CountDisposables() {
  DropDone();
  return static_cast<int>(disposables->size());
}
