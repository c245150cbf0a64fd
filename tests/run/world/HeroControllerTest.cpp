#include "run/RunGame.h"
#include "run/world/HeroController.h"

using namespace engine;

namespace {

class HeroControllerTest : public RunGame {};

TEST_F(HeroControllerTest, AShadowOfHimselfGetsHisOwnLooksBack) {
  Play();
  auto* looks = hero().view().gameObject->GetInChildren<HeroController>(true);
  ASSERT_TRUE(looks);
  std::vector<Materials> before;
  for (Renderer* each : looks->renderers) before.push_back(each->SharedMaterials());
  ASSERT_FALSE(before.empty());
  looks->ToggleShadowEffect(true);
  for (Renderer* each : looks->renderers) {
    ASSERT_FALSE(each->SharedMaterials().empty());
    EXPECT_EQ(each->SharedMaterials()[0], looks->shadowMaterial);
  }
  looks->ToggleShadowEffect(false);
  for (int i = 0; i < looks->renderers.Count(); i++) {
    EXPECT_EQ(looks->renderers[i]->SharedMaterials(), before[static_cast<size_t>(i)]);
  }
}

}  // namespace
