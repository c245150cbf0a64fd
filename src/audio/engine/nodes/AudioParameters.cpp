/*
 * Tabulates the default, identity, rule of combination and texts of each kind of parameter, and
 * turns the tables into one array indexed by ParameterKind. MakeAll fills the array, Fresh keeps
 * it for the rest of the run, and the constructor of AudioParameters copies it for each new set of
 * parameters. The two Of methods go back from a slot of the array to the table row, where the
 * limits of a slider stand. Record visits the same slots in a sample object and describes them as
 * fields with name, type and offset.
 */
#include "audio/engine/nodes/AudioParameters.h"

#include <limits>
#include <vector>

namespace quellon::audio {
namespace {

using enum ParameterKind;
using enum CombineRule;
using CurveType = engine::AudioSourceCurveType;
// Largest finite float, used where a range has no practical bound; -kMost is the lowest one,
// whereas numeric_limits<float>::min() is a tiny positive number. The width of a row such as
// {-kMost, kMost} overflows to infinity, so don't compute with maximum minus minimum there.
constexpr float kMost = std::numeric_limits<float>::max();

// Kind, default, identity, rule, name, help; then the absolute range, the common range and the step of sliders.
const FloatDefaults kFloats[] = {
    {{Volume, 1, 1, Multiply, "Volume",
      "Amplitude factor for playback volume. Values are combined with multiplication: A child with .5 value for Volume "
      "will halve the value inherited from the parent nodes."},
     {0, kMost},
     {0, 1}},
    {{Pitch, 1, 1, Multiply, "Pitch",
      "Pitch as playback speed factor. Values are combined with multiplication: A child with .5 value for Pitch will "
      "halve the playback speed and lower the pitch by on octave for all children."},
     {0, kMost},
     {0, 2}},
    {{PanStereo, 0, 0, Add, "Stereo Pan", "Pans the sound left or right from -1 to 1, and 0 in the middle."},
     {-1, 1},
     {-1, 1},
     0.01f},
    {{Probability, 1, 1, ChildOverrides, "Probability",
      "Probability of playback when audio event play action is posted for this node."},
     {0, 1},
     {0, 1},
     0.01f},
    {{ReverbZoneMix, 1, 1, Multiply, "Reverb Zone Mix", "How much of the sound goes to reverb zones."},
     {0, kMost},
     {0, 1},
     0.01f},
    {{DopplerLevel, 0, 1, Multiply, "Doppler Factor",
      "How much movement changes the pitch of the sound. 0 is not at all."},
     {0, kMost},
     {0, 10},
     0.01f},
    {{MinDistance, 1, 0, ChildOverrides, "Min Distance", "Closer than this the sound grows no louder."},
     {0, kMost},
     {0, 10},
     0.1f},
    {{MaxDistance, 500, 0, ChildOverrides, "Max Distance", "Farther away than this the sound grows no quieter."},
     {0, kMost},
     {1, 10000},
     1},
    {{SpatialBlend, 0, 1, Multiply, "Spatial Blend",
      "From 0, the same from everywhere, to 1, fully three-dimensional."},
     {0, 1},
     {0, 1},
     0.01f},
    {{Spread, 0, 0, ChildOverrides, "Spread",
      "Sets the spread angle (in degrees) of a 3d stereo or multichannel sound in speaker space."},
     {-kMost, kMost},
     {0, 360},
     0.1f},
    {{FadeIn, 0, 0, ChildOverrides, "Fade-In", "Seconds in which the volume rises when a clip starts."},
     {0, kMost},
     {0, 60},
     0.1f},
    {{FadeOut, 0, 0, ChildOverrides, "Fade-Out",
      "Seconds in which the volume falls when a clip is stopped before its end."},
     {0, kMost},
     {0, 60},
     0.1f},
    {{BeatsPerMinute, 120, 0, ChildOverrides, "Beats Per Minute",
      "Beats Per Minute for audio in this branch. Information useful for sound implementation. Currently has no "
      "runtime function."},
     {1, kMost},
     {10, 300},
     1},
    {{LowPassCutoff, 5000, 0, ChildOverrides, "Low-pass Cutoff",
      "What is above this frequency in hertz is dampened. Ranges from 0 to 22000. Default is 5000."},
     {0, 22000},
     {0, 22000}},
    {{LowPassResonanceQ, 1, 0, ChildOverrides, "Low-pass Resonance Q",
      "How much the low-pass filter stresses its cutoff frequency. Ranges from 1 to 10. Default is 1."},
     {1, 10},
     {1, 10}},
    {{HighPassCutoff, 5000, 0, ChildOverrides, "High-pass Cutoff",
      "What is below this frequency in hertz is dampened. Ranges from 10 to 22000. Default is 5000."},
     {10, 22000},
     {10, 22000}},
    {{HighPassResonanceQ, 1, 0, ChildOverrides, "High-pass Resonance Q",
      "How much the high-pass filter stresses its cutoff frequency. Ranges from 1 to 10. Default is 1."},
     {1, 10},
     {1, 10}},
    {{RandomWeight, 1, 1, DoNotCombine, "Random Weight",
      "Controls the probability of selection of this branch and its siblings when the parent node has Random or "
      "RandomAvoidRepeat Default Play Type. Higher value increases the likelihood of selection. Probability for this "
      "node and its subbranch to be triggered is determined by dividing RandomWeight in this node by the sum of "
      "weights among the siblings including this node."},
     {0, kMost},
     {0, 10},
     0.01f},
    {{EchoDecayRatio, 0.5f, 0, ChildOverrides, "Echo Decay",
      "How loud each repetition is, in parts of the one before. Ranges from 0 to 1. Default is 0.5."},
     {0, 1},
     {0, 1},
     0.001f},
    {{EchoDelay, 0.5f, 0, ChildOverrides, "Echo Delay",
      "Seconds between two repetitions. Ranges from 0.01 to 5. Default is 0.5."},
     {0.01f, 5},
     {0.01f, 5},
     0.001f},
    {{EchoDryMix, 1, 0, ChildOverrides, "Echo Dry Mix", "Volume of the sound itself beside its echo. Default is 1."},
     {0, kMost},
     {0, 1},
     0.01f},
    {{EchoWetMix, 1, 0, ChildOverrides, "Echo Wet Mix", "Volume of the echo. Default is 1."},
     {0, kMost},
     {0, 1},
     0.01f},
    {{DistortionLevel, 0.5f, 0, ChildOverrides, "Distortion Level",
      "How much the sound is distorted. Ranges from 0 to 1. Default is 0.5."},
     {0, 1},
     {0, 1},
     0.001f},
    {{ReverbDryLevel, 0, 0, ChildOverrides, "Reverb Dry Level",
      "ReverbFilter mix level of dry signal in output in mB. Ranges from -10000.0 to 0.0. Default is 0."},
     {-kMost, 0},
     {-10000, 0},
     1},
    {{ReverbRoom, 0, 0, ChildOverrides, "Reverb Room",
      "ReverbFilter room effect level at low frequencies in mB. Ranges from -10000.0 to 0.0. Default is 0."},
     {-kMost, 0},
     {-10000, 0},
     1},
    {{ReverbRoomHF, 0, 0, ChildOverrides, "Reverb Room HF",
      "ReverbFilter room effect level at high frequencies in mB. Ranges from -10000.0 to 0.0. Default is 0."},
     {-kMost, 0},
     {-10000, 0},
     1},
    {{ReverbRoomLF, 0, 0, ChildOverrides, "Reverb Room LF",
      "ReverbFilter room effect level at the lowest frequencies in mB. Ranges from -10000.0 to 0.0. Default is 0."},
     {-kMost, 0},
     {-10000, 0},
     1},
    {{ReverbDecayTime, 1, 0, ChildOverrides, "Reverb Decay Time",
      "ReverbFilter decay time at low frequencies in seconds. Ranges from 0.1 to 20.0. Default is 1."},
     {0, 20},
     {0.1f, 20},
     0.001f},
    {{ReverbDecayHFRatio, 0.5f, 0, ChildOverrides, "Reverb Decay HF Ratio",
      "ReverbFilter decay of high frequencies in parts of that of low ones. Ranges from 0.1 to 2.0. Default is 0.5."},
     {0, 2},
     {0.1f, 2},
     0.01f},
    {{ReverbReflectionsLevel, -10000, 0, ChildOverrides, "Reverb Reflections Level",
      "ReverbFilter early reflections level in mB. Ranges from -10000.0 to 1000.0. Default is -10000.0."},
     {-10000, 1000},
     {-10000, 1000},
     1},
    {{ReverbReflectionsDelay, 0, 0, ChildOverrides, "Reverb Reflections Delay",
      "ReverbFilter early reflections delay in seconds. Ranges from 0.0 to 0.3. Default is 0.0."},
     {0, 0.3f},
     {0, 0.3f},
     0.001f},
    {{ReverbLevel, 0, 0, ChildOverrides, "Reverb Level",
      "ReverbFilter late reverberation level in mB. Ranges from -10000.0 to 2000.0. Default is 0.0."},
     {-10000, 2000},
     {-10000, 2000},
     1},
    {{ReverbDelay, 0.04f, 0, ChildOverrides, "Reverb Delay",
      "ReverbFilter late reverberation delay in seconds. Ranges from 0.0 to 0.1. Default is 0.04."},
     {0, 0.1f},
     {0, 0.1f},
     0.001f},
    {{ReverbHFReference, 5000, 0, ChildOverrides, "Reverb HF Reference",
      "ReverbFilter high-frequency in Hz. Ranges from 1000.0 to 20000.0. Default is 5000.0."},
     {1000, 20000},
     {1000, 20000},
     1},
    {{ReverbLFReference, 250, 0, ChildOverrides, "Reverb LF Reference",
      "ReverbFilter low-frequency in Hz. Ranges from 20.0 to 1000.0. Default is 250.0."},
     {20, 1000},
     {20, 1000},
     1},
    {{ReverbDiffusion, 100, 0, ChildOverrides, "Reverb Diffusion",
      "ReverbFilter echo density in percent. Ranges from 0.0 to 100.0. Default is 100.0."},
     {0, 100},
     {0, 100},
     0.1f},
    {{ReverbDensity, 100, 0, ChildOverrides, "Reverb Density",
      "ReverbFilter modal density in percent. Ranges from 0.0 to 100.0. Default is 100.0."},
     {0, 100},
     {0, 100},
     0.1f},
    {{ChorusDryMix, 0.5f, 0, ChildOverrides, "Chorus Dry Mix",
      "Volume of the sound itself beside its chorus. Ranges from 0 to 1. Default is 0.5."},
     {0, 1},
     {0, 1},
     0.001f},
    {{ChorusWetMix1, 0.5f, 0, ChildOverrides, "Chorus Wet Mix 1",
      "Volume of the first voice of the chorus. Ranges from 0 to 1. Default is 0.5."},
     {0, 1},
     {0, 1},
     0.001f},
    {{ChorusWetMix2, 0.5f, 0, ChildOverrides, "Chorus Wet Mix 2",
      "Volume of the second voice of the chorus. Ranges from 0 to 1. Default is 0.5."},
     {0, 1},
     {0, 1},
     0.001f},
    {{ChorusWetMix3, 0.5f, 0, ChildOverrides, "Chorus Wet Mix 3",
      "Volume of the third voice of the chorus. Ranges from 0 to 1. Default is 0.5."},
     {0, 1},
     {0, 1},
     0.001f},
    {{ChorusDelay, 40, 0, ChildOverrides, "Chorus Delay",
      "Delay of the chorus in milliseconds. Ranges from 0.1 to 100. Default is 40."},
     {0, 100},
     {0.1f, 100},
     0.1f},
    {{ChorusRate, 0.8f, 0, ChildOverrides, "Chorus Rate",
      "How often a second the delay of the chorus swings, in hertz. Ranges from 0 to 20. Default is 0.8."},
     {0, 20},
     {0, 20},
     0.01f},
    {{ChorusDepth, 0.03f, 0, ChildOverrides, "Chorus Depth",
      "How far the delay of the chorus swings. Ranges from 0 to 1. Default is 0.03."},
     {0, 1},
     {0, 1},
     0.001f},
};

// Columns run as in kFloats, but default and identity are pairs: {1, 1} where values multiply and
// {0, 0} where they add. Both ends are equal, so a node that nobody edited has no spread to draw
// from: its volume is multiplied by 1 and its delay grows by 0. The common range may be far
// narrower than the absolute one, as with the cooldowns, whose common range ends at 120 while the
// absolute one goes up to kMost.
const RangeDefaults kRanges[] = {
    {{Delay,
      {0, 0},
      {0, 0},
      Add,
      "Delay",
      "Seconds to wait before the playback starts. Single value or a random range."},
     {0, kMost},
     {0, 10},
     0.1f},
    {{LeafNodeCooldown,
      {0, 0},
      {0, 0},
      Add,
      "Clip Cooldown",
      "Seconds to wait before the clip of the same leaf may play again. Single value or a random range."},
     {0, kMost},
     {0, 120},
     0.1f},
    {{VolumeRandomization,
      {1, 1},
      {1, 1},
      Multiply,
      "Volume Randomization",
      "Random change applied to playback instance Volume when the playback starts."},
     {0, kMost},
     {0, 2},
     0.01f},
    {{PitchRandomization,
      {1, 1},
      {1, 1},
      Multiply,
      "Pitch Randomization",
      "Random change applied to playback instance Pitch when the playback starts."},
     {0, kMost},
     {0, 2},
     0.01f},
    {{PanRandomization,
      {0, 0},
      {0, 0},
      ChildOverrides,
      "Pan Randomization",
      "Random value added to the Pan Stereo when the playback starts."},
     {-kMost, kMost},
     {-1, 1},
     0.01f},
    {{NodeActionCooldown,
      {0, 0},
      {0, 0},
      Add,
      "Action Cooldown",
      "Audio event action cooldown: Seconds to wait before another playback from the same NodeAction audio event is "
      "allowed. Single value or a random range. Used by default, but can be overridden by a NodeAction."},
     {0, kMost},
     {0, 120},
     0.1f},
};

// Plain DefaultValues rows, since a flag needs neither limits nor a step. LoopBranch is the only
// one that does not combine, because it speaks of the branch below the very node that carries it;
// the others pass down until a descendant sets its own value.
const DefaultValues<bool> kFlags[] = {
    {LoopClip, false, false, ChildOverrides, "Loop Clip", "The clip starts again when it comes to its end."},
    {BypassEffects, false, false, ChildOverrides, "Bypass Effects",
     "The sound goes past the effects of its source. Applies only while no output mixer group is set."},
    {BypassListenerEffects, false, false, ChildOverrides, "Bypass Listener Effects",
     "The sound goes past the effects of the listener."},
    {BypassReverbZones, false, false, ChildOverrides, "Bypass Reverb Zones", "The sound goes past reverb zones."},
    {Spatialize, false, false, ChildOverrides, "Spatialize", "The sound goes through the spatializer of the platform."},
    {LowPassFilter, false, false, ChildOverrides, "LowPassFilter", "Dampens what is above the low-pass cutoff."},
    {HighPassFilter, false, false, ChildOverrides, "High-pass Filter", "Dampens what is below the high-pass cutoff."},
    {Indestructible, false, false, ChildOverrides, "Indestructible",
     "Playback goes on when the followed scene object is destroyed: the sound may outlast it."},
    {LoopBranch, false, false, DoNotCombine, "Loop Branch",
     "If true then playback of this AudioNode branch restarts when all child branches have completed."},
    {SmoothFading, false, false, ChildOverrides, "Smooth Fading",
     "If SmoothFading is true then fades are applied in audio thread enabling smooth fades even when the game "
     "framerate is low. Use with CAUTION: Extensive use of SmoothFading may cause performance problems."},
    {EchoFilter, false, false, ChildOverrides, "Echo Filter", "Repeats the sound, each time quieter."},
    {DistortionFilter, false, false, ChildOverrides, "Distortion Filter", "Makes the sound rough."},
    {ReverbFilter, false, false, ChildOverrides, "Reverb Filter", "Puts the sound into a room."},
    {ChorusFilter, false, false, ChildOverrides, "Chorus Filter", "Adds three swaying voices to the sound."},
};

// For MaxActionInstances -1 means no limit, because every non-negative number is one: 0 is a limit
// of zero, not the lack of a limit. It is inherited, while MaxBranchInstances belongs to the node
// it is set on and therefore does not combine. These rows carry no ranges, so the 0 to 255 of
// Priority stands in its help text alone.
const DefaultValues<int> kNumbers[] = {
    {Priority, 0, 0, ChildOverrides, "Priority",
     "From 0, the most important, to 255: which sounds are heard when there are too many. Leave it alone unless a "
     "sound needs it."},
    {MaxActionInstances, -1, -1, ChildOverrides, "Max Action Instances",
     "A non-negative value limits playback in this node to that number of audio events. The value is inherited, unless "
     "overridden, in the descendant nodes. Limiting action is set by LimitMode."},
    {MaxBranchInstances, 1, 1, DoNotCombine, "Max Branch Instances",
     "If the value is set, limits playback to that number of active audio events in the branch starting from this "
     "node. "
     "Limiting action is set by LimitMode."},
};

// A node's name is its own, hence DoNotCombine, while soundbank and preset pass down: a soundbank
// named at the top serves the whole tree until a branch names another. Only the NodeName row gives
// the last member; the others leave it at its initial value.
const DefaultValues<std::string> kTexts[] = {
    {NodeName, "", "", DoNotCombine, "Node Name", "Name in the hierarchy, the same as that of the scene object.", true},
    {SoundbankName, "", "", ChildOverrides, "Soundbank Name",
     "Soundbank sets up default soundbank for its child nodes. Child nodes can override this so that the top level can "
     "set up the default soundbank for the whole project, and branches can have their own. The editor can fold out the "
     "list of overrides in the child nodes. When a new name is written a button appears that can be used to create the "
     "new soundbank. The same feature can be used to rename soundbanks audio clips are moved to the new one, but the "
     "empty soundbank left behind must be deleted manually."},
    {AudioClipPresetPath, "", "", ChildOverrides, "Clip Preset", "How the clips of this branch are prepared."},
};

// A single object and not an array, as just one kind has this type; MakeAll hands it to add
// directly. Default and identity come from the same empty braces, so they are alike.
const DefaultValues<AudioRolloff> kRolloff{RolloffMode,
                                           {},
                                           {},
                                           ChildOverrides,
                                           "Rolloff Mode",
                                           "Replaces the way in which the sound grows quieter with its distance."};

// Each row ties a parameter to the engine curve that it replaces, the extra member behind the
// inner braces. CurveType has to be spelled out there, because the plain names Spread,
// SpatialBlend and ReverbZoneMix already mean the float parameters through using enum. Unlike in
// the tables above, default and identity differ in these rows.
const AudioSourceCurveDefaults kCurves[] = {
    {{CustomReverbZoneMix,
      {true, {}},
      {},
      ChildOverrides,
      "Custom Reverb Zone Mix",
      "Replaces the Reverb Zone Mix by a curve over the distance."},
     CurveType::ReverbZoneMix},
    {{CustomSpatialBlend,
      {true, {}},
      {},
      ChildOverrides,
      "Custom Spatial Blend",
      "Replaces the Spatial Blend by a curve over the distance."},
     CurveType::SpatialBlend},
    {{CustomSpread,
      {true, {}},
      {},
      ChildOverrides,
      "Custom Spread",
      "Replaces the Spread by a curve over the distance."},
     CurveType::Spread},
};

// Null means that no group is set, which is also the condition under which BypassEffects applies.
// A child that names a group replaces the one of its parent.
const DefaultValues<MixerGroup> kGroup{
    OutputAudioMixerGroup, nullptr,       nullptr,
    ChildOverrides,        "Mixer Group", "The mixer group that the sound goes to. Optional."};

// Not the value that a NodeAction starts with: its InstanceLimitMode is initialized to
// DiscardOldest. The two are set apart from each other, so a change here leaves that one as it is.
const DefaultValues<audio::LimitMode> kLimitMode{
    DefaultLimitMode,
    LimitMode::DiscardNewest,
    LimitMode::DiscardNewest,
    ChildOverrides,
    "Default LimitMode",
    "Default instance limiting mode to use with new NodeAction audio events. Determines what audio playback to discard "
    "if maximum instance limit is reached."};

// Sorts the rows of all tables into slots by the number of their kind, so the order of rows and
// tables is free. A new kind needs one row in one table. A second row for the same kind would
// silently replace the first, and the kinds must run from 0 to kParameterKinds - 1 without gaps,
// since the index is not checked.
std::array<AnyParameter, kParameterKinds> MakeAll() {
  // Optional, so that a slot starts out empty and a kind without a row can be told from one that
  // has been filled.
  std::array<std::optional<AnyParameter>, kParameterKinds> made;
  // T is deduced from the DefaultValues base, so one lambda takes every table: a FloatDefaults row
  // arrives as DefaultValues<float>. It comes by reference and is not cut down to a copy, which
  // the casts in ParameterDefaults::Of depend on.
  const auto add = [&made]<class T>(const DefaultValues<T>& defaults) {
    made[static_cast<size_t>(defaults.Kind)] = AudioParameter<T>(defaults);
  };
  std::ranges::for_each(kFloats, add);
  std::ranges::for_each(kRanges, add);
  std::ranges::for_each(kFlags, add);
  std::ranges::for_each(kNumbers, add);
  std::ranges::for_each(kTexts, add);
  std::ranges::for_each(kCurves, add);
  add(kRolloff);
  add(kGroup);
  add(kLimitMode);
  // Unpacks the slots in the order of their index, 0, 1, 2 and so on, into an array that needs no
  // default constructor for its elements. For a kind that no table covers, value() throws
  // std::bad_optional_access, which shows at the first call of Fresh and not when compiling.
  return [&made]<size_t... Kind>(std::index_sequence<Kind...>) {
    return std::array{made[Kind].value()...};
  }(std::make_index_sequence<kParameterKinds>());
}

}  // namespace

// Built at the first call; threads that arrive meanwhile wait until it is complete. Callers get
// the one shared array as const, and whoever wants to change values works on a copy, as
// AudioParameters does.
const std::array<AnyParameter, kParameterKinds>& ParameterDefaults::Fresh() {
  static const std::array<AnyParameter, kParameterKinds> all = MakeAll();
  return all;
}

// Relies on FloatParameter having the same numbers as ParameterKind, since the number is used
// directly as the index. If the slot held another type, std::get would throw
// std::bad_variant_access.
const FloatDefaults& ParameterDefaults::Of(FloatParameter parameter) {
  const AnyParameter& fresh = Fresh()[static_cast<size_t>(parameter)];
  // The cast down is valid only because Defaults() leads back to the row in kFloats, and because
  // every float parameter comes from that table. A float row added as a bare DefaultValues<float>
  // would compile, yet reading its limits here would be undefined behavior.
  return static_cast<const FloatDefaults&>(std::get<AudioParameter<float>>(fresh).Defaults());
}
// Same way back as for floats, here to kRanges: each Range parameter has to be a RangeDefaults
// row.
const RangeDefaults& ParameterDefaults::Of(RangeParameter parameter) {
  const AnyParameter& fresh = Fresh()[static_cast<size_t>(parameter)];
  return static_cast<const RangeDefaults&>(std::get<AudioParameter<Range>>(fresh).Defaults());
}

// Describes the slots of the array as if they were named members, so that data can address a
// parameter by the name of its kind. The description holds for every object, because a slot has
// the same type in each of them. Code that puts another alternative of the variant into a slot
// breaks this rule.
const engine::RecordInfo& AudioParameters::Record() {
  static const engine::RecordInfo info = [] {
    // Needed to have live variants to visit and addresses to measure; only differences of
    // addresses outlive it.
    AudioParameters sample;
    std::vector<engine::FieldInfo> fields;
    for (const auto& [name, kind] : EnumInfoOf(ParameterKind()).Values()) {
      // T is the alternative that the slot holds, which gives the field its exact type. The name
      // is captured by an initializer because lambdas could not capture structured bindings before
      // C++20.
      std::visit(
          [&, &name = name]<class T>(T& parameter) {
            // The reference lasts only until the vector grows again, so the field must be
            // completed within this visit.
            engine::FieldInfo& field = fields.emplace_back();
            field.name = field.key = name.c_str();
            field.type = &engine::TypeOf<T>();
            // Distance in bytes from the start of the object to the parameter inside its variant.
            // If AnyParameter took 48 bytes, the slot of kind 2 would begin at 2 * 48 = 96, plus
            // whatever the variant puts before its value. Added to the address of any other
            // AudioParameters, it finds the same parameter there.
            field.offset = reinterpret_cast<char*>(&parameter) - reinterpret_cast<char*>(&sample);
            // Keys that older data uses for these parameters.
            if (name == "LoopClip") field.otherKeys = {"Loop"};
            // Compared with the enumerator's name as text: after renaming the enumerator the test
            // no longer matches, and the older key is lost without a compile error.
            if (name == "MaxBranchInstances") field.otherKeys = {"MaxNodeInstances"};
          },
          sample.Of(static_cast<ParameterKind>(kind)));
    }
    return engine::RecordInfo("AudioParameters", sizeof sample, nullptr, nullptr, 0, std::move(fields));
  }();
  return info;
}

}  // namespace quellon::audio
