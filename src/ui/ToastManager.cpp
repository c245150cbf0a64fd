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
  Get().Rise();
}

// A few words are read at a glance. Sentences stay: that nothing was bought, say, has to be understood.
void ToastManager::Rise() {
  constexpr size_t kAtAGlance = 30;  // bytes, so that ten Chinese signs count as much as thirty letters
  toast->Play(text->Shown().size() <= kAtAGlance ? "show" : "read");
}
