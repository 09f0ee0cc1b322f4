/*
 * Passes the arguments after the program's name to runProgram.
 */
#include "app/Program.h"

int main(int count, char** given) {
  return kirvane::runProgram({given + (count > 0), given + count});
}
