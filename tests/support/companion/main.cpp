// The game with a hand on its mouse, which keeps clicking into the middle of a companion's window.
#include <SDL.h>

#include <cstdlib>
#include <thread>

#include "app/Program.h"

int main(int count, char** given) {
  std::thread([] {
    for (;; SDL_Delay(50))
      for (const Uint32 type : {SDL_MOUSEBUTTONDOWN, SDL_MOUSEBUTTONUP}) {
        SDL_Event click{.button = {.type = type, .button = SDL_BUTTON_LEFT, .x = 320, .y = 288}};
        if (SDL_WasInit(SDL_INIT_VIDEO)) SDL_PushEvent(&click);
      }
  }).detach();
  // A click at the very end would wait for ever for the events that are gone.
  std::_Exit(kirvane::runProgram({given + 1, given + count}));
}
