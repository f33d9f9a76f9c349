#include "SmoothImage.h"

#include <QPainter>

#include <array>
#include <cmath>
#include <numbers>
#include <vector>

namespace {

struct Filter {
    double radius;
    double (*weight)(double distance); // for distances from 0 to the radius
};

double Sinc(double x)
{
    return x == 0 ? 1 : std::sin(std::numbers::pi * x) / (std::numbers::pi * x);
}

constexpr Filter Filters[] = {
    {0.5, [](double) { return 1.0; }},
    {1, [](double x) { return 1 - x; }},
    {1, [](double x) { return (2 * x - 3) * x * x + 1; }},
    {1.5, [](double x) { return x < 0.5 ? 0.75 - x * x : 0.5 * (x - 1.5) * (x - 1.5); }},
    {2, [](double x) { return x < 1 ? (0.5 * x - 1) * x * x + 2.0 / 3 : (2 - x) * (2 - x) * (2 - x) / 6; }},
    {3, [](double x) { return Sinc(x) * Sinc(x / 3); }},
    {2,
     [](double x) {
         return x < 1 ? ((7 * x - 12) * x * x + 16.0 / 3) / 6 : (((-7.0 / 3 * x + 12) * x - 20) * x + 32.0 / 3) / 6;
     }},
};

// Resamples the lines to another length and turns the picture, so that doing it twice does both directions.
QImage ResampleAcross(const QImage &source, int width, const Filter &filter)
{
    const double scale = double(width) / source.width();
    const double spread = qMax(1.0, 1 / scale); // a smaller picture takes in more pixels for each of its own
    const double radius = filter.radius * spread;
    QImage result(source.height(), width, QImage::Format_ARGB32_Premultiplied);
    std::vector<double> weights;
    for (int x = 0; x < width; ++x) {
        const double centre = (x + 0.5) / scale;
        const int first = int(std::floor(centre - radius));
        const int last = int(std::ceil(centre + radius));
        weights.clear();
        double sum = 0;
        for (int i = first; i <= last; ++i) {
            const double distance = std::abs(i + 0.5 - centre) / spread;
            weights.push_back(distance <= filter.radius ? filter.weight(distance) : 0);
            sum += weights.back();
        }
        auto *target = reinterpret_cast<QRgb *>(result.scanLine(x));
        for (int y = 0; y < source.height(); ++y) {
            const auto *line = reinterpret_cast<const QRgb *>(source.constScanLine(y));
            std::array<double, 4> colour{};
            for (int i = first; i <= last; ++i) {
                const QRgb pixel = line[qBound(0, i, source.width() - 1)];
                const double weight = weights[i - first] / sum;
                colour[0] += qRed(pixel) * weight;
                colour[1] += qGreen(pixel) * weight;
                colour[2] += qBlue(pixel) * weight;
                colour[3] += qAlpha(pixel) * weight;
            }
            const int alpha = qBound(0, int(std::lround(colour[3])), 255);
            const auto channel = [&](int i) { return qBound(0, int(std::lround(colour[i])), alpha); };
            target[y] = qRgba(channel(0), channel(1), channel(2), alpha);
        }
    }
    return result;
}

} // namespace

QImage TSmoothImage::Resample(const QImage &source, const QSize &size, TDrawMethod method)
{
    if (source.isNull() || size.isEmpty())
        return {};
    const Filter &filter = Filters[method];
    const QImage pixels = source.convertToFormat(QImage::Format_ARGB32_Premultiplied);
    return ResampleAcross(ResampleAcross(pixels, size.width(), filter), size.height(), filter);
}

void TSmoothImage::SetSrcImage(QLabel *source)
{
    m_source = source;
    m_shownKey = 0;
    update();
}

void TSmoothImage::SetDrawMethod(TDrawMethod method)
{
    m_method = method;
    m_shownKey = 0;
    update();
}

void TSmoothImage::paintEvent(QPaintEvent *event)
{
    const QPixmap picture = m_source ? m_source->pixmap() : QPixmap();
    if (picture.isNull() || width() <= 4 || height() <= 4) {
        QLabel::paintEvent(event);
        return;
    }
    const QSize wanted = (QSizeF(size()) * devicePixelRatioF()).toSize();
    if (m_shownKey != picture.cacheKey() || m_shown.size() != wanted) {
        m_shown = QPixmap::fromImage(Resample(picture.toImage(), wanted, m_method));
        m_shown.setDevicePixelRatio(devicePixelRatioF());
        m_shownKey = picture.cacheKey();
    }
    QPainter(this).drawPixmap(0, 0, m_shown);
}
