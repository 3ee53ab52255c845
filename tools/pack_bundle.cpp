// pack_bundle FOLDER > FILE: makes a bundle of a folder, see engine/content/Bundle.h.
#include <iostream>

#include "engine/content/Bundle.h"

int main(int count, char** arguments) {
  if (count != 2 || !std::filesystem::is_directory(arguments[1])) {
    std::cerr << "pack_bundle FOLDER > FILE\n";
    return 2;
  }
  std::cout << engine::Bundle::Pack(arguments[1]);
}
