#pragma once

#include "controls/Export.h"

#include <QColor>
#include <QFont>
#include <QPalette>

class QPainter;
class QWidget;

// Colours, fonts and measures of the whole program. Texts stand out 4.5:1 from what is behind them, frames 3:1. Widgets
// don't set colours of their own: the style (Style.h) draws every standard Qt widget in this look, and fields derive
// from those.
namespace Look {

inline constexpr QRgb Accent = 0xff2a66c8; // buttons, ticks, links, the focus
inline constexpr QRgb AccentHover = 0xff2f6bd0;
inline constexpr QRgb AccentPressed = 0xff2158b5;
inline constexpr QRgb AccentRing = 0xffbbd3fb; // behind what is pressed
inline constexpr QRgb AccentSoft = 0xffe8f0fe; // selected rows, hovered menu entries
inline constexpr QRgb Text = 0xff333333;
inline constexpr QRgb TextMuted = 0xff6b7280; // notes and secondary texts
inline constexpr QRgb TextDisabled = 0xff999ea8;
inline constexpr QRgb Line = 0xffe3e4e8; // between areas and rows
inline constexpr QRgb Border = 0xff8d939f; // around fields
inline constexpr QRgb Surface = 0xffffffff;
inline constexpr QRgb SurfaceSoft = 0xfff4f6f9; // headers, hovered rows, disabled fields
inline constexpr QRgb Error = 0xfff0483e;
inline constexpr QRgb ErrorRing = 0xfffeccc8;
inline constexpr QRgb ErrorText = 0xffd93025;
inline constexpr QRgb Warning = 0xfff59e0b;
inline constexpr QRgb WarningText = 0xffb45309;
inline constexpr QRgb Success = 0xff2e9e5b;

inline constexpr int ControlHeight = 32;
inline constexpr int ButtonWidth = 76; // at least
inline constexpr int Radius = 4;
inline constexpr int Gap = 8; // between neighbours; areas keep twice this
inline constexpr int Margin = 24; // inside the edge of a dialog
inline constexpr int TitleHeight = 44;
inline constexpr int BottomHeight = 56;

// Installs style, palette and font once. Every base form calls it, so that a form never shows unstyled.
CONTROLS_API void Apply();

CONTROLS_API QFont Font(int pixels = 14, bool bold = false);

// Whether windows can have clear parts; on some desktops these would be black.
CONTROLS_API bool CanBlend();

enum class FrameState { Normal, Hovered, Focused, Disabled, Error };

// The rounded frame of a field, with its ring when focused or wrong; rect is the whole control.
CONTROLS_API void DrawFrame(QPainter *painter, const QRect &rect, FrameState state, const QColor &background,
                            const QPalette *palette = nullptr);
// An arrow head of fixed size in the middle of rect.
CONTROLS_API void DrawChevron(QPainter *painter, const QRect &rect, Qt::ArrowType direction, const QColor &colour);

// Draws the widget's frame in the error colour, whatever kind of field it is.
CONTROLS_API void SetError(QWidget *field, bool wrong);
CONTROLS_API bool HasError(const QWidget *field);

// What a push button says by its looks: plain ones are outlined in grey, each form has at most one or
// two primary ones. The style reads face, hovered, pressed, outline and text from the palette roles
// Button, Midlight, Dark, Mid and ButtonText.
enum class ButtonLook { Plain, Primary, Accent, Flat, Link };
CONTROLS_API void SetButtonLook(QWidget *button, ButtonLook look);

} // namespace Look
