#include <gtest/gtest.h>

#include "TestGame.h"
#include "engine/content/SceneLoading.h"
#include "engine/content/Template.h"
#include "engine/core/Component.h"
#include "engine/core/Scene.h"
#include "engine/core/SceneObject.h"
#include "engine/data/Record.h"

namespace engine {
namespace {

std::string trace;

struct Guest : Component {
  std::string name;
  Ref<Guest> friendOfMine;
  void Awake() override { trace += "+" + name; }
  void OnEnable() override { trace += "!"; }
  void OnDestroy() override { trace += "-" + name; }
  RECORD(Guest, name, (friendOfMine, Optional()))
};
COMPONENT(Guest);

class SceneLoadingTest : public TestGame {
 protected:
  SceneLoadingTest() {
    trace.clear();
    WriteAsset("first.json", R"({ "children": [ { "name": "ann", "Guest": { "name": "Ann" } } ] })");
    WriteAsset("second.json", R"({ "children": [
      { "name": "bob", "Guest": { "name": "Bob", "friendOfMine": "eve" } }, { "name": "eve", "Guest": { "name": "Eve" } } ] })");
  }
};

TEST_F(SceneLoadingTest, OldObjectsAreGoneBeforeNewOnesAreMade) {
  LoadSceneNow("first");
  SceneObject* kept = SceneObject::Make("kept");
  Scene::KeepAlways(kept);
  const SceneLoading loading = LoadScene("second");
  EXPECT_EQ(loading.GetStatus(), SceneLoading::Status::None);
  EXPECT_EQ(trace, "+Ann!");
  Step();
  EXPECT_EQ(loading.GetStatus(), SceneLoading::Status::Succeeded);
  EXPECT_EQ(trace, "+Ann!-Ann+Bob+Eve!!");
  EXPECT_EQ(Scene::Active()->Name(), "second");
  EXPECT_EQ(SceneObject::Find("bob")->Get<Guest>()->friendOfMine->name, "Eve");
  EXPECT_EQ(SceneObject::Find("kept"), kept);
}

TEST_F(SceneLoadingTest, TemplatesAreReadOnceForAScene) {
  WriteAsset("coin.json", "{}");
  WriteAsset("next.json", "{}");
  const std::weak_ptr<const Template> coin = Assets::Load<Template>("coin");
  EXPECT_FALSE(coin.expired());
  LoadSceneNow("next");
  EXPECT_TRUE(coin.expired());
}

TEST_F(SceneLoadingTest, TheOldSceneStaysWhenTheNewOneCannotBeRead) {
  WriteAsset("broken.json", "{ \"Guesst\": {} }");
  LoadSceneNow("first");
  const SceneLoading loading = LoadScene("broken");
  Step();
  EXPECT_EQ(loading.GetStatus(), SceneLoading::Status::Failed);
  EXPECT_EQ(trace, "+Ann!");
  EXPECT_TRUE(SceneObject::Find("ann"));
}

}  // namespace
}  // namespace engine
