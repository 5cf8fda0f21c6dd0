#include "ArchiveTool.h"

#include <iostream>
#include <vector>

int main(int argc, char** argv)
{
    return archivetool::run(std::vector<std::string>(argv + 1, argv + argc), std::cout, std::cerr);
}
