#include <algorithm>

#include "Bench.h"
#include "OffScreen.h"
#include "engine/App.h"
#include "engine/core/Lifecycle.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Task.h"
#include "engine/core/Tweens.h"
#include "engine/draw/Batch.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/text/Font.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/Popups.h"

using namespace engine;

int DrawCallsOffScreen() {
  const OffScreen drawn(540, 960);
  for (int i = 0; i < 60; i++) App::Step(1.0 / 60);
  return Batch::DrawCalls();
}

namespace {

const Bench crowd("crowd-spot", "ms, the worst physics step when 1,000 enemies stand on one spot", 20, [] {
  Physics::SetMeeting(7, 7, Meeting::Push);
  SceneObject* parent = SceneObject::Make("crowd");
  for (int i = 0; i < 1000; i++) {
    SceneObject* enemy = SceneObject::Make("enemy", parent);
    enemy->layer = 7;
    enemy->Add<Body>();
    enemy->Add<CircleCollider>();
  }
  double worst = 0;
  for (int i = 0; i < 60; i++) {
    const double start = ProcessorTime();
    Physics::Step(1 / 60.0f);
    worst = std::max(worst, (ProcessorTime() - start) * 1000);
  }
  return worst;
});

const Bench copies("template-copy", "µs, copy and destroy a physics template", 1, [] {
  const std::shared_ptr<SceneObject> prototype = SceneObject::MakePrototype("projectile");
  prototype->Add<Body>();
  prototype->Add<CircleCollider>();
  const double seconds = TimeOf([&] {
    for (int i = 0; i < 100; i++) prototype->Copy()->Destroy();
    Lifecycle::Start();
    Lifecycle::Destroy();
  });
  return seconds / 100 * 1e6;
});

const Bench tweens("tweens", "ms, a step of 10,000 running tweens", 0.2, [] {
  static float values[10'000];
  for (float& value : values) {
    Tweens::To(nullptr, [&value] { return value; }, [&value](float v) { value = v; }, 1, 1e6f);
  }
  return TimeOf([] { Tweens::Step(0.01f, 0.01f); }) * 1000;
});

Task<> WaitForever() { co_await WaitSeconds(1e9f); }

const Bench tasks("tasks", "ms, a step of 10,000 waiting tasks", 0.1, [] {
  for (int i = 0; i < 10'000; i++) WaitForever();
  return TimeOf([] { Tasks::Step(); }) * 1000;
});

void MakeWidgets(int count) {
  SceneObject* canvas = SceneObject::Make("canvas");
  canvas->Add<Rect>();
  canvas->Add<Canvas>();
  for (int i = 0; i < count; i++) {
    SceneObject* widget = SceneObject::Make("widget", canvas);
    widget->Add<Rect>()->SetAnchoredPosition({i % 30 * 30 - 450, i / 30 * 40 - 600});
    if (i % 4 == 3) {
      widget->Add<Text>()->text = "x" + std::to_string(i);
    } else {
      widget->Add<Image>()->picture = "ui/button-blue";
    }
    if (i % 4 == 0) widget->Add<Button>();
  }
}

const Bench still("still-screen", "ms, a screen of 1,000 widgets that does not change, up to the GL calls", 0.4, [] {
  MakeWidgets(1000);
  App::Step(0.01);
  const double seconds = TimeOf([] {
    Canvas::LayoutAll();
    Canvas::DrawScreen();
    Batch::Flush();
  });
  return seconds * 1000;
});

const Bench letters("letters", "ms, 100 letters that were never shown before", 40, [] {
  std::string text;
  for (int i = 0; i < 100; i++)
    text += {'\xE5', static_cast<char>(0x80 + i / 10), static_cast<char>(0x80 + i % 10 * 6)};
  Font::DropTextures();
  const double start = ProcessorTime();
  Font::Shape(text);
  return (ProcessorTime() - start) * 1000;
});

const Bench popup("popup-opens", "ms, the frame in which a popup opens for the first time, without drawing", 10, [] {
  double worst = 0;
  for (const char* path : {"popups/quit", "popups/inbox", "popups/mail"}) {
    Assets::LetTemplatesGo();
    const double start = ProcessorTime();
    CustomPopup* popup = Popups::Open(path);
    App::Step(1.0 / 60);
    worst = std::max(worst, ProcessorTime() - start);
    popup->Object().Destroy();
    App::Step(1.0 / 60);
  }
  return worst * 1000;
});

const Bench made("screen-made", "ms, 300 widgets made and laid out", 10, [] {
  const double start = ProcessorTime();
  MakeWidgets(300);
  Canvas::LayoutAll();
  return (ProcessorTime() - start) * 1000;
});

}  // namespace
