#include "Allocations.h"
#include "TestGame.h"
#include "engine/audio/AudioSource.h"
#include "engine/content/Template.h"
#include "engine/core/Event.h"
#include "engine/core/Memory.h"
#include "engine/core/MemoryUse.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Task.h"
#include "engine/core/Tweens.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"

using namespace engine;

class ComeAndGoTest : public TestGame {};

// Play goes on for a quarter of an hour: a list that keeps what has gone would grow until then.
TEST_F(ComeAndGoTest, WhatHasGoneNeedsNoMemoryAnyMore) {
  WriteAsset("guest.json", R"json({ "Picture": { "picture": "emoji/goblin" }, "children": [
      { "name": "sparks", "ParticleSystem": { "look": { "picture": "ui/disc", "burst": 3, "life": [0.01, 0.02] } } } ] })json");
  WriteAsset("popup.json", R"json({ "Rect": {}, "Canvas": {}, "Group": {}, "children": [
      { "name": "title", "size": [300, 50], "Text": { "text": "Well done" } },
      { "name": "row", "size": [300, 50], "Row": {}, "children": [ { "size": [50, 50], "Image": { "picture": "emoji/coin" }, "Button": {} } ] } ] })json");
  SceneObject* const host = SceneObject::Make("host");
  host->Add<Body>();
  Event<> event;
  const auto sound = std::make_shared<AudioClip>("a moment", std::vector<int16_t>(480));
  const auto wait = [](Owner<SceneObject>, int frames) -> Task<> {
    if (frames == 0) co_await WaitEndOfFrame();
    co_await WaitFrames(frames);
  };
  const std::pair<const char*, std::function<void()>> guests[] = {
      {"an object", [] { SceneObject::Make("guest")->Destroy(); }},
      {"a component", [&] { host->Add<Rope>()->Destroy(); }},
      {"one that is switched off first",
       [&] {
         auto* const rope = host->Add<Rope>();
         rope->SetEnabled(false);
         rope->Destroy();
       }},
      {"a user of the same object", [&] { host->SetActive(false), host->Renew(), host->SetActive(true); }},
      {"an object that had several users",
       [] {
         SceneObject* const guest = SceneObject::Make("guest");
         guest->SetActive(false);
         for (int i = 0; i < 2; i++) guest->Renew();
         guest->Destroy();
       }},
      {"a body",
       [&] {
         SceneObject* const guest = SceneObject::Make("guest");
         guest->Add<Body>()->velocity = {1, 0};
         guest->Add<CircleCollider>();
         Step();
         guest->Destroy();
       }},
      {"a picture", [] { Assets::Load<Template>("guest")->Copy()->Destroy(); }},
      {"a popup",
       [] {
         SceneObject* const popup = Assets::Load<Template>("popup")->Copy();
         Step();
         popup->Destroy();
       }},
      {"a sound",
       [&] {
         auto* const source = SceneObject::Make("guest")->Add<AudioSource>();
         source->clip = sound;
         source->Play();
         source->Object().Destroy();
       }},
      {"a task", [&] { wait(host, 0); }},
      {"a task that is cancelled", [&] { wait(host, 9).Cancel(); }},
      {"a task whose owner goes",
       [&] {
         SceneObject* const guest = SceneObject::Make("guest");
         wait(guest, 9);
         guest->Destroy();
       }},
      {"a tween", [&] { Tweens::Move(host, {1, 2, 3}, 0.01f); }},
      {"a tween that is replaced", [&] { Tweens::Scale(host, 2, 100); }},
      {"a sequence",
       [&] { Sequence::New(host).Append(Tweens::Turn(host, {0, 0, 9}, 0.01f)).AppendCallback([] {}).WithId("guest"); }},
      {"a sequence that is killed",
       [&] { Sequence::New(host).AppendInterval(9).WithId("guest"), Tweens::Kill("guest"); }},
      {"a listener",
       [&] {
         SceneObject* const guest = SceneObject::Make("guest");
         event.Add(guest, [] {});
         guest->Destroy();
       }},
  };
  ReserveMemory(64 * 1024 * 1024);
  for (const auto& [name, come] : guests) {
    size_t unused = 0;
    long allocations = 0;
    for (int i = 0; i < 1200; i++) {
      if (i == 200) unused = UnusedMemory(), allocations = Allocations();
      come();
      Step();
    }
    EXPECT_EQ(unused - UnusedMemory(), 0) << name;
    EXPECT_EQ(Allocations() - allocations, 0) << name;
  }
}
