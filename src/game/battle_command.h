// `./run --battle`: fights a record without a window, by the sheets of the packed game.
#pragma once

#include <string>

// Returns the report; writes the synchronisation summary to `summaryFile`, and the view stream and text
// report into `outFolder`, unless empty. Throws for a damaged record, a missing file and missing rows.
std::string FightRecord(const std::string& recordFile, const std::string& summaryFile,
                        const std::string& outFolder);
