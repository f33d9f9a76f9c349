/*
 * Hands out the code dictionaries, making each one at its first request and keeping it for later
 * ones. CodeDictionaries.def is included four times with different meanings of CODE_DICT: for the
 * declarations of the makers, the getters, the calls at an update and the members. One entry there
 * thus adds a dictionary in all four places. UpdateAllDict then treats the dictionaries made so
 * far as their entries say.
 */
#include "frame/ErrorInfo.h"
#include "frame/Guarded.h"
#include "frame/Module.h"
#include "interfaces/dictionaries/ICodeDictService.h"

// Every dictionary's source has the function that makes it.
#define CODE_DICT(name, atMonthSwitch) Ref<I##name##CodeDict> New##name##CodeDict();
#include "interfaces/dictionaries/CodeDictionaries.def"
// Declared by hand because its name lacks the "CodeDict" ending that the macro adds. UpdateAllDict
// doesn't touch it.
Ref<IInterLigentMatchDict> NewInterLigentMatchDict();

class TCodeDictService final : public TBusinessObject, public ICodeDictService {
public:
    IErrorInfo *GetErrorInfo() const override { return m_error.Get(); }

#define CODE_DICT(name, atMonthSwitch)                                                                                 \
    Ref<I##name##CodeDict> Get##name##CodeDict() override                                                              \
    {                                                                                                                  \
        return Request(m_##name, New##name##CodeDict);                                                                 \
    }
#include "interfaces/dictionaries/CodeDictionaries.def"

    Ref<IInterLigentMatchDict> GetInterLigentMatchDict() override
    {
        return Request(m_match, NewInterLigentMatchDict);
    }

    ResultCode UpdateAllDict(int flag) override
    {
        return Guarded("TCodeDictService.UpdateAllDict", GetErrorInfo(), -1, [&] {
#define CODE_DICT(name, atMonthSwitch) Switch(m_##name, AtMonthSwitch::atMonthSwitch, flag);
#include "interfaces/dictionaries/CodeDictionaries.def"
            // The result doesn't tell whether each dictionary loaded; that is in the error info of
            // the dictionary.
            return 0;
        });
    }

private:
    // Released drops the dictionary until the next request makes a new one, Reloaded updates it
    // with the caller's flag, Renewed updates it with 0, and Kept leaves it alone.
    enum class AtMonthSwitch { Released, Reloaded, Renewed, Kept };

    // A dictionary that fails to load is kept all the same: it is empty and says why in its error info.
    template <class I>
    static Ref<I> Request(Ref<I> &dict, Ref<I> (*create)())
    {
        if (!dict) {
            dict = create();
            // An interface that isn't derived from ICodeDict has no UpdateDict to call, so the
            // test must be made at compile time.
            if constexpr (std::is_base_of_v<ICodeDict, I>)
                (void)dict->UpdateDict(0);
        }
        return dict;
    }

    template <class I>
    static void Switch(Ref<I> &dict, AtMonthSwitch action, int flag)
    {
        // A null dictionary was never requested or has been released; its first load is left to
        // Request.
        if (!dict || action == AtMonthSwitch::Kept)
            return;
        if (action == AtMonthSwitch::Released)
            dict = nullptr;
        else if constexpr (std::is_base_of_v<ICodeDict, I>)
            (void)dict->UpdateDict(action == AtMonthSwitch::Reloaded ? flag : 0);
    }

    const Ref<IErrorInfo> m_error = CreateErrorInfo();
#define CODE_DICT(name, atMonthSwitch) Ref<I##name##CodeDict> m_##name;
#include "interfaces/dictionaries/CodeDictionaries.def"
    Ref<IInterLigentMatchDict> m_match;
};

static const ServiceRegistration<ICodeDictService, TCodeDictService> registration;
