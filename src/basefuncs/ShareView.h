#pragma once

#include "frame/InterfacedObject.h"
#include "interfaces/basefuncs/IShareDataInf.h"

#include <QPointer>
#include <QTimer>
#include <QWidget>

#include <vector>

class TControlDef final : public TInterfacedObject, public IControlDefInf {
public:
    explicit TControlDef(const QString &name);

    QString GetText() const override { return m_text; }
    ShareControlType GetControlType() const override { return m_type; }
    bool GetEnabled() const override { return m_enabled; }
    int GetHandle() const override { return m_handle; }
    QString GetName() const override { return m_name; }
    void SetText(const QString &text) override { m_text = text; }
    void SetControlType(ShareControlType type) override { m_type = type; }
    void SetEnabled(bool enabled) override { m_enabled = enabled; }
    void SetHandle(int handle) override { m_handle = handle; }
    void SetName(const QString &name) override { m_name = name; }
    void SetRect(int x, int y, int width, int height) override { m_rect = QRect(x, y, width, height); }
    QRect GetRect() const override { return m_rect; }
    void DelayedSetRect(QWidget *control, int x, int y, int width, int height) override;
    void Assign(QWidget *control, ShareControlType type, const QString &text, int x, int y, int width,
                int height) override;
    void SetValueText(const QString &text) override;

private:
    void TakeRect();

    QString m_name;
    QString m_text;
    ShareControlType m_type = sctButton;
    bool m_enabled = false;
    int m_handle = 0;
    QRect m_rect;
    QTimer m_delay;
    QPointer<QWidget> m_control;
    QRect m_offset; // what the delayed place is made of
};

class TModuleView final : public TInterfacedObject, public IModuleViewDataInf {
public:
    explicit TModuleView(ShareViewType type) : m_type(type) { }

    int GetHandle() const override { return m_handle; }
    QString GetName() const override { return m_name; }
    void SetHandle(int handle) override { m_handle = handle; }
    void SetName(const QString &name) override { m_name = name; }
    ShareViewType GetViewType() const override { return m_type; }
    void SetViewType(ShareViewType type) override { m_type = type; }
    bool GetVisible() const override { return m_visible; }
    void SetVisible(bool visible) override { m_visible = visible; }
    QString GetTitle() const override { return m_title; }
    void SetTitle(const QString &title) override { m_title = title; }
    QString GetContent() const override { return m_content; }
    void SetContent(const QString &content) override { m_content = content; }
    QString GetReturn() const override { return m_return; }
    void SetReturn(const QString &value) override { m_return = value; }
    ShareViewState GetState() const override { return m_state; }
    void SetState(ShareViewState state) override { m_state = state; }
    void ClearControls() override { m_controls.clear(); }
    void SetRect(int left, int top, int width, int height) override { m_rect = QRect(left, top, width, height); }
    QString ToJson() override;
    IControlDefInf *GetControl(const QString &name) override;
    IControlDefInf *AddControl(const QString &name, QWidget *control, ShareControlType type, const QString &text, int x,
                               int y, int width, int height) override;
    void SetRectFromControl(QWidget *control) override { m_rect = control->geometry(); }

    QString StateName() const;

private:
    int m_handle = 0;
    QString m_name;
    QRect m_rect;
    ShareViewType m_type;
    std::vector<Ref<TControlDef>> m_controls;
    bool m_visible = false;
    QString m_title;
    QString m_content;
    QString m_return;
    ShareViewState m_state = svsStarting;
};
