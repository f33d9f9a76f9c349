#pragma once

#include "Handlers.h"

#include <QPointer>

#include <vector>

// The base of every page that the host embeds. While it is on the screen it is the current module of the
// client's shared picture. Its entry point gives the host its Id().
class CONTROLS_API Tfrm_CustomedViewer : public QWidget {
    Q_OBJECT

public:
    explicit Tfrm_CustomedViewer(const QString &moduleCode = {}, QWidget *parent = nullptr);
    ~Tfrm_CustomedViewer() override;

    ViewId Id() const { return m_id; }
    QString ModuleCode() const { return m_moduleCode; }

    // The code of a page inside this one that registers for itself; closing this page clears its record too.
    void SetSubModuleCode(const QString &code) { m_subModuleCode = code; }
    // Tells the enclosing view of that class this view's code; false when there is none.
    bool NotifyParentView(const QString &className);
    // The view that becomes the current module when this one goes.
    void SetReturnView(const Tfrm_CustomedViewer *view) { m_returnView = view ? view->Id() : 0; }

    // Writes the view into the shared picture; true when there was nothing to write. A view that overrides
    // it calls this one first, adds its commands when the answer is false and asks for a save.
    virtual bool UpdateCurrentModule();
    // Takes it out again, unless another module has taken its place.
    virtual bool ExitCurrentModule();
    // Asked before the host closes the view: the place for "save the changes?".
    virtual bool CanClose() { return true; }

    // While one lives, the page and those around it are not closed: the work may let events through, such as a click
    // that opens another page, and comes back to this one.
    class CONTROLS_API Work final {
    public:
        explicit Work(Tfrm_CustomedViewer *page);
        ~Work();
        Q_DISABLE_COPY_MOVE(Work)

    private:
        std::vector<QPointer<Tfrm_CustomedViewer>> m_pages;
    };

protected:
    // Runs a handler of this page as the function of that name in Handlers.h does. What a page was still about to do
    // when it closed isn't done any more: nobody is there to be asked.
    template <class Body>
    void Handle(const char *operation, Body &&body)
    {
        if (IsClosed())
            return;
        const Work work(this);
        ::Handle(operation, std::forward<Body>(body));
    }

    bool event(QEvent *event) override;
    void showEvent(QShowEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void closeEvent(QCloseEvent *event) override;

private:
    bool IsClosed() const; // itself, or a page around it
    void Attach(ViewId frame, const QString &size);
    void Log(const char *text) const;

    QString m_moduleCode;
    QString m_subModuleCode;
    ViewId m_id;
    ViewId m_frame = 0;
    ViewId m_returnView = 0;
    int m_work = 0; // handlers that have not come to their end
    bool m_isClosed = false; // until it is shown again
    bool m_goes = false; // as soon as its work has ended
};
