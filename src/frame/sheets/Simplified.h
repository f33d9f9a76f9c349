#pragma once

#include <QString>

// Headings from Hong Kong and Taiwan as they are written here: 應發工資 is 应发工资.
QString Simplified(QString text);
