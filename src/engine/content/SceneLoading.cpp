#include "engine/content/SceneLoading.h"

#include "engine/content/Template.h"
#include "engine/core/Scene.h"

namespace engine {
namespace {

Task<> LoadAtFrameEnd(AssetRef scene) {
  co_await WaitEndOfFrame();
  LoadSceneNow(scene);
}

}  // namespace

void LoadSceneNow(const AssetRef& ref) {
  const std::shared_ptr<const Template> content = Assets::Load<Template>(ref);
  Assets::LetTemplatesGo();
  Scene::Active()->Unload();
  Scene::Make(content->Prototype().Name())->Activate();

  // The whole tree is copied at once, so that references between its roots hold.
  content->Prototype().SetActive(false);
  SceneObject* all = content->Copy();
  Scene::Active()->TakeRoots(*all);
  all->Destroy();
}

SceneLoading::Status SceneLoading::GetStatus() const {
  if (!work.IsDone()) return Status::None;
  return work.HasFailed() ? Status::Failed : Status::Succeeded;
}

float SceneLoading::Progress() const { return work.IsDone() ? 1 : 0; }

SceneLoading LoadScene(const AssetRef& scene) {
  SceneLoading loading;
  loading.work = LoadAtFrameEnd(scene);
  return loading;
}

}  // namespace engine
