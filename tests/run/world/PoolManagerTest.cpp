/*
 * Tests pools of scene objects that are copied from JSON templates, mostly through the manager
 * that keeps a pool for each template address. The fixture writes the template bolt, binds the
 * asset service and makes the manager; a test then asks for a pool, steps frames until the
 * asynchronous load is over, and takes and gives back instances. Many tests spoil an instance,
 * return it and take it again, expecting the same pointer with the template's state. The pointer
 * is asserted first, because a fresh copy would pass the checks of the state without proving
 * anything.
 */
#include "TestGame.h"
#include "base/content/AddressableService.h"
#include "base/save/SaveLoadManager.h"
#include "ecs/Contexts.h"
#include "ecs/EntityLink.h"
#include "engine/core/Event.h"
#include "engine/core/Log.h"
#include "engine/core/Tweens.h"
#include "engine/physics/Collider.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Rect.h"
#include "engine/world/Animator.h"
#include "engine/world/LineRenderer.h"
#include "engine/world/Picture.h"
#include "player/config/GameSettings.h"
#include "player/progress/StageProgressData.h"
#include "run/state/EnemyDataSO.h"
#include "run/state/GameStateSaveData.h"
#include "run/state/RunKind.h"
#include "run/world/PoolManager.h"
#include "run/world/VisualReferences.h"

using namespace engine;

namespace {

// Four zeros are not a unit quaternion and describe no rotation. The tests pass it wherever a
// rotation is asked for, and none of them checks how an object is turned afterwards.
constexpr Quat kAnyRotation(0, 0, 0, 0);

// Bolt has a scale of 2, two palettes and two effect colours, so that a lost scale or a wrong
// choice differs from what a plain object would show.
class PoolManagerTest : public TestGame {
 protected:
  PoolManagerTest() {
    // A dot in the references means the object that carries them, as bolt has no children. The
    // second palette holds two pictures, which the test of the crowd needs.
    WriteAsset("bolt.json", R"({ "scale": [2, 2, 2], "Picture": { "picture": "emoji/fire" }, "ParticleSystem": {},
      "VisualReferences": { "renderer": ".", "particleSystems": ["."], "palettes": [["emoji/fire"], ["emoji/ghost", "emoji/goblin"]],
                            "effectColors": ["#ff0000", "#00ff00"] } })");
    // EffectsTakeTheColourOfTheStage repeats this line and the next after its restart, so a change
    // to the setup has to be made there too.
    AddressableServiceInstaller().InstallBindings();
    manager = SceneObject::Make("pools")->Add<PoolManager>();
  }
  // Works at once and throws while the pool is not ready, so MakePool or another start has to come
  // first. The object comes out inactive, and the caller switches it on.
  SceneObject* Take(Vec3 place = {}, SceneObject* parent = nullptr) {
    return manager->Instantiate("bolt", place, parent, kAnyRotation);
  }
  // The returned task is dropped here; the two frames are what lets the load finish before the
  // test goes on.
  void MakePool(bool isEnemy = false, int palette = 0) {
    manager->InitializeAddressable("bolt", isEnemy, palette);
    Step(2);
  }

  PoolManager* manager;
};

// The assets folder is deleted once the pool stands, so a copy that still went to the disk would
// fail. The animator sits on a child and names its controller in a second file, which covers
// references below the root as well.
TEST_F(PoolManagerTest, NoFileIsReadForWhatItHandsOut) {
  WriteAsset("moves.json", R"({ "kind": "AnimatorController", "clips": [ { "name": "rest" } ] })");
  // Replaces the bolt of the constructor, and so has to come before MakePool loads it.
  WriteAsset("bolt.json", R"({ "children": [ { "name": "body", "Animator": { "controller": "moves" } } ] })");
  MakePool();
  std::filesystem::remove_all(Folder() + "/assets");
  SceneObject* thing = Take();
  thing->SetActive(true);
  Step();
  EXPECT_EQ(thing->GetInChildren<Animator>()->State(), "rest");
}

// At the start of a run many entities need the same template.
TEST_F(PoolManagerTest, MakesOnePoolForAllWhoAskAtOnce) {
  // The three calls come before the first frame, so the later two meet a pool that is still in the
  // making. One child below the manager shows that they joined it instead of making their own.
  for (int i = 0; i < 3; i++) manager->InitializeAddressable("bolt", false, 0);
  Step(2);
  EXPECT_EQ(manager->Object().ChildCount(), 1);
  EXPECT_NE(Take(), nullptr);
}

// The pool works as a stack: first goes back, then second, so the next Take gives second and the
// one after it first.
TEST_F(PoolManagerTest, HandsOutWhatCameBackLast) {
  MakePool();
  SceneObject* parent = SceneObject::Make("parent");
  // The parent stands away from the origin to tell world places from local ones: if the place were
  // taken as local, second would lie at 6, 2, 3 instead of 1, 2, 3.
  parent->SetPosition({5, 0, 0});
  SceneObject *first = Take(), *second = Take({1, 2, 3}, parent);
  EXPECT_NE(first, second);
  EXPECT_EQ(second->Name(), "bolt");
  EXPECT_EQ(second->Position(), Vec3(1, 2, 3));
  EXPECT_FALSE(second->IsActive());

  second->SetActive(true);
  second->SetLocalScale(Vec3(0));  // shrunk by its exit
  manager->DestroyObject(first, false);
  manager->DestroyObject(second, false);
  manager->DestroyObject(second, false);  // twice: not handed to two users
  manager->DestroyObject(nullptr, false);
  manager->DestroyObject(nullptr, true);
  EXPECT_FALSE(second->IsActive());
  EXPECT_EQ(Take({7, 8, 9}, parent), second);
  EXPECT_EQ(second->Position(), Vec3(7, 8, 9));
  EXPECT_EQ(second->LocalScale(), Vec3(2));
  EXPECT_FALSE(second->IsActive());
  EXPECT_EQ(Take(), first);

  manager->DestroyObject(first, false);
  // First waits in the pool while it is destroyed, so Take has to pass over dead entries rather
  // than hand one out.
  first->Destroy();  // destroyed by somebody who still had a reference
  EXPECT_NE(Take(), first);
  // Destroying a parent takes its children along, but not before the frame ends. Giving second
  // back in between takes it out from under the parent, so it outlives the step and can be taken
  // again.
  second->SetParent(parent);
  parent->Destroy();
  manager->DestroyObject(second, false);  // given back before it is gone
  Step(1);
  EXPECT_EQ(Take(), second);
  second->SetActive(true);
  // Under another name the object no longer counts as one of the pool's, so giving it back leaves
  // it active.
  second->SetName("mine");
  manager->DestroyObject(second, false);
  EXPECT_TRUE(second->IsActive());
}

// The instances get the pictures of palette 1 in turn, ghost and then goblin. Two pictures cannot
// tell three enemies apart, so picture and size are compared as a pair.
TEST_F(PoolManagerTest, NobodyInACrowdLooksLikeHisNeighbour) {
  MakePool(true, 1);
  const auto look = [](SceneObject* somebody) {
    const auto* picture = somebody->Get<Picture>();
    return std::pair(picture->picture.Path(), picture->size);
  };
  SceneObject *first = Take(), *second = Take(), *third = Take();
  EXPECT_EQ(look(first).first, "emoji/ghost");
  EXPECT_EQ(look(second).first, "emoji/goblin");
  EXPECT_NE(look(third), look(first));
  // The look belongs to the instance and is not dealt out anew at each use, so the goblin has to
  // come back with the same picture and size.
  const auto before = look(second);
  manager->DestroyObject(second, false);
  ASSERT_EQ(Take(), second);
  EXPECT_EQ(look(second), before);
}

// Instantiate needs a pool that is ready, while InstantiateAsync makes a missing one. Its flag
// after the rotation asks for a copy that does not belong to the pool.
TEST_F(PoolManagerTest, MakesAPoolAtItsFirstUse) {
  Log::Capture log;
  EXPECT_THROW(Take(), Error);
  const auto alone = manager->InstantiateAsync("bolt", {}, nullptr, kAnyRotation, true);
  std::string trace;
  const auto a = manager->InstantiateAsync("bolt", {}, nullptr, kAnyRotation, false,
                                           [&trace](SceneObject* object) { trace += object->Name(); });
  const auto b = manager->InstantiateAsync("bolt", {}, nullptr, kAnyRotation);
  Step(2);
  EXPECT_TRUE(log.Contains("Name of bolt is bolt."));
  // A single name means that the callback ran exactly once, and for its own request rather than
  // for b's.
  EXPECT_EQ(trace, "bolt");
  // The separate copy that was asked for before there was a pool comes out active, the pooled one
  // inactive as usual.
  EXPECT_TRUE(alone.Result()->IsActive());
  EXPECT_FALSE(a.Result()->IsActive());
  SceneObject *first = a.Result(), *second = b.Result();
  manager->DestroyObject(first, false);
  manager->DestroyObject(second, false);
  // With the pool standing the task is done on return, so its result can be read without a step.
  EXPECT_EQ(manager->InstantiateAsync("bolt", {}, nullptr, kAnyRotation).Result(), second);
  // Now that there is a pool, the same flag gives an inactive copy at the origin: the place 9, 9,
  // 9 is not applied to it.
  const auto copy = manager->InstantiateAsync("bolt", {9, 9, 9}, nullptr, kAnyRotation, true);
  EXPECT_FALSE(copy.Result()->IsActive());
  EXPECT_EQ(copy.Result()->Position(), Vec3(0));
  EXPECT_EQ(Take(), first);  // the pool still has its only object
}

// The requests overlap before the first frame: an instance that sets the pool going, two plain
// starts, another instance and a separate copy. Whoever joins must not be told that it is done
// before the pool stands.
TEST_F(PoolManagerTest, WhoAsksForAPoolInTheMakingWaitsForIt) {
  const auto early = manager->InstantiateAsync("bolt", {}, nullptr, kAnyRotation);
  const Task<> first = manager->InitializeAddressable("bolt", false, 0);
  const Task<> second = manager->InitializeAddressable("bolt", false, 0);
  const auto late = manager->InstantiateAsync("bolt", {}, nullptr, kAnyRotation);
  const auto alone = manager->InstantiateAsync("bolt", {}, nullptr, kAnyRotation, true);
  EXPECT_FALSE(first.IsDone() || second.IsDone() || late.IsDone() || alone.IsDone());
  Step(3);
  EXPECT_TRUE(first.IsDone() && second.IsDone());
  EXPECT_TRUE(early.Result() && late.Result() && alone.Result());
  // Asking again for a finished pool takes no frame.
  EXPECT_TRUE(manager->InitializeAddressable("bolt", false, 0).IsDone());
}

// Two rounds fail before the file appears, so what the first leaves behind must not block a later
// one. Both who ask within a round fail together.
TEST_F(PoolManagerTest, AFailedPoolCanBeTriedAgain) {
  Log::Capture log;
  for (int i = 0; i < 2; i++) {
    const Task<> making = manager->InitializeAddressable("none", false, 0);
    const Task<> second = manager->InitializeAddressable("none", false, 0);
    EXPECT_THROW(manager->Instantiate("none", {}, nullptr, kAnyRotation), Error);
    // This much simulated time covers the whole wait until the load is given up; the tasks are
    // read afterwards.
    StepSeconds(6.2);
    EXPECT_TRUE(making.HasFailed() && second.HasFailed());
  }
  // The same manager and the same address are used as in the failed rounds, and just the file is
  // new, so success means that the failure was not kept.
  WriteAsset("none.json", R"({ "Picture": {} })");
  manager->InitializeAddressable("none", false, 0);
  StepSeconds(1);
  EXPECT_NE(manager->Instantiate("none", {}, nullptr, kAnyRotation), nullptr);
}

// The parent dies between the request and the end of the load. The task has to fail rather than
// yield an object without its parent, and no bolt may be left in the scene.
TEST_F(PoolManagerTest, NothingIsTakenForAParentThatHasGone) {
  SceneObject* screen = SceneObject::Make("screen");
  const auto tile = manager->InstantiateAsync("bolt", {}, screen, kAnyRotation);
  screen->Destroy();
  Step(3);
  EXPECT_TRUE(tile.HasFailed());
  EXPECT_EQ(SceneObject::Find("bolt"), nullptr);
}

// Has two kinds of state: what it wires for itself in Awake, which the pool has to keep, and the
// traces of a user, which the pool has to end. Health falls with each frame of Burn, and heard
// counts the calls of Hear, whichever event they come from.
struct Foe : Component {
  struct Bell : Component {
    Event<> rung;
  };
  // Uses its Bell without asking whether there is one, so Bell has to be added to the object
  // before Foe.
  void Awake() override {
    self = this;
    Get<Bell>()->rung.Add(this, &Foe::Hear);
  }
  // Counts the running tasks by its own lifetime. The loop in Burn has no end, so the count
  // returns to zero just when the coroutine itself is destroyed, which tells a dropped task from
  // one that merely pauses.
  struct Mark {
    explicit Mark(int& count) : count(count) { count++; }
    ~Mark() { count--; }
    int& count;
  };
  Task<> Burn() {
    const Mark mark(burning);
    while (true) {
      co_await WaitFrames(1);
      health--;
    }
  }
  void Hear() { heard++; }
  // Points at its own object and is set from within, so it has to survive a stay in the pool,
  // while references held by outsiders become empty.
  Ref<Foe> self;
  int health = 100, burning = 0, heard = 0;
};

// The last user's tasks, tweens, references and handlers are over; what the instance wired for itself stays.
TEST_F(PoolManagerTest, WhatComesOutOfAPoolHasNoPast) {
  // Die ends after 0.1 seconds at full fade and stays there, so the body remains invisible unless
  // the animator is set back.
  WriteAsset("moves.json", R"({ "kind": "AnimatorController", "clips": [
    { "name": "Walk", "loops": true }, { "name": "Die", "seconds": 0.1, "stays": true, "keys": [{ "at": 1, "fade": 1 }] } ] })");
  WriteAsset("imp.json", R"({ "children": [ { "name": "body", "Picture": {}, "Animator": { "controller": "moves" } } ],
    "VisualReferences": { "renderer": "body", "animator": "body" } })");
  manager->InitializeAddressable("imp", false, 0);
  Step(2);
  const auto take = [this] { return manager->Instantiate("imp", {}, nullptr, kAnyRotation); };
  SceneObject* imp = take();
  SceneObject* body = imp->Child(0);
  auto* bell = body->Add<Foe::Bell>();
  auto* foe = body->Add<Foe>();
  imp->SetActive(true);
  Step(2);

  // From here on the user leaves his traces: a handler on an outside event, two references, a task
  // without end, two tweens and a trigger that makes the body fade.
  Event<> outside;
  outside.Add(foe, &Foe::Hear);
  const Ref<SceneObject> known = imp;
  const Ref<Foe> knownFoe = foe;
  foe->Burn();
  Tweens::MoveLocal(body, Vec3(9), 1);
  Tweens::Scale(imp, 0, 1);
  imp->Get<VisualReferences>()->animator->SetTrigger("Die");
  Step(20);
  EXPECT_EQ(body->Get<Picture>()->pose.alpha, 0);
  EXPECT_LT(foe->health, 100);

  // No frame passes before the next checks, so the task and the references have to end within
  // DestroyObject itself.
  manager->DestroyObject(imp, false);
  EXPECT_EQ(foe->burning, 0);
  // The object still exists, yet the references of its last user read as empty, so he cannot reach
  // what belongs to somebody else next.
  EXPECT_FALSE(known || knownFoe);
  ASSERT_EQ(take(), imp);
  imp->SetActive(true);
  // Both values are read after the new start. If they differ five frames later, a task or a tween
  // of the last use is still at work.
  const int health = foe->health;
  const Vec3 place = body->LocalPosition();
  Step(5);
  outside();
  EXPECT_EQ(foe->health, health);
  EXPECT_EQ(foe->heard, 0);
  EXPECT_EQ(body->LocalPosition(), place);
  EXPECT_EQ(imp->LocalScale(), Vec3(1));
  EXPECT_EQ(body->Get<Picture>()->pose.alpha, 1);
  EXPECT_FALSE(known || knownFoe);

  EXPECT_EQ(imp->Get<VisualReferences>()->animator->State(), "Walk");
  EXPECT_EQ(foe->self, foe);
  // Heard was still 0 after the outside event, so the 1 comes from the instance's own bell, whose
  // handler has to survive.
  bell->rung();
  EXPECT_EQ(foe->heard, 1);
}

// The tween is broken off while the body is swollen, and its scale has to return to 1. Two
// children share the name leg, so restoring by name alone would put both at one place; the
// expected x is the child's index, 1 or 2.
TEST_F(PoolManagerTest, WhoWasHitWhenHeCameBackIsWholeAgain) {
  WriteAsset("imp.json", R"({ "children": [ { "name": "body", "Picture": {} },
    { "name": "leg", "position": [1, 0, 0] }, { "name": "leg", "position": [2, 0, 0] } ] })");
  manager->InitializeAddressable("imp", false, 0);
  Step(2);
  SceneObject* imp = manager->Instantiate("imp", {}, nullptr, kAnyRotation);
  imp->SetActive(true);
  Tweens::Scale(imp->Child(0), 1.5f, 0.2f).Looped(2, Loop::Yoyo);
  for (const int leg : {1, 2}) imp->Child(leg)->SetLocalPosition({7, 7, 7});
  Step(6);
  manager->DestroyObject(imp, false);
  ASSERT_EQ(manager->Instantiate("imp", {}, nullptr, kAnyRotation), imp);
  EXPECT_EQ(imp->Child(0)->LocalScale(), Vec3(1));
  for (const int leg : {1, 2}) EXPECT_EQ(imp->Child(leg)->LocalPosition(), Vec3(leg, 0, 0));
}

// Its parts hang at places of a rectangle that is only known on the screen.
TEST_F(PoolManagerTest, ATileLooksTheSameAtItsSecondOpening) {
  WriteAsset("tile.json", R"({ "size": [400, 200], "children": [
    { "name": "amount", "anchor": "bottom-right", "at": [-20, 10], "size": [80, 40] },
    { "name": "row", "anchor": "stretch", "Row": {}, "children": [ { "name": "icon", "size": [90, 90] } ] } ] })");
  manager->InitializeAddressable("tile", false, 0);
  SceneObject* canvas = SceneObject::Make("canvas");
  canvas->Add<Rect>();
  canvas->Add<Canvas>();
  Step(2);
  std::vector<Vec3> places;
  // The first use records where the rectangles lie, and the next two are compared with it. The
  // parts are shifted after the comparison, so each later use begins with a tile that was given
  // back in disorder.
  for (int use = 0; use < 3; use++) {
    SceneObject* tile = manager->Instantiate("tile", {300, 400, 0}, canvas, kAnyRotation);
    tile->SetActive(true);
    Step();
    std::vector<Vec3> now;
    for (const Rect* each : tile->GetAllInChildren<Rect>()) now.push_back(each->Object().Position());
    if (use == 0) places = now;
    EXPECT_EQ(now, places);
    tile->Child(0)->Get<Rect>()->SetAnchoredPosition({99, 99});  // where a broken-off tween has left it
    tile->Child(1)->Child(0)->Get<Rect>()->SetShift({99, 99});
    manager->DestroyObject(tile, false);
  }
}

// Adds its handler whenever it is enabled and does not take it off itself, so that has to happen
// from outside. Otherwise the bell that rings after the first return would raise heard from 1 to
// 2.
struct Aura : Component {
  void OnEnable() override { bell->Add(this, &Aura::Hear); }
  void Hear() { heard++; }
  // Has to point at a living event before an Aura is enabled, as OnEnable uses it without a check.
  static inline Event<>* bell = nullptr;
  int heard = 0;
};
// Switches the child on from Start, when the activation of the object itself is already over, so
// the child's handler is added later than those of its parent.
struct Lighter : Component {
  void Start() override { Object().Child(0)->SetActive(true); }
};

TEST_F(PoolManagerTest, WhatIsSwitchedOnWithinAStartEndsWithItsUse) {
  WriteAsset("imp.json", R"({ "children": [ { "name": "aura", "active": false } ] })");
  manager->InitializeAddressable("imp", false, 0);
  Step(2);
  Event<> bell;
  Aura::bell = &bell;
  SceneObject* imp = manager->Instantiate("imp", {}, nullptr, kAnyRotation);
  imp->Add<Lighter>();
  const Aura* aura = imp->Child(0)->Add<Aura>();
  for (int use = 1; use <= 2; use++) {
    EXPECT_FALSE(imp->Child(0)->IsActive());  // inactive as in the template
    imp->SetActive(true);
    Step();
    // Where Lighter has already switched the child on, this must not add a second handler: heard
    // is expected to equal the number of the use, 1 and then 2.
    imp->Child(0)->SetActive(true);
    bell();
    EXPECT_EQ(aura->heard, use);
    manager->DestroyObject(imp, false);
    bell();
    EXPECT_EQ(aura->heard, use);
    ASSERT_EQ(manager->Instantiate("imp", {}, nullptr, kAnyRotation), imp);
  }
}

// Each use moves point 1 to x 50 and raises the count from 2 to 9 before it gives the beam back.
// The second use has to find the two points of the template again.
TEST_F(PoolManagerTest, ABeamBeginsWithoutTheLastOnesCourse) {
  WriteAsset("beam.json", R"({ "LineRenderer": { "course": [[0, 0, 0], [1, 0, 0]] } })");
  manager->InitializeAddressable("beam", false, 0);
  Step(2);
  for (int use = 0; use < 2; use++) {
    SceneObject* beam = manager->Instantiate("beam", {}, nullptr, kAnyRotation);
    beam->SetActive(true);
    auto* line = beam->Get<LineRenderer>();
    ASSERT_EQ(line->Count(), 2);
    EXPECT_EQ(line->Point(1), Vec3(1, 0, 0));
    line->SetPoint(1, {50, 0, 0});
    line->SetCount(9);
    manager->DestroyObject(beam, false);
  }
}

// The link is made from outside and not undone by the test, so the pool has to cut it. Otherwise
// the next user's object would lead to the entity of the last one.
TEST_F(PoolManagerTest, WhatCameBackBelongsToNoEntity) {
  WriteAsset("imp.json", R"({ "Picture": {} })");
  manager->InitializeAddressable("imp", false, 0);
  Step(2);
  SceneObject* imp = manager->Instantiate("imp", {}, nullptr, kAnyRotation);
  ecs::EntityLink::Link(*imp, *Contexts::sharedInstance().game.CreateEntity());
  manager->DestroyObject(imp, false);
  ASSERT_EQ(manager->Instantiate("imp", {}, nullptr, kAnyRotation), imp);
  EXPECT_EQ(ecs::EntityLink::Of(*imp), nullptr);
}

TEST_F(PoolManagerTest, EffectsTakeTheColourOfTheStage) {
  // Each call starts the game anew, so the stages cannot influence each other. The stage is saved
  // before the kind of run is decided, and both come before the pool is made, since the colour is
  // expected to follow from them.
  const auto colorAt = [this](int stage) {
    Restart();
    AddressableServiceInstaller().InstallBindings();
    manager = SceneObject::Make("pools")->Add<PoolManager>();
    SaveLoadManager::LoadRemoteDatas();
    SaveLoadManager::LoadSavable<StageProgressData>(true)->currentStageIndex = stage;
    SaveLoadManager::LoadSavable<GameStateSaveData>(true);
    RunKind::Decide();
    const auto made = manager->InstantiateAsync("bolt", {}, nullptr, kAnyRotation);
    Step(2);
    return made.Result()->Get<ParticleSystem>()->look.startColor;
  };
  // Stage 4 gets the first effect colour of the template and stage 5 the second.
  EXPECT_EQ(colorAt(4), Color(1, 0, 0));
  EXPECT_EQ(colorAt(5), Color(0, 1, 0));
}

TEST_F(PoolManagerTest, EnemiesHaveAPalette) {
  WriteAsset("minion.json", R"({ "Picture": {} })");
  WriteAsset("imp.json", R"({ "kind": "EnemyDataSO", "nameStr": "Imp", "assetReference": "minion" })");
  const auto enemy = std::make_shared<EnemyDataSO>();
  enemy->nameStr = "Wizard";
  enemy->assetReference = "bolt";
  // The override 2 leads to the palette that InitializeAddressable knows as 1: its first picture
  // is the ghost, and the second effect colour goes with it.
  enemy->stagePaletteOverrides[1] = 2;
  enemy->minionSo = "imp";
  manager->InitializeEnemyPool(enemy);
  // Nobody starts the minion's pool here; it has to come with the wizard's. Its data must be
  // loaded before its template can be, which takes more frames than a single template.
  Step(6);
  SceneObject* wizard = Take();
  EXPECT_EQ(wizard->Get<Picture>()->picture.Path(), "emoji/ghost");
  EXPECT_EQ(wizard->Get<ParticleSystem>()->look.startColor, Color(0, 1, 0));
  EXPECT_NE(manager->Instantiate("minion", {}, nullptr, kAnyRotation), nullptr);
  Log::Capture log;
  manager->InitializeEnemyPool(enemy);
  EXPECT_TRUE(log.Contains("Pool already exists: Wizard"));
}

// Each owl gets another pivot height, and its part has to move along. In the template the part
// lies at 1 / 2 + 0.5 = 1 and 1.5 / 2 - 0.3 = 0.45 in the drawing. If the pivot alone rose by 0.1,
// the second value would become 0.55.
TEST_F(PoolManagerTest, WingsStayWithWhoeverFliesHigherThanOthers) {
  WriteAsset(
      "owl.json",
      R"({ "Picture": { "size": 2, "pivot": [0.5, -0.3], "parts": [{ "picture": "emoji/fire", "at": [1, 1.5] }] },
      "VisualReferences": { "renderer": ".", "palettes": [["emoji/ghost"]] } })");
  const auto enemy = std::make_shared<EnemyDataSO>();
  enemy->nameStr = "Owl";
  enemy->assetReference = "owl";
  manager->InitializeEnemyPool(enemy);
  Step(2);
  std::set<float> heights;
  for (int i = 0; i < 5; i++) {
    const auto* owl = manager->Instantiate("owl", {}, nullptr, kAnyRotation)->Get<Picture>();
    heights.insert(owl->pivot.y);
    const Vec2 place = owl->parts[0].at / owl->size + owl->pivot;  // place in the drawing
    EXPECT_NEAR(place.x, 1, 1e-5);
    EXPECT_NEAR(place.y, 0.45f, 1e-5);
  }
  EXPECT_EQ(heights.size(), 5u);
}

// Nobody gives the puff back: it has to return by itself once the burst is over, for which half a
// second is plenty. The second round shows that this works for a reused instance too.
TEST_F(PoolManagerTest, AFinishedEffectGoesHome) {
  WriteAsset("puff.json",
             R"({ "ParticleSystem": { "look": { "burst": 3, "seconds": 0.1, "life": [0.1, 0.1] } },
                               "PooledParticleDestroyer": {} })");
  manager->InitializeAddressable("puff", false, 0);
  Step(2);
  SceneObject* puff = manager->Instantiate("puff", {}, nullptr, kAnyRotation);
  for (int i = 0; i < 2; i++) {
    puff->SetActive(true);
    StepSeconds(0.5);
    EXPECT_FALSE(puff->IsActive());
    EXPECT_EQ(manager->Instantiate("puff", {}, nullptr, kAnyRotation), puff);
  }
}

// Uses a pool without the manager. Bolt is given back first, because ActivateAll is tested on what
// waits in the pool; after DeactivateAll it has to be hidden and free to be taken.
TEST_F(PoolManagerTest, AllThatWaitCanBeShownAndHidden) {
  const auto pool = std::make_shared<Pool>();
  pool->Initialize(*Assets::Load<Template>("bolt"), SceneObject::Make("home"));
  SceneObject* bolt = pool->Instantiate({}, nullptr, kAnyRotation);
  pool->DeactivateObject(bolt);
  pool->ActivateAll();
  EXPECT_TRUE(bolt->IsActive());
  const Ref<SceneObject> seen(bolt);
  pool->DeactivateAll();
  EXPECT_FALSE(bolt->IsActive());
  EXPECT_FALSE(seen) << "whoever has seen it knows it no more";
  EXPECT_EQ(pool->Instantiate({}, nullptr, kAnyRotation), bolt);
}

// Looks at the game's own assets instead of the test folder. The fields are walked by reflection,
// so a new reference is checked without being named here.
TEST_F(PoolManagerTest, EveryThingOfARunHasATemplate) {
  Assets::SetFolder(GAME_FOLDER "/assets");
  const auto settings = Assets::Load<GameSettings>("settings/game");
  int count = 0;
  for (const FieldInfo& field : IngameAssetRefs::Record().Fields()) {
    if (field.type != &TypeOf<AssetRef>()) continue;
    const auto& ref = *static_cast<const AssetRef*>(field.In(&settings->ingameAssetRefs));
    ASSERT_TRUE(ref.IsValid()) << field.name;
    EXPECT_NE(Assets::Load<Template>(ref)->Prototype().GetInChildren<Collider>(true), nullptr) << field.name;
    count++;
  }
  // Without this number a walk that found no fields would pass as well. It has to change whenever
  // a reference is added or removed.
  EXPECT_EQ(count, 42);
  for (const char* name : {"Key0", "Key1", "XP0", "XP6", "BlessingShrine"}) {  // these are built in code
    EXPECT_TRUE(settings->ingameAssetRefs.visualRefs.Has(name)) << name;
  }
  for (const auto& [name, ref] : settings->ingameAssetRefs.visualRefs) {
    EXPECT_NE(Assets::Load<Template>(ref)->Prototype().Get<VisualReferences>(), nullptr) << name;
  }
}

}  // namespace
