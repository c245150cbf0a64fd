#include "ui/ToastManager.h"

#include "engine/content/Template.h"

COMPONENT(ToastManager);

ToastManager& ToastManager::Get() {
  if (!*instance) instance = engine::Assets::Load<engine::Template>("kit/toasts")->Make<ToastManager>();
  return **instance;
}

void ToastManager::ShowToast(const std::string& strKey, ToastType, bool isKey) {
  if (isKey) return Show(strKey);
  Get().text->SetText(strKey);
  Get().toast->Play("show");
}
