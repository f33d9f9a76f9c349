#include "Persons.h"
#include "Services.h"
#include "interfaces/frame/Money.h"

#include <QBuffer>
#include <QDate>
#include <QImage>
#include <QPainter>

// The certificate of a payment, as a picture of a sheet of A4. Nobody may take it for a real one.

static constexpr int DotsPerInch = 150;
static constexpr QSize Sheet(1240, 1754);
static constexpr int Margin = 90;

namespace {

struct Taxpayer {
    QString name;
    QString number;
};

class Certificate {
public:
    explicit Certificate(const QString &number) : m_image(Sheet, QImage::Format_RGB32)
    {
        m_image.setDotsPerMeterX(DotsPerInch * 10000 / 254);
        m_image.setDotsPerMeterY(DotsPerInch * 10000 / 254);
        m_image.setText(QStringLiteral("dzsphm"), number);
        m_image.fill(Qt::white);
        m_painter.begin(&m_image);
        m_painter.setRenderHint(QPainter::Antialiasing);
        WriteWarning();
    }

    void Write(const QRect &place, const QString &text, int size, int alignment = Qt::AlignLeft | Qt::AlignVCenter)
    {
        QFont font(QStringLiteral("Noto Sans CJK SC"));
        font.setPixelSize(size);
        m_painter.setFont(font);
        m_painter.setPen(Qt::black);
        m_painter.drawText(place, alignment | Qt::TextWordWrap, text);
    }

    // A line of the table; its last column is an amount.
    void WriteLine(const QStringList &cells)
    {
        static constexpr int widths[] = {170, 330, 210, 170, 180};
        int left = Margin;
        for (qsizetype column = 0; column < cells.size(); ++column) {
            const QRect cell(left, m_top, widths[column], RowHeight);
            m_painter.setPen(Qt::gray);
            m_painter.drawRect(cell);
            Write(cell.adjusted(10, 0, -10, 0), cells[column], 22,
                  Qt::AlignVCenter | (column + 1 == std::ssize(widths) ? Qt::AlignRight : Qt::AlignLeft));
            left += widths[column];
        }
        m_top += RowHeight;
    }

    QByteArray Finish()
    {
        m_painter.end();
        QByteArray picture;
        QBuffer buffer(&picture);
        buffer.open(QIODevice::WriteOnly);
        m_image.save(&buffer, "PNG");
        return picture;
    }

private:
    static constexpr int RowHeight = 72;

    void WriteWarning()
    {
        m_painter.save();
        m_painter.translate(m_image.rect().center());
        m_painter.rotate(-45);
        QFont font(QStringLiteral("Noto Sans CJK SC"));
        font.setPixelSize(190);
        font.setBold(true);
        m_painter.setFont(font);
        m_painter.setPen(QColor(0xf6cfcf));
        m_painter.drawText(QRect(-1000, -200, 2000, 400), Qt::AlignCenter, QStringLiteral("练习凭证 无效"));
        m_painter.restore();
    }

    QImage m_image;
    QPainter m_painter;
    int m_top = 430;
};

} // namespace

static QString PeriodOf(const QJsonObject &ticket)
{
    const QDate first = QDate::fromString(ticket["skssqq"].toString().left(10), Qt::ISODate);
    const QDate last = QDate::fromString(ticket["skssqz"].toString().left(10), Qt::ISODate);
    return first.toString(Qt::ISODate) + QStringLiteral(" 至 ")
        + (last.isValid() ? last : first.addMonths(1).addDays(-1)).toString(Qt::ISODate);
}

static QByteArray Draw(const QString &number, const Taxpayer &taxpayer, const QList<QJsonObject> &tickets)
{
    Certificate certificate(number);
    const int width = Sheet.width() - 2 * Margin;
    certificate.Write({Margin, 100, width, 70}, QStringLiteral("税收完税证明"), 48, Qt::AlignCenter);
    certificate.Write({Margin, 200, width, 40}, QStringLiteral("电子税票号码：") + number, 24);
    certificate.Write({Margin, 200, width, 40}, QStringLiteral("填发日期：") + tickets.first()["jkrq"].toString(), 24,
                      Qt::AlignRight | Qt::AlignVCenter);
    certificate.Write({Margin, 270, width, 40}, QStringLiteral("纳税人名称：") + taxpayer.name, 24);
    certificate.Write({Margin, 330, width, 40}, QStringLiteral("纳税人识别号：") + taxpayer.number, 24);
    certificate.WriteLine({QStringLiteral("税种"), QStringLiteral("品目名称"), QStringLiteral("税款所属时期"),
                           QStringLiteral("入库日期"), QStringLiteral("实缴金额")});
    Money total;
    for (const QJsonObject &ticket : tickets) {
        const Money amount = Money::FromDouble(ticket["sjje"].toString().toDouble());
        total += amount;
        const bool isLateFee = ticket["skzlDm"] == QStringLiteral("20");
        certificate.WriteLine({ticket["zsxmmc"].toString(),
                               ticket["zspmmc"].toString() + (isLateFee ? QStringLiteral("（滞纳金）") : QString()),
                               PeriodOf(ticket), ticket["jkrq"].toString(), amount.ToText()});
    }
    certificate.WriteLine({QStringLiteral("合计"), {}, {}, {}, total.ToText()});
    return certificate.Finish();
}

Answer TaxCertificate(const Call &call)
{
    const bool isForInvestor = call.Text("nsrlxDm") == u"2";
    const QString investor = isForInvestor ? call.Text("nsrdah") : QString();
    QList<QJsonObject> tickets = call.store.List(QStringLiteral("ticket"), call.company);
    tickets.removeIf([&](const QJsonObject &ticket) {
        return ticket["dzsphm"].toString() != call.Text("dzsphm") || ticket["zrrdah"].toString() != investor;
    });
    if (tickets.isEmpty() || (isForInvestor && investor.isEmpty())) {
        Answer nothing;
        nothing.data = QJsonValue::Null;
        nothing.errorMessage = QStringLiteral("未查询到该电子税票。");
        return nothing;
    }
    const QJsonObject payer = isForInvestor ? call.store.Get(QStringLiteral("person"), call.company + u'/' + investor)
                                            : call.store.Get(QStringLiteral("company"), call.company);
    const Taxpayer taxpayer = isForInvestor ? Taxpayer{payer["XM"].toString(), payer["NSRSBH"].toString()}
                                            : Taxpayer{payer["KJYWRMC"].toString(), payer["KJYWRBM"].toString()};
    const QByteArray picture = Draw(call.Text("dzsphm"), taxpayer, tickets);
    return QJsonObject{
        {"mxList", QJsonArray{QJsonObject{{"imgBase64List", QJsonArray{QString::fromLatin1(picture.toBase64())}}}}}};
}
