#include "player/heroes/HeroDataState.h"

#include "engine/core/Scene.h"

using namespace engine;

namespace {

template <class T>
Task<> Follow(Task<std::shared_ptr<const T>> content, std::function<void(const T&)> action) {
  const Scene* const scene = Scene::Active();
  const std::shared_ptr<const T> loaded = co_await content;
  if (Scene::Active() == scene) action(*loaded);
}

}  // namespace

void HeroDataState::WhenLoaded(std::function<void(const ::HeroData&)> action) const {
  Follow<::HeroData>(data, std::move(action));
}
void HeroDataState::WhenUltiLoaded(std::function<void(const ::UltiData&)> action) const {
  Follow<::UltiData>(ulti, std::move(action));
}
