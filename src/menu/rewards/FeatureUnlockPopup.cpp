#include "menu/rewards/FeatureUnlockPopup.h"

#include "base/sounds/SfxManager.h"
#include "menu/shell/Arrivals.h"
#include "menu/shell/Features.h"
#include "ui/Popups.h"

COMPONENT(FeatureUnlockPopup);

namespace {

bool IsDue() { return Features::Next(); }

engine::Task<> Show() {
  const Feature* feature = Features::Next();
  auto* popup = Popups::Get<FeatureUnlockPopup>("popups/new-feature");
  popup->Appear(*feature);
  co_await popup->Closed();
  co_await Features::Open(feature);
}

ARRIVAL(NewFeature, &IsDue, &Show);

}  // namespace

void FeatureUnlockPopup::Appear(const Feature& feature) {
  featureImage->SetPicture(feature.picture);
  featureNameTmp->SetKey(feature.title);
  about->SetKey(feature.about ? feature.about : "");
  SfxManager::PlayMetaSfx(MetaType::FeatureUnlock);
  Open();
}
