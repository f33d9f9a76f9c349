#pragma once

#include "frame/InterfacedObject.h"
#include "interfaces/transport/IHttpClient.h"

#include <vector>

class TCustomerReqHeader final : public TInterfacedObject, public ICustomerReqHeader {
public:
    struct Field {
        QString name;
        QString value;
        bool isFile = false;
    };

    QString Value(const QString &name) const override;
    void SetValue(const QString &name, const QString &value) override;
    void Clear() override { m_fields.clear(); }
    void Append(const QString &name, const QString &value) override { m_fields.push_back({name, value}); }
    void AppendFile(const QString &name, const QString &path) override { m_fields.push_back({name, path, true}); }

    const std::vector<Field> &Fields() const { return m_fields; }

private:
    std::vector<Field> m_fields;
};

class TCustomerResHeader final : public TInterfacedObject, public ICustomerResHeader {
public:
    QString Value(const QString &name) const override { return m_fields.value(name.toLower()); }
    void Clear() override;
    void SaveDataFile(const QString &path) override;

    void Fill(const QHash<QString, QString> &fields, const QByteArray &data);

private:
    QHash<QString, QString> m_fields; // names in small letters
    QByteArray m_data;
};
