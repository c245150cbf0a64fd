#include "partners/BrennetHandler.h"

#include "partners/brennet/Application.h"

namespace orvell {

void BrennetHandler::Init() { brennet::Application::Initialize(); }
void BrennetHandler::Tick() { brennet::Application::Update(); }
void BrennetHandler::OnApplicationPaused(bool isPaused) {
  isPaused ? brennet::Application::Suspend() : brennet::Application::Activate();
}

}  // namespace orvell
