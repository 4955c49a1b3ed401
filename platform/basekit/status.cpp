#include "platform/basekit/status.h"

#include "platform/basekit/ops.h"

void Util::Status::LogFailure() const {
    if (Failed()) Ops::Log(Ops::hardError, m_message);
}
