#pragma once

#include "controls/Export.h"

class QWidget;

// What the user has in front of him, and what a new window belongs to: the dialog or the page that he works with, never
// the progress of its work.
CONTROLS_API QWidget *FrontWindow();
