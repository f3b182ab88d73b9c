// `./run --battle`: fights a record without a window, by the sheets of the packed game.
#pragma once

#include <string>

// Answers the report; writes the synchronisation summary if a file is named for it, and the view stream and
// text report if a folder is. A damaged record, a missing file and missing rows throw.
std::string FightRecord(const std::string& recordFile, const std::string& summaryFile,
                        const std::string& outFolder);
