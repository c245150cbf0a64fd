#include "ui/RewardTile.h"

#include "base/texts/CalcUtils.h"
#include "engine/ui/Timelines.h"
#include "ui/ItemDetails.h"

COMPONENT(RewardTile);

namespace {

constexpr int kHeap = 10;  // so many coins are one

}  // namespace

void RewardTile::Show(const ItemPtr& shown, bool isTaken) {
  item = shown;
  pictures.Show(item, background, icon);
  const engine::AssetRef* const much = item->GetAmount() >= kHeap ? heaps.Find(item->type) : nullptr;
  heap->Object().SetActive(much);
  icon->Object().SetActive(!much);
  if (much) heap->SetPicture(*much);
  amountText->SetText(item->GetAmount() > 1 ? "x" + CalcUtils::FormatNumber(item->GetAmount()) : "");
  checkGo->SetActive(isTaken);
  if (nameText) nameText->Write([shown] { return shown->GetName(); });
  if (!details) return;
  details->Write([shown] { return "<color=gold>" + shown->GetName() + "</color>\n" + shown->GetDescription(); });
}

void RewardTile::OnClick() {
  if ((item->questionMark || !ItemDetails::Open(item)) && tip) tip->Toggle();
}

void RewardTile::Flow() {
  item->Flow(&Object());
  Need<engine::Timelines>()->Play("land");
}
