// Makes a workbook of one or more readable texts:
//   makeworkbook <text>... <workbook.xls>

#include "TemplateText.h"

#include "frame/Error.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>

#include <cstdio>

int main(int count, char **arguments)
{
    QString file;
    try {
        if (count < 3)
            throw Error(QStringLiteral("makeworkbook <text>... <workbook.xls>"));
        TemplateText text;
        for (int i = 1; i < count - 1; ++i) {
            file = QString::fromLocal8Bit(arguments[i]) + ": ";
            QFile source(QString::fromLocal8Bit(arguments[i]));
            if (!source.open(QIODevice::ReadOnly))
                throw Error(source.errorString());
            text.Read(QString::fromUtf8(source.readAll()));
        }
        const QString target = QString::fromLocal8Bit(arguments[count - 1]);
        QDir().mkpath(QFileInfo(target).path());
        text.Result().Save(target);
        return 0;
    } catch (const std::exception &exception) {
        std::fprintf(stderr, "%s%s\n", file.toLocal8Bit().constData(), exception.what());
        return 1;
    }
}
