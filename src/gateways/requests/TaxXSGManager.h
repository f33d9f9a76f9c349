#pragma once

#include "DkdjService.h"

#include <QJsonArray>

struct IColumnInfos;
struct IColumnSetItems;
struct IErrorInfo;
struct IKRV_DeclareInfo;
struct IKRV_DeclareManager;
struct IProgressView;

// The monthly report of restricted shares for pages: rows, columns, declaration. It keeps nothing; all of it belongs to
// the managers.
class TTaxXSGManager final : public TDkdjBusinessBase {
    QString ClassName() const override { return QStringLiteral("TTaxXSGManager"); }
    bool Run(const QString &operation, const QJsonObject &data, QJsonObject &reply, int &result) override;

    // Rows: XSGRows.cpp
    int LoadStaticInfo(const QJsonObject &data, QJsonObject &reply);
    int LoadObjects(const QJsonObject &data, QJsonObject &reply);
    int SaveObjects(const QJsonObject &data, QJsonObject &reply);
    int DeleteObjects(const QJsonObject &data, QJsonObject &reply);
    int VerifyObject(const QJsonObject &data, QJsonObject &reply);
    int QueryNsrInfos(const QJsonObject &data, QJsonObject &reply);
    int ImportObjects(const QJsonObject &data, QJsonObject &reply);
    int ExportObjects(const QJsonObject &data, QJsonObject &reply);
    int ExportStandardExcel(const QJsonObject &data, QJsonObject &reply);
    int ExportHallExcel(const QJsonObject &data, QJsonObject &reply);
    int ModuleMC(const QJsonObject &data, QJsonObject &reply);
    int DownloadModule(const QJsonObject &data, QJsonObject &reply);

    // Columns and codes: XSGColumns.cpp
    int LoadColumns(const QJsonObject &data, QJsonObject &reply);
    int SaveColumns(const QJsonObject &data, QJsonObject &reply);
    int ResetColumns(const QJsonObject &data, QJsonObject &reply);
    int QueryPZB(const QJsonObject &data, QJsonObject &reply);

    // The declaration: XSGDeclaration.cpp
    int LoadDeclareList(const QJsonObject &data, QJsonObject &reply);
    template <auto Step>
    int RunStep(const QJsonObject &data, QJsonObject &reply);
    int InvalidDeclare(const QJsonObject &data, QJsonObject &reply);
    int IsInDeclareTime(const QJsonObject &data, QJsonObject &reply);
    int getDeclareConfirmationInfos(const QJsonObject &data, QJsonObject &reply);
    int sendConfirmationInvitation(const QJsonObject &data, QJsonObject &reply);
    int gotoPayTaxView(const QJsonObject &data, QJsonObject &reply);
};

// An operation's outcome: a text, or the report whose file it names.
QString GetErrorInfoText(const IErrorInfo *error);
QJsonObject DeclareErrorReply();
QJsonObject ManagerErrorReply();

// Adds the state of the month's declaration. What the user should read comes first; without a text of their own these
// are the persons who must still agree, then the manager's last answer.
void WriteStatusInfo(QJsonObject &data);
void WriteStatusInfoText(QJsonObject &data, const QString &text);
// Has the authority asked who must still agree. When it could not be, the reason is in reason.
bool RefreshConfirmations(QString &reason);

IProgressView *SharedProgress();
