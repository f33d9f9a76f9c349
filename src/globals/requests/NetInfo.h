#pragma once

#include "frame/Items.h"
#include "interfaces/globals/INetInfo.h"
#include "interfaces/transport/IHttpClient.h"

class THttpHead final : public TInterfacedObject, public IHttpHead {
public:
    THttpHead();

    // clang-format off
#define TEXT_FIELD(name, ...)                                                \
private:                                                                     \
    QString m_##name{__VA_ARGS__};                                           \
public:                                                                      \
    QString name() const override { return m_##name; }                       \
    void Set##name(const QString &value) override { m_##name = value; }

    TEXT_FIELD(ACTION_CODE)
    TEXT_FIELD(CPBM)
    TEXT_FIELD(CREATE_DATE)
    TEXT_FIELD(DATA)
    TEXT_FIELD(HAS_BODY)
    TEXT_FIELD(IS_COMPRESS)
    TEXT_FIELD(IS_CRYPT)
    TEXT_FIELD(NEWSBMM)
    TEXT_FIELD(RESERVE)
    TEXT_FIELD(RESUME, QStringLiteral("0"))
    TEXT_FIELD(RESUME_BEGIN, QStringLiteral("0"))
    TEXT_FIELD(SBMM)
    TEXT_FIELD(SENDER)
    TEXT_FIELD(SJJMFS)
    TEXT_FIELD(WYSBH)
    TEXT_FIELD(XJHZBZ)
    TEXT_FIELD(ZIPFILENAME)
    TEXT_FIELD(ZYXX)
    TEXT_FIELD(ZZDJXH)
    TEXT_FIELD(SBPCH)
    TEXT_FIELD(SWJGDM)
    TEXT_FIELD(VERSION)
    TEXT_FIELD(DZBSZHH)
    TEXT_FIELD(CAXLH)
    TEXT_FIELD(ZFPCH)
    TEXT_FIELD(TAG)
    TEXT_FIELD(DJXHHZBZ)
    TEXT_FIELD(YBLSH)
    TEXT_FIELD(YBFK)
    TEXT_FIELD(JSONUrl)
    TEXT_FIELD(JSONUrlFK)
    TEXT_FIELD(SFPZ)
#undef TEXT_FIELD
    // clang-format on

    int YBFKSJ() const override
    {
        return m_ybfksj;
    }
    void SetYBFKSJ(int value) override
    {
        m_ybfksj = value;
    }
    int YBQQCS() const override
    {
        return m_ybqqcs;
    }
    void SetYBQQCS(int value) override
    {
        m_ybqqcs = value;
    }
    ICustomerReqHeader *GethttpHeader() const override
    {
        return m_httpHeader.Get();
    }
    bool EnabledCustomerHttpHeader() override;
    QString GetRZXXDYNR() const override;
    void SetRZXXDYNR(const QString &value) override;

private:
    int m_ybfksj = 0;
    int m_ybqqcs = 0;
    Ref<ICustomerReqHeader> m_httpHeader;
};

class TNetFileItem final : public TInterfacedObject, public INetFileItem {
public:
    QString FileName() const override { return m_fileName; }
    QString FilePath() const override { return m_filePath; }
    void SetFileName(const QString &value) override { m_fileName = value; }
    void SetFilePath(const QString &value) override { m_filePath = value; }

private:
    QString m_fileName;
    QString m_filePath;
};

class TNetFileItems final : public TItems, public INetFileItems {
public:
    INetFileItem *GetItem(int index) const override { return At<INetFileItem>(index); }
    int IndexOf(INetFileItem *item) const override;
    void Insert(int index, INetFileItem *item) override;
    int Remove(INetFileItem *item) override;
    Ref<INetFileItem> NewItem() override { return Ref<INetFileItem>(new TNetFileItem); }
};

// The JSON in a text is read when somebody asks for it first.
class JsonText {
public:
    void Set(const QString &text)
    {
        m_text = text;
        m_json.reset();
    }
    void Set(const QJsonDocument &json)
    {
        m_text = QString::fromUtf8(json.toJson(QJsonDocument::Compact));
        m_json = json;
    }
    const QString &Text() const { return m_text; }
    const QJsonDocument &Json() const
    {
        return m_json ? *m_json : m_json.emplace(QJsonDocument::fromJson(m_text.toUtf8()));
    }

private:
    QString m_text;
    mutable std::optional<QJsonDocument> m_json;
};

class TNetInfo final : public TInterfacedObject, public INetInfo {
public:
    TNetInfo();

    INetFileItems *Files() const override { return m_files.Get(); }
    IHttpHead *Head() const override { return m_head.Get(); }
    INetFileItems *ResponseFiles() const override { return m_responseFiles.Get(); }
    IHttpHead *ResponseHead() const override { return m_responseHead.Get(); }
    void SetFiles(INetFileItems *value) override { m_files = value; }
    void SetHead(IHttpHead *value) override { m_head = value; }
    void SetResponseFiles(INetFileItems *value) override { m_responseFiles = value; }
    void SetResponseHead(IHttpHead *value) override { m_responseHead = value; }
    QString ResponseText() const override { return m_response.Text(); }
    void SetResponseText(const QString &value) override { m_response.Set(value); }
    QString RequestText() const override { return m_request.Text(); }
    void SetRequestText(const QString &value) override { m_request.Set(value); }
    QJsonDocument ResponseJson() const override { return m_response.Json(); }
    QJsonDocument RequestJson() const override { return m_request.Json(); }
    void SetRequestJson(const QJsonDocument &value) override { m_request.Set(value); }
    QString ErrorCode() const override { return m_errorCode; }
    void SetErrorCode(const QString &value) override { m_errorCode = value; }
    QString ErrorMessage() const override { return m_errorMessage; }
    void SetErrorMessage(const QString &value) override { m_errorMessage = value; }
    QString ErrorReason() const override { return m_errorReason; }
    void SetErrorReason(const QString &value) override { m_errorReason = value; }
    QString Params() const override { return m_params; }
    void SetParams(const QString &value) override { m_params = value; }
    QString ExtraText() const override { return m_extraText; }
    void SetExtraText(const QString &value) override { m_extraText = value; }

private:
    Ref<IHttpHead> m_head;
    Ref<IHttpHead> m_responseHead;
    Ref<INetFileItems> m_files;
    Ref<INetFileItems> m_responseFiles;
    JsonText m_response;
    JsonText m_request;
    QString m_errorCode;
    QString m_errorMessage;
    QString m_errorReason;
    QString m_params;
    QString m_extraText;
};
