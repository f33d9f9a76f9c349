/*
 * Writes a small page that posts a payment's fields to the given address once a browser loads it.
 * The constructor replaces any earlier page and the destructor deletes it, so the object has to
 * live until the browser has read the file. The path is fixed, so only one such page exists at a
 * time.
 */
#include "PayForm.h"

#include "frame/Error.h"
#include "frame/Module.h"
#include "frame/SaveFile.h"

#include <QDir>
#include <QFile>

// Where every browser may read, also one that is shut off from hidden and temporary folders.
static QString FileName()
{
    return QDir::homePath() + QStringLiteral("/payTax.html");
}

// What stands between single quotes in a script, and ends neither the text nor the script.
static QString ScriptText(QString text)
{
    // Backslashes go first, or those added by later steps would be doubled. The pair \r\n goes
    // before the single \n, which would otherwise leave a stray \r.
    return text.replace(u'\\', QLatin1String("\\\\"))
        .replace(u'\'', QLatin1String("\\'"))
        .replace(QLatin1String("\r\n"), QLatin1String("\\n"))
        .replace(u'\n', QLatin1String("\\n"))
        .replace(QLatin1String("</"), QLatin1String("<\\/"));
}

QString PayForm::Content(const TPayPage &page)
{
    QString fields;
    int number = 0;
    // The value is joined on after arg has run, so a percent sign in it is not taken for a
    // placeholder.
    for (const auto &[name, value] : {std::pair{"dataId", page.dataId}, {"appId", page.appId}, {"sign", page.sign}}) {
        const QString input = QStringLiteral("hideInput%1").arg(++number);
        fields +=
            QStringLiteral("const %1 = document.createElement('input');%1.type = 'hidden';%1.name = '%2';%1.value = '")
                .arg(input, QLatin1String(name))
            + ScriptText(value) + QStringLiteral("';tempForm.appendChild(%1);").arg(input);
    }
    return QStringLiteral(
               "<html><head><meta http-equiv=\"Content-Type\" content=\"text/html; charset=UTF-8\"><title></title>"
               "</head><body style=\"background-image:url(../image/loading.png);background-repeat:no-repeat;"
               "background-position: center;\"><script type=\"text/javascript\">window.onload = function(){"
               "const tempForm = document.createElement('form');tempForm.action = '")
        + ScriptText(page.action) + QStringLiteral("';tempForm.method = 'post';") + fields
        + QStringLiteral("document.body.appendChild(tempForm);setTimeout(function(){tempForm.submit();"
                         "document.body.removeChild(tempForm);},100)}</script></body></html>");
}

PayForm::PayForm(const TPayPage &page) : m_file(FileName())
{
    // NewOnly refuses an existing file, so a leftover has to go first.
    RemoveOld();
    QFile file(m_file);
    // Flushing here brings out write errors that the buffer would still hide.
    if (!file.open(QIODevice::WriteOnly | QIODevice::NewOnly, QFile::ReadOwner | QFile::WriteOwner)
        || file.write(Content(page).toUtf8()) < 0 || !file.flush())
        throw Error(WriteFault(file));
}

PayForm::~PayForm()
{
    RemoveOld();
}

void PayForm::RemoveOld()
{
    QFile::remove(FileName());
}

// Initialised at start-up, which registers the removal of a page left by a run that never reached
// the destructor.
static const bool cleansUp = [] {
    RegisterInitProc(&PayForm::RemoveOld);
    return true;
}();
