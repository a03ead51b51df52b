#pragma once

#include "hv_utils/hvu_file.h"

using HVUtils::contentOf;
