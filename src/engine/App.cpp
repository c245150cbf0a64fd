#include "engine/App.h"

#include "engine/audio/Audio.h"
#include "engine/core/Background.h"
#include "engine/core/Lifecycle.h"
#include "engine/core/Static.h"
#include "engine/core/Task.h"
#include "engine/core/Time.h"
#include "engine/core/Tweens.h"
#include "engine/data/Preferences.h"
#include "engine/draw/Batch.h"
#include "engine/draw/Window.h"
#include "engine/physics/Physics.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Touch.h"
#include "engine/world/Camera.h"
#include "engine/world/Material.h"
#include "engine/world/Pointer.h"

namespace engine {
namespace {

struct State {
  State() {
    focus.At(0).Add({}, [this](bool has) { hasFocus = has; });
  }
  Event<> tick, back;
  Event<std::string> link;
  Notice<bool> pause, focus;
  Notice<> quit, lowMemory;
  bool hasFocus = true, quitting = false;
  int frameRate = 60;
};
Static<State> state;

}  // namespace

void App::Step(double delta, bool isSeen) {
  Time::BeginFrame(delta);
  Pointer::BeginFrame();
  Audio::BeginFrame(delta);
  Background::Deliver();
  DispatchTouches();
  Lifecycle::Start();
  Lifecycle::Update();
  state->tick.RaiseSafely("tick");
  Preferences::Step();
  Tasks::Step();
  Tweens::Step(Time::Delta(), Time::UnscaledDelta());
  Physics::Step(Time::Delta());
  Lifecycle::Start();
  Lifecycle::LateUpdate();
  Audio::HandOver();  // before drawing, or it would be heard a frame later
  Lifecycle::Start();
  Material::SetGlobalFloat("_UnscaledTime", static_cast<float>(Time::UnscaledNow()));
  Canvas::LayoutAll();
  if (isSeen && Window::IsOpen()) Draw();
  Lifecycle::Destroy();
  Tasks::EndOrphans();
  Tasks::StepFrameEnd();
}

void App::Draw() {
  Camera::DrawAll();
  Canvas::DrawScreen();
  Batch::Flush();
}

Event<>& App::OnTick() { return state->tick; }
Event<>& App::OnBack() { return state->back; }
Event<std::string>& App::OnLink() { return state->link; }
Notice<bool>& App::OnPause() { return state->pause; }
Notice<bool>& App::OnFocus() { return state->focus; }
bool App::HasFocus() { return state->hasFocus; }
Notice<>& App::OnQuit() { return state->quit; }
Notice<>& App::OnLowMemory() { return state->lowMemory; }

void App::Quit() {
  if (state->quitting) return;
  state->quitting = true;
  if (!IsMinimised()) state->pause.Raise("pause", true);  // else the game is paused already
  state->quit.Raise("quit");
}

bool App::IsQuitting() { return state->quitting; }

int App::TargetFrameRate() { return state->frameRate; }
void App::SetTargetFrameRate(int framesPerSecond) { state->frameRate = framesPerSecond; }

}  // namespace engine
