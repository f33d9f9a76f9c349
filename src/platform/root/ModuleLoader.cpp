#include "ModuleLoader.h"

#include "interfaces/frame/EntryPoints.h"
#include "interfaces/frame/Root.h"

#include <QDir>
#include <QLibrary>

namespace ModuleLoader {

namespace {

struct Module {
    QString name;
    std::unique_ptr<QLibrary> library;
    decltype(&GetServiceClass_50F165E61988) getServiceClass = nullptr;
    decltype(&ServicesFinal_50F165E61988) servicesFinal = nullptr;
};

std::vector<Module> modules;
QStringList startFailures;

template <class Function>
Function Entry(QLibrary &library, const char *name)
{
    if (const auto function = library.resolve(name))
        return reinterpret_cast<Function>(function);
    throw std::runtime_error(std::string("缺少入口点") + name);
}

void Start(const QString &file, int mainWindow)
{
    Module module;
    module.name = QFileInfo(file).completeBaseName();
    module.library = std::make_unique<QLibrary>(file);
    QLibrary &library = *module.library;
    library.setLoadHints(QLibrary::ResolveAllSymbolsHint | QLibrary::PreventUnloadHint);
    if (!library.load())
        throw std::runtime_error(library.errorString().toStdString());

    const auto setAppHandle = Entry<decltype(&SetAppHandle_50F165E61988)>(library, "SetAppHandle_50F165E61988");
    const auto setServiceFactory =
        Entry<decltype(&SetServiceFactory_50F165E61988)>(library, "SetServiceFactory_50F165E61988");
    const auto servicesInit = Entry<decltype(&ServicesInit_50F165E61988)>(library, "ServicesInit_50F165E61988");
    module.getServiceClass = Entry<decltype(&GetServiceClass_50F165E61988)>(library, "GetServiceClass_50F165E61988");
    module.servicesFinal = Entry<decltype(&ServicesFinal_50F165E61988)>(library, "ServicesFinal_50F165E61988");

    setAppHandle(mainWindow);
    setServiceFactory(0);
    servicesInit(QStringLiteral("SERVICEDLL=%1;").arg(file));
    modules.push_back(std::move(module));
}

} // namespace

QString Load(const QString &file, int mainWindow)
{
    startFailures.clear();
    try {
        Start(file, mainWindow);
    } catch (const std::exception &exception) {
        startFailures.append(QString::fromUtf8(exception.what()));
    } catch (...) {
        startFailures.append(QStringLiteral("unknown exception"));
    }
    if (startFailures.isEmpty())
        return {};
    const QString failure =
        QFileInfo(file).fileName() + QStringLiteral("：") + startFailures.join(QStringLiteral("；"));
    if (IServiceFactory *root = RootServiceFactory())
        root->Debugger()->Error(QStringLiteral("[ModuleLoader.Load]%1").arg(failure), {}, 0);
    return failure;
}

QStringList LoadFolder(const QString &folder, int mainWindow)
{
    QStringList failures;
    const QFileInfoList files = QDir(folder).entryInfoList(QDir::Files, QDir::Name);
    for (const QFileInfo &file : files) {
        if (!QLibrary::isLibrary(file.fileName()))
            continue;
        const QString failure = Load(file.absoluteFilePath(), mainWindow);
        if (!failure.isEmpty())
            failures.append(failure);
    }
    return failures;
}

void Finish()
{
    for (auto module = modules.rbegin(); module != modules.rend(); ++module) {
        try {
            module->servicesFinal();
        } catch (...) {
            RootServiceFactory()->Debugger()->Error(QStringLiteral("[ModuleLoader.Finish]%1").arg(module->name), {}, 0);
        }
    }
    modules.clear();
}

QStringList Loaded()
{
    QStringList names;
    for (const Module &module : modules)
        names.append(module.name);
    return names;
}

void *FindExport(const QString &module, const QString &name)
{
    for (const Module &loaded : modules) {
        if (loaded.name.compare(module, Qt::CaseInsensitive) == 0)
            return reinterpret_cast<void *>(loaded.library->resolve(name.toLatin1()));
    }
    return nullptr;
}

void *FindExport(const QString &name)
{
    for (const Module &module : modules) {
        if (const auto function = module.library->resolve(name.toLatin1()))
            return reinterpret_cast<void *>(function);
    }
    return nullptr;
}

Ref<IInterface> Create(const QString &guid)
{
    for (const Module &module : modules) {
        QString error;
        if (const ServiceClass serviceClass = module.getServiceClass(guid, error))
            return serviceClass();
    }
    return {};
}

} // namespace ModuleLoader

void ModuleStartFailed(const QString &message)
{
    ModuleLoader::startFailures.append(message);
}
