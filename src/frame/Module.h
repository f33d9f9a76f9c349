#pragma once

#include "interfaces/frame/IServiceFactory.h"

// What makes a library a module: its registry of service classes, its start and end procedures
// and the entry points that the host calls. Everything here belongs to the module that links it.

IServiceFactory *GetServiceFactory(); // null until the root service has started
bool ServiceFactoryAvailable();

void RegisterServiceClass(const QString &name, ServiceClass serviceClass);
void UnregisterServiceClass(const QString &name);
void RegisterInitProc(void (*procedure)());
void RegisterFinalProc(void (*procedure)());

// What the module's entry points do; see interfaces/EntryPoints.h.
void RunInitProcs(const QString &parameters);
void RunFinalProcs();
ServiceClass FindServiceClass(const QString &name, QString &error); // null with the reason

// The value behind "key=" in a text of name=value pairs, each ended by a semicolon.
QString GetParamValue(const QString &text, const QString &key);

template <class T>
Ref<IInterface> NewService()
{
    return Ref<IInterface>(new T);
}

// Names a class that the module offers; one line a class at the end of its source:
//
//   static const ServiceRegistration<IReliefManager, TReliefManager> registration;
template <class I, class T>
struct ServiceRegistration {
    ServiceRegistration()
    {
        RegisterInitProc([] { RegisterServiceClass(QString::fromLatin1(I::Guid), &NewService<T>); });
        RegisterFinalProc([] { UnregisterServiceClass(QString::fromLatin1(I::Guid)); });
    }
};
