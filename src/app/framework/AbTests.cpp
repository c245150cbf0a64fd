/*
 * Compares the tests named by the current rules with those stored at the last call, and reports
 * the difference to analytics. The new list then replaces the stored one, so a test that goes on
 * is not reported again.
 */
#include "app/framework/AbTests.h"

#include "base/settings/OrvellFramework.h"
#include "base/settings/SettingsTypes.h"
#include "engine/core/Guard.h"
#include "engine/data/Preferences.h"
#include "engine/data/ToJson.h"
#include "partners/analytics/OrvellAnalytics.h"

using engine::List;
using engine::Preferences;

namespace orvell {

namespace {

constexpr const char* kTests = "abTestDetailsSaveKeyBrennet";

List<ConfigDetails> LastTests() {
  List<ConfigDetails> last = List<ConfigDetails>::New();
  engine::Guarded(kTests, [&] {
    // Without a stored list the empty one stays, and every current test counts as started.
    if (const auto stored = engine::FromJsonText<List<ConfigDetails>>(Preferences::GetText(kTests))) last = stored;
  });
  return last;
}

// Takes the test out of the list; false when it wasn't there.
bool Remove(List<ConfigDetails>& tests, const ConfigDetails& test) {
  for (int i = 0; i < tests.Count(); i++) {
    if (tests[i].Key == test.Key && tests[i].Value == test.Value) return tests.RemoveAt(i), true;
  }
  return false;
}

}  // namespace

void TrackAbTests(std::vector<std::string> rules) {
  List<ConfigDetails> ended = LastTests(), tests = List<ConfigDetails>::New();
  for (const std::string& rule : rules) {
    const size_t dot = rule.find('.');
    if (dot == std::string::npos) continue;
    // "price.high.2" gives the key "price" and the value "high". Without a second dot the length
    // becomes huge, and substr stops at the end of the text.
    const ConfigDetails test{.Key = rule.substr(0, dot),
                             .Value = rule.substr(dot + 1, rule.find('.', dot + 1) - dot - 1)};
    // Remove also strikes the test from ended, so what is left there after the loop is over. A
    // changed variant counts as one end and one start.
    if (!Remove(ended, test)) OrvellAnalytics::ABTestStartBrennet(test.Key, test.Value);
    tests.Add(test);
  }
  OrvellFramework::SetUserProperty("HasBrennetABTest", tests.IsEmpty() ? 0 : 1);
  for (const ConfigDetails& test : ended) OrvellAnalytics::ABTestFinishBrennet(test.Key, test.Value);
  Preferences::SetText(kTests, engine::ToJson(tests).ToText());
}

}  // namespace orvell
