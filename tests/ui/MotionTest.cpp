/*
 * Sets parts of the interface in motion, samples where each object stands at equal intervals, and
 * compares the log with a golden text. Watch does the work: it notes the state of the objects,
 * runs a move, lets time pass and adds to `told` a course for those that changed, followed by
 * sounds and counted events. `felt` is emptied for each case, while `told` grows until it is
 * compared once at the end. The cases share objects such as `sign`, `counter` and `piece`, so
 * their order is part of the expected text.
 */
#include <algorithm>

#include "Golden.h"
#include "audio/engine/diagnostics/Information.h"
#include "base/settings/SettingsSaveData.h"
#include "engine/core/Random.h"
#include "engine/device/Device.h"
#include "engine/device/Haptics.h"
#include "engine/ui/Group.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "partners/brennet/Server.h"
#include "player/items/ItemKinds.h"
#include "player/items/MakeGear.h"
#include "ui/Blow.h"
#include "ui/ConnectionLostPopup.h"
#include "ui/CustomTooltip.h"
#include "ui/OnCanvas.h"
#include "ui/Popups.h"
#include "ui/TabBar.h"
#include "ui/flow/OrvellFlowHandler.h"
#include "ui/flow/OrvellFlowPiece.h"
#include "ui/items/RewardTile.h"
#include "ui/items/UIItem.h"

using namespace engine;

namespace {

// How things that code moves get there. golden/motion.txt has a line for each of them: x, y, size, turn and how much of
// it is seen, both in percent, at equal intervals; then what was felt and told meanwhile.
class MotionTest : public OnCanvas {
 protected:
  MotionTest() {
    Saved<SettingsSaveData>().hapticDisabled = false;
    Haptics::OnPlay().Add({}, [this](HapticPreset how) { felt[EnumName(how)]++; });
    Assets::Load<Template>("sounds/boot")->Copy();
    Step(2);
  }
  Rect* Box(const char* name, Vec2 place, Vec2 size) {
    Rect* box = SceneObject::Make(name, canvas)->Add<Rect>();
    box->SetAnchoredPosition(place);
    box->sizeDelta = size;
    return box;
  }
  // All that can move; of many pieces that fly together only each seventh.
  std::vector<Ref<SceneObject>> Movable() const {
    std::vector<Ref<SceneObject>> all;
    int pieces = 0;
    for (Rect* each : watched->GetAllInChildren<Rect>(true)) {
      // An object below a piece counts as part of it and is left out; of the pieces themselves the
      // counter keeps numbers 0, 7, 14 and so on. Of 15 pieces three are logged.
      const bool isPiece = each->Get<OrvellFlowPiece>() || each->Object().GetInParents<OrvellFlowPiece>();
      if (!isPiece || (each->Get<OrvellFlowPiece>() && pieces++ % 7 == 0)) all.emplace_back(&each->Object());
    }
    return all;
  }
  static std::string StateOf(const SceneObject& object) {
    const auto whole = [](float value) { return std::lround(value); };
    const Vec2 place = object.Get<Rect>()->AnchoredPosition();
    // Of groups and colours only the object's own count, not those of its parents: a group at 0.5
    // with a graphic at 0.5 gives 25 percent.
    float seen = object.IsActive() ? 1 : 0;
    if (const auto* group = object.Get<Group>()) seen *= group->alpha;
    if (const auto* graphic = object.Get<Graphic>()) seen *= graphic->color.a;
    std::string state =
        fmt::format(" {} {} {} {} {}", whole(place.x), whole(place.y), whole(object.LocalScale().x * 100),
                    whole(object.LocalEuler().z), whole(seen * 100));
    const auto* text = object.Get<Text>();
    // A negative `visible` means that no letters are held back. With 10 characters and 4 visible,
    // 6 are to come.
    const int hidden = text && text->visible >= 0 ? text->CharacterCount() - text->visible : 0;
    if (hidden > 0) state += fmt::format(" {} letters to come", hidden);
    return state;
  }
  // How often each event was asked for, also when its sound had to wait.
  static std::map<std::string, int> Posted() {
    using namespace quellon::audio;
    std::map<std::string, int> all;
    for (const InfoType type : {InfoType::ExecutedAudioEvent, InfoType::CooldownBlockedAudioEvent}) {
      for (const auto& [event, count] : Information::Instance().GetRecord(type).AffectedAudioEvents)
        all[event] += count;
    }
    return all;
  }
  void Watch(const std::string& name, const std::function<void()>& move, int looks = 8, double interval = 0.1) {
    // The same seed before each case, so that it doesn't depend on how many random draws the cases
    // before it have made.
    Random::Seed(1);
    felt.clear();
    const auto before = Movable();
    std::map<std::string, int> heard = Posted();
    std::map<const SceneObject*, std::string> first;
    for (SceneObject* each : before) first[each] = StateOf(*each);
    move();
    told += name + "\n";
    // Listed anew, because the move may have made objects. Such an object starts from its state
    // right after the move; one that is made later, during the looks, isn't logged.
    const auto moving = Movable();
    std::vector<std::string> courses(moving.size()), last(moving.size());
    std::vector<bool> hasMoved(moving.size());
    for (size_t i = 0; i < moving.size(); i++) {
      last[i] = first.contains(moving[i]) ? first[moving[i]] : StateOf(*moving[i]);
      courses[i] = "  " + moving[i]->Name() + ":";
    }
    for (int look = 0; look < looks; look++) {
      StepSeconds(interval);
      for (size_t i = 0; i < moving.size(); i++) {
        const std::string state = moving[i] ? StateOf(*moving[i]) : " gone";
        // An object that only vanishes doesn't count as moved: it needs a look at which it still
        // exists in another state. Its Ref turns false when it is destroyed.
        hasMoved[i] = hasMoved[i] || (moving[i] && state != last[i]);
        // The first look is written in full even when nothing has changed, later ones as " =" when
        // they equal the look before: two looks at rest begin a course as " 0 300 100 0 100 , =
        // ,".
        courses[i] += (look > 0 && state == last[i] ? " =" : state) + " ,";
        last[i] = state;
      }
    }
    for (size_t i = 0; i < moving.size(); i++) {
      if (hasMoved[i]) told += courses[i] + "\n";
    }
    for (const auto& [event, count] : Posted()) {
      // `heard` gives 0 for an event that hadn't been posted before, so its whole count is told.
      if (count > heard[event]) told += fmt::format("  heard {} {} times\n", event, count - heard[event]);
    }
    for (const auto& [how, times] : felt) told += fmt::format("  felt {} {} times\n", how, times);
  }
  SceneObject* watched = canvas;
  std::string told;
  std::map<std::string, int> felt;
};

TEST_F(MotionTest, ThingsMoveAsBefore) {
  Rect* screen = Box("screen", {0, 0}, {1080, 1920});
  Rect* sign = Box("sign", {0, 300}, {400, 200});
  for (const HapticPreset how : {HapticPreset::LightImpact, HapticPreset::MediumImpact, HapticPreset::HeavyImpact}) {
    Watch("a blow to the screen: " + EnumName(how), [&] { Blow::Strike(screen->Object(), how); }, 6, 0.04);
    Watch("a blow to a sign: " + EnumName(how), [&] { Blow::Strike(sign->Object(), how); }, 6, 0.04);
  }
  Rect *tower = Box("tower", {0, 0}, {500, 1900}), *row = Box("row", {0, 0}, {2160, 300});
  Step();
  Watch("a blow to something tall", [&] { Blow::Strike(tower->Object(), HapticPreset::HeavyImpact); }, 6, 0.04);
  Watch("a blow to something broad", [&] { Blow::Strike(row->Object(), HapticPreset::HeavyImpact); }, 6, 0.04);
  // Destroyed so that they can't add courses to the cases that follow.
  tower->Object().Destroy(), row->Object().Destroy();

  // ---- Pieces of gear
  auto* piece = Make<UIItem>("kit/gear");
  piece->InitializeItem(MakeGear(ItemSlot::Ring, ItemRarity::Epic, 3), true, true);
  piece->Get<Rect>()->SetAnchoredPosition({-200, -200});
  Step();
  const int place = piece->Object().SiblingIndex();
  // With false the piece keeps its index among its siblings, with true it goes to index 0, as the
  // two checks show.
  Watch("a piece slams in", [&] { piece->Appear(0.6f, false); });
  EXPECT_EQ(piece->Object().SiblingIndex(), place);
  Watch("once more, before it rests", [&] { piece->Appear(0.6f, true), Step(8), piece->Appear(0.6f, true); });
  EXPECT_EQ(piece->Object().SiblingIndex(), 0) << "below the others";
  Watch("it moves", [&] { piece->MoveAnimation(sign->Object().Position(), false); }, 5);
  Watch("it moves and fades", [&] { piece->MoveAnimation(sign->Object().Position(), true); }, 5);
  // What flies is a second UIItem and not the piece itself, which is why each of them is
  // destroyed.
  UIItem* flying = piece->MoveAnimation(sign->Object().Position(), false);
  EXPECT_EQ(flying->scaler->Object().LocalScale(), piece->scaler->Object().LocalScale())
      << "it flies as large as it lies there";
  flying->Object().Destroy();
  piece->Object().Destroy();

  // ---- What explains something
  auto* tip = Make<CustomTooltip>("kit/tooltip", &sign->Object());
  Step();
  Watch("a tooltip opens", [&] { tip->Open(); });
  Watch("it closes", [&] { tip->Close(); });
  Watch("it opens below", [&] { tip->Open(true); });
  Watch("it opens above, its arrow at the side", [&] { tip->Open(-120.0f); });
  // The canvas is 1080 wide, so with 0 in its middle the edge is at 540, just 40 units from the
  // sign's new place.
  sign->SetAnchoredPosition({500, 300});
  Watch("at the edge", [&] { tip->Close(), tip->Open(); });
  tip->Object().Destroy();
  Step();

  // ---- Tabs
  auto* tabs = Make<TabBar>("kit/tabs");
  Step();
  Watch("a tab opens", [tabs] { tabs->Show(0); });
  Watch("one, and another one at once", [tabs] { tabs->Show(4), Step(4), tabs->Show(1); });
  Watch("the light between them", [tabs] { tabs->MoveLight(2.5f); }, 3);
  Watch("a tab is locked", [tabs] { tabs->Lock(2, true, 7); }, 3);
  // Locking and unlocking are both asked for twice, so the log also holds what a repeated call
  // does.
  Watch("it is locked still", [tabs] { tabs->Lock(2, true, 7); }, 3);
  Watch("its lock springs", [tabs] { tabs->Lock(2, false); });
  Watch("it has none any more", [tabs] { tabs->Lock(2, false); }, 3);
  tabs->Object().Destroy();
  Step();

  // ---- Flights
  Rect* counter = Box("counter", {300, 800}, {100, 100});
  Rect* from = Box("from", {-100, -300}, {100, 100});
  auto* handler = Box("flow", {0, 0}, {1080, 1920})->Object().Add<OrvellFlowHandler>();
  using enum ItemType;
  for (const ItemType each : {Gold, MetaChest, Xp, Material}) {
    handler->places.Add({.type = each, .target = &counter->Object()});
  }
  // `felt` takes these signals too, under names of their own, so the log shows "felt a new amount"
  // with the number of changes besides the haptics.
  OrvellFlowHandler::OnAmountChanged->Add({}, [this] { felt["a new amount"]++; });
  OrvellFlowHandler::OnProgressXp->Add({}, [this](ProgressXpType type, double) { felt[EnumName(type)]++; });
  const auto fly = [&](float amount, const ItemPtr& item) { handler->SpawnOrvellFlow(amount, &from->Object(), item); };
  const auto some = [](ItemType type) { return Item::CreateItemFromType(type, false); };
  Watch("gold", [&] { fly(1234, some(Gold)); }, 12, 0.2);
  for (const float side : {-500.0f, 500.0f}) {  // thrown towards the middle
    from->SetAnchoredPosition({side, -300});
    Watch(fmt::format("gold from {}", side), [&] { fly(70, some(Gold)); }, 8, 0.2);
  }
  from->SetAnchoredPosition({-100, -300});
  Watch("a blueprint", [&] { fly(2, some(Material)); }, 12, 0.2);
  Watch("a chest", [&] { fly(1, some(MetaChest)); }, 12, 0.2);
  Watch("progress", [&] { fly(7, std::make_shared<::EventProgressXp>(7, ProgressXpType::weeklyXp)); }, 1);
  const auto leave = [&] {  // the page with the target is turned away, or gone
    // All of this runs inside the move, so the looks begin when the counter is already hidden, 0.6
    // seconds into the flight.
    fly(300, some(Gold));
    StepSeconds(0.6);
    counter->SetAnchoredPosition({-300, 800});
    counter->Object().SetActive(false);
  };
  Watch("gold whose place leaves", leave, 12, 0.2);
  counter->SetAnchoredPosition({300, 800});
  counter->Object().SetActive(true);
  Step(2);
  const auto vanish = [&] {
    handler->places.Add({.type = Rune, .target = &Box("purse", {300, 800}, {100, 100})->Object()});
    fly(30, some(Rune));
    StepSeconds(0.3);
    // The purse was added last, so it is the last place; its entry stays while its target is
    // destroyed.
    handler->places[handler->places.Count() - 1].target->Destroy();
  };
  Watch("runes whose purse is gone", vanish, 12, 0.2);
  // Twelve entries give the indices 0 to 11, so 9 has one as well.
  for (int i = 0; i < 12; i++) handler->features.Add({.picture = "emoji/gem-stone", .target = &counter->Object()});
  for (const int feature : {0, 1, 2, 3, 4, 5, 6, 9}) {
    Watch(fmt::format("feature {}", feature), [&] { handler->SpawnFlow(feature); }, 8, 0.25);
  }
  Watch("an offer", [&] { handler->SpawnOfferFlow(Assets::Load<Sprite>("emoji/coin"), &counter->Object()); }, 8, 0.25);

  // ---- Without a network
  Device::SetReachability(Reachability::None);
  const_cast<brennet::ServicesSettings&>(*brennet::ServicesSettings::Shipped()).cloudHost = "http://nowhere";
  auto* lost = Popups::Get<ConnectionLostPopup>("popups/connection-lost");
  // From here on Movable lists what belongs to the popup instead of what belongs to the canvas.
  watched = &lost->Object();
  Watch("no connection", [lost] { lost->Open(); }, 5, 0.2);
  Watch("he tries again", [lost] { lost->Retry(); }, 8, 0.25);
  // Six seconds pass in frames of 0.1 inside the move, and only then do the looks begin.
  Watch("he waits", [] { StepSeconds(6, 0.1); }, 8, 0.25);
  Watch("he gives up", [lost] { lost->Retry(), StepSeconds(1), lost->Close(); }, 5, 0.2);
  Watch("it opens once more", [lost] { lost->Open(); }, 12, 0.25);
  ExpectGolden("motion", told, 1);
}

}  // namespace
