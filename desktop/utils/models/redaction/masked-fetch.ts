import { redactPIIText } from './redact-pii.js';

/**
 * A `fetch` that masks people's names and addresses in what it sends, which has to be JSON: all else fails rather than leave
 * as it is.
 */
export function createMaskedFetch(send: typeof fetch): typeof fetch {
  return async (input, init) => {
    if (init?.body == null) return send(input, init);
    const body = JSON.parse(String(init.body), (_name, value) => redactPIIText(value));
    return send(input, { ...init, body: JSON.stringify(body) });
  };
}
