#include "ActionConfig.h"

#include "Integer.h"
#include "frame/services/BaseFuncs.h"
#include "frame/services/GlobalVars.h"
#include "interfaces/globals/ISubAppInfo.h"
#include "interfaces/transport/IHttpHead.h"

#include <QFile>

void ActionConfig::Refresh()
{
    m_sinceLooked.start();
    const QString path = GlobalDKDJSubAppInfo()->Path() + QStringLiteral("Actions.ini");
    std::error_code missing;
    const auto changed = std::filesystem::last_write_time(QFile::encodeName(path).constData(), missing);
    if (path == m_path && changed == m_changed)
        return;
    QFile file(path);
    m_ini = IniText(file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray());
    m_actions.clear();
    m_path = path;
    m_changed = changed;
}

ActionConfig::Action ActionConfig::Read(const QString &code) const
{
    const auto value = [&](const char *key, const char *fallback) {
        return m_ini.Value(code, QString::fromLatin1(key), QString::fromLatin1(fallback));
    };
    return {value("HasBody", "1"),
            value("IsCompress", "1"),
            value("IsCrypt", "1"),
            value("YBFK", "0"),
            ToInteger(value("YBFKSJ", "5"), 5),
            ToInteger(value("YBQQCS", "2"), 2),
            value("JSONUrl", ""),
            m_ini.Value(code, QStringLiteral("JSONUrlFK"), m_pollPath),
            AnswerPromise(value("Answer", ""))};
}

const ActionConfig::Action &ActionConfig::Find(const QString &code)
{
    if (!m_actions.contains(code) || m_sinceLooked.hasExpired(1000))
        Refresh();
    const auto action = m_actions.constFind(code);
    return action == m_actions.constEnd() ? *m_actions.insert(code, Read(code)) : *action;
}

void ActionConfig::Fill(IHttpHead &head, const QString &code)
{
    const Action &action = Find(code);
    head.SetHAS_BODY(action.hasBody);
    head.SetIS_COMPRESS(action.isCompress);
    head.SetIS_CRYPT(action.isCrypt);
    head.SetYBFK(action.polled);
    head.SetYBFKSJ(action.pollInterval);
    head.SetYBQQCS(action.requests);
    if (action.polled == u"1")
        head.SetYBLSH(GetBaseFuncs()->NewGUIDStr());
    head.SetJSONUrl(action.path);
    head.SetJSONUrlFK(action.pollPath);
}
