#include "Icons.h"

#include "Look.h"

#include <QFile>
#include <QIconEngine>
#include <QPainter>
#include <QPixmapCache>
#include <QSvgRenderer>

namespace Look {
namespace {

// Renders the drawing at the size that is asked for, so that a screen at 200 % gets sharp lines.
class SvgEngine final : public QIconEngine {
public:
    SvgEngine(const QString &name, const QColor &colour) : m_name(name), m_colour(colour) { }

    void paint(QPainter *painter, const QRect &rect, QIcon::Mode mode, QIcon::State state) override
    {
        const qreal scale = painter->device()->devicePixelRatio();
        QPixmap picture = pixmap((QSizeF(rect.size()) * scale).toSize(), mode, state);
        picture.setDevicePixelRatio(scale);
        painter->drawPixmap(rect.topLeft(), picture);
    }

    QPixmap pixmap(const QSize &size, QIcon::Mode mode, QIcon::State) override
    {
        const QColor colour = mode == QIcon::Disabled ? QColor(TextDisabled) : m_colour;
        const QString key =
            QStringLiteral("telquin:%1:%2:%3x%4").arg(m_name, colour.name()).arg(size.width()).arg(size.height());
        QPixmap picture;
        if (QPixmapCache::find(key, &picture))
            return picture;
        picture = QPixmap(size);
        picture.fill(Qt::transparent);
        QSvgRenderer renderer(Source().replace("currentColor", colour.name().toLatin1()));
        QPainter painter(&picture);
        if (mode == QIcon::Disabled)
            painter.setOpacity(0.6);
        renderer.render(&painter, Fitted(size, renderer.viewBoxF().size()));
        painter.end();
        QPixmapCache::insert(key, picture);
        return picture;
    }

    QIconEngine *clone() const override { return new SvgEngine(*this); }
    QString key() const override { return QStringLiteral("telquin"); }

private:
    QByteArray Source() const
    {
        QFile file(QStringLiteral(":/controls/%1.svg").arg(m_name));
        return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    }

    static QRectF Fitted(const QSizeF &area, const QSizeF &drawing)
    {
        const QSizeF size = drawing.scaled(area, Qt::KeepAspectRatio);
        return {QPointF((area.width() - size.width()) / 2, (area.height() - size.height()) / 2), size};
    }

    QString m_name;
    QColor m_colour;
};

} // namespace

QIcon Icon(const QString &name, const QColor &colour)
{
    return QIcon(new SvgEngine(name, colour.isValid() ? colour : QColor(Text)));
}

} // namespace Look
