#pragma once

#include "controls/Export.h"

#include <QString>

// Helps to choose the tax formula of a person without domicile. The kind is that of the income that asks: 1 for
// wages, 3 where only persons without domicile can have it. Gives the chosen formula's name, or nothing.
CONTROLS_API QString ShowFormulaWizard(int kind, bool isExecutive = false);
