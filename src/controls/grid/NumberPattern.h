#pragma once

#include <QString>

// Writes a number by a pattern such as "#,##0.00;-#,##0.00" (see TVSTFooterColumn). Quoted text stands as it is.
QString FormatNumber(const QString &pattern, double value);

// An amount as Money writes it, with its thousands apart: 12,345.00. Any other text stays.
QString GroupThousands(const QString &text);
