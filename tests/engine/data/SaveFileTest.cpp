#include <gtest/gtest.h>
#include <signal.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include "TestGame.h"
#include "engine/core/Log.h"
#include "engine/core/Static.h"
#include "engine/data/Files.h"
#include "engine/data/Gzip.h"
#include "engine/data/Preferences.h"
#include "engine/data/SaveFile.h"

namespace engine {
namespace {

class SaveFileTest : public TestGame {
 protected:
  std::string Path() const { return Folder() + "/game.save"; }
};

TEST_F(SaveFileTest, KeepsWhatNobodyWrote) {
  SaveFile file(Path());
  EXPECT_FALSE(file.Exists());
  file.Load();
  file.Write("gold", 5);
  file.Write("name", std::string("Ada"));
  file.Store();

  SaveFile other(Path());
  other.Load();
  other.Write("gold", 6);
  other.Store();

  file.Load();
  int gold = 0;
  std::string name;
  EXPECT_TRUE(file.Read("gold", gold) && file.Read("name", name));
  EXPECT_EQ(gold, 6);
  EXPECT_EQ(name, "Ada");
  EXPECT_FALSE(file.Read("gems", gold));
  EXPECT_THROW(file.Read("name", gold), JsonError);
}

TEST_F(SaveFileTest, TakesThePreviousOneForADamagedOneButNeverAnEmptyOne) {
  SaveFile file(Path());
  file.Load();
  file.Write("gold", 1);
  file.Store();
  const std::string damaged = Files::Read(Path())->substr(0, 20);
  Files::Write(Path(), damaged);
  EXPECT_THROW(file.Load(), Error);
  EXPECT_EQ(Files::Read(Path()), damaged);

  file.Write("gold", 2);
  Files::Delete(Path());
  file.Store();
  file.Write("gold", 3);
  file.Store();
  Files::Write(Path(), damaged);
  Log::Capture log;
  file.Load();
  int gold = 0;
  file.Read("gold", gold);
  EXPECT_EQ(gold, 2);
  EXPECT_TRUE(log.Contains("is damaged"));
  EXPECT_EQ(Files::Read(Path() + ".damaged"), damaged);
}

TEST_F(SaveFileTest, AWriterKilledAtAnyMomentLeavesAFileThatLoads) {
  const std::string ballast(200'000, 'x');
  SaveFile file(Path());
  file.Load();
  file.Write("count", 0);
  file.Store();
  int last = 0;
  for (int round = 0; round < 200; round++) {
    int toParent[2];
    ASSERT_EQ(pipe(toParent), 0);
    const pid_t child = fork();
    if (child == 0) {
      for (int i = last + 1;; i++) {
        file.Write("count", i);
        file.Write("ballast", ballast.substr(0, static_cast<size_t>(i * 7919 % 200'000)));
        file.Store();
        if (write(toParent[1], &i, sizeof(i)) != sizeof(i)) _exit(1);
      }
    }
    close(toParent[1]);
    usleep(static_cast<useconds_t>(500 + round * 37 % 9000));
    kill(child, SIGKILL);
    waitpid(child, nullptr, 0);
    int stored = last;  // the last save that the child knew to be complete
    while (read(toParent[0], &stored, sizeof(stored)) == sizeof(stored)) {
    }
    close(toParent[0]);

    SaveFile found(Path());
    found.Load();
    int count = -1;
    ASSERT_TRUE(found.Read("count", count));
    ASSERT_TRUE(count == stored || count == stored + 1) << count << " after " << stored;
    last = count;
  }
  EXPECT_GT(last, 0);  // some of them were saved
}

TEST_F(SaveFileTest, PreferencesOutliveTheProgram) {
  EXPECT_EQ(Preferences::GetInt("a/../b", 7), 7);
  Preferences::SetInt("a/../b", 3);
  Preferences::SetText("name", "Ünal");
  Preferences::Save();
  StaticBase::ResetAll();
  Files::SetPersistentFolder(Folder());
  EXPECT_EQ(Preferences::GetInt("a/../b"), 3);
  EXPECT_EQ(Preferences::GetText("name"), "Ünal");
  EXPECT_EQ(Preferences::GetInt("name", 9), 9);
  Preferences::Delete("name");
  EXPECT_FALSE(Preferences::Has("name"));
}

TEST(Files, KnowPlainNames) {
  for (const char* bad : {"", ".", "..", "a/b", "..\\b", "/etc"}) EXPECT_FALSE(Files::IsPlainName(bad)) << bad;
  EXPECT_TRUE(Files::IsPlainName("event_12.json"));
}

TEST(Gzip, ReadsBackAndNoticesDamage) {
  const std::string text(100'000, 'a'), packed = Compress(text);
  EXPECT_LT(packed.size(), 1000u);
  EXPECT_EQ(Decompress(packed), text);
  EXPECT_THROW(Decompress(packed.substr(0, packed.size() - 3)), Error);
  EXPECT_THROW(Decompress("nonsense"), Error);
}

}  // namespace
}  // namespace engine
