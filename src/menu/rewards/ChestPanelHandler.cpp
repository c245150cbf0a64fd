#include "menu/rewards/ChestPanelHandler.h"

#include "engine/core/SceneObject.h"
#include "engine/ui/Timelines.h"

using namespace engine;

COMPONENT(ChestPanelHandler);

namespace {

constexpr float kFaint = 0.35f;  // of the light of a great piece

}  // namespace

void ChestPanelHandler::Init(ChestKind shown, const Color& light, bool holdsGreat) {
  kind = shown;
  const Look& look = looks.Get(kind);
  for (const auto& [part, picture] :
       {std::pair{front, look.front}, std::pair{lid, look.lid}, std::pair{inside, look.inside}}) {
    part->SetPicture(picture);
    part->TakePictureSize();
  }
  for (const Ref<SceneObject>& each : splendour) each->SetActive(look.isDear);
  crack->color = leak->color = beams->color = light;
  glimmer->alpha = holdsGreat ? 1 : kFaint;
}

Task<> ChestPanelHandler::Fall() {
  co_await Need<Timelines>()->PlayToEnd("fall");
  Need<Timelines>()->Play("idle");
}

void ChestPanelHandler::Rattle() { SfxManager::Play2D(looks.Get(kind).rattle); }
