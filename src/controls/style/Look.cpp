#include "Look.h"

#include "Keyboard.h"
#include "SecondClick.h"
#include "Style.h"
#include "platform/system/Compositing.h"

#include <QApplication>
#include <QLibraryInfo>
#include <QLocale>
#include <QPainter>
#include <QToolTip>
#include <QTranslator>
#include <QWidget>

namespace Look {
namespace {

constexpr QRgb TextReadOnly = 0xff4b5563; // in fields that can't be changed
constexpr char ErrorProperty[] = "fieldError";

// What the style takes from a button's palette.
void SetButtonColours(QPalette &palette, ButtonLook look)
{
    struct Colours {
        QColor face, hovered, pressed, outline, text;
    };
    static const Colours table[] = {
        {Surface, SurfaceSoft, Line, Border, Look::Text},
        {Accent, AccentHover, AccentPressed, Qt::transparent, Surface},
        {Surface, AccentSoft, AccentRing, Accent, Accent},
        {Qt::transparent, SurfaceSoft, Line, Qt::transparent, Look::Text},
        {Qt::transparent, SurfaceSoft, Line, Qt::transparent, Look::Accent},
    };
    const Colours &colours = table[static_cast<int>(look)];
    palette.setColor(QPalette::Button, colours.face);
    palette.setColor(QPalette::Midlight, colours.hovered);
    palette.setColor(QPalette::Dark, colours.pressed);
    palette.setColor(QPalette::Mid, colours.outline);
    palette.setColor(QPalette::ButtonText, colours.text);
    const bool flat = look == ButtonLook::Flat || look == ButtonLook::Link;
    palette.setColor(QPalette::Disabled, QPalette::Button, flat ? QColor(Qt::transparent) : QColor(SurfaceSoft));
    palette.setColor(QPalette::Disabled, QPalette::Mid, flat ? QColor(Qt::transparent) : QColor(Line));
    palette.setColor(QPalette::Disabled, QPalette::ButtonText, TextDisabled);
}

QPalette MakePalette()
{
    QPalette palette;
    const auto set = [&](std::initializer_list<QPalette::ColorRole> roles, QRgb colour, QRgb disabled) {
        for (const auto role : roles) {
            palette.setColor(QPalette::All, role, colour);
            palette.setColor(QPalette::Disabled, role, disabled);
        }
    };
    set({QPalette::Window, QPalette::Base, QPalette::ToolTipBase}, Surface, Surface);
    set({QPalette::AlternateBase}, SurfaceSoft, SurfaceSoft);
    set({QPalette::WindowText, QPalette::ToolTipText}, Look::Text, TextDisabled);
    // What can only be read is read all the same; a prompt would ask for what can't be entered.
    set({QPalette::Text}, Look::Text, TextReadOnly);
    set({QPalette::PlaceholderText}, TextMuted, SurfaceSoft);
    set({QPalette::Highlight}, Accent, Border);
    set({QPalette::HighlightedText, QPalette::BrightText}, Surface, Surface);
    set({QPalette::Link, QPalette::LinkVisited}, Accent, TextDisabled);
    SetButtonColours(palette, ButtonLook::Plain);
    return palette;
}

// Dates, file dialogs and context menus of Qt speak the program's language.
void ApplyLanguage()
{
    const QLocale chinese(QLocale::Chinese, QLocale::China);
    QLocale::setDefault(chinese);
    auto *texts = new QTranslator(qApp);
    if (texts->load(chinese, QStringLiteral("qtbase"), QStringLiteral("_"),
                    QLibraryInfo::path(QLibraryInfo::TranslationsPath)))
        QCoreApplication::installTranslator(texts);
}

} // namespace

void Apply()
{
    static bool applied = false;
    if (applied || !qApp)
        return;
    applied = true;
    ApplyLanguage();
    QApplication::setFont(Font());
    QApplication::setStyle(new Style);
    QApplication::setPalette(MakePalette());
    QToolTip::setFont(Font(13));
    QToolTip::setPalette(QApplication::palette());
    qApp->installEventFilter(new Keyboard(qApp));
    qApp->installEventFilter(new SecondClick(qApp));
}

QFont Font(int pixels, bool bold)
{
    QFont font;
    font.setFamilies({QStringLiteral("Microsoft YaHei"), QStringLiteral("Noto Sans CJK SC"),
                      QStringLiteral("PingFang SC"), QStringLiteral("WenQuanYi Micro Hei")});
    font.setStyleHint(QFont::SansSerif);
    font.setPixelSize(pixels);
    font.setBold(bold);
    return font;
}

bool CanBlend()
{
    return QGuiApplication::platformName() != QLatin1String("xcb") || DesktopBlendsWindows();
}

void DrawFrame(QPainter *painter, const QRect &rect, FrameState state, const QColor &background,
               const QPalette *palette)
{
    const QPalette &colours = palette ? *palette : QApplication::palette();
    QColor line, ring;
    switch (state) {
    case FrameState::Normal:
        line = colours.color(QPalette::Active, QPalette::Mid);
        break;
    case FrameState::Disabled:
        line = Line;
        break;
    case FrameState::Hovered:
        line = colours.color(QPalette::Active, QPalette::Highlight).lighter(130);
        break;
    case FrameState::Focused:
        ring = colours.color(QPalette::Active, QPalette::Highlight);
        break;
    case FrameState::Error:
        line = Error;
        ring = ErrorRing;
        break;
    }
    painter->save();
    painter->setRenderHint(QPainter::Antialiasing);
    QRectF outline = QRectF(rect).adjusted(1.5, 1.5, -1.5, -1.5);
    if (state == FrameState::Focused) { // two pixels all around
        outline = QRectF(rect).adjusted(2.5, 2.5, -2.5, -2.5);
        line = Surface;
    }
    if (ring.isValid()) {
        painter->setPen(Qt::NoPen);
        painter->setBrush(ring);
        painter->drawRoundedRect(rect, Radius + 1, Radius + 1);
    }
    painter->setPen(line);
    painter->setBrush(background.isValid() ? QBrush(background) : QBrush(Qt::NoBrush));
    painter->drawRoundedRect(outline, Radius - 0.5, Radius - 0.5);
    painter->restore();
}

void DrawChevron(QPainter *painter, const QRect &rect, Qt::ArrowType direction, const QColor &colour)
{
    static constexpr int degrees[] = {0, 180, 0, 90, -90}; // none, up, down, left, right
    painter->save();
    painter->setRenderHint(QPainter::Antialiasing);
    painter->translate(QRectF(rect).center());
    painter->rotate(degrees[direction]);
    painter->setPen(QPen(colour, 1.5, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter->drawPolyline(QPolygonF({QPointF(-4, -2), QPointF(0, 2), QPointF(4, -2)}));
    painter->restore();
}

void SetError(QWidget *field, bool wrong)
{
    if (HasError(field) == wrong)
        return;
    field->setProperty(ErrorProperty, wrong);
    field->update();
}

bool HasError(const QWidget *field)
{
    return field && field->property(ErrorProperty).toBool();
}

void SetButtonLook(QWidget *button, ButtonLook look)
{
    QPalette palette; // only the colours set here stay with the button
    SetButtonColours(palette, look);
    button->setPalette(palette);
}

} // namespace Look
