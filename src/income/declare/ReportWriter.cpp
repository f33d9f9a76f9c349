#include "ReportWriter.h"

#include "frame/services/GlobalVars.h"
#include "interfaces/globals/IKjywrInfo.h"

static QByteArray StartTag(const ReportLayout &layout)
{
    const QByteArray space = TaxML::Namespace(), type = layout.type;
    if (layout.rows == ReportMember::Shares)
        return "<taxML xsi:type=\"" + type + "\" xmlbh=\"v1.0\" bbh=\"String\" xmlmc=\"String\" xsi:schemaLocation=\""
            + space + " TaxMLBDA0610137_v1.0.xsd\" xmlns=\"" + space
            + "\" xmlns:xsi=\"http://www.w3.org/2001/XMLSchema-instance\">";
    return "<taxML xsi:type=\"" + type + "\" bbh=\"String\" xmlbh=\"String\" xmlmc=\"String\" xsi:schemaLocation=\""
        + space + " TaxMLBd_A061005019_v1.1.xsd\"  xmlns=\"" + space
        + "\" xmlns:xsi=\"http://www.w3.org/2001/XMLSchema-instance\">";
}

ReportWriter::ReportWriter(const QString &folder, const ReportLayout &layout)
    : m_layout(layout), m_xml(folder, QString::fromLatin1(layout.file), StartTag(layout))
{
    if (!HasLines())
        return;
    m_xml.NewLine(1);
    m_xml.Open("xsgzrsdkjgrsdsbgbBzds");
}

void ReportWriter::OpenHead()
{
    if (!HasLines())
        return m_xml.Open("head");
    m_xml.NewLine(2);
    m_xml.Open("xsgzrsdkjgrsdsbgbHead");
    m_xml.NewLine(4);
}

void ReportWriter::CloseHead()
{
    if (HasLines()) {
        m_xml.NewLine(2);
        m_xml.Close("xsgzrsdkjgrsdsbgbHead");
        m_xml.NewLine(2);
        m_xml.Open("xsgzrsdkjgrsdsbgbBody");
        m_xml.NewLine(3);
    } else {
        m_xml.Close("head");
        m_xml.Open("body");
    }
    m_xml.Open(m_layout.list);
}

void ReportWriter::OpenRow()
{
    if (HasLines())
        m_xml.NewLine(4);
    m_xml.Open(m_layout.row);
}

QString ReportWriter::Finish(Money deducted, Money taxable, Money tax)
{
    if (HasLines()) {
        m_xml.NewLine(3);
        m_xml.Close(m_layout.list);
        m_xml.NewLine(3);
        m_xml.Open("xsgzrsdkjgrsdsbgbHj");
        m_xml.NewLine(4);
        m_xml.Write("xjhj", deducted, 2);
        m_xml.Write("ynssdehj", taxable, 2);
        m_xml.Write("kjsehj", tax, 2);
        m_xml.NewLine(3);
        m_xml.Close("xsgzrsdkjgrsdsbgbHj");
        m_xml.NewLine(2);
        m_xml.Close("xsgzrsdkjgrsdsbgbBody");
        m_xml.NewLine(2);
        m_xml.Write("bodyAffix", "text");
        m_xml.NewLine(1);
        m_xml.Close("xsgzrsdkjgrsdsbgbBzds");
        m_xml.NewLine(0);
    } else {
        m_xml.Close(m_layout.list);
        m_xml.Close("body");
        m_xml.Write("bodyAffix", "text");
    }
    return m_xml.Finish();
}

// The number is the row's, or the type of the declaration.
bool ReportWriter::WriteKnown(const ReportMember &member, int number)
{
    switch (member.form) {
    case ReportMember::Company:
        m_xml.Write(member.element, GlobalKjywrInfo()->GetPropValueByName(QString::fromLatin1(member.source)));
        return true;
    case ReportMember::Constant:
        m_xml.Write(member.element, member.source);
        return true;
    case ReportMember::Persons:
        m_xml.Write(member.element, m_personCount);
        return true;
    case ReportMember::Number:
    case ReportMember::Record:
        m_xml.Write(member.element, number);
        return true;
    default:
        return false;
    }
}

// What is missing is 0 where a number is expected.
void ReportWriter::Write(const ReportMember &member, const QString &value)
{
    switch (member.form) {
    case ReportMember::Amount:
        m_xml.Write(member.element, Money::FromDouble(value.toDouble()).Rounded(), 2);
        break;
    case ReportMember::Rate:
        m_xml.Write(member.element, Money::FromDouble(value.toDouble()), 2);
        break;
    case ReportMember::Price:
        m_xml.Write(member.element, QString::number(value.toDouble(), 'f', 6));
        break;
    case ReportMember::Integer:
        m_xml.Write(member.element, value.toInt());
        break;
    case ReportMember::Name:
        if (value.contains(u'?')) // stands for a character that got lost: nothing is known of its blanks
            m_xml.Write(member.element, value);
        else
            m_xml.WriteName(member.element, value);
        break;
    default:
        m_xml.Write(member.element, value);
    }
}
