import { shortenText } from '#shared/texts/cut-text.js';
import { isPage } from '#shared/texts/is-page.js';
import { errorMessage, ownValue, recordOf, textOf } from '#shared/values/unknown-values.js';

/** What has gone wrong with a call, for whoever acts on it. */
export type ProviderFailure =
  | (typeof SIGNS)[number][0]
  /** The provider's own fault. */
  | 'out-of-order'
  | 'too-long'
  /** Something on the way has answered in the provider's place. */
  | 'held-up'
  | 'failed';

/** What the client libraries say of it, or pass on from Node. It would tell a user nothing. */
const LOST_CONNECTION = /^(fetch failed(: .*)?|terminated|Connection error\.|Connection to \S+ failed: .*)$/;

/** What a round of a model fails with where the end of the answer never came, or something else came in its place. */
export const BROKEN_OFF = 'The answer broke off';

/** What the client libraries make of an answer that is empty. */
const EMPTY = /^(\d{3} )?status code \(no body\)|^$/;

/** A page of words, as some servers send, would cover the window. */
const LONGEST_WORDS = 500;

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
  // Under the code of a missing model, too. The user can let it in.
  ['no-access', /does not have access to model|must be verified to use/i],
  [
    'no-such-model',
    /not_found_error|model_not_found|models\/\S+ is (not found|no longer)|model \S+ does not exist|model not found/i,
  ],
  ['rate-limit', /rate_limit_error|rate_limit_exceeded|RESOURCE_EXHAUSTED/],
  ['overloaded', /overloaded|"UNAVAILABLE"/i],
  ['timed-out', /timeout_error|DEADLINE_EXCEEDED|request timed out|UND_ERR_(HEADERS|BODY)_TIMEOUT/i],
  ['unreachable', LOST_CONNECTION],
  ['broken-off', new RegExp(`^${BROKEN_OFF}$`)],
] as const;

const BY_STATUS: Record<string, ProviderFailure> = {
  401: 'refused-key',
  402: 'no-credit',
  408: 'timed-out',
  413: 'too-long',
  429: 'rate-limit',
  503: 'overloaded',
  504: 'timed-out',
  529: 'overloaded',
};

/** How the providers call their own faults within a stream, where there is no status. */
const OUT_OF_ORDER = /^(api_error|server_error)$|"INTERNAL"|internal server error/i;

const WAIT = 'Wait a few minutes, or go on with another model.';
const TRY_AGAIN = 'Try again, or go on with another model.';
const WAYS_ON: Partial<Record<ProviderFailure, string>> = {
  'refused-key': 'Put in a working key under Tools → API Providers.',
  'no-credit': 'Add credit to your account at the provider, or go on with another model.',
  'no-access': 'Get access to it at the provider, or choose another model.',
  'no-such-model': 'This model is no longer offered to you. Choose another.',
  'rate-limit': WAIT,
  overloaded: WAIT,
  'timed-out': TRY_AGAIN,
  'broken-off': TRY_AGAIN,
  'out-of-order': WAIT,
  'too-long': 'Send less at a time, or begin a new conversation.',
  'held-up': 'Check your network, VPN or proxy, or go on with a local model.',
};

/** The one place that tells the failures of all providers apart. */
export function classifyProviderFailure(error: unknown): ProviderFailure {
  const { code, type, errorCode, message, cause } = recordOf(error);
  const said = [code, type, errorCode, message, recordOf(cause).code].filter(Boolean).map(String);
  const found = SIGNS.find(([, sign]) => said.some((text) => sign.test(text)));
  const { status, words } = readReport(error);
  const known = found?.[0] ?? ownValue(BY_STATUS, String(status));
  if (known) return known;
  if (Number(status) >= 500 || said.some((text) => OUT_OF_ORDER.test(text))) return 'out-of-order';
  return status && isWordless(words) ? 'held-up' : 'failed';
}

/** What a provider says of a failed call, and what the user can do. */
export function describeProviderFailure(error: unknown): string {
  const text = readProviderWords(error);
  const failure = classifyProviderFailure(error);
  // An error that was put into words before says already what to do.
  const isNew = readReport(error).status || recordOf(error).error || failure === 'broken-off';
  const wayOn = isNew ? WAYS_ON[failure] : undefined;
  return wayOn ? `${text} (${wayOn})` : text;
}

/** What a provider says, for callers with advice of their own. */
export function readProviderWords(error: unknown): string {
  const { status, words } = readReport(error);
  if (LOST_CONNECTION.test(words)) {
    if (classifyProviderFailure(error) === 'timed-out') {
      return 'The provider has fallen silent. Try again, or go on with another model.';
    }
    return 'Connection error. Check your network, or go on with a local model.';
  }
  if (status && isWordless(words)) return `${status} ${describeStatus(Number(status))}`;
  return shortenText(words, LONGEST_WORDS);
}

/** Each client library puts the provider's answer into its error in a way of its own. */
function readReport(error: unknown): { status: unknown; words: string } {
  const { status, apiMessage, error: report } = recordOf(error);
  const words = textOf(apiMessage) || textOf(report);
  if (words) return { status, words: [status, words].filter(Boolean).join(' ') };
  const text = errorMessage(error).replace(/^got status: \w+\. | \(path: [^)]*\)$/g, '');
  const reported = text.startsWith('{') ? recordOf(recordOf(parseJson(text)).error) : {};
  return typeof reported.message === 'string'
    ? { status: status ?? reported.code, words: reported.message }
    : { status, words: text };
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/** So a gateway answers that has a page of its own, or nothing to say. */
function isWordless(words: string): boolean {
  return EMPTY.test(words) || isPage(words);
}

function describeStatus(status: number): string {
  if (status >= 500) return 'The provider is out of order';
  if (status === 429) return 'Too many calls';
  if (status === 413) return 'The message is too long';
  return status < 400 ? 'The call was sent elsewhere' : 'The call was refused';
}
