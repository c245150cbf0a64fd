#include "run/world/Pool.h"

#include "base/content/CustomResourceManager.h"
#include "engine/core/Guard.h"
#include "engine/ui/Rect.h"
#include "engine/world/Animator.h"
#include "run/state/RunKind.h"
#include "run/world/VisualReferences.h"

using namespace engine;

namespace {

constexpr int kLastStageOfFirstColor = 4;
constexpr int kDifferent = 35;  // so many enemies differ in breadth and height, then they repeat

// Resets an instance and its parts: tweens that were cut off leave them bent, and its last user may have switched some
// on or off. Objects that were added below it have no original and stay.
void Straighten(SceneObject& object, const SceneObject& original) {
  object.SetLocalPosition(original.LocalPosition());
  object.SetLocalRotation(original.LocalRotation());
  object.SetLocalScale(original.LocalScale());
  if (Rect* rect = object.Get<Rect>()) {
    // An anchored place depends on the parent's size, and the original never had that parent.
    rect->LeaveHome();
    if (const Rect* first = original.Get<Rect>()) rect->SetAnchoredPosition(first->AnchoredPosition());
  }
  const auto& parts = object.ChildrenInPlace();
  auto next = parts.begin();
  for (const SceneObject* each : original.ChildrenInPlace()) {
    const auto part = std::find_if(next, parts.end(), [each](SceneObject* o) { return o->Name() == each->Name(); });
    if (part == parts.end()) continue;
    (*part)->SetActive(each->IsActive());
    Straighten(**part, *each);
    next = part + 1;
  }
}

}  // namespace

void Pool::Initialize(const Template& asset, SceneObject* mainTransform) {
  TakePrefab(asset, mainTransform);
  TintEffects(RunKind::Current().stage > kLastStageOfFirstColor ? 1 : 0);
}

Task<> Pool::InitializeAddressable(AssetRef assetReference, Ref<SceneObject> mainTransform, bool isEnemy,
                                   int paletteId) {
  const auto asset = co_await CustomResourceManager::LoadAssetAsync<Template>(assetReference);
  if (!mainTransform) co_return;
  TakePrefab(*asset, mainTransform);
  const auto* visual = prefab->Get<VisualReferences>();
  if (isEnemy && visual && paletteId >= 0 && paletteId < visual->palettes.Count()) {
    people = visual->palettes[paletteId];
  }
  TintEffects(paletteId);
}

void Pool::TakePrefab(const Template& asset, SceneObject* mainTransform) {
  prefab = asset.Prototype().CopyAsPrototype();
  deactiveTransform = SceneObject::Make(prefab->Name() + "_PoolObjects", mainTransform);
  prefab->SetName(prefab->Name() + "_PoolPrefab");
  prefab->SetActive(false);
  for (const Animator* each : prefab->GetAllInChildren<Animator>(true)) {
    if (!each->controller.IsValid()) continue;
    Guarded("a pool", [&] { controllers.push_back(Assets::Load<AnimatorController>(each->controller)); });
  }
}

void Pool::TintEffects(int color) {
  const auto* visual = prefab->Get<VisualReferences>();
  if (!visual || color < 0 || color >= visual->effectColors.Count()) return;
  for (const Ref<ParticleSystem>& each : visual->particleSystems) {
    if (each) each->SetStartColor(visual->effectColors[color]);
  }
}

float Pool::BreadthInCrowd(int number) {
  constexpr float kBreadths[] = {1, 0.88f, 1.08f, 0.95f, 1.14f};
  return kBreadths[static_cast<size_t>(number) % std::size(kBreadths)];
}

// Flying enemies hang at different heights, a little beside their shadows: in straight rows a swarm would look like a
// roof.
static Vec2 OffsetInFlock(int number) {
  constexpr float kAside = 0.3f, kHigher = 0.5f;  // parts of the picture's size
  const auto spread = [number](int steps) {
    return static_cast<float>(number % steps) / static_cast<float>(steps - 1);
  };
  return {kAside * (spread(7) - 0.5f), -kHigher * spread(5)};
}

// Varies the looks of enemies in a crowd: hundreds of equal ones look like a pattern.
void Pool::MakeSomebody(SceneObject& object) {
  if (people.IsEmpty()) return;
  auto* picture = object.Need<Picture>();
  picture->picture = people[made % people.Count()];
  const float breadth = BreadthInCrowd(made);
  const bool flies = !picture->feet.IsValid() && picture->pivot.y < 0;
  const Vec2 offset = flies ? OffsetInFlock(made) : Vec2(0);
  picture->size *= breadth;
  picture->pivot += offset;
  if (made < kDifferent) {  // wings and tails must move along with the changed picture
    List<Part> own = picture->parts.Copy();
    for (Part& part : own) {
      part.at = part.at * breadth - offset * picture->size;
      part.size *= breadth;
    }
    parts.push_back(own);
  }
  picture->parts = parts[static_cast<size_t>(made++ % kDifferent)];
}

SceneObject* Pool::Copy(SceneObject* parent) const {
  if (!prefab) throw Error("a pool is used before its asset has arrived");
  return prefab->Copy(parent);
}

SceneObject* Pool::Instantiate(Vec3 pos, SceneObject* parent, Quat rotation) {
  SceneObject* object = nullptr;
  while (!object && !deactiveObjects.empty()) {
    object = deactiveObjects.back();
    deactiveObjects.pop_back();
    if (object && object->IsDoomed()) object = nullptr;
  }
  if (object) {
    object->SetParent(parent, false);
    Straighten(*object, *prefab);
  } else {
    object = Copy(parent);
    MakeSomebody(*object);
    object->Renew();
  }
  object->SetPosition(pos);
  object->SetRotation(rotation);
  outside++;
  return object;
}

void Pool::DeactivateObject(SceneObject* object) {
  if (!deactiveTransform || object->Parent() == deactiveTransform) return;
  outside--;
  object->SetActive(false);
  object->SetParent(deactiveTransform, false);  // saves the object from a parent that is destroyed in this frame
  if (object->IsDoomed()) return;
  object->Renew();
  deactiveObjects.emplace_back(object);
}

int Pool::Idle() const { return deactiveTransform ? deactiveTransform->ChildCount() : 0; }

void Pool::SetAllActive(bool value) {
  for (Ref<SceneObject>& each : deactiveObjects) {
    SceneObject* object = each;
    if (!object) continue;
    object->SetActive(value);
    if (value) continue;
    object->Renew();  // ends what the object began while it was in use
    each = object;
  }
}
