#pragma once

#include "controls/Export.h"

#include <QAbstractButton>
#include <QPixmap>
#include <QPointer>

#include <array>

class QMenu;

// What all picture controls share: some pictures of which one shows, at its own size in the middle, stretched or
// tiled, with an icon over it.
class CONTROLS_API TPictureControl : public QAbstractButton {
    Q_OBJECT
    Q_PROPERTY(bool AutoSize MEMBER AutoSize)
    Q_PROPERTY(bool Stretch READ Stretch WRITE SetStretch)
    Q_PROPERTY(bool Tile READ Tile WRITE SetTile)
    Q_PROPERTY(int FixedHeight READ FixedHeight WRITE SetFixedHeight)
    Q_PROPERTY(int FixedWidth READ FixedWidth WRITE SetFixedWidth)
    Q_PROPERTY(QPixmap Icon READ Icon WRITE SetIcon)

public:
    bool AutoSize = true; // the control takes the size of its normal picture

    bool Stretch() const { return m_stretch; }
    void SetStretch(bool stretch) { Change(m_stretch, stretch); }
    bool Tile() const { return m_tile; }
    void SetTile(bool tile) { Change(m_tile, tile); }
    // Edges of a stretched picture that keep their size.
    int FixedHeight() const { return m_fixed.height(); }
    void SetFixedHeight(int rows) { Change(m_fixed.rheight(), qMax(0, rows)); }
    int FixedWidth() const { return m_fixed.width(); }
    void SetFixedWidth(int columns) { Change(m_fixed.rwidth(), qMax(0, columns)); }

    QPixmap Icon() const { return m_icon; }
    void SetIcon(const QPixmap &icon);

    QSize sizeHint() const override;

protected:
    enum Role { Normal, Over, Pressed, Released, Disabled, State2, State3, RoleCount };

    explicit TPictureControl(QWidget *parent);

    const QPixmap &Picture(Role role) const { return m_pictures[role]; }
    void SetPicture(Role role, const QPixmap &picture);
    bool IsUsable(Role role) const { return !m_pictures[role].isNull(); }
    Role Current() const { return m_current; }
    bool ShowPicture(Role role); // false, and no change, when there is no such picture

    // The opacity of the normal picture where a disabled control has no picture of its own.
    virtual qreal DisabledOpacity() const { return 1; }
    void paintEvent(QPaintEvent *event) override;

    template <class T>
    void Change(T &member, const T &value)
    {
        if (member == value)
            return;
        member = value;
        update();
    }

private:
    std::array<QPixmap, RoleCount> m_pictures;
    Role m_current = Normal;
    QPixmap m_icon;
    QSize m_fixed{0, 0};
    bool m_stretch = false;
    bool m_tile = false;
};

// A button with a picture for each state of the mouse.
class CONTROLS_API TImageButton : public TPictureControl {
    Q_OBJECT
    Q_PROPERTY(QPixmap Bitmap READ Bitmap WRITE SetBitmap)
    Q_PROPERTY(QPixmap BitmapOver READ BitmapOver WRITE SetBitmapOver)
    Q_PROPERTY(QPixmap BitmapDown READ BitmapDown WRITE SetBitmapDown)
    Q_PROPERTY(QPixmap BitmapUp READ BitmapUp WRITE SetBitmapUp)
    Q_PROPERTY(QPixmap BitmapDisabled READ BitmapDisabled WRITE SetBitmapDisabled)

public:
    explicit TImageButton(QWidget *parent = nullptr) : TPictureControl(parent) { }

    QPixmap Bitmap() const { return Picture(Normal); }
    void SetBitmap(const QPixmap &picture) { SetPicture(Normal, picture); }
    QPixmap BitmapOver() const { return Picture(Over); }
    void SetBitmapOver(const QPixmap &picture) { SetPicture(Over, picture); }
    QPixmap BitmapDown() const { return Picture(Pressed); }
    void SetBitmapDown(const QPixmap &picture) { SetPicture(Pressed, picture); }
    QPixmap BitmapUp() const { return Picture(Released); }
    void SetBitmapUp(const QPixmap &picture) { SetPicture(Released, picture); }
    QPixmap BitmapDisabled() const { return Picture(Disabled); }
    void SetBitmapDisabled(const QPixmap &picture) { SetPicture(Disabled, picture); }

    // Opens on a right click.
    void SetPopupMenu(QMenu *menu);
    QMenu *PopupMenu() const { return m_menu; }

protected:
    virtual bool IsHeldDown() const { return false; } // the mouse changes no picture then
    void mousePressEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void enterEvent(QEnterEvent *event) override;
    void leaveEvent(QEvent *event) override;
    void changeEvent(QEvent *event) override;
    void contextMenuEvent(QContextMenuEvent *event) override;

private:
    QPointer<QMenu> m_menu;
};

// Without a picture for it, the disabled state shows the normal picture faded. An arrow tells of the menu.
class CONTROLS_API TPNGImageButton : public TImageButton {
    Q_OBJECT
    Q_PROPERTY(QPixmap PopupArrow READ PopupArrow WRITE SetPopupArrow)

public:
    using TImageButton::TImageButton;

    QPixmap PopupArrow() const { return m_arrow; }
    void SetPopupArrow(const QPixmap &arrow);

protected:
    qreal DisabledOpacity() const override { return 1 / 3.0; }
    void paintEvent(QPaintEvent *event) override;

private:
    QPixmap m_arrow;
};

// With a caption, which is the button's text; buttons of one parent with the same GroupIndex exclude each other
// and stay down.
class CONTROLS_API TPNGImageButtonEx : public TPNGImageButton {
    Q_OBJECT
    Q_PROPERTY(bool Down READ Down WRITE SetDown)
    Q_PROPERTY(int GroupIndex MEMBER GroupIndex)
    Q_PROPERTY(Qt::Alignment Alignment READ Alignment WRITE SetAlignment)

public:
    using TPNGImageButton::TPNGImageButton;

    int GroupIndex = 0;

    bool Down() const { return m_down; }
    void SetDown(bool down);
    Qt::Alignment Alignment() const { return m_alignment; }
    void SetAlignment(Qt::Alignment alignment) { Change(m_alignment, alignment); }

protected:
    bool IsHeldDown() const override { return m_down && GroupIndex; }
    void mousePressEvent(QMouseEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    Qt::Alignment m_alignment = Qt::AlignHCenter;
    bool m_down = false;
};

// A picture with up to three states.
class CONTROLS_API TPNGImageState : public TPictureControl {
    Q_OBJECT
    Q_PROPERTY(QPixmap PngState1 READ PngState1 WRITE SetPngState1)
    Q_PROPERTY(QPixmap PngState2 READ PngState2 WRITE SetPngState2)
    Q_PROPERTY(QPixmap PngState3 READ PngState3 WRITE SetPngState3)
    Q_PROPERTY(QPixmap StateDisabled READ StateDisabled WRITE SetStateDisabled)
    Q_PROPERTY(int StateIndex READ StateIndex WRITE SetStateIndex)

public:
    explicit TPNGImageState(QWidget *parent = nullptr) : TPictureControl(parent) { }

    QPixmap PngState1() const { return Picture(Normal); }
    void SetPngState1(const QPixmap &picture) { SetPicture(Normal, picture); }
    QPixmap PngState2() const { return Picture(State2); }
    void SetPngState2(const QPixmap &picture) { SetPicture(State2, picture); }
    QPixmap PngState3() const { return Picture(State3); }
    void SetPngState3(const QPixmap &picture) { SetPicture(State3, picture); }
    QPixmap StateDisabled() const { return Picture(Disabled); }
    void SetStateDisabled(const QPixmap &picture) { SetPicture(Disabled, picture); }

    int StateIndex() const { return m_state; }
    void SetStateIndex(int index); // 2 and 3; any other number means 1

private:
    int m_state = 1;
};
