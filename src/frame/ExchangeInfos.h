#pragma once

#include "BusinessObject.h"
#include "Value.h"
#include "interfaces/frame/IExportInfo.h"
#include "interfaces/frame/IImportInfo.h"
#include "interfaces/frame/IPrintInfo.h"

// The choices of export, import and print dialogs, on their way to who does the work.

class TExportInfo final : public TBusinessObject, public IExportInfo {
public:
    IItems *Data() const override { return m_data.Get(); }
    void SetData(IItems *value) override { m_data = value; }
    void Reset() override
    {
        m_FileName.clear();
        m_ReportCode.clear();
        m_ExportOption = 0;
        m_ExportKind = -1;
        if (m_data)
            m_data->Clear();
    }

    TELQUIN_VALUE(QString, FileName)
    TELQUIN_VALUE(int, ExportOption, 0)
    TELQUIN_VALUE(int, ExportKind, 0)
    TELQUIN_VALUE(QString, ReportCode)

private:
    Ref<IItems> m_data;
};

class TImportInfo final : public TBusinessObject, public IImportInfo {
public:
    void Reset() override
    {
        m_FileName.clear();
        m_ImportOption = 0;
        m_SheetName.clear();
        m_Tag.clear();
    }

    TELQUIN_VALUE(QString, FileName)
    TELQUIN_VALUE(int, ImportOption, 0)
    TELQUIN_VALUE(QString, SheetName)
    TELQUIN_VALUE(QString, Tag)
};

class TPrintInfo final : public TBusinessObject, public IPrintInfo {
public:
    IItems *Data() const override { return m_data.Get(); }
    void SetData(IItems *value) override { m_data = value; }
    void Reset() override
    {
        m_PrintKind = -1;
        m_ReportCode.clear();
        m_data = nullptr;
    }

    TELQUIN_VALUE(int, PrintOption, 0)
    TELQUIN_VALUE(int, PrintKind, 0)
    TELQUIN_VALUE(QString, ReportCode)

private:
    Ref<IItems> m_data;
};
