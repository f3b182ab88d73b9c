#pragma once

#include "base/temporary_folder.h"
