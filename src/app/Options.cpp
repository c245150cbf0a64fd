#include "app/Options.h"

#include <cstdio>
#include <cstdlib>
#include <cstring>

namespace {

constexpr const char* kHelp = R"(Without options the game starts in a window.
  --check                  read all data without a window and tell every fault
  --replay FILE            play a recorded input file without a window and print a hash of the end state
  --record FILE            write the input of this game to a file
  --draw TEMPLATE PICTURE  draw a template off screen into a PNG file
  --over SCENE             behind that template, a moment into its play
  --size WIDTHxHEIGHT      of the window or picture
  --scene SCENE            begin there
  --frames N               end after so many frames
  --picture PICTURE        at the end draw what is to be seen into a PNG file
  --save FOLDER            keep saved games there
  --link ADDRESS           as if that link had started the game
  --log                    print every log line
  --cheats                 allow the debug panel, but not while recording
)";

}  // namespace

std::optional<Options> Options::Read(int count, char** arguments) {
  Options options;
  const char* home = std::getenv("HOME");
  const char* data = std::getenv("XDG_DATA_HOME");
  options.saveFolder =
      (data && *data ? std::string(data) : std::string(home ? home : ".") + "/.local/share") + "/grimwick";
  for (int i = 1; i < count; i++) {
    const std::string name = arguments[i];
    const int left = count - i - 1;
    const auto take = [&] { return std::string(arguments[++i]); };
    if (name == "--help") {
      std::printf("%s", kHelp);
      std::exit(0);
    } else if (name == "--check") {
      options.check = true;
    } else if (name == "--log") {
      options.log = true;
    } else if (name == "--cheats") {
      options.cheats = true;
    } else if (name == "--replay" && left >= 1) {
      options.replay = take();
    } else if (name == "--record" && left >= 1) {
      options.record = take();
    } else if (name == "--over" && left >= 1) {
      options.background = take();
    } else if (name == "--scene" && left >= 1) {
      options.scene = take();
    } else if (name == "--picture" && left >= 1) {
      options.picture = take();
    } else if (name == "--save" && left >= 1) {
      options.saveFolder = take();
    } else if (name == "--link" && left >= 1) {
      options.link = take();
    } else if (name == "--frames" && left >= 1) {
      options.frames = std::atoi(take().c_str());
    } else if (name == "--draw" && left >= 2) {
      options.drawTemplate = take();
      options.drawPicture = take();
    } else if (name == "--size" && left >= 1 &&
               std::sscanf(arguments[i + 1], "%dx%d", &options.width, &options.height) == 2 && options.width > 0 &&
               options.height > 0) {
      i++;
    } else {
      std::fprintf(stderr, "'%s' is not understood here.\n%s", name.c_str(), kHelp);
      return {};
    }
  }
  return options;
}
