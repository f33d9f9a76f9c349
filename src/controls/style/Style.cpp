#include "Style.h"

#include "Icons.h"
#include "Look.h"

#include <QAbstractButton>
#include <QAbstractItemView>
#include <QAbstractSpinBox>
#include <QApplication>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QMenu>
#include <QPainter>
#include <QPlainTextEdit>
#include <QScrollBar>
#include <QStyleOption>
#include <QTabBar>
#include <QTextFormat>
#include <QToolButton>

using Look::FrameState;

namespace {

constexpr int IndicatorSize = 16;
constexpr int ArrowWidth = 28;
constexpr int MenuMargin = 12;

FrameState StateOf(const QStyleOption *option, const QWidget *widget)
{
    if (!(option->state & QStyle::State_Enabled))
        return FrameState::Disabled;
    if (Look::HasError(widget))
        return FrameState::Error;
    if (option->state & QStyle::State_HasFocus)
        return FrameState::Focused;
    return option->state & QStyle::State_MouseOver ? FrameState::Hovered : FrameState::Normal;
}

void DrawFieldFrame(const QStyleOption *option, QPainter *painter, const QWidget *widget)
{
    const bool editable = option->state & QStyle::State_Enabled && !(option->state & QStyle::State_ReadOnly);
    Look::DrawFrame(painter, option->rect, StateOf(option, widget),
                    editable ? option->palette.color(QPalette::Base) : QColor(Look::SurfaceSoft), &option->palette);
}

void DrawRounded(QPainter *painter, const QRectF &rect, qreal radius, const QBrush &brush, const QPen &pen = Qt::NoPen)
{
    painter->save();
    painter->setRenderHint(QPainter::Antialiasing);
    painter->setBrush(brush);
    painter->setPen(pen);
    painter->drawRoundedRect(rect, radius, radius);
    painter->restore();
}

void DrawButton(const QStyleOption *option, QPainter *painter)
{
    const QPalette &palette = option->palette;
    const bool enabled = option->state & QStyle::State_Enabled;
    QPalette::ColorRole face = QPalette::Button;
    if (enabled && option->state & (QStyle::State_Sunken | QStyle::State_On))
        face = QPalette::Dark;
    else if (enabled && option->state & QStyle::State_MouseOver)
        face = QPalette::Midlight;
    qreal inset = 1.5;
    if (enabled && option->state & QStyle::State_HasFocus && option->state & QStyle::State_KeyboardFocusChange) {
        DrawRounded(painter, option->rect, Look::Radius + 1, QColor(Look::Accent));
        DrawRounded(painter, QRectF(option->rect).adjusted(2, 2, -2, -2), Look::Radius, QColor(Look::Surface));
        inset = 3.5;
    }
    const QColor outline = palette.color(QPalette::Mid);
    DrawRounded(painter, QRectF(option->rect).adjusted(inset, inset, -inset, -inset), Look::Radius - 0.5,
                palette.color(face), outline.alpha() ? outline : palette.color(face));
}

// A box or a circle, filled in the accent colour when on.
void DrawIndicator(const QStyleOption *option, QPainter *painter, bool round)
{
    const bool enabled = option->state & QStyle::State_Enabled;
    const bool on = option->state & (QStyle::State_On | QStyle::State_NoChange);
    const bool hot = option->state & (QStyle::State_MouseOver | QStyle::State_HasFocus);
    const QRectF rect =
        QRectF(QStyle::alignedRect(Qt::LeftToRight, Qt::AlignCenter, QSize(IndicatorSize, IndicatorSize), option->rect))
            .adjusted(0.5, 0.5, -0.5, -0.5);
    const QColor accent = option->palette.color(QPalette::Active, QPalette::Highlight);
    QColor face = enabled ? Look::Surface : Look::SurfaceSoft;
    QColor line = enabled ? hot ? accent : QColor(Look::Border) : QColor(Look::Line);
    if (on)
        face = line = enabled ? accent : QColor(0xffb9c0cc);

    painter->save();
    painter->setRenderHint(QPainter::Antialiasing);
    if (enabled && option->state & QStyle::State_HasFocus)
        DrawRounded(painter, rect.adjusted(-2, -2, 2, 2), round ? IndicatorSize : 4.5, accent);
    DrawRounded(painter, rect, round ? IndicatorSize / 2.0 : 3, face, line);
    painter->translate(rect.topLeft());
    if (on && round) {
        painter->setPen(Qt::NoPen);
        painter->setBrush(QColor(Look::Surface));
        painter->drawEllipse(QPointF(7.5, 7.5), 3, 3);
    } else if (on) {
        painter->setPen(QPen(QColor(Look::Surface), 1.8, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
        if (option->state & QStyle::State_NoChange)
            painter->drawLine(QPointF(4, 7.5), QPointF(11, 7.5));
        else
            painter->drawPolyline(QPolygonF({QPointF(3.8, 7.7), QPointF(6.5, 10.4), QPointF(11.4, 4.9)}));
    }
    painter->restore();
}

void DrawHeaderSection(const QStyleOption *option, QPainter *painter)
{
    const QRect &rect = option->rect;
    painter->fillRect(rect, QColor(Look::SurfaceSoft));
    painter->setPen(QColor(Look::Line));
    painter->drawLine(rect.bottomLeft(), rect.bottomRight());
    painter->drawLine(rect.topRight() + QPoint(0, 10), rect.bottomRight() - QPoint(0, 10));
}

void DrawTabShape(const QStyleOptionTab *tab, QPainter *painter)
{
    if (tab->state & QStyle::State_HasFocus && tab->state & QStyle::State_KeyboardFocusChange)
        DrawRounded(painter, QRectF(tab->rect).adjusted(8.5, 2.5, -8.5, -4.5), Look::Radius, QColor(Look::AccentSoft),
                    QPen(QColor(Look::Accent), 1.5));
    if (tab->state & QStyle::State_Selected)
        DrawRounded(painter, QRectF(tab->rect.left() + 8, tab->rect.bottom() - 2, tab->rect.width() - 16, 3), 1.5,
                    tab->palette.color(QPalette::Active, QPalette::Highlight));
}

// Room for icons and check marks only when the menu has some.
int MenuIconWidth(const QStyleOptionMenuItem *item)
{
    return item->maxIconWidth > 0 || item->menuHasCheckableItems ? 24 : 0;
}

void DrawMenuItem(const QStyleOptionMenuItem *item, QPainter *painter)
{
    const QRect &rect = item->rect;
    if (item->menuItemType == QStyleOptionMenuItem::Separator) {
        painter->fillRect(rect.left() + MenuMargin, rect.center().y(), rect.width() - 2 * MenuMargin, 1,
                          QColor(Look::Line));
        return;
    }
    const bool enabled = item->state & QStyle::State_Enabled;
    if (enabled && item->state & QStyle::State_Selected)
        DrawRounded(painter, QRectF(rect).adjusted(4, 1, -4, -1), Look::Radius, QColor(Look::AccentSoft));

    QRect text = rect.adjusted(MenuMargin, 0, -MenuMargin, 0);
    const QRect icon(text.left(), rect.center().y() - 7, 16, 16);
    if (item->checked)
        Look::Icon(QStringLiteral("check"), QColor(Look::Accent)).paint(painter, icon);
    else if (!item->icon.isNull())
        item->icon.paint(painter, icon, Qt::AlignCenter, enabled ? QIcon::Normal : QIcon::Disabled);
    text.setLeft(text.left() + MenuIconWidth(item));

    const QColor colour(enabled ? Look::Text : Look::TextDisabled);
    const QStringList parts = item->text.split(QLatin1Char('\t'));
    painter->save();
    painter->setFont(item->font);
    painter->setPen(colour);
    painter->drawText(text, Qt::AlignVCenter | Qt::AlignLeft | Qt::TextSingleLine | Qt::TextShowMnemonic,
                      parts.constFirst());
    painter->setPen(QColor(enabled ? Look::TextMuted : Look::TextDisabled));
    if (parts.size() > 1)
        painter->drawText(text, Qt::AlignVCenter | Qt::AlignRight | Qt::TextSingleLine, parts.at(1));
    painter->restore();
    if (item->menuItemType == QStyleOptionMenuItem::SubMenu)
        Look::DrawChevron(painter, QRect(text.right() - 8, rect.top(), 8, rect.height()), Qt::RightArrow, colour);
}

QIcon IconOf(QStyle::StandardPixmap picture)
{
    static const QHash<int, const char *> names = {
        {QStyle::SP_MessageBoxInformation, "info"},
        {QStyle::SP_MessageBoxWarning, "warning"},
        {QStyle::SP_MessageBoxCritical, "error"},
        {QStyle::SP_MessageBoxQuestion, "question"},
        {QStyle::SP_LineEditClearButton, "close"},
        {QStyle::SP_TitleBarCloseButton, "close"},
        {QStyle::SP_DirIcon, "folder"},
        {QStyle::SP_DirOpenIcon, "folder"},
        {QStyle::SP_DirClosedIcon, "folder"},
        {QStyle::SP_DirHomeIcon, "home"},
        {QStyle::SP_ComputerIcon, "computer"},
        {QStyle::SP_FileIcon, "file"},
        {QStyle::SP_FileDialogToParent, "arrow-up"},
        {QStyle::SP_FileDialogNewFolder, "plus"},
        {QStyle::SP_FileDialogListView, "menu"},
        {QStyle::SP_FileDialogDetailedView, "columns"},
        {QStyle::SP_ArrowForward, "arrow-right"},
        {QStyle::SP_ArrowBack, "arrow-left"},
    };
    const char *name = names.value(picture);
    return name ? Look::Icon(QString::fromLatin1(name)) : QIcon();
}

bool HasPrompt(const QWidget *widget)
{
    return qobject_cast<const QLineEdit *>(widget) || qobject_cast<const QPlainTextEdit *>(widget)
        || qobject_cast<const QTextEdit *>(widget);
}

// A prompt would ask for what can't be entered.
void ShowPrompt(QWidget *field, bool show)
{
    QPalette palette = field->palette();
    const QColor colour = QApplication::palette(field).color(QPalette::Active, QPalette::PlaceholderText);
    for (const auto group : {QPalette::Active, QPalette::Inactive})
        palette.setColor(group, QPalette::PlaceholderText, show ? colour : QColor(Qt::transparent));
    field->setPalette(palette);
}

} // namespace

Style::Style() : QProxyStyle(QStringLiteral("Fusion")) { }

bool Style::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() == QEvent::ReadOnlyChange)
        ShowPrompt(static_cast<QWidget *>(watched), !watched->property("readOnly").toBool());
    return QProxyStyle::eventFilter(watched, event);
}

void Style::polish(QWidget *widget)
{
    QProxyStyle::polish(widget);
    // Labels and tips show names and messages from outside: no text is markup by its looks.
    if (auto *const label = qobject_cast<QLabel *>(widget); label && label->textFormat() == Qt::AutoText)
        label->setTextFormat(Qt::PlainText);
    if (HasPrompt(widget)) {
        widget->installEventFilter(this);
        if (widget->property("readOnly").toBool())
            ShowPrompt(widget, false);
    }
    if (qobject_cast<QAbstractButton *>(widget) || qobject_cast<QLineEdit *>(widget)
        || qobject_cast<QComboBox *>(widget) || qobject_cast<QAbstractSpinBox *>(widget)
        || qobject_cast<QScrollBar *>(widget) || qobject_cast<QTabBar *>(widget))
        widget->setAttribute(Qt::WA_Hover);
}

// The "*" in front of a label, of what has to be filled in, is red.
void Style::drawItemText(QPainter *painter, const QRect &rect, int flags, const QPalette &palette, bool enabled,
                         const QString &text, QPalette::ColorRole role) const
{
    if (!text.startsWith(u'*') || !dynamic_cast<const QLabel *>(painter->device()))
        return QProxyStyle::drawItemText(painter, rect, flags, palette, enabled, text, role);
    const QFontMetrics font = painter->fontMetrics();
    const QRect star(itemTextRect(font, rect, flags, enabled, text).topLeft(),
                     QSize(font.horizontalAdvance(u'*'), font.height()));
    painter->save();
    painter->setClipRegion(QRegion(rect) - star, Qt::IntersectClip);
    QProxyStyle::drawItemText(painter, rect, flags, palette, enabled, text, role);
    painter->restore();
    painter->save();
    painter->setClipRect(star, Qt::IntersectClip);
    painter->setPen(QColor(Look::ErrorText));
    QProxyStyle::drawItemText(painter, rect, flags, palette, enabled, text, QPalette::NoRole);
    painter->restore();
}

void Style::drawPrimitive(PrimitiveElement element, const QStyleOption *option, QPainter *painter,
                          const QWidget *widget) const
{
    switch (element) {
    case PE_PanelLineEdit:
        if (const auto *frame = qstyleoption_cast<const QStyleOptionFrame *>(option); frame && frame->lineWidth > 0)
            DrawFieldFrame(option, painter, widget);
        else // in a field of its own, such as one for numbers
            painter->fillRect(option->rect,
                              option->state & State_Enabled ? option->palette.color(QPalette::Base)
                                                            : QColor(Look::SurfaceSoft));
        return;
    case PE_FrameLineEdit:
        DrawFieldFrame(option, painter, widget);
        return;
    case PE_Frame: {
        const bool popup = widget && widget->isWindow(); // a list has to stand out from the form below it
        DrawRounded(painter, QRectF(option->rect).adjusted(0.5, 0.5, -0.5, -0.5), popup ? 0 : Look::Radius, Qt::NoBrush,
                    QColor(popup ? Look::Border : Look::Line));
        return;
    }
    case PE_FrameTabBarBase:
        painter->fillRect(option->rect.adjusted(0, option->rect.height() - 1, 0, 0), QColor(Look::Line));
        return;
    case PE_PanelItemViewItem:
    case PE_PanelItemViewRow:
        if (option->state & (State_Selected | State_MouseOver) && option->state & State_Enabled)
            painter->fillRect(option->rect,
                              QColor(option->state & State_Selected ? Look::AccentSoft : Look::SurfaceSoft));
        else if (const auto *item = qstyleoption_cast<const QStyleOptionViewItem *>(option))
            painter->fillRect(option->rect, item->backgroundBrush);
        return;
    case PE_FrameFocusRect:
        // Other buttons and lists show the focus in their own way.
        if (qobject_cast<const QToolButton *>(widget)
            || (!qobject_cast<const QAbstractButton *>(widget) && !qobject_cast<const QAbstractItemView *>(widget)))
            DrawRounded(painter, QRectF(option->rect).adjusted(0.5, 0.5, -0.5, -0.5), Look::Radius - 1, Qt::NoBrush,
                        QColor(Look::AccentHover));
        return;
    case PE_IndicatorCheckBox:
    case PE_IndicatorItemViewItemCheck:
        DrawIndicator(option, painter, false);
        return;
    case PE_IndicatorRadioButton:
        DrawIndicator(option, painter, true);
        return;
    case PE_PanelButtonTool:
        if (option->state & (State_MouseOver | State_Sunken | State_On) && option->state & State_Enabled)
            DrawRounded(painter, QRectF(option->rect), Look::Radius,
                        QColor(option->state & (State_Sunken | State_On) ? Look::Line : Look::SurfaceSoft));
        return;
    case PE_IndicatorArrowDown:
        Look::DrawChevron(painter, option->rect, Qt::DownArrow, option->palette.color(QPalette::Text));
        return;
    case PE_IndicatorArrowUp:
        Look::DrawChevron(painter, option->rect, Qt::UpArrow, option->palette.color(QPalette::Text));
        return;
    case PE_IndicatorBranch:
        if (option->state & State_Children)
            Look::DrawChevron(painter, option->rect, option->state & State_Open ? Qt::DownArrow : Qt::RightArrow,
                              QColor(Look::TextMuted));
        return;
    case PE_PanelMenu:
        painter->fillRect(option->rect, QColor(Look::Surface));
        return;
    case PE_FrameMenu:
    case PE_PanelTipLabel:
        painter->fillRect(option->rect, QColor(Look::Surface));
        painter->setPen(QColor(Look::Border));
        painter->drawRect(option->rect.adjusted(0, 0, -1, -1));
        return;
    default:
        QProxyStyle::drawPrimitive(element, option, painter, widget);
    }
}

void Style::drawControl(ControlElement element, const QStyleOption *option, QPainter *painter,
                        const QWidget *widget) const
{
    switch (element) {
    case CE_PushButtonBevel:
        DrawButton(option, painter);
        if (const auto *button = qstyleoption_cast<const QStyleOptionButton *>(option);
            button && button->features & QStyleOptionButton::HasMenu)
            Look::DrawChevron(painter, option->rect.adjusted(option->rect.width() - ArrowWidth, 0, 0, 0), Qt::DownArrow,
                              option->palette.color(QPalette::ButtonText));
        return;
    case CE_ComboBoxLabel:
        if (const auto *combo = qstyleoption_cast<const QStyleOptionComboBox *>(option)) {
            QStyleOptionComboBox label = *combo;
            const int room = subControlRect(CC_ComboBox, combo, SC_ComboBoxEditField, widget).width() - 2
                - (combo->currentIcon.isNull() ? 0 : combo->iconSize.width() + 4);
            label.currentText = combo->fontMetrics.elidedText(combo->currentText, Qt::ElideRight, room);
            QProxyStyle::drawControl(element, &label, painter, widget);
        }
        return;
    case CE_HeaderSection:
        DrawHeaderSection(option, painter);
        return;
    case CE_HeaderEmptyArea:
        painter->fillRect(option->rect, QColor(Look::SurfaceSoft));
        return;
    case CE_TabBarTabShape:
        if (const auto *tab = qstyleoption_cast<const QStyleOptionTab *>(option))
            DrawTabShape(tab, painter);
        return;
    case CE_TabBarTabLabel:
        if (const auto *tab = qstyleoption_cast<const QStyleOptionTab *>(option)) {
            QStyleOptionTab label = *tab;
            label.state &= ~State_HasFocus;
            if (tab->state & State_Selected)
                label.palette.setColor(QPalette::WindowText, QColor(Look::Accent));
            QProxyStyle::drawControl(element, &label, painter, widget);
        }
        return;
    case CE_ProgressBarGroove:
        DrawRounded(painter, option->rect, 4, QColor(Look::Line));
        return;
    case CE_ProgressBarContents:
        if (const auto *bar = qstyleoption_cast<const QStyleOptionProgressBar *>(option)) {
            const qint64 range = qint64(bar->maximum) - bar->minimum;
            const qreal share = range > 0 ? qBound(0.0, qreal(bar->progress - bar->minimum) / range, 1.0) : 0;
            QRectF filled = bar->rect;
            filled.setWidth(filled.width() * share);
            if (filled.width() >= 1)
                DrawRounded(painter, filled, qMin(4.0, filled.width() / 2), option->palette.highlight());
        }
        return;
    case CE_ItemViewItem:
        if (const auto *item = qstyleoption_cast<const QStyleOptionViewItem *>(option)) {
            QStyleOptionViewItem entry = *item; // selected rows are light, their text stays dark
            entry.palette.setColor(QPalette::HighlightedText, entry.palette.color(QPalette::Text));
            QProxyStyle::drawControl(element, &entry, painter, widget);
        }
        return;
    case CE_MenuItem:
        if (const auto *item = qstyleoption_cast<const QStyleOptionMenuItem *>(option))
            DrawMenuItem(item, painter);
        return;
    default:
        QProxyStyle::drawControl(element, option, painter, widget);
    }
}

void Style::drawComplexControl(ComplexControl control, const QStyleOptionComplex *option, QPainter *painter,
                               const QWidget *widget) const
{
    if (const auto *combo = qstyleoption_cast<const QStyleOptionComboBox *>(option); combo && control == CC_ComboBox) {
        if (combo->frame)
            DrawFieldFrame(option, painter, widget);
        if (combo->subControls & SC_ComboBoxArrow)
            Look::DrawChevron(painter, subControlRect(control, option, SC_ComboBoxArrow, widget),
                              option->state & State_On ? Qt::UpArrow : Qt::DownArrow,
                              QColor(option->state & State_Enabled ? Look::TextMuted : Look::TextDisabled));
        return;
    }
    if (const auto *spin = qstyleoption_cast<const QStyleOptionSpinBox *>(option); spin && control == CC_SpinBox) {
        if (spin->frame)
            DrawFieldFrame(option, painter, widget);
        if (spin->buttonSymbols != QAbstractSpinBox::NoButtons) {
            const auto arrow = [&](SubControl part, Qt::ArrowType direction, QAbstractSpinBox::StepEnabledFlag step) {
                Look::DrawChevron(
                    painter, subControlRect(control, option, part, widget), direction,
                    QColor(spin->state & State_Enabled && spin->stepEnabled & step ? Look::TextMuted : Look::Border));
            };
            arrow(SC_SpinBoxUp, Qt::UpArrow, QAbstractSpinBox::StepUpEnabled);
            arrow(SC_SpinBoxDown, Qt::DownArrow, QAbstractSpinBox::StepDownEnabled);
        }
        return;
    }
    if (control == CC_ScrollBar) {
        const QRect groove = option->rect;
        painter->fillRect(groove, option->palette.color(QPalette::Base));
        const auto *slider = qstyleoption_cast<const QStyleOptionSlider *>(option);
        if (slider && slider->minimum < slider->maximum) {
            const bool hot = option->state & State_MouseOver || option->state & State_Sunken;
            const QRectF thumb = subControlRect(control, option, SC_ScrollBarSlider, widget);
            DrawRounded(painter, thumb.adjusted(2, 2, -2, -2), 3, QColor(hot ? 0xff9aa1ad : 0xffc6cbd4));
        }
        return;
    }
    QProxyStyle::drawComplexControl(control, option, painter, widget);
}

QRect Style::subElementRect(SubElement element, const QStyleOption *option, const QWidget *widget) const
{
    if (element == SE_LineEditContents) {
        const auto *frame = qstyleoption_cast<const QStyleOptionFrame *>(option);
        return frame && frame->lineWidth > 0 ? option->rect.adjusted(8, 2, -8, -2) : option->rect;
    }
    return QProxyStyle::subElementRect(element, option, widget);
}

QRect Style::subControlRect(ComplexControl control, const QStyleOptionComplex *option, SubControl part,
                            const QWidget *widget) const
{
    const QRect &rect = option->rect;
    if (control == CC_ComboBox) {
        if (part == SC_ComboBoxArrow)
            return visualRect(option->direction, rect,
                              QRect(rect.right() - ArrowWidth + 1, rect.top(), ArrowWidth, rect.height()));
        if (part == SC_ComboBoxEditField)
            return visualRect(option->direction, rect, rect.adjusted(8, 2, -ArrowWidth, -2));
        if (part == SC_ComboBoxListBoxPopup)
            return rect;
    }
    if (control == CC_SpinBox) {
        const auto *spin = qstyleoption_cast<const QStyleOptionSpinBox *>(option);
        const int arrows = spin && spin->buttonSymbols == QAbstractSpinBox::NoButtons ? 0 : 22;
        const int half = rect.height() / 2;
        if (part == SC_SpinBoxUp)
            return visualRect(option->direction, rect, QRect(rect.right() - arrows, rect.top() + 3, arrows, half - 3));
        if (part == SC_SpinBoxDown)
            return visualRect(option->direction, rect,
                              QRect(rect.right() - arrows, rect.top() + half, arrows, half - 3));
        if (part == SC_SpinBoxEditField)
            return visualRect(option->direction, rect, rect.adjusted(6, 2, -2 - arrows, -2));
    }
    if (control == CC_ScrollBar) {
        const auto *bar = qstyleoption_cast<const QStyleOptionSlider *>(option);
        if (!bar)
            return {};
        const bool across = bar->orientation == Qt::Horizontal;
        const int length = across ? rect.width() : rect.height();
        const qint64 range = qint64(bar->maximum) - bar->minimum;
        const int thumb = range > 0
            ? qBound(qMin(30, length), int(length * qint64(bar->pageStep) / (range + bar->pageStep)), length)
            : length;
        const int start =
            sliderPositionFromValue(bar->minimum, bar->maximum, bar->sliderPosition, length - thumb, bar->upsideDown);
        const auto piece = [&](int from, int size) {
            return across
                ? visualRect(option->direction, rect, QRect(rect.left() + from, rect.top(), size, rect.height()))
                : QRect(rect.left(), rect.top() + from, rect.width(), size);
        };
        switch (part) {
        case SC_ScrollBarSlider:
            return piece(start, thumb);
        case SC_ScrollBarSubPage:
            return piece(0, start);
        case SC_ScrollBarAddPage:
            return piece(start + thumb, length - start - thumb);
        case SC_ScrollBarGroove:
            return rect;
        default:
            return {};
        }
    }
    return QProxyStyle::subControlRect(control, option, part, widget);
}

QSize Style::sizeFromContents(ContentsType type, const QStyleOption *option, const QSize &size,
                              const QWidget *widget) const
{
    QSize result = QProxyStyle::sizeFromContents(type, option, size, widget);
    switch (type) {
    case CT_PushButton:
        return {qMax(size.width() + 2 * 16, Look::ButtonWidth), Look::ControlHeight};
    case CT_LineEdit:
    case CT_SpinBox:
        return {result.width() + 8, Look::ControlHeight};
    case CT_ComboBox:
        return {size.width() + 8 + ArrowWidth, Look::ControlHeight};
    case CT_MenuItem:
        if (const auto *item = qstyleoption_cast<const QStyleOptionMenuItem *>(option)) {
            if (item->menuItemType == QStyleOptionMenuItem::Separator)
                return {result.width(), 9};
            const int extra = MenuIconWidth(item) + (item->menuItemType == QStyleOptionMenuItem::SubMenu ? 16 : 0)
                + (item->text.contains(QLatin1Char('\t')) ? 24 : 0);
            return {qMax(size.width() + 2 * MenuMargin + extra, 100), Look::ControlHeight};
        }
        return result;
    case CT_ItemViewItem:
        return {result.width(), qMax(result.height(), 32)};
    case CT_HeaderSection:
        return {result.width(), qMax(result.height(), 36)};
    case CT_TabBarTab:
        return {result.width() + 12, 40};
    default:
        return result;
    }
}

int Style::pixelMetric(PixelMetric metric, const QStyleOption *option, const QWidget *widget) const
{
    switch (metric) {
    case PM_IndicatorWidth:
    case PM_IndicatorHeight:
    case PM_ExclusiveIndicatorWidth:
    case PM_ExclusiveIndicatorHeight:
        return IndicatorSize + 4; // with room for the ring of the focus
    case PM_CheckBoxLabelSpacing:
    case PM_RadioButtonLabelSpacing:
        return 6;
    case PM_ScrollBarExtent:
        return 12;
    case PM_ScrollBarSliderMin:
        return 30;
    case PM_ButtonShiftHorizontal:
    case PM_ButtonShiftVertical:
        return 0;
    case PM_LayoutHorizontalSpacing:
    case PM_LayoutVerticalSpacing:
        return Look::Gap;
    case PM_FocusFrameHMargin:
        return 7; // texts of lists stand below those of their field or header
    case PM_MenuVMargin:
        return 4;
    case PM_MenuPanelWidth:
        return 1;
    case PM_HeaderMargin:
        return 8;
    case PM_SmallIconSize:
    case PM_ButtonIconSize:
        return 16;
    case PM_MessageBoxIconSize:
        return 24;
    default:
        return QProxyStyle::pixelMetric(metric, option, widget);
    }
}

int Style::styleHint(StyleHint hint, const QStyleOption *option, const QWidget *widget, QStyleHintReturn *answer) const
{
    switch (hint) {
    case SH_EtchDisabledText:
    case SH_DitherDisabledText:
    case SH_ComboBox_Popup: // a list under the box, not a menu over it
    case SH_ScrollBar_Transient:
    case SH_DialogButtonBox_ButtonsHaveIcons:
        return 0;
    case SH_ItemView_ShowDecorationSelected:
        return 1;
    case SH_ToolTip_WakeUpDelay:
        return 100; // whoever rests on a label wants its explanation
    case SH_TextControl_FocusIndicatorTextCharFormat: // of a link in a text
        if (auto *const format = qstyleoption_cast<QStyleHintReturnVariant *>(answer)) {
            QTextCharFormat focused;
            focused.setBackground(QColor(Look::AccentSoft));
            focused.setProperty(QTextFormat::OutlinePen, QPen(QColor(Look::Accent), 1.5));
            format->variant = focused;
        }
        return 1;
    default:
        return QProxyStyle::styleHint(hint, option, widget, answer);
    }
}

QPixmap Style::standardPixmap(StandardPixmap picture, const QStyleOption *option, const QWidget *widget) const
{
    const QIcon icon = IconOf(picture);
    return icon.isNull() ? QProxyStyle::standardPixmap(picture, option, widget)
                         : icon.pixmap(pixelMetric(PM_SmallIconSize, option, widget));
}

QIcon Style::standardIcon(StandardPixmap picture, const QStyleOption *option, const QWidget *widget) const
{
    const QIcon icon = IconOf(picture);
    return icon.isNull() ? QProxyStyle::standardIcon(picture, option, widget) : icon;
}
