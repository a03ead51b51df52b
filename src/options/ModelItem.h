#pragma once

// A model and its items know each other, so both stand in one header.
#include "options/Model.h"
