/*
 * Keeps the module's start and end procedures and its named service classes. Sources record their
 * procedures while the library loads; RunInitProcs then calls them, and those of
 * ServiceRegistration put their classes into the list, where FindServiceClass looks them up.
 * RunFinalProcs goes through the end procedures backwards. The class list comes from the root
 * service, so registering a class has no effect before there is one.
 */
#include "Module.h"

#include "Log.h"
#include "interfaces/frame/EntryPoints.h"
#include "interfaces/frame/Root.h"

namespace {

struct Registry {
    Ref<INamedClassList> classes;
    std::vector<void (*)()> initProcs;
    std::vector<void (*)()> finalProcs;
};

// Made on first use, since sources record their procedures before this one's own start.
Registry &State()
{
    static Registry registry;
    return registry;
}

INamedClassList *ServiceClassList()
{
    Registry &registry = State();
    IServiceFactory *root = GetServiceFactory();
    // Without a root the list stays null and the next call tries again; once made, it is kept.
    if (!registry.classes && root)
        registry.classes = root->ListService()->NewNamedClassList(389);
    return registry.classes.Get();
}

void Record(std::vector<void (*)()> &procedures, void (*procedure)())
{
    // Null and repeated procedures are dropped, so one that is recorded twice still runs once, at
    // its first place.
    if (procedure && std::find(procedures.begin(), procedures.end(), procedure) == procedures.end())
        procedures.push_back(procedure);
}

} // namespace

IServiceFactory *GetServiceFactory()
{
    return RootServiceFactory();
}

bool ServiceFactoryAvailable()
{
    return GetServiceFactory() != nullptr;
}

void RegisterServiceClass(const QString &name, ServiceClass serviceClass)
{
    INamedClassList *classes = ServiceClassList();
    if (classes && !name.isEmpty())
        classes->Add(name, serviceClass);
}

void UnregisterServiceClass(const QString &name)
{
    if (INamedClassList *classes = ServiceClassList())
        classes->Delete(classes->IndexOf(name));
}

ServiceClass FindServiceClass(const QString &name, QString &error)
{
    error.clear();
    const INamedClassList *classes = ServiceClassList();
    // A missing list counts like an unknown name: both give -1 and the same error text.
    const int index = classes ? classes->IndexOf(name) : -1;
    if (index >= 0)
        return classes->Get(index);
    error = QStringLiteral("%1服务不存在或尚未注册！").arg(name);
    return nullptr;
}

void RegisterInitProc(void (*procedure)())
{
    Record(State().initProcs, procedure);
}

void RegisterFinalProc(void (*procedure)())
{
    Record(State().finalProcs, procedure);
}

QString GetParamValue(const QString &text, const QString &key)
{
    const qsizetype found = key.isEmpty() ? -1 : text.indexOf(key + QLatin1Char('='));
    if (found < 0)
        return {};
    // In "A=1;SERVICEDLL=x.dll;" the key is found at 4, so the value starts at 4 + 10 + 1 = 15
    // and, with the semicolon at 20, has 5 letters.
    const qsizetype start = found + key.size() + 1;
    return text.mid(start, text.indexOf(QLatin1Char(';'), start) - start);
}

void RunInitProcs(const QString &parameters)
{
    const QString module = GetParamValue(parameters, QStringLiteral("SERVICEDLL"));
    // Goes through a copy, since a procedure that records another one would make the iterators
    // invalid. What is recorded meanwhile doesn't run in this round.
    for (const auto procedure : std::vector(State().initProcs)) {
        const auto failed = [&](const QString &message) {
            // The "[" at the beginning makes LogMessage write an error line.
            LogMessage(QStringLiteral("[ServicesInit]%1：%2").arg(module, message));
            ModuleStartFailed(message);
        };
        try {
            procedure();
        } catch (const std::exception &exception) {
            failed(QString::fromUtf8(exception.what()));
        } catch (...) {
            // A failed procedure is reported and the next ones still run.
            failed(QStringLiteral("unknown exception"));
        }
    }
}

void RunFinalProcs()
{
    const std::vector<void (*)()> procedures = State().finalProcs;
    // Backwards, so that what was recorded last ends first and can still use what came before it.
    for (auto procedure = procedures.rbegin(); procedure != procedures.rend(); ++procedure) {
        try {
            (*procedure)();
        } catch (const std::exception &exception) {
            LogMessage(QStringLiteral("[ServicesFinal]%1").arg(QString::fromUtf8(exception.what())));
        } catch (...) {
            LogMessage(QStringLiteral("[ServicesFinal]unknown exception"));
        }
    }
}
