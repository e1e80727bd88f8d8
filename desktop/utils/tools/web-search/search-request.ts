import type { SettingsValues } from '../../../settings/settings.js';

export type SearchResult = {
  title: string;
  url: string;
  snippet: string;
  /** Only the keyed service tells it. */
  publishedAt?: string;
};

/** What leaves this machine, and what the results are kept under. */
export type SearchRequest = {
  query: string;
  maxResults: number;
  /** 0 for pages of any age. */
  freshnessDays: number;
  /** The only site to look at, such as `example.org`. */
  site?: string;
  topic: 'general' | 'news';
};

const EMAIL = /[\w.%+-]{1,64}@[\w-]{1,63}(?:\.[\w-]{1,63})+/g;
const PHONE = /(?<![\w.])\+?\(?\d(?:[ ()./-]{0,2}\d){6,14}(?!\w)/g;
const ISO_DATE = /^\d{4}-\d\d-\d\d$/;

/** What a search service gets to read: some users do not want such details to reach it. */
export function redactContacts(query: string, { redactPII }: Pick<SettingsValues, 'redactPII'>): string {
  if (!redactPII) return query;
  return query
    .replace(EMAIL, '[redacted-email]')
    .replace(PHONE, (digits) => (ISO_DATE.test(digits) ? digits : '[redacted-phone]'));
}
