#include "player/heroes/HeroDataState.h"

#include "engine/core/Scene.h"

using namespace engine;

namespace {

template <class T>
Task<> Follow(Completion<std::shared_ptr<const T>> content, std::function<void(const T&)> action) {
  const Scene* const scene = Scene::Active();
  const std::shared_ptr<const T> loaded = co_await content;
  if (Scene::Active() == scene) action(*loaded);
}

}  // namespace

// Who still waits would wait for ever.
HeroDataState::~HeroDataState() {
  data.Cancel();
  ulti.Cancel();
}

void HeroDataState::WhenLoaded(std::function<void(const ::HeroData&)> action) const { Follow(data, std::move(action)); }
void HeroDataState::WhenUltiLoaded(std::function<void(const ::UltiData&)> action) const {
  Follow(ulti, std::move(action));
}
