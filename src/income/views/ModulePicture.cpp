/*
 * Collects the controls of a page under a title in the active shared picture and writes that to
 * shared memory. The buttons of the declaration's steps come first, then the page's own controls.
 */
#include "ModulePicture.h"

#include "Declaration.h"
#include "controls/forms/CustomedViewer.h"
#include "controls/forms/SharedPicture.h"

#include <QAbstractButton>
#include <QTextDocumentFragment>

#include <string_view>

void DescribeModule(Tfrm_CustomedViewer &page, const QString &title, const std::vector<TModuleControl> &controls)
{
    IShareDataInf *const picture = ActiveSharedPicture();
    IModuleViewDataInf *const module = picture->GetCurrentModule();
    module->SetTitle(title);
    // The step buttons belong to the surrounding window, so they are added only for a page inside
    // a TDeclarationPage.
    if (page.NotifyParentView(QStringLiteral("TDeclarationPage"))) {
        for (const TDeclarationStep &step : ThisDeclaration().Steps) {
            auto *const button = page.window()->findChild<QAbstractButton *>(QLatin1String(step.Button));
            // A step without a code of its own uses its button's name without the prefix: btnNext
            // gives Next.
            const QLatin1String code(step.Code ? step.Code : step.Button + std::string_view("btn").size());
            if (button && !button->isHidden())
                module->AddControl(code, button, sctButton, button->text(), 0, 0, 0, 0);
        }
    }
    for (const TModuleControl &control : controls) {
        const QString text = QTextDocumentFragment::fromHtml(control.Text).toPlainText();
        module->AddControl(QLatin1String(control.Code), control.Control, control.Type, text, 0, 0, 0, 0);
    }
    // A failure is only logged; the page goes on working.
    if (!picture->SaveToShareMem(false))
        picture->WriteLog(QLatin1String(page.metaObject()->className()) + QStringLiteral(".UpdateCurrentModule 失败"));
}
