/*
 * Reads the approved keystones of the global scope from the index and maps them to plain records
 * with one fixed set of field names. Records without content are dropped before the mapping, while
 * replaced ones pass through with their status. An absent index helper and a failed read both end
 * in an empty list, so the caller gets an array either way.
 */
import type { JsonRecord } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../../server/route-context.js';

type KeystoneServices = Pick<RouteContext, 'keystoneIndexUtils' | 'getKeystoneBaseDir' | 'debugLog'>;

/** Everything that the user has approved. What was replaced stays, with its status, so that readers can tell. */
export async function fetchKeystonesForExport({
  keystoneIndexUtils,
  getKeystoneBaseDir,
  debugLog,
}: KeystoneServices) {
  if (!keystoneIndexUtils) return [];
  try {
    const index = await keystoneIndexUtils.readIndex(getKeystoneBaseDir());
    const { approved } = keystoneIndexUtils.getScopedLists(index, 'global');
    return approved.filter(({ content }) => content).map(toExportForm);
  } catch {
    debugLog('[profile] exported without keystones, which could not be read');
    return [];
  }
}

/** Older records have other names for some fields. */
function toExportForm(keystone: JsonRecord) {
  // The order of the names decides: a record with both `id` and `hash` gives its `id`. Empty texts
  // and 0 count as absent here and become null, whereas the type check on `confidence` keeps a 0.
  const first = (...names: string[]) => names.map((name) => keystone[name]).find(Boolean) ?? null;
  return {
    content: keystone.content,
    category: first('category') ?? 'identity',
    importance: first('importance'),
    approved_at: first('approvedAt', 'timestamp'),
    id: first('id', 'hash'),
    status: first('status') ?? 'active',
    source: first('source'),
    confidence: typeof keystone.confidence === 'number' ? keystone.confidence : null,
    sensitivity: first('sensitivity'),
    createdAt: first('createdAt', 'timestamp'),
    lastConfirmedAt: first('lastConfirmedAt'),
    supersedes: first('supersedes'),
    supersededBy: first('supersededBy'),
    eventDate: first('eventDate'),
    stale_after: first('stale_after', 'staleAfter'),
    generatedBy: first('generatedBy', 'generated_by'),
    lastConfirmedBy: first('lastConfirmedBy', 'last_confirmed_by'),
  };
}
