#pragma once

#include "jspp/interface.h"

/// The objects of named numbers, by the names under which the root object offers them.
std::map<std::string, opera::shared_ptr<jspp::interface>> makeEnumerations();
