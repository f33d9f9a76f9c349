#pragma once

#include "interfaces/basefuncs/IUIService.h"

#include <QDialog>
#include <QPixmap>
#include <QTimer>

class QLabel;

// One picture of a guide. Its places for the mouse are counted from the corner of the picture.
struct GuideStep {
    QString code; // its number, from 1; steps back count with it
    QString link; // the function that a click opens
    QString image;
    QPoint position; // from the corner of the window; the size of a picture that stands in the middle
    bool centred = false;
    QRect close, next, back, click;
    int stopTime = 0; // milliseconds, where the guide goes on by itself
};

// Walks the user through a feature, picture by picture, above the darkened window. The guides stand in one file:
//
//   <Guides><Moudles>
//     <Moudle MoudleName="FirstSteps">
//       <Step code="1" ImagePath="home.svg" align="1" position="600,400" NextRect="460,340,570,376"/>
//
// with CloseRect, LastRect and ClickRect like NextRect, LinkFunCode for what ClickRect opens, and StopTime.
class TAlphaLayerForm final : public QDialog {
    Q_OBJECT

public:
    TAlphaLayerForm(const QString &configFile, const QString &module, const QRect &bounds,
                    IUIService::GuideCallback callback);

    // The result is mostly the function that the user chose. False when there is nothing to show.
    bool Run(QString &result);

protected:
    bool eventFilter(QObject *window, QEvent *event) override;
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;

private:
    void Cover(const QRect &bounds);
    void PlacePicture();
    void Next();
    void Back();
    void Click();
    void ShowPicture(const QString &file);
    void Record(); // for those who draw a guide: shows the places of clicks, tries pictures

    const QString m_module;
    const IUIService::GuideCallback m_callback;
    std::vector<GuideStep> m_steps;
    int m_index = -1;
    const GuideStep *m_step = nullptr;
    QString m_result;
    QPixmap m_below;
    QLabel *m_picture;
    QLabel *m_places;
    QTimer m_goOn;
};
