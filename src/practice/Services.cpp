#include "Services.h"

#include <QHash>

static constexpr Service Services[] = {
    {"NL001", FindCompanies, Service::ForAll},
    {"NL002", TaxHandlingData, Service::ForAll},
    {"NL003", LoginByDeclarePassword, Service::ForAll},
    {"NL004", ChangeDeclarePassword, Service::ForAll},
    {"NL005", NewCaptcha, Service::ForAll},
    {"NL006", LoginByAccount, Service::ForAll},
    {"NL007", NewQRLogin, Service::ForAll},
    {"NL008", PollQRLogin, Service::ForAll},
    {"NL009", SendVerificationCode},
    {"NL010", Logout, Service::ForAll},
    {"NL011", AccountCompanies},
    {"NL012", ServerTime, Service::ForAll},
    {"NL017", UsageEvent, Service::ForAll},
    {"NC002", CodeNames, Service::ForAll},
    {"NC003", CrossRegionCompanies, Service::ForAll},
    {"NC004", TaxTypes, Service::ForAll},
    {"NC005", CrossRegionMatters, Service::ForAll},
    {"NC006", RuleText, Service::ForAll},
    {"NC007", DownloadPermission},
    {"NP001", SubmitPersons},
    {"NP002", PersonStates},
    {"NP003", DownloadPersons},
    {"NP004", FindPerson},
    {"NP005", PersonIdentities},
    {"NP006", DeleteIdentity},
    {"ND002", ReceiveDeclaration},
    {"ND003", DeclarationFeedback},
    {"ND004", DeclarationState},
    {"ND005", VoidDeclaration},
    {"ND008", YearSettlements},
    {"NZ001", ReportDeductions},
    {"NZ002", DeductionFeedback},
    {"NZ003", DownloadDeductions},
    {"NZ004", DeductionNews},
    {"NM001", Payables},
    {"NM002", PaymentState},
    {"NM003", Agreements},
    {"NM004", NewPayOrder},
    {"NM005", PayOrderStates},
    {"NM006", PayOrders},
    {"NM007", VoidPayOrder},
    {"NM008", CompanyAccounts},
    {"NM010", HandlingFee},
    {"NJ001", EarlierIncomes},
    {"NJ002", LowIncomePersons},
    {"NJ003", ConfirmLowIncomes},
    {"NQ004", OpenObligations},
    {"NO003", Notices},
    {"NO011", Objections},
    {"NO012", Consents},
    {"NO013", AskForConsent},
    {"NG001", PensionStates},
    {"NG002", PensionChanges},
    {"NG003", PensionsOfPersons},
    {"NG004", SubmitPensions},
    {"NG005", CancelPensions},
    {"J079", News},
    {"J161", UsageEvent, Service::ForAll},
};

const Service *FindService(const QString &code)
{
    for (const Service &service : Services) {
        if (code == QLatin1StringView(service.code))
            return &service;
    }
    return nullptr;
}
