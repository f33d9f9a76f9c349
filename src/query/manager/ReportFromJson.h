#pragma once

#include "frame/ErrorInfo.h"

#include <QJsonObject>

struct IProgressView;

// Writes the report of a declaration that was sent from elsewhere, from the tax authority's answer about it, and keeps
// it enciphered among the query files.
class TReportFileGeneratorFromJson {
public:
    // The declaration has BBLB, SDYF, SBLX, SBCS and SBLSH.
    bool GenerateQueryFile(const QJsonObject &declaration, const QJsonObject &details, IProgressView *progress);
    IErrorInfo *GetErrorInfo() const { return m_error.Get(); }

private:
    QString WriteReport(const QString &folder, const QJsonObject &declaration, const QJsonObject &details,
                        IProgressView *progress) const;

    const Ref<IErrorInfo> m_error = CreateErrorInfo();
};
