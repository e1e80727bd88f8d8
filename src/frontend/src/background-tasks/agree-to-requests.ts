import { getJson } from '#lib/server/api.js';
import { confirm } from '#lib/window/confirm.js';
import { nameModel } from '#lib/words/model-names.js';
import type { CloudConsent } from '#shared/jobs/nightly.js';

/** So many a night makes at most to go through memories. More of them, and their price, should surprise nobody. */
const MANY_REQUESTS = 25;

/**
 * Whether work that the user starts by hand may ask the model for background work about `count` times. They are asked only
 * where that is often, and costs money.
 */
export async function agreeToRequests(count: number): Promise<boolean> {
  if (count <= MANY_REQUESTS) return true;
  const consent = await getJson<CloudConsent>('/api/settings/background-cloud-consent');
  if (consent.localProcessing) return true;
  return confirm({
    title: `Start about ${count.toLocaleString()} requests?`,
    message: `${nameModel(consent.processingModel)} is a paid model, and your API key pays for each of them. You can stop at any time: what is done by then stays.`,
    confirmLabel: 'Start',
  });
}
