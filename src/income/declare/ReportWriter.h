#pragma once

#include "TaxML.h"
#include "interfaces/query/ReportMembers.h"

// Writes a declaration's main report by the lines of ReportMembers.def, so that who reads such reports finds what is
// expected, wherever the values come from.
class INCOME_API ReportWriter {
public:
    ReportWriter(const QString &folder, const ReportLayout &layout);

    void SetPersonCount(int count) { m_personCount = count; } // in the head
    // Gives the value of a member that stands for itself; all others are known here.
    template <class Source>
    void WriteHead(int declarationType, const Source &source)
    {
        OpenHead();
        WriteMembers(m_layout.head, declarationType, source);
        CloseHead();
    }
    template <class Source>
    void WriteRow(const Source &source)
    {
        OpenRow();
        WriteMembers(m_layout.rows, ++m_rowCount, source);
        m_xml.Close(m_layout.row);
    }
    // The totals of restricted shares; other reports have none.
    QString Finish(Money deducted = {}, Money taxable = {}, Money tax = {}); // the file's name

private:
    template <class Source>
    void WriteMembers(ReportMember::Part part, int number, const Source &source)
    {
        for (const ReportMember &member : ReportMembers(part)) {
            if (!WriteKnown(member, number))
                Write(member, source(member));
        }
    }
    bool HasLines() const { return m_layout.rows == ReportMember::Shares; }
    bool WriteKnown(const ReportMember &member, int number);
    void Write(const ReportMember &member, const QString &value);
    void OpenHead();
    void CloseHead();
    void OpenRow();

    const ReportLayout &m_layout;
    TaxML m_xml;
    int m_rowCount = 0;
    int m_personCount = 0;
};
