#include "AudioTest.h"
#include "audio/engine/nodes/AudioNode.h"
#include "audio/engine/nodes/NodeMixer.h"
#include "audio/engine/nodes/RealtimeParameters.h"
#include "engine/data/Json.h"

using namespace quellon::audio;
using enum FloatParameter;

class AudioNodeTest : public AudioTest {
 protected:
  static AudioNode& Bare(const char* name, AudioNode* parent = nullptr) {
    return *engine::SceneObject::Make(name, parent ? &parent->Object() : nullptr)->Add<AudioNode>();
  }
};

TEST_F(AudioNodeTest, WhatNobodyEditedIsNeutral) {
  AudioNode& node = Bare("node");
  const std::pair<FloatParameter, float> values[] = {
      {Volume, 1},       {Pitch, 1},       {PanStereo, 0},     {Probability, 1}, {SpatialBlend, 0},
      {DopplerLevel, 0}, {MinDistance, 1}, {MaxDistance, 500}, {FadeIn, 0},      {ReverbDelay, 0.04f}};
  for (const auto& [parameter, value] : values) {
    EXPECT_EQ(node.GetCombinedValue(parameter), value) << engine::EnumName(parameter);
  }
  EXPECT_EQ(node.GetCombinedValue(IntParameter::MaxActionInstances), -1);
  EXPECT_EQ(node.GetCombinedValue(RangeParameter::VolumeRandomization), Range(1, 1));
  EXPECT_FALSE(node.GetCombinedValue(BoolParameter::LowPassFilter));
  EXPECT_EQ(node.GetCombinedValueForRolloffMode(), AudioRolloff());
  EXPECT_TRUE(node.GetCombinedValueForCustomCurve(engine::AudioSourceCurveType::Spread).Disabled);
  EXPECT_EQ(node.GetCombinedValueForOutputAudioMixerGroup(), nullptr);
}

// The help for sound designers must match the sliders and their effect.
TEST_F(AudioNodeTest, ParametersAreAsTheirHelpSays) {
  int told = 0;
  for (const auto& [name, kind] : EnumInfoOf(FloatParameter()).Values()) {
    const FloatDefaults& defaults = ParameterDefaults::Of(static_cast<FloatParameter>(kind));
    const Range &all = defaults.AbsoluteRange, &common = defaults.CommonRange;
    EXPECT_TRUE(all.LowerBound <= common.LowerBound && common.UpperBound <= all.UpperBound) << name;
    const std::string& help = defaults.Description;
    const size_t range = help.find("Ranges from "), usual = help.find("Default is ");
    if (usual != std::string::npos) EXPECT_FLOAT_EQ(std::stof(help.substr(usual + 11)), defaults.DefaultValue) << name;
    if (range == std::string::npos) continue;
    told++;
    EXPECT_FLOAT_EQ(std::stof(help.substr(range + 12)), common.LowerBound) << name;
    EXPECT_FLOAT_EQ(std::stof(help.substr(help.find(" to ", range) + 4)), common.UpperBound) << name;
  }
  EXPECT_GT(told, 20);
}

// A designer who moves a slider can get back to where it was.
TEST_F(AudioNodeTest, SlidersReachTheirEndsAndWhatIsUsual) {
  const auto expect = [](const std::string& name, const auto& defaults, std::initializer_list<float> values) {
    if (defaults.SnapSize == 0) return;
    for (const float each : values) {
      const float steps = (each - defaults.CommonRange.LowerBound) / defaults.SnapSize;
      EXPECT_NEAR(steps, std::round(steps), 0.01f) << name << " " << each;
    }
  };
  for (const auto& [name, kind] : EnumInfoOf(FloatParameter()).Values()) {
    const FloatDefaults& defaults = ParameterDefaults::Of(static_cast<FloatParameter>(kind));
    expect(name, defaults, {defaults.CommonRange.UpperBound, defaults.DefaultValue});
  }
  for (const auto& [name, kind] : EnumInfoOf(RangeParameter()).Values()) {
    const RangeDefaults& defaults = ParameterDefaults::Of(static_cast<RangeParameter>(kind));
    const Range& usual = defaults.DefaultValue;
    expect(name, defaults, {defaults.CommonRange.UpperBound, usual.LowerBound, usual.UpperBound});
  }
}

// Values set on a node and its parent, and the combined one.
TEST_F(AudioNodeTest, CombinesValuesByTheRuleOfTheirKind) {
  struct {
    FloatParameter parameter;
    std::optional<float> parent, own;
    bool isOverriding;
    float combined;
  } const cases[] = {
      {Volume, 0.5f, 0.5f, false, 0.25f},   {Pitch, 0.5f, 1.5f, false, 0.75f},
      {Pitch, 0.5f, 1.5f, true, 1.5f},      {Pitch, 0.5f, {}, true, 0.5f},  // no value: it can't override its parent
      {PanStereo, 0.8f, 0.7f, false, 1},    {Probability, 0.3f, 0.9f, false, 0.9f},
      {Probability, 0.3f, {}, false, 0.3f}, {SpatialBlend, 0.5f, {}, false, 0.5f},
      {RandomWeight, 5, {}, false, 1},      {LowPassCutoff, 100'000, {}, false, 22000},
      {Volume, {}, -1, false, 0},
  };
  for (const auto& each : cases) {
    AudioNode& parent = Bare("parent");
    AudioNode& node = Bare("node", &parent);
    if (each.parent) parent.SetParameterValueAndEnable(each.parameter, *each.parent, false);
    if (each.own) node.SetParameterValueAndEnable(each.parameter, *each.own, false);
    node.SetOverriddenByNode(each.parameter, each.isOverriding);
    EXPECT_FLOAT_EQ(node.GetCombinedValue(each.parameter), each.combined)
        << engine::EnumName(each.parameter) << " " << each.own.value_or(-2);
  }
  AudioNode& parent = Bare("parent");
  AudioNode& node = Bare("node", &parent);
  parent.SetParameterValueAndEnable(RangeParameter::Delay, Range(1, 0.5f), false);
  node.SetParameterValueAndEnable(RangeParameter::Delay, Range(0, 2), false);
  EXPECT_EQ(node.GetCombinedValue(RangeParameter::Delay), Range(0.5f, 3));
}

TEST_F(AudioNodeTest, ReadsItsParametersFromDataAndForgetsWhatPlayMadeOfThem) {
  AudioNode& top = Tree(R"({ "AudioNode": { "Volume": 0.6, "Delay": 0.5, "Loop": true, "MaxBranchInstances": 3,
      "PitchRandomization": [0.9, 1.1], "CustomSpread": { "CustomCurve": { "keys": [{ "value": 9 }] } },
      "DefaultLimitMode": "DiscardOldest", "NodeActions": { "play": "PlayRandom", "go": { "FadeOverride": true } } } })");
  EXPECT_EQ(top.GetNodeName(), "tree");
  EXPECT_TRUE(top.GetParameterEnabled(Volume));
  EXPECT_FALSE(top.GetParameterEnabled(Pitch));
  EXPECT_EQ(top.GetCombinedValue(RangeParameter::Delay), Range(0.5f, 0.5f));
  EXPECT_EQ(top.GetCombinedValue(RangeParameter::PitchRandomization), Range(0.9f, 1.1f));
  EXPECT_TRUE(top.GetCombinedValue(BoolParameter::LoopClip));
  EXPECT_EQ(top.GetCombinedValue(IntParameter::MaxBranchInstances), 3);
  EXPECT_FALSE(top.GetCombinedValueForCustomCurve(engine::AudioSourceCurveType::Spread).Disabled);
  EXPECT_EQ(top.AddNewNodeAction().InstanceLimitMode, LimitMode::DiscardOldest);
  ASSERT_EQ(top.GetNodeActions().Count(), 3);
  EXPECT_EQ(top.GetNodeActions()[0]->ExecutedAction, NodeAction::ActionType::PlayRandom);
  EXPECT_TRUE(top.GetNodeActions()[1]->FadeOverride);

  top.SetParameterValueAndEnable(Volume, 0.2f, true);
  top.SetParameterValueAndEnable(Pitch, 0.2f, true);
  EXPECT_FALSE(top.Of(Volume).SetValue(0.2f, false));  // false: doesn't change sounds that play
  top.SetParameterValueAndEnable(Volume, 0.7f, true);
  auto& copy = *top.Object().Copy()->Get<AudioNode>();
  EXPECT_EQ(copy.GetCombinedValue(Volume), 0.2f);
  EXPECT_EQ(copy.GetCombinedValue(Pitch), 1);
}

TEST_F(AudioNodeTest, KnowsWhoAnswersAnEvent) {
  Tree(R"({ "children": [
    { "name": "one", "AudioNode": { "NodeActions": { "hit": "Play" }, "AudioClipKey": "a", "SoundbankName": "Other" } },
    { "name": "two", "AudioNode": { "NodeActions": { "hit": "Stop" } } },
    { "name": "off", "active": false, "AudioNode": { "NodeActions": { "hit": "Play" } } } ], "AudioNode": {} })");
  EXPECT_EQ(AudioNode::UpdatedHierarchySize(), 3);
  EXPECT_EQ(AudioNode::GetNodesForEventName("hit"), (std::vector{&Node("one"), &Node("two")}));
  EXPECT_EQ(AudioNode::GetNodeActionsForAudioEvent("Hit"), nullptr);
  EXPECT_EQ(AudioNode::GetAudioContentSoundbankName("a"), "Other");
  EXPECT_EQ(AudioNode::GetNodeForAudioClipIfOneExists("a"), &Node("one"));
  EXPECT_EQ(Core::GetSoundbankNamesForEvent("hit"), (std::vector<std::string>{"Other", "Test"}));
  Node("one").SetParameterValueAndEnable(StringParameter::SoundbankName, "Third", false);
  AudioNode::UpdateHierarchy(&wrapper->Object());
  EXPECT_EQ(AudioNode::GetAudioContentSoundbankName("a"), "Third");

  Node("one").RenameNodeAction(*Node("one").GetNodeActions()[0], "blow");
  EXPECT_EQ(AudioNode::GetNodesForEventName("hit"), std::vector{&Node("two")});
  EXPECT_EQ(AudioNode::GetNodesForEventName("blow"), std::vector{&Node("one")});
  Node("two").Object().Destroy();
  Step();
  ASSERT_NE(AudioNode::GetNodeActionsForAudioEvent("hit"), nullptr);
  EXPECT_TRUE(AudioNode::GetNodeActionsForAudioEvent("hit")->empty());
}

// By such scores tools find in a new version of a tree what was changed in the old one.
TEST_F(AudioNodeTest, AnActionIsKnownAgainInAnotherVersionOfItsTree) {
  const char* const version =
      R"({ "AudioNode": { "NodeActions": [ { "EventName": "hit" }, { "EventName": "hit" },
      { "EventName": "hit", "ExecutedAction": "Stop" }, { "EventName": "blow" } ] } })";
  const NodeActionList before = Tree(version).GetNodeActions(), after = Tree(version).GetNodeActions();
  std::string scores;
  for (const auto& each : after) scores += std::to_string(NodeAction::GetMatchScore(*before[1], *each));
  EXPECT_EQ(scores, "1300");
}

class ModifierTest : public AudioTest {
 protected:
  AudioNode& top = Tree(R"({ "AudioNode": { "Volume": 0.8, "ParameterModifiers": [
    { "TriggerName": "rush", "InitialInputValue": 1 },
    { "TriggerName": "danger", "ParameterToModify": "Pitch", "Modification": "ResponseCurve", "InitialInputValue": 0,
      "ResponseCurve": { "keys": [{ "time": 0, "value": 1, "out": 2 }, { "time": 1, "value": 3, "in": 2 }] } },
    { "TriggerName": "Meta_Core", "InitialInputValue": 1, "Modification": "StateSwitch",
      "SwitchStates": { "Core": 0.5, "Meta": 1 } } ] } })");
};

TEST_F(ModifierTest, InputsGlideToWhereTheyAreSet) {
  EXPECT_FLOAT_EQ(top.GetCombinedValue(Volume), 0.8f);
  Core::SetRealtimeParameterInput("rush", 0.5f);
  EXPECT_FLOAT_EQ(top.GetCombinedValue(Volume), 0.4f);
  Core::SetRealtimeParameterInput("rush", 1, 2);
  StepSeconds(1);
  EXPECT_NEAR(top.GetCombinedValue(Volume), 0.6f, 0.01f);
  Core::SetRealtimeParameterInput("rush", 0, 1);  // starts from the present value
  StepSeconds(0.5);
  EXPECT_NEAR(top.GetCombinedValue(Volume), 0.3f, 0.01f);
  StepSeconds(0.6);
  EXPECT_EQ(top.GetCombinedValue(Volume), 0);

  Core::SetRealtimeParameterInput("danger", 0.5f);
  EXPECT_FLOAT_EQ(top.GetCombinedValue(Pitch), 2);
}

TEST_F(ModifierTest, StatesThatAreMissingChangeNothing) {
  engine::Log::Capture log;
  Core::SetRealtimeState("Meta_Core", "Core");
  Core::SetRealtimeState("Meta_Core", "Nowhere");
  Core::SetRealtimeState("Weather", "Rain");
  Core::SetRealtimeParameterInput("wind", 1);
  EXPECT_FLOAT_EQ(top.GetCombinedValue(Volume), 0.4f);
  ASSERT_EQ(log.lines.size(), 2u);
  EXPECT_TRUE(log.Contains("AudioNode tree ParameterModifier for switch Volume lacks a value for state Nowhere"));
  EXPECT_TRUE(log.Contains("Realtime Parameter not found for trigger name \"wind\""));
}

TEST_F(ModifierTest, AreReadAsTheyAreWritten) {
  engine::Json json;
  engine::WriteJson(top, json);
  AudioNode& other = *engine::SceneObject::Make("other")->Add<AudioNode>();
  engine::ReadJson(json, other);
  ASSERT_EQ(other.GetParameterModifiers().Count(), 3);
  EXPECT_EQ(other.GetParameterModifiers()[2]->GetStateSwitchValue("Core"), 0.5f);
  EXPECT_EQ(other.GetCombinedValue(Volume), 0.8f);
  EXPECT_FALSE(other.GetParameterEnabled(PanStereo));
}

TEST_F(ModifierTest, ACopyCanBeChangedWithoutTheFirst) {
  const std::string before = engine::ToJson(top).ToText();
  for (const auto& each : top.GetParameterModifiers()) {
    const auto copy = each->Clone();
    if (auto keys = copy->ResponseCurve().keys) keys.Clear();
    if (auto states = copy->SwitchStates()) states.Clear();
  }
  EXPECT_EQ(engine::ToJson(top).ToText(), before);
}

TEST_F(ModifierTest, GoneOnesLeaveTheDesignersValue) {
  Core::SetRealtimeParameterInput("rush", 0.5f);
  for (const auto& each : top.GetParameterModifiers().Copy()) RealtimeParameters::RemoveParameterModifier(top, each);
  EXPECT_FLOAT_EQ(top.GetCombinedValue(Volume), 0.8f);
  engine::Log::Capture log;
  Core::SetRealtimeParameterInput("rush", 0.1f);
  EXPECT_FLOAT_EQ(top.GetCombinedValue(Volume), 0.8f);
}

TEST_F(ModifierTest, OneThatGoesLeavesTheOthersTheirInput) {
  AudioNode& other = *engine::SceneObject::Make("other")->Add<AudioNode>();
  const auto copy = RealtimeParameters::AddParameterModifierCopy(other, *top.GetParameterModifiers()[0]);
  RealtimeParameters::RemoveParameterModifier(other, copy);
  Core::SetRealtimeParameterInput("rush", 0.5f);
  EXPECT_FLOAT_EQ(top.GetCombinedValue(Volume), 0.4f);
  EXPECT_EQ(RealtimeParameters::GetModifiersWithTriggerName("rush")->size(), 1u);
}

TEST_F(AudioNodeTest, SoloMutesAllOthersAndLiftsMutesOnItsWay) {
  AudioNode& top = Tree(R"({ "AudioNode": {}, "children": [
    { "name": "music", "AudioNode": {}, "children": [{ "name": "menu", "AudioNode": {} }, { "name": "run", "AudioNode": {} }] },
    { "name": "effects", "AudioNode": {} } ] })");
  const auto volumes = [&] {
    std::vector<float> all;
    for (const char* name : {"menu", "run", "effects"}) all.push_back(Node(name).GetCombinedValue(Volume));
    return all;
  };
  NodeMixer::Mute(Node("music"));
  EXPECT_EQ(volumes(), (std::vector<float>{0, 0, 1}));
  NodeMixer::Solo(Node("menu"));
  EXPECT_EQ(volumes(), (std::vector<float>{1, 0, 0}));
  EXPECT_EQ(NodeMixer::GetMixingStatusText(), "NodeMixer: 1 change (solo)");
  NodeMixer::Solo(Node("run"));  // ends the solo of the other node
  EXPECT_EQ(volumes(), (std::vector<float>{0, 1, 0}));
  NodeMixer::Solo(Node("menu"));
  NodeMixer::Mute(Node("effects"));
  EXPECT_EQ(NodeMixer::GetMixingStatusText(), "NodeMixer: 2 changes (solo, mute)");
  NodeMixer::Mute(Node("music"));  // mutes the soloed node, too, which ends its solo
  EXPECT_EQ(NodeMixer::GetSoloedAudioNode(), nullptr);
  EXPECT_EQ(volumes(), (std::vector<float>{0, 0, 0}));
  NodeMixer::DiscardChanges();
  EXPECT_EQ(volumes(), (std::vector<float>{1, 1, 1}));
  EXPECT_FALSE(NodeMixer::IsMixingChanged());
  EXPECT_TRUE(top.GetParameterModifiers().IsEmpty());
}

TEST_F(ModifierTest, ParametersArePastedWithTheirModifiers) {
  AudioNode& other = *engine::SceneObject::Make("other")->Add<AudioNode>();
  for (int i = 0; i < 2; i++)
    RealtimeParameters::AddParameterModifier(other, Volume, ParameterModifier::Origin::Editor);
  top.SetParameterValueAndEnable(Volume, 0.3f, false);
  const NodeParameter copy = top.GetNodeParameter(ParameterKind::Volume).GetCopy(top);
  other.GetNodeParameter(ParameterKind::Volume).Paste(other, copy);
  EXPECT_TRUE(other.GetParameterEnabled(Volume));
  EXPECT_FLOAT_EQ(other.GetCombinedValue(Volume), 0.3f);
  ASSERT_EQ(other.GetParameterModifiers().Count(), 2);
  EXPECT_EQ(other.GetParameterModifiers()[0]->TriggerName(), "rush");
  other.SetParameterValueAndEnable(PanStereo, 0.5f, false);  // the source leaves this parameter to its parents
  other.GetNodeParameter(ParameterKind::PanStereo)
      .Paste(other, top.GetNodeParameter(ParameterKind::PanStereo).GetCopy(top));
  EXPECT_FALSE(other.GetParameterEnabled(PanStereo));
  other.GetNodeParameter(ParameterKind::LoopClip).Paste(other, copy);  // no flag: nothing is pasted
  EXPECT_FALSE(other.GetParameterEnabled(BoolParameter::LoopClip));
  // A node's combined values can be copied to another node.
  top.SetParameterValueAndEnable(Pitch, 0.5f, false);
  AudioNode& below = *engine::SceneObject::Make("below", &top.Object())->Add<AudioNode>();
  EXPECT_FALSE(below.GetParameterEnabled(Pitch));
  other.GetNodeParameter(ParameterKind::Pitch)
      .Paste(other, below.GetNodeParameter(ParameterKind::Pitch).GetCombinedCopy(below));
  EXPECT_TRUE(other.GetParameterEnabled(Pitch));
  EXPECT_FLOAT_EQ(other.GetCombinedValue(Pitch), 0.5f);
}
