/*
 * Ties an element's number to the fate of its write; without a cache, IsLost stays false.
 */
#include "lists/payroll/made_in_transaction.h"

#include "platform/rollbook/element.h"
#include "platform/rollbook/list_cache.h"

void MadeInTransaction::Name(const CAbstractEdListElement& named) {
    const ListCache* cache = named.GetList()->GetCache();
    m_recNum = named.GetRecNum();
    m_fate = cache ? cache->GetFateOfAdded(m_recNum) : nullptr;
}
