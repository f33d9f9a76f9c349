#pragma once

#include "interfaces/frame/Export.h"

#include <QEvent>
#include <QString>

class QObject;

// Views know each other by number, so that a message to a view that is gone is simply dropped.
using ViewId = int; // 0 is no view

// The same number for the same object as long as it lives.
TELQUIN_API ViewId RegisterView(QObject *view);
TELQUIN_API QObject *FindView(ViewId id);

// Between the host and the views it shows.
enum ViewMessageNumber {
    vmAttachView = 0x8301, // to a view: become a child of the widget with the id in number and show
    vmReplaceView = 0x8302, // to a page around a view: show the one with the id in number instead
    vmViewClosing = 0x8303, // to that widget: the view closes; number 2 when it also goes
    vmRegisterModule = 0x24D2, // to a view: it is the current one again
    vmResizeModule = 1329, // to the main window: "max" gives the views all of it, "reset" shows the menu again
    vmShowHelp = 1296, // to the main window: F1 was pressed
    vmLeaveViews = 1330, // to the main window: close all views but the home page and the one with the id in number
    vmCloseQuery = 0x8305, // to a view: may it close?
    vmWorkQuery = 0x8306, // to a view: is it at work? The answer 1 says so
    vmWorkEnded = 0x8307, // to the widget that it is a child of: now it may close
};

constexpr qint64 ViewRefuses = 999; // an answer to vmLeaveViews and vmCloseQuery

// Arrives at the view as an event:
//
//   bool event(QEvent *event) override
//   {
//       if (const auto *message = ViewMessage::From(event)) ...
//
class TELQUIN_API ViewMessage final : public QEvent {
public:
    ViewMessage(int message, qint64 number, const QString &text);

    static ViewMessage *From(QEvent *event);

    const int message;
    const qint64 number;
    const QString text;
    qint64 answer = 0; // read by SendViewMessage
};

// From any thread; delivered when the view's thread gets to it. False when there is no such view.
TELQUIN_API bool PostViewMessage(ViewId id, int message, qint64 number = 0, const QString &text = {});

// Delivered at once, in the view's own thread; gives the view's answer, 0 when there is no such view.
TELQUIN_API qint64 SendViewMessage(ViewId id, int message, qint64 number = 0, const QString &text = {});
