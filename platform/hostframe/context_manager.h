// Named values that describe the open company file: whoever asks for one needn't know which library
// answers.
#pragma once

#include <map>
#include <string>

#include "platform/basekit/status.h"
#include "platform/basekit/tstring.h"
#include "platform/basekit/variant.h"

namespace ACM {

class IContextDataSource {
  public:
    virtual Util::Status GetValue(const Util::TString& key, Util::Variant& value) = 0;
    virtual bool IsDebugCDS() = 0;

  protected:
    ~IContextDataSource() = default;
};

class IAppContextManager {
  public:
    // The source answers for the key, or for every key that begins like it when it ends with an
    // asterisk. It must live until it is withdrawn.
    virtual void Register(Util::Status& status, const Util::TString& key,
                          IContextDataSource* source) = 0;
    virtual void Withdraw(IContextDataSource* source) = 0;
    virtual Util::Status GetValue(const Util::TString& key, Util::Variant& value) = 0;

  protected:
    ~IAppContextManager() = default;
};

}  // namespace ACM

// The application's context manager, which is registered as "ACM::IAppContextManager".
class AppContextManager final : public ACM::IAppContextManager {
  public:
    void Register(Util::Status& status, const Util::TString& key,
                  ACM::IContextDataSource* source) override;
    void Withdraw(ACM::IContextDataSource* source) override;
    Util::Status GetValue(const Util::TString& key, Util::Variant& value) override;

  private:
    std::map<std::string, ACM::IContextDataSource*> m_sources;
};
