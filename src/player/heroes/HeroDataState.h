#pragma once
#include <functional>
#include <memory>

#include "engine/core/Task.h"
#include "player/heroes/HeroSettings.h"

// The content of a hero. It comes in the background; until then, or when it can't be loaded, there is a stand-in.
class HeroDataState {
 public:
  explicit HeroDataState(const ::HeroData& standIn) : heroData(std::make_shared<::HeroData>(standIn)) {}
  HeroDataState(const HeroDataState&) = delete;
  HeroDataState& operator=(const HeroDataState&) = delete;

  const ::HeroData& HeroData() const { return *heroData; }
  bool IsLoaded() const { return data.IsDone() && !data.HasFailed(); }
  bool IsUltiLoaded() const { return ulti.IsDone() && !ulti.HasFailed(); }
  const ::UltiData& UltiData() const { return *ulti.Result(); }  // only once it is loaded

  // Called as soon as it is loaded: at once if it is, never when that fails or the scene changes before.
  void WhenLoaded(std::function<void(const ::HeroData&)> action) const;
  void WhenUltiLoaded(std::function<void(const ::UltiData&)> action) const;

 private:
  friend class HeroesData;

  std::shared_ptr<const ::HeroData> heroData;
  engine::AssetRef dataRef;  // empty when the content ships with the settings
  engine::Completion<std::shared_ptr<const ::HeroData>> data;
  engine::Completion<std::shared_ptr<const ::UltiData>> ulti;
};
