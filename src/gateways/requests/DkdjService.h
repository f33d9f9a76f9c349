#pragma once

#include <QHash>
#include <QJsonObject>

#include <memory>
#include <span>

// One service that pages can call. Only what stands in the class's own table of operations can be reached.
class TDkdjBusinessBase {
public:
    virtual ~TDkdjBusinessBase() = default;

    // Runs the operation of that name, whatever its letter case. Gives its result; the reply always says something.
    int DoRoute(const QString &operation, const QJsonObject &data, QJsonObject &reply);

protected:
    // An operation that is logged writes its steps into the log, and an exception under its own name.
    enum Logging { Quiet, Logged };
    template <class Service>
    struct Operation {
        const char *name;
        int (Service::*run)(const QJsonObject &data, QJsonObject &reply);
        Logging logging = Quiet;
    };

    virtual QString ClassName() const = 0;
    // False when there is no such operation.
    virtual bool Run(const QString &operation, const QJsonObject &data, QJsonObject &reply, int &result) = 0;

    template <class Service>
    static bool RunFrom(std::span<const Operation<Service>> operations, Service &service, const QString &name,
                        const QJsonObject &data, QJsonObject &reply, int &result)
    {
        for (const auto &operation : operations) {
            if (name.compare(QLatin1String(operation.name), Qt::CaseInsensitive) != 0)
                continue;
            const auto run = [&] { return (service.*operation.run)(data, reply); };
            result = operation.logging == Logged ? service.RunLogged(operation.name, run, reply) : run();
            return true;
        }
        return false;
    }

private:
    int RunLogged(const char *operation, const std::function<int()> &run, QJsonObject &reply) const;
};

// The services of this library by name, whatever its letter case.
class TDkdjService {
public:
    using Maker = std::unique_ptr<TDkdjBusinessBase> (*)();

    void RegisterClass(const QString &service, Maker maker) { m_classes[service.toLower()] = maker; }
    Maker FindClass(const QString &service) const { return m_classes.value(service.toLower()); }
    // Each request gets a new object.
    int Dispatch(const QString &service, const QString &operation, const QJsonObject &data, QJsonObject &reply) const;

private:
    QHash<QString, Maker> m_classes;
};

TDkdjService &GetDkdjService();

// One line for each class, at the end of its source.
template <class Service>
struct DkdjRegistration {
    explicit DkdjRegistration(const char *name)
    {
        GetDkdjService().RegisterClass(QString::fromLatin1(name),
                                       [] { return std::unique_ptr<TDkdjBusinessBase>(new Service); });
    }
};
