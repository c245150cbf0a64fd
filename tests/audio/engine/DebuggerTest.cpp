/*
 * Tests what the audio debugger tells: values in words, colours, collected records and the window
 * itself. Words and colours are compared with short strings or with golden files. For the window,
 * a test builds a tree, posts events, opens the debugger and lets frames pass, then taps and reads
 * what was drawn. It reads either the text that ImGui logs to the clipboard or the letters found
 * in the drawn vertices.
 */
#include <imgui.h>

#include <set>

#include "AudioTest.h"
#include "Golden.h"
#include "audio/engine/debugger/AudioNodeGUI.h"
#include "audio/engine/debugger/Report.h"
#include "audio/engine/debugger/RuntimeDebugger.h"
#include "audio/engine/debugger/SummaryViewer.h"
#include "audio/engine/nodes/NodeMixer.h"
#include "audio/engine/playback/AudioEmitter.h"
#include "engine/core/Log.h"
#include "engine/debug/Overlay.h"
#include "engine/device/Device.h"
#include "engine/ui/Canvas.h"
#include "engine/world/Screen.h"

using namespace quellon::audio;

// Adds nothing to its base; it gives these tests a suite of their own, which the walking test
// extends.
class DebuggerTest : public AudioTest {};

TEST_F(DebuggerTest, ValuesAreReadInTheUnitsThatSomebodyWants) {
  using Volume = ControlModes::VolumeControlMode;
  using Pitch = ControlModes::PitchControlMode;
  const auto volume = [](float factor) { return Describer::GetStringForVolume(factor, Volume::GainInDecibels, true); };
  // Silence is put in words as minus infinity, while Core's own conversion gives the lowest finite
  // float.
  EXPECT_EQ(volume(0), "-inf dB");
  EXPECT_EQ(volume(1), "+0 dB");
  EXPECT_EQ(volume(0.5f), "-6 dB");
  EXPECT_EQ(Describer::GetStringForVolume(0.5f, Volume::GainFactor, true), "* 0.5");
  EXPECT_EQ(Describer::GetStringForPitch(2, Pitch::Semitones, true), "+12 semitones");
  // 12 * log2(1.0905) is about 1.5, so parts of a semitone are kept.
  EXPECT_EQ(Describer::GetStringForPitch(1.0905f, Pitch::Semitones, true), "+1.5 semitones");
  EXPECT_EQ(Describer::GetStringForPitch(2, Pitch::Cents, true), "+1200 cents");
  EXPECT_EQ(Describer::GetStringForPitch(2, Pitch::SpeedFactor, true), "*2");
  const ControlModes modes;
  // A range whose ends are equal reads as a single value; the next one, with different ends, shows
  // both.
  EXPECT_EQ(Describer::GetDescriptionForValue(modes, RangeParameter::VolumeRandomization, {1, 1}), "+0 dB");
  EXPECT_EQ(Describer::GetDescriptionForValue(modes, RangeParameter::Delay, {0.1f, 0.25f}), "0.1 ... 0.25");
  EXPECT_EQ(Describer::GetDescriptionForValue(modes, StringParameter::SoundbankName, ""), "null");
}

TEST_F(DebuggerTest, TellsWhereAValueComesFrom) {
  // The top's 0.5 passes through the empty middle node to the child. There 0.5 inherited, 0.5 of
  // its own and the modifier's 2 multiply to 0.5, which is -6 - 6 + 6 = -6 dB.
  Tree(R"({ "AudioNode": { "Volume": 0.5, "LoopClip": true }, "children": [ { "AudioNode": {}, "children": [
    { "name": "child", "AudioNode": { "Volume": 0.5, "ParameterModifiers": [{ "TriggerName": "rush", "InitialInputValue": 2 }] } } ] } ] })");
  AudioNode& child = Node("child");
  const auto told = [&child](auto parameter) {
    const std::string text = Describer::GetDescriptionBoxTextFor(child, {}, parameter);
    // Drops the first line. Without a line break, npos + 1 wraps round to 0 and the whole text is
    // kept.
    return text.substr(text.find('\n') + 1);
  };
  EXPECT_EQ(told(FloatParameter::Volume),
            "Inherited value: -6 dB\nValue from this node: -6 dB\nModified by \"rush\" change: +6 dB\n"
            "Combined value: -6 dB");
  // Muting comes after the first check, because it adds a line to the same description.
  NodeMixer::Mute(child);
  EXPECT_NE(told(FloatParameter::Volume).find("Modified to mute this branch change: -inf dB"), std::string::npos);
  EXPECT_EQ(told(BoolParameter::LoopClip), "Inherited value: Loop");
  // No node of this tree sets the parameter, so the default is named as its origin.
  EXPECT_EQ(told(IntParameter::MaxBranchInstances), "Default value: 1");
}

TEST_F(DebuggerTest, ColoursTellMutedAndSoloed) {
  const auto is = [](engine::Color color, float r, float g, float b) {
    EXPECT_NEAR(color.r, r, 1e-6f);
    EXPECT_NEAR(color.g, g, 1e-6f);
    EXPECT_NEAR(color.b, b, 1e-6f);
    EXPECT_NEAR(color.a, 1, 1e-6f);
  };
  // The flags stand in the order muted, soloed: this is a muted text, the next one a soloed
  // background.
  is(Palette::GetTextColor(Palette::Highlight::Neutral, true), 0.45f, 0.45f, 0.55f);
  is(Palette::GetBackgroundColor(Palette::Highlight::Neutral, false, true), 0.25f, 0.35f, 0.25f);
}

// golden/audio-descriptions.txt has how each parameter of a node is put in words: untouched, with a value of its own,
// and in the other units.
TEST_F(DebuggerTest, EachParameterIsPutInWords) {
  Tree(
      R"({ "AudioNode": { "Volume": 0.5, "Pitch": 2, "Delay": [0.5, 1] }, "children": [ { "AudioNode": {}, "children": [
    { "name": "child", "AudioNode": {} } ] } ] })");
  // The child sets nothing itself, so "untouched" shows what it inherits from the top or the
  // default.
  AudioNode& child = Node("child");
  ControlModes usual, other;
  other.pitch = other.pitchRandomization = ControlModes::PitchControlMode::Semitones;
  other.volume = other.volumeRandomization = ControlModes::VolumeControlMode::GainFactor;
  std::string told;
  const auto tell = [&told](const char* when, std::string text) {
    // Line breaks become "; ", so that each description takes one line of the golden file.
    for (size_t i = 0; (i = text.find('\n', i)) != std::string::npos;) text.replace(i, 1, "; ");
    told += fmt::format("  {}: {}\n", when, text);
  };
  // The type of the first argument picks the enum to walk through; its value is not used. All
  // parameters of that type get the same new value.
  const auto describe = [&]<class Parameter>(Parameter, const auto& value) {
    for (const auto& [name, kind] : EnumInfoOf(Parameter()).Values()) {
      const auto parameter = static_cast<Parameter>(kind);
      told += name + "\n";
      const auto& defaults = child.Of(parameter).Defaults();
      // Decided when compiling, since the defaults of some parameter types have no ranges to
      // print.
      if constexpr (requires { defaults.CommonRange; }) {
        const auto &all = defaults.AbsoluteRange, &common = defaults.CommonRange;
        told += fmt::format("  from {} to {}, usually to {} in steps of {}\n", all.LowerBound, all.UpperBound,
                            common.UpperBound, defaults.SnapSize);
      }
      // This has to come before the value is set, because the child keeps the value from then on.
      tell("untouched", Describer::GetDescriptionBoxTextFor(child, usual, parameter));
      child.SetParameterValueAndEnable(parameter, value, false);
      const auto changed = [&](const ControlModes& modes) {
        const std::string text = Describer::GetDescriptionBoxTextFor(child, modes, parameter);
        return text.substr(text.find('\n') + 1);
      };
      tell("changed", changed(usual));
      // The other units get a line just where they change the words, such as semitones for pitch.
      if (changed(other) != changed(usual)) tell("in other units", changed(other));
    }
  };
  describe(FloatParameter(), 0.75f);
  describe(RangeParameter(), Range(0.25f, 0.5f));
  describe(BoolParameter(), true);
  describe(IntParameter(), 7);
  describe(StringParameter(), "words");
  // These kinds hold enum values, which describe cannot set, so they are told untouched.
  for (const ParameterKind kind : {ParameterKind::RolloffMode, ParameterKind::CustomSpread,
                                   ParameterKind::OutputAudioMixerGroup, ParameterKind::DefaultLimitMode}) {
    told += engine::EnumName(kind) + "\n";
    tell("untouched", Describer::GetDescriptionBoxTextForEnumParameter(child, kind));
  }
  ExpectGolden("audio-descriptions", told, 0);
}

TEST_F(DebuggerTest, EachStateHasItsColours) {
  std::string told;
  const auto tell = [&told](const std::string& what, std::initializer_list<engine::Color> colors) {
    told += what;
    for (const auto& each : colors)
      told += fmt::format("  {:.2f} {:.2f} {:.2f} {:.0f}", each.r, each.g, each.b, each.a);
    told += "\n";
  };
  // The four pairings of muted and soloed, each with the ending that its lines get in the golden
  // file.
  for (const auto& [how, isMuted, isSoloed] :
       {std::tuple("", false, false), {", muted", true, false}, {", soloed", false, true}, {", both", true, true}}) {
    for (const auto& [name, value] : EnumInfoOf(Palette::Highlight()).Values()) {
      const auto colors = Palette::GetTextColors(static_cast<Palette::Highlight>(value), isMuted, isSoloed);
      tell(name + how, {colors.Text, colors.Background});
    }
    tell(std::string("symbols") + how,
         {Palette::GetSymbolColor(false, isMuted, isSoloed), Palette::GetSymbolColor(true, isMuted, isSoloed)});
  }
  for (const auto& [name, value] : EnumInfoOf(Palette::LoadType()).Values()) {
    const auto colors = Palette::GetWaveformColors(static_cast<Palette::LoadType>(value));
    tell(name, {colors.TextColor, colors.PlaybackMarkerColor, colors.WaveformColor, colors.BackgroundColor});
  }
  ExpectGolden("audio-colours", told, 0);
}

TEST_F(DebuggerTest, RecordsAreCopiedWithWhomTheyConcern) {
  // Clip "z" does not exist, so "hit" leads to an error. No node listens to "nobody", which gives
  // a warning.
  Tree(
      R"({ "children": [ { "name": "hit", "AudioNode": { "NodeActions": { "hit": "Play" }, "AudioClipKey": "z" } } ], "AudioNode": {} })");
  const engine::Log::Capture log;
  Core::PostEvent("nobody");
  Core::PostEvent("hit");
  const std::string errors = SummaryViewer::GetRecordsText(LogLevel::Error);
  EXPECT_TRUE(errors.starts_with("Errors ")) << errors;
  EXPECT_NE(errors.find("FailedToFindAudioContent: sum: 0 count: 1 affected nodes: 1 events: 1\n    Node: hit\t"),
            std::string::npos)
      << errors;
  EXPECT_NE(errors.find("    Event: hit\n"), std::string::npos) << errors;
  EXPECT_NE(SummaryViewer::GetRecordsText(LogLevel::Warning).find("    Event: nobody\n"), std::string::npos);

  // Without a level the errors and the warnings stand in one text, together with plain information
  // such as registered clips.
  const std::string all = SummaryViewer::GetRecordsText({});
  EXPECT_TRUE(all.starts_with("Raw Records View ")) << all;
  for (const char* each : {"    Event: hit\n", "    Event: nobody\n", "AudioClipRegistered: "}) {
    EXPECT_NE(all.find(each), std::string::npos) << each;
  }

  AudioNode& node = Node("hit");
  using Type = SummaryViewer::NodeMessageType;
  // Lines from the events above are already in the log, so the growth is measured from here.
  const size_t before = log.lines.size();
  for (int i = 0; i < 3; i++) SummaryViewer::StoreDebugInformationForNode(node, Type::MisplacedMasterCategory);
  EXPECT_EQ(log.lines.size(), before + 1) << "it is told once";
  SummaryViewer::StoreDebugInformationForNode(node, Type::CategoryOverride);
  // CategoryOverride does not count as a warning. With both messages stored the count is 1, and
  // taking away the other one brings it to 0.
  EXPECT_EQ(SummaryViewer::GetNodeMessageCountFor(SummaryViewer::InformationCategory::Warning), 1);
  SummaryViewer::RemoveDebugInformationFor(node, Type::MisplacedMasterCategory);
  EXPECT_EQ(SummaryViewer::GetNodeMessageCountFor(SummaryViewer::InformationCategory::Warning), 0);
  EXPECT_TRUE(SummaryViewer::IsThereDebugInformationFor(node, Type::CategoryOverride));
}

TEST_F(DebuggerTest, TheWindowOpensOverAllAndCloses) {
  Tree(R"({ "AudioNode": { "NodeActions": { "hit": "Play" }, "AudioClipKey": "a" } })");
  Core::PostEvent("hit");
  Core::ShowRuntimeDebugger();
  // Showing it again must not open a second window, for a single closing has to clear the screen
  // below.
  Core::ShowRuntimeDebugger();
  Step(2);
  EXPECT_TRUE(engine::Canvas::GraphicAt(engine::Screen::Size() * 0.5f));
  // Taps count y from the bottom, so this goes down from the top edge in steps of 16 pixels until
  // one of them closes the window. The test need not know where the button stands.
  for (float y = engine::Screen::Size().y; y > 0 && RuntimeDebugger::IsShown(); y -= 16) Tap({60, y});
  EXPECT_FALSE(RuntimeDebugger::IsShown());
  Step(2);
  EXPECT_FALSE(engine::Canvas::GraphicAt(engine::Screen::Size() * 0.5f));
}

TEST_F(DebuggerTest, TheWindowTellsAllAboutNodesClipsBanksAndRecords) {
  // The three children differ on purpose: "a" plays, "z" cannot be found, and "b" also listens to
  // an event that is not posted. "lost" is not posted either.
  AudioNode& top = Tree(R"({ "AudioNode": { "NodeActions": { "hit": "Play", "lost": "Play" } }, "children": [
      { "AudioNode": { "AudioClipKey": "a" } }, { "AudioNode": { "AudioClipKey": "z" } },
      { "AudioNode": { "AudioClipKey": "b", "NodeActions": { "later": "Play" } } } ] })");
  const engine::Log::Capture log;
  Core::PostEvent("hit");
  Core::PostEvent("nobody");
  Logger::LogInformation(InfoType::FailedToFindAudioClip, InfoString("a"), &top);
  SummaryViewer::StoreDebugInformationForNode(top, SummaryViewer::NodeMessageType::MisplacedMasterCategory);
  SummaryViewer::StoreDebugInformationForNode(top, SummaryViewer::NodeMessageType::CategoryOverride);
  // The callback runs with each drawing, so the clipboard follows the latest frame.
  engine::Overlay::OnDraw().Add({}, [] { ImGui::LogToClipboard(9); });  // copies the text of the next window
  Core::ShowRuntimeDebugger();
  Step(2);
  // The direction matters: a section that opens pushes down what lies below it, so the lines still
  // to be tapped keep their places.
  for (float y = 0; y < engine::Screen::Size().y * 0.9f; y += 37) Tap({20, y});  // unfolds it, from the last line up
  ExpectGolden("audio-debugger", ImGui::GetClipboardText(), 0);
  const auto isFound = [&top] {
    return SummaryViewer::IsThereDebugInformationFor(top, SummaryViewer::NodeMessageType::MisplacedMasterCategory);
  };
  // Stops as soon as a tap has removed the message, so that no further line is touched.
  for (float y = 0; y < engine::Screen::Size().y && isFound(); y += 8) Tap({20, y});  // each message has its own
  EXPECT_FALSE(isFound());
  // Looks for the button that shows and hides the nodes of a message.
  const auto names = [] { return std::string(ImGui::GetClipboardText()).find("Hide Affected") != std::string::npos; };
  engine::Vec2 button{0, engine::Screen::Size().y * 0.8f};
  for (; button.y > 0 && !names(); button.y -= 8) {
    // Each tap needs a frame before names() can see its effect in the clipboard.
    for (button.x = 300; button.x < engine::Screen::Size().x && !names(); button.x += 40) Tap(button), Step();
  }
  ASSERT_TRUE(names());
  const std::string all = ImGui::GetClipboardText();
  EXPECT_TRUE(all.find("    Node: ") != std::string::npos || all.find("    Event: ") != std::string::npos) << all;
  // Both loops move on once more after the tap that hit. A hit at (340, 400) leaves (380, 392),
  // and adding (-40, 8) leads back to the same button.
  button += engine::Vec2(-40, 8);
  Tap(button), Step();
  EXPECT_FALSE(names());
}

// The window as it is read: each piece of text with its place and colour. It is tapped where a word stands.
class DebuggerWalkTest : public DebuggerTest {
 protected:
  // The place where a run of letters begins, with y counted down from the top. "end" is where its
  // next letter would start if no space came between.
  struct Piece {
    float x = 0, y = 0, end = 0;
    ImU32 color = 0;
    std::string text;
  };

  // Which letter begins with this corner of a picture; what lies beyond the edge of the window may be cut off.
  static const ImFontGlyph* GlyphOf(const ImFont& font, const ImDrawVert* corner) {
    // ImGui writes a letter as top left, top right, bottom right, bottom left. The first two must
    // share their height in the texture, and the second and third their right edge. Filled shapes
    // take one point of the texture for all corners, so they fail the test for a positive size.
    const ImVec2 low = corner->uv, next = corner[1].uv, high = corner[2].uv;
    if (next.y != low.y || next.x != high.x || high.x <= low.x || high.y <= low.y) return nullptr;
    // The texture corner is compared exactly, since ImGui copies it unchanged from the glyph. A
    // letter that is cut on its left or top has another corner and is left out.
    const auto found = std::ranges::find_if(
        font.Glyphs, [&low](const ImFontGlyph& each) { return each.Visible && each.U0 == low.x && each.V0 == low.y; });
    return found == font.Glyphs.end() ? nullptr : found;
  }

  // Needs a finished frame, as it walks through ImGui's last draw data. It expects the text to be
  // in the first font.
  static std::vector<Piece> Read() {
    std::vector<Piece> pieces;
    const ImFont& font = *ImGui::GetIO().Fonts->Fonts[0];
    const ImDrawData& data = *ImGui::GetDrawData();
    for (int i = 0; i < data.CmdListsCount; i++) {
      const ImVector<ImDrawVert>& corners = data.CmdLists[i]->VtxBuffer;
      // Every vertex is tried as a first corner, because shapes with other numbers of vertices
      // stand between the letters.
      for (int j = 0; j + 2 < corners.Size; j++) {
        const ImFontGlyph* glyph = GlyphOf(font, &corners[j]);
        if (!glyph) continue;
        // Takes off the letter's own offset, which leaves the writing position. Otherwise a tall
        // and a low letter of one line would differ in y and be torn apart.
        const float x = corners[j].pos.x - glyph->X0, y = corners[j].pos.y - glyph->Y0;
        // A letter joins the last piece if line and colour agree and the gap is less than one and
        // a half of its widths. With an end of 100 and a width of 10, a letter at 110 goes on,
        // while one at 116 begins a new piece.
        const bool goesOn = !pieces.empty() && pieces.back().y == y && pieces.back().color == corners[j].col &&
                            x > pieces.back().end - 1 && x < pieces.back().end + 1.5f * glyph->AdvanceX;
        if (!goesOn) pieces.push_back({x, y, x, corners[j].col, ""});
        Piece& piece = pieces.back();
        // Spaces have no picture, so a gap of more than a pixel is what shows them.
        if (x > piece.end + 1) piece.text += ' ';
        piece.text += static_cast<char>(glyph->Codepoint);
        piece.end = x + glyph->AdvanceX;
      }
    }
    return pieces;
  }

  // Line by line: "20 #999 Close" is a white word, 20 pixels from the edge.
  static std::vector<std::string> Lines() {
    // The map sorts by height, so the lines come out from top to bottom. Pieces of the same height
    // are joined in the order in which they were drawn.
    std::map<float, std::string> lines;
    for (const Piece& each : Read()) {
      // Each channel becomes one digit: 1.0 gives 9, and 0.45 gives 4.
      const ImVec4 color = ImGui::ColorConvertU32ToFloat4(each.color);
      lines[each.y] +=
          fmt::format("  {:.0f} #{:.0f}{:.0f}{:.0f} {}", each.x, 9 * color.x, 9 * color.y, 9 * color.z, each.text);
    }
    std::vector<std::string> texts;
    for (const auto& [y, line] : lines) texts.push_back(line);
    return texts;
  }

  // Adds to the story what a deed changed: lines that went with "-", lines that came with "+". At
  // the first call nothing has been seen yet, so the whole window counts as new.
  void See(const std::string& deed) {
    Step(2);
    const std::vector<std::string> now = Lines();
    told += deed + "\n";
    const auto tell = [this](char sign, std::vector<std::string> some, const std::vector<std::string>& others) {
      for (const std::string& each : others) {
        const auto same = std::ranges::find(some, each);
        // Takes out one equal line and no more, so a line that stood twice and now stands once is
        // told as one loss.
        if (same != some.end()) some.erase(same);
      }
      for (const std::string& each : some) told += sign + each + "\n";
    };
    tell('-', seen, now), tell('+', now, seen);
    // Replaced after both comparisons, which need the former lines.
    seen = now;
  }

  // A section's arrow stands before its name.
  void Touch(const std::string& word, bool isSection) {
    // Kept in a variable, because "found" points into it until the end.
    const auto all = Read();
    const auto found = std::ranges::find_if(all, [&](const Piece& each) {  // long lines go on beyond the edge
      // A section's name may go on with a number, so its beginning is enough. A button's text may
      // be cut at the edge, so "Show Aff" still finds "Show Affected". Pieces of up to three
      // letters must match in full, or a stray "S" would do as well.
      return isSection              ? each.text.starts_with(word)
             : each.text.size() > 3 ? word.starts_with(each.text)
                                    : each.text == word;
    });
    ASSERT_NE(found, all.end()) << word;
    // Pieces count y from the top and taps from the bottom, so it is turned round. The tap lands
    // 13 pixels below the top of the line, on the arrow 25 pixels to the left or 5 pixels into the
    // word.
    Tap({found->x + (isSection ? -25 : 5), engine::Screen::Size().y - found->y - 13});
    See("taps " + found->text);
  }

  std::vector<std::string> seen;
  // The whole story of the deeds, which the test compares with its golden file.
  std::string told;
};

TEST_F(DebuggerWalkTest, EachTapShowsWhatItPromises) {
  AudioNode& top = Tree(R"({ "AudioNode": { "NodeActions": { "hit": "Play", "lost": "Play" } }, "children": [
      { "AudioNode": { "AudioClipKey": "a" } }, { "AudioNode": { "AudioClipKey": "z" } },
      { "name": "below", "AudioNode": { "AudioClipKey": "b", "NodeActions": { "later": "Play" } } } ] })");
  const engine::Log::Capture log;
  Core::PostEvent("hit");
  Core::PostEvent("nobody");
  Logger::LogInformation(InfoType::FailedToFindAudioClip, InfoString("a"), &Node("below"));
  SummaryViewer::StoreDebugInformationForNode(top, SummaryViewer::NodeMessageType::MisplacedMasterCategory);
  SummaryViewer::StoreDebugInformationForNode(top, SummaryViewer::NodeMessageType::CategoryOverride);
  Core::ShowRuntimeDebugger();
  See("opens");
  for (const char* each : {"All (", "Unused", "Used", "Failed (", "Playing (", "Soundbanks (", "Show active"}) {
    // The second tap folds up again what the first one opened, so the next name is looked for in a
    // short window.
    for (int i = 0; i < 2; i++) Touch(each, true);
  }
  Touch("AudioNodes (", true);
  Touch("-", false);
  Touch("AudioNodes (", true);
  for (const char* each : {"None", "Debug", "Error"}) Touch(each, false);
  for (const char* each : {"Errors", "Warnings", "Other"}) {
    // The section has to be open for its button to be found, and the button reads "Hide Affected"
    // only after "Show Affected" was tapped.
    Touch(each, true);
    Touch("Show Affected", false);
    Touch("Hide Affected", false);
    Touch(each, true);
  }
  for (const Piece& each : Read()) {
    // Once the text of the group "Other" has been copied, the remaining buttons are passed over.
    if (each.text != "copy" || engine::Device::CopiedText().starts_with("Other")) continue;
    Tap({each.x + 5, engine::Screen::Size().y - each.y - 13});
    told += "copies\n" + engine::Device::CopiedText() + "\n";
  }
  // Played while the window is open, so the golden file also shows how the lines change by
  // themselves.
  Core::PostEvent("hit");
  See("a sound plays");
  ExpectGolden("audio-debugger-taps", told, 0);
}

TEST_F(DebuggerTest, ASectionMayStandInAnother) {
  std::string copied;
  engine::Overlay::OnDraw().Add({}, [&copied] {
    ImGui::LogToClipboard(9);
    ImGui::Begin("sections");
    Report report;
    // The outer section is open and the inner one closed, which separates what the report keeps
    // from what the window shows.
    bool isOpen = true, isClosed = false;
    report.AddReportFoldout(isOpen, "outer", {});
    report.AddReportFoldout(isClosed, "inner", {});
    report.ShowLine("hidden");
    // Each section needs its own end. Without this one, "shown" would belong to the closed inner
    // section.
    report.EndReportFoldout();
    report.ShowLine("shown");
    report.EndReportFoldout();
    report.ShowLine("last");
    // The report is made anew in each frame, so its text is replaced here and not added to.
    copied = report.Text();
    ImGui::End();
  });
  Step(3);
  // The text for copying holds the folded line too, while the window's own log below lacks it.
  EXPECT_EQ(copied, "\nouter\n\ninner\nhidden\nshown\nlast\n");
  const std::string text = ImGui::GetClipboardText();
  EXPECT_EQ(text.find("hidden"), std::string::npos) << text;
  for (const char* each : {"outer", "inner", "shown", "last"}) EXPECT_NE(text.find(each), std::string::npos) << each;
}

TEST_F(DebuggerTest, ASectionOpensAndCloses) {
  bool isOpen = false;
  engine::Overlay::OnDraw().Add({}, [&isOpen] {
    // A fixed corner and no title bar put the section at the left edge, where x = 30 meets it.
    ImGui::SetNextWindowPos({0, 0});
    ImGui::Begin("sections", nullptr, ImGuiWindowFlags_NoTitleBar);
    // The caller keeps the state: it passes the present one in and takes the new one back.
    isOpen = ShowFoldout(isOpen, "section", {});
    ImGui::End();
  });
  Step(2);
  // y is lowered within the tap itself, so after the loop it still names the place that worked,
  // and the second tap can use it again.
  float y = engine::Screen::Size().y;
  while (!isOpen && y > 0) Tap({30, y -= 8}), Step();
  EXPECT_TRUE(isOpen);
  Tap({30, y}), Step();
  EXPECT_FALSE(isOpen);
}

TEST_F(DebuggerTest, EachButtonCopiesTheRecordsThatStandBelowIt) {
  Tree(R"({ "AudioNode": { "NodeActions": { "hit": "Play" }, "AudioClipKey": "z" } })");
  const engine::Log::Capture log;
  Core::PostEvent("nobody");
  Core::PostEvent("hit");
  std::set<std::string> copied;
  std::set<LogLevel> consoleLevels, messageLevels;
  for (float x = 20; x < engine::Screen::Size().x; x += 30) {
    for (float y = 8; y < engine::Screen::Size().y; y += 16) {
      // A tap of this sweep may also hit the button that closes the window, so it is opened again
      // before the next one.
      if (!RuntimeDebugger::IsShown()) Core::ShowRuntimeDebugger(), Step(2);
      Tap({x, y});
      // The first four letters tell the groups apart, such as "Erro" for "Errors".
      copied.insert(engine::Device::CopiedText().substr(0, 4));
      consoleLevels.insert(Core::LogLevelDeviceConsole());
      messageLevels.insert(Core::LogLevelAudioLog());
    }
  }
  for (const char* group : {"Erro", "Warn", "Info", "Othe"}) EXPECT_TRUE(copied.contains(group)) << group;
  // A set keeps each level once, so five means that five different levels were seen, however many
  // taps chose the same one.
  EXPECT_EQ(consoleLevels.size(), 5u) << "each has a button";
  EXPECT_EQ(messageLevels.size(), 5u);
}

TEST_F(DebuggerTest, ASoundThatWasTriedGoesWithItsEnd) {
  engine::SceneObject* const proxy = engine::SceneObject::Make("proxy");
  // A plain pointer could not be asked after the object is gone; this reference then turns false.
  const engine::Ref<engine::SceneObject> isThere = proxy;
  proxy->Add<AudioNodeDebugProxy>();
  AudioEmitter* const emitter = AudioEmitter::Create();
  emitter->Object().SetParent(proxy);
  emitter->IsIndestructible = true;
  // 24000 samples last half a second. The proxy is still there after 0.4 seconds and gone after
  // 0.8.
  emitter->Source().clip = std::make_shared<engine::AudioClip>("tone", std::vector<int16_t>(24000, 100));
  emitter->Play();
  StepSeconds(0.4);
  EXPECT_TRUE(isThere);
  StepSeconds(0.4);
  EXPECT_FALSE(isThere);
}
