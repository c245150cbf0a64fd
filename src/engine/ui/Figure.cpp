#include "engine/ui/Figure.h"

#include <algorithm>
#include <glm/gtc/matrix_transform.hpp>
#include <utility>

#include "engine/content/Template.h"
#include "engine/core/SceneObject.h"

namespace engine {

COMPONENT(Figure);

void Figure::Awake() {
  if (!shown) Show(who);  // somebody may have been chosen while it was hidden
}

void Figure::Show(const AssetRef& somebody) {
  if (somebody == who && shown) return;
  who = somebody;
  if (shown) shown->Destroy();
  pictures.clear();
  if (!who.IsValid()) return;
  shown = Assets::Load<Template>(who)->Copy(&Object());
  shown->SetLocalPosition(Vec3(0));
  shown->SetLocalScale(Vec3(unit));
  for (Renderer* each : shown->GetAllInChildren<Renderer>(true)) each->SetEnabled(false);  // no camera draws him
  for (Picture* each : shown->GetAllInChildren<Picture>(true)) pictures.emplace_back(each);
}

Animator* Figure::GetAnimator() const { return shown ? shown->GetInChildren<Animator>() : nullptr; }

void Figure::Play(const std::string& movement) {
  if (Animator* animator = GetAnimator()) animator->SetTrigger(movement);
}

void Figure::Draw(const Frame& frame) {
  FreeListVector<Picture*> seen;
  for (const Ref<Picture>& each : pictures) {
    if (each && each->Object().IsActiveInTree()) seen.push_back(each);
  }
  const auto isBehind = [](const Picture* a, const Picture* b) {
    return a->IsLying() != b->IsLying() ? a->IsLying() : a->Depth() > b->Depth();
  };
  std::ranges::stable_sort(seen, isBehind);

  // A creature stands where its object is, and shrinks with a button that is pressed.
  const glm::mat4 toClip = Batch::Now().toClip;
  const Vec3 place = Object().Position();
  const float scale = glm::length(frame.x) / std::max(glm::length(Object().ToWorld({1, 0, 0}) - place), 1e-6f);
  const bool isMoved = frame.origin != place || std::abs(scale - 1) > 1e-4f;
  if (isMoved) {
    const glm::mat4 moved = glm::scale(glm::translate(toClip, frame.origin), Vec3(scale));
    Batch::Begin(glm::translate(moved, -place));
  }
  for (const bool isShadow : {true, false}) {
    for (Picture* each : seen) {
      const Color own = std::exchange(each->color, frame.Tint(each->color * color));
      each->pose.flash = std::max(each->pose.flash, frame.flash);  // the animator sets the pose anew in each frame
      isShadow ? each->DrawShadow() : each->Draw();
      each->color = own;
    }
  }
  if (isMoved) Batch::Begin(toClip);
}

}  // namespace engine
