#pragma once
#include "engine/content/AssetRef.h"
#include "engine/ui/ScrollView.h"
#include "ui/CustomPopup.h"

// The choice of a language: a row for each that has texts.
class LanguagePanel final : public CustomPopup {
 public:
  engine::Ref<engine::ScrollView> list;
  engine::AssetRef row;

  void Awake() override;
  void Open() override;
  void Refresh();
  RECORD_OF(LanguagePanel, CustomPopup, list, row)
};
