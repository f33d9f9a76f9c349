#pragma once

#include "income/Export.h"

#include <QString>

// Where a declaration's files are written: empty at first, gone at the end of the scope.
class INCOME_API WorkFolder {
public:
    explicit WorkFolder(const QString &name = QStringLiteral("declare"));
    ~WorkFolder();
    Q_DISABLE_COPY_MOVE(WorkFolder)

    const QString &Path() const { return m_path; } // ends with a slash

private:
    QString m_path;
};
