#pragma once

#include "controls/Export.h"

#include <QString>

// The letters that a character's pinyin readings begin with, the usual reading's first: "dcs" for 单.
// "?" for what is no Chinese character.
CONTROLS_API QString CharInitials(QChar character);

// What a text is found by when people type pinyin initials: "zs" for 张三. Characters with several readings
// give every combination, separated by commas: "dw,cw,sw" for 单位. ASCII characters stand for themselves.
CONTROLS_API QString TextInitials(const QString &text);
