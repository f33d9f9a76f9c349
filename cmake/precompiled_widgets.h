#pragma once
#include "precompiled_core.h"
#include <QtGui/QtGui>
#include <QtWidgets/QtWidgets>
