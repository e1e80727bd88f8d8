import { errorMessage, isRecord, ownValue, recordOf, textOf } from '#shared/values/unknown-values.js';

/** What has gone wrong with a call, for whoever acts on it. */
export type ProviderFailure = (typeof SIGNS)[number][0] | 'failed';

/** What the client libraries say of it, or pass on from Node. It would tell a user nothing. */
const LOST_CONNECTION = /^(fetch failed(: .*)?|terminated|Connection error\.|Connection to \S+ failed: .*)$/;

/**
 * The providers' own names for what they report; where one has none, as for an empty account, there are only its words.
 * They come before the status: an empty account is a bad request here, and a rate limit there.
 */
const SIGNS = [
  [
    'no-credit',
    /insufficient_quota|billing_error|billing_not_active|credit balance|(all available|any) credits|credits are depleted|spend(ing)?[ _]limit/i,
  ],
  [
    'refused-key',
    /authentication_error|invalid_api_key|API_KEY_INVALID|UNAUTHENTICATED|incorrect API key|API key not valid/i,
  ],
  [
    'no-such-model',
    /not_found_error|model_not_found|models\/\S+ is (not found|no longer)|model \S+ does not exist|model not found/i,
  ],
  ['rate-limit', /rate_limit_error|rate_limit_exceeded|RESOURCE_EXHAUSTED/],
  ['overloaded', /overloaded_error|"UNAVAILABLE"/],
  ['timed-out', /timeout_error|DEADLINE_EXCEEDED|request timed out|UND_ERR_(HEADERS|BODY)_TIMEOUT/i],
  ['unreachable', LOST_CONNECTION],
] as const;

const BY_STATUS: Record<string, ProviderFailure> = {
  401: 'refused-key',
  402: 'no-credit',
  408: 'timed-out',
  429: 'rate-limit',
  503: 'overloaded',
  504: 'timed-out',
  529: 'overloaded',
};

const WAIT = 'Wait a few minutes, or go on with another model.';
const WAYS_ON: Partial<Record<ProviderFailure, string>> = {
  'refused-key': 'Put in a working key under Tools → API Providers.',
  'no-credit': 'Add credit to your account at the provider, or go on with another model.',
  'no-such-model': 'This model is no longer offered to you. Choose another.',
  'rate-limit': WAIT,
  overloaded: WAIT,
};

/** The one place that tells the failures of all providers apart. */
export function classifyProviderFailure(error: unknown): ProviderFailure {
  const { status, code, type, errorCode, message, cause } = recordOf(error);
  const said = [code, type, errorCode, message, recordOf(cause).code].filter(Boolean);
  const found = SIGNS.find(([, sign]) => said.some((text) => sign.test(String(text))));
  return found?.[0] ?? ownValue(BY_STATUS, String(status)) ?? 'failed';
}

/** What a provider says of a failed call, and what the user can do. */
export function describeProviderFailure(error: unknown): string {
  const text = readProviderWords(error);
  // An error that was put into words before has no status, and says already what to do.
  const wayOn = isRecord(error) && error.status ? WAYS_ON[classifyProviderFailure(error)] : undefined;
  return wayOn ? `${text} (${wayOn})` : text;
}

/** What a provider says, for callers with advice of their own. */
export function readProviderWords(error: unknown): string {
  // One client library adds the request's id, path and type to the text, and another puts a plain one in quotes.
  const { status, apiMessage, error: report } = recordOf(error);
  const words = textOf(apiMessage) || textOf(report);
  if (words) return [status, words].filter(Boolean).join(' ');
  // The third gives the whole answer as the text.
  const text = errorMessage(error);
  if (LOST_CONNECTION.test(text)) {
    if (classifyProviderFailure(error) === 'timed-out') {
      return 'The provider has fallen silent. Try again, or go on with another model.';
    }
    return 'Connection error. Check your network, or go on with a local model.';
  }
  if (!text.startsWith('{')) return text;
  try {
    const { error: reported }: { error?: unknown } = JSON.parse(text);
    return isRecord(reported) && typeof reported.message === 'string' ? reported.message : text;
  } catch {
    return text;
  }
}
