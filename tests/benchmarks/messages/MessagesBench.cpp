/*
 * Times the work with messages in a company of 50,000 persons: finding out who has to agree to a
 * declaration, sorting that answer, and storing, listing and counting 5,000 messages. The login
 * comes first, then the register and the company's settings, then the measured calls. Each call
 * has to succeed, or the run ends at once, so a printed time belongs to a complete answer.
 */
#include "fixtures/Bench.h"
#include "fixtures/ManyPersons.h"
#include "fixtures/PracticeAuthority.h"
#include "fixtures/PracticeLogin.h"
#include "fixtures/TestSystem.h"
#include "frame/services/NoticeManager.h"
#include "frame/services/TaxNsrManager.h"
#include "interfaces/frame/IErrorInfo.h"
#include "interfaces/globals/IKjywrInfo.h"
#include "interfaces/messages/IDeclareConfirmationItems.h"
#include "interfaces/messages/INoticeInfo.h"

#include <QApplication>

// A large company at high risk, where everybody has to agree to a declaration, with the messages of some years.
constexpr int Persons = 50000, Messages = 5000;

// Ends the program with 1 and the notice manager's error text on stderr, since the later steps
// build on the earlier ones and their times would mean nothing after a failure.
static void Require(bool condition)
{
    if (condition)
        return;
    std::fprintf(stderr, "%s\n", qPrintable(GetNoticeManager()->GetErrorInfo()->GetMessage()));
    std::exit(1);
}

int main(int argc, char **argv)
{
    const QApplication application(argc, argv);
    TestSystem system;
    PracticeAuthority authority(5);
    authority.Connect(system);
    const PracticeLogin login(lkDeclarePassword);
    INoticeManager *const manager = GetNoticeManager();
    AddPersons(GlobalKjywrInfo()->KJYWRID(), Persons);
    GetTaxNsrManager()->ReSet();
    QStringList declared;
    // Person 7 becomes N000007: six places, base 10, filled with zeros.
    for (int person = 0; person < Persons; ++person)
        declared << QStringLiteral("N%1").arg(person, 6, 10, QLatin1Char('0'));
    // Set before the first question, whose answer must then hold one entry for each declared
    // person.
    GlobalKjywrInfo()->SetSFMYBMDBZ(QStringLiteral("2"));
    GlobalKjywrInfo()->SetMDSZRQ(QStringLiteral("2999-01-01"));
    Require(GetTaxNsrManager()->GetAllNsrItems()->GetCount() == Persons);

    Ref<IDeclareConfirmationItems> persons;
    const auto ask = [&] {
        Require(manager->QueryZyssQrzt4Declare(QStringLiteral("202401"), declared, persons,
                                               QDateTime::currentDateTime(), nullptr)
                == 0);
    };
    // This one call also fills the list that the sorting below works on.
    Bench::Line("who has to agree", Bench::Milliseconds(ask), "ms");
    Require(persons->GetCount() == Persons);
    const auto sort = [&] { Require(persons->SortBy("QRZT", "XM", true, true) == 0); };
    Bench::Line("  sorted by state and name", Bench::Milliseconds(sort), "ms");

    const Ref<INoticeInfos> messages = manager->NewNoticeInfos();
    for (int number = 0; number < Messages; ++number) {
        const Ref<INoticeInfo> message = manager->NewNoticeInfo();
        // The ids run from 1 to 5000, so none occurs twice in the store.
        message->SetID(number + 1);
        message->SetXXLX(QStringLiteral("TZGG"));
        message->SetNR(QString(2000, u'a'));
        message->SetFBGXSJ(QStringLiteral("2024-01-01 00:00:00"));
        messages->Add(message.Get());
    }
    Bench::Line("messages stored", Bench::Milliseconds([&] { Require(manager->SaveNotices(messages.Get()) == 0); }),
                "ms");
    const auto load = [&] {
        Ref<INoticeInfos> found;
        // The count is checked inside the timed part; comparing a number costs next to nothing
        // beside the loading.
        Require(manager->LoadNotices(manager->NewNoticeQuery().Get(), found) == 0 && found->Count() == Messages);
    };
    Bench::Line("messages listed", Bench::Milliseconds(load), "ms");
    // The badge has to count the same 5,000 messages that were stored above.
    Bench::Line("badge", Bench::Milliseconds([&] { Require(manager->UpdateXHDState() == Messages); }), "ms");
    return 0;
}
