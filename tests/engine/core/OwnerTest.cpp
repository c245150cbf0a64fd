#include <gtest/gtest.h>

#include "engine/core/Owner.h"
#include "engine/core/Scene.h"
#include "engine/core/SceneObject.h"

namespace engine {
namespace {

struct Named {
  virtual ~Named() = default;
  int length = 0;
};
struct Chest : Component, Named {};
struct Quest : std::enable_shared_from_this<Quest> {
  explicit Quest(bool ownsTooEarly = false) {
    if (ownsTooEarly) OwnerRef(this);
  }
};

TEST(OwnerTest, IsGoneFromTheDoomOn) {
  auto* chest = SceneObject::Make("chest")->Add<Chest>();
  const OwnerRef byPointer(chest), byRef = Ref<Named>(chest), nobody, absent(static_cast<Chest*>(nullptr));
  EXPECT_FALSE(byPointer.IsGone() || byRef.IsGone() || nobody.IsGone());
  EXPECT_TRUE(absent.IsGone());
  EXPECT_TRUE(byRef.Is(chest));
  EXPECT_EQ(byRef.Address(), byPointer.Address());
  EXPECT_FALSE(byRef.Is(&chest->Object()) || absent.Is(chest) || nobody.Is(chest));
  chest->Destroy();
  EXPECT_TRUE(byPointer.IsGone() && byRef.IsGone());
  Scene::UnloadAll();
  EXPECT_TRUE(byPointer.IsGone() && byRef.IsGone());
}

TEST(OwnerTest, ARecordCanBeHeld) {
  auto quest = std::make_shared<Quest>();
  const OwnerRef owner(quest.get());
  EXPECT_TRUE(owner.Is(quest.get()));
  std::shared_ptr<const void> held = owner.Hold();
  quest = nullptr;
  EXPECT_FALSE(owner.IsGone());
  held = nullptr;
  EXPECT_TRUE(owner.IsGone());
}

TEST(OwnerTest, ARecordOwnsNothingBeforeItIsHeld) { EXPECT_THROW(std::make_shared<Quest>(true), Error); }

}  // namespace
}  // namespace engine
