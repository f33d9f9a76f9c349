#pragma once

#include "controls/Export.h"

#include <QLabel>
#include <QPointer>

// Shows the picture of another label in its own size, smoothed by the chosen filter.
class CONTROLS_API TSmoothImage : public QLabel {
    Q_OBJECT
    Q_PROPERTY(TDrawMethod DrawMethod READ DrawMethod WRITE SetDrawMethod)

public:
    enum TDrawMethod { Box, Triangle, Hermite, Bell, B_Spline, Lanczos3, Mitchell };
    Q_ENUM(TDrawMethod)

    explicit TSmoothImage(QWidget *parent = nullptr) : QLabel(parent) { }

    QLabel *SrcImage() const { return m_source; }
    void SetSrcImage(QLabel *source);
    TDrawMethod DrawMethod() const { return m_method; }
    void SetDrawMethod(TDrawMethod method);

    static QImage Resample(const QImage &source, const QSize &size, TDrawMethod method);

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    QPointer<QLabel> m_source;
    TDrawMethod m_method = Box;
    QPixmap m_shown;
    qint64 m_shownKey = 0; // the source picture that m_shown was made of
};
