#pragma once

#include "controls/Export.h"

#include <QPushButton>

// The push button of the forms. Who clicks twice, or keeps Enter down, starts its work once. A menu() drops below it;
// buttons of one parent with the same GroupIndex exclude each other and stay down.
class CONTROLS_API TKRVSpeedButton : public QPushButton {
    Q_OBJECT
    Q_PROPERTY(TModalButtonKind ButtonKind READ ButtonKind WRITE SetButtonKind)
    Q_PROPERTY(TKRVSpeedButtonSize ButtonSize READ ButtonSize WRITE SetButtonSize)
    Q_PROPERTY(int GroupIndex READ GroupIndex WRITE SetGroupIndex)
    Q_PROPERTY(bool AllowAllUp MEMBER AllowAllUp)
    Q_PROPERTY(bool IsStepper MEMBER IsStepper)
    Q_PROPERTY(QString ExtraTag MEMBER ExtraTag)

public:
    enum TModalButtonKind {
        mbkCustom,
        mbkNormal,
        mbkCancel,
        mbkOK,
        mbkYes,
        mbkNo,
        mbkIgnore,
        mbkSearch,
        mbkReset,
        mbkPrint,
        mbkPreview,
        mbkImport,
        mbkExport,
        mbkClose,
        mbkInsert,
        mbkDelete,
        mbkModify,
        mbkNext,
        mbGray
    };
    Q_ENUM(TModalButtonKind)
    enum TKRVSpeedButtonSize { bsCustom = 0, bsSmall = 60, bsMedium = 88, bsLarge = 144 }; // widths
    Q_ENUM(TKRVSpeedButtonSize)

    explicit TKRVSpeedButton(QWidget *parent = nullptr) : TKRVSpeedButton(QString(), parent) { }
    explicit TKRVSpeedButton(const QString &caption, QWidget *parent = nullptr);

    // Only the kinds mbkCancel, mbkClose and mbkNext are outlined, all others are filled.
    TModalButtonKind ButtonKind() const { return m_kind; }
    void SetButtonKind(TModalButtonKind kind);
    TKRVSpeedButtonSize ButtonSize() const { return width() == m_size ? m_size : bsCustom; }
    void SetButtonSize(TKRVSpeedButtonSize size);
    int GroupIndex() const { return m_group; }
    void SetGroupIndex(int index);

    bool AllowAllUp = false; // a click releases a button of a group that is down
    bool IsStepper = false; // every click counts, however quick: to the next page or row
    QString ExtraTag;

    QSize sizeHint() const override;

protected:
    bool focusNextPrevChild(bool next) override;
    void changeEvent(QEvent *event) override;
    void showEvent(QShowEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void nextCheckState() override;
    void checkStateSet() override;

private:
    TModalButtonKind m_kind = mbkNormal;
    TKRVSpeedButtonSize m_size = bsCustom;
    int m_group = 0;
    bool m_gaveFocus = false; // when it was disabled
    quint64 m_lastPress = 0; // by the clock of the mouse events
};
