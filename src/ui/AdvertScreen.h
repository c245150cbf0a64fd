#pragma once
#include <functional>

#include "ui/AdvertPopup.h"

// Where adverts are seen, above everything else. It outlives scenes: one that was asked for at a run's end goes on over
// the way home.
class AdvertScreen final : public engine::Component {
 public:
  static void Install();  // the publisher's adverts appear here

  engine::Ref<AdvertPopup> page;
  engine::Ref<CustomButton> strip;
  static AdvertScreen& Get();  // made at its first use
  RECORD(AdvertScreen, page, strip)

 private:
  static engine::Task<bool> ShowPage(brennet::Ads::Format format);
  static void ShowStrip(std::function<void()> onTap);
};
