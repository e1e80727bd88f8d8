/*
 * Looks up seeds in the keyword service and merges what comes back into one list of phrases,
 * sorted by search volume. The seeds run one after another, each with both kinds of report at
 * once, so 5 seeds cost up to 10 calls. A failure that would hit further calls too ends the run
 * with a refusal, while others are gathered as messages beside the rows. The key is checked in a
 * function of its own, so callers can refuse before they do costly work.
 */
import type { KeywordRow } from '#shared/writing/writing-sources.js';
import { toUsableKey } from '../../../utils/models/providers/provider-keys.js';
import { logApiUsage } from '../../../utils/models/usage-log/log-api-usage.js';
import { Refusal } from '../../../utils/system/http/refusal.js';
import { redactContacts } from '../../../utils/tools/web-search/search-request.js';
import type { WritingContext, WritingServices } from '../writing-context.js';
import type { KeywordQuery, KeywordReport, KeywordReportType } from './keyword-service.js';

type Expansion = {
  /** The most searched for first. */
  rows: KeywordRow[];
  /**
   * Seeds without a row in either report, so a seed whose calls both failed is in here too.
   */
  noDataSeeds: string[];
  fetchErrors: string[];
};

const REPORTS = { phrase_fullsearch: 'broad', phrase_related: 'related' } satisfies Record<
  KeywordReportType,
  string
>;

const NOTHING_FOUND = 50;
/** With these no other call would succeed either. */
const FINAL_FAILURES = new Map([
  [120, 'Invalid Semrush API key — check the value in API Providers'],
  [134, 'Semrush monthly API limit exceeded for your account'],
]);

export function requireKeywordKey({ settingsManager }: WritingContext): string {
  const apiKey = toUsableKey(settingsManager.getSettings().semrushApiKey);
  if (!apiKey) {
    throw new Refusal(503, 'No Semrush API key configured — add one in API Providers settings');
  }
  return apiKey;
}

/** What people really search for around the seeds. Each call costs the user some of their allowance. */
export async function expandSeeds(
  { settingsManager, usageLog }: WritingContext,
  { keywordService }: WritingServices,
  seeds: string[],
  query: Omit<KeywordQuery, 'phrase'>,
): Promise<Expansion> {
  const found = new Map<string, KeywordRow>();
  const noDataSeeds: string[] = [];
  const fetchErrors: string[] = [];

  async function fetchReport(type: KeywordReportType, seed: string): Promise<KeywordReport> {
    // Contacts are masked only in what is sent. The lists and messages for the user keep the seed
    // as it was given.
    const phrase = redactContacts(seed, settingsManager.getSettings());
    const report = await keywordService.fetchReport(type, { ...query, phrase });
    // A failed report is not logged as usage, while one with an empty list of rows is.
    if ('rows' in report) {
      void logApiUsage(usageLog, null, {
        provider: 'semrush',
        model: type,
        usage: {},
        route: '/api/content/semrush',
        feature: 'content-writing-semrush',
      });
    }
    return report;
  }

  for (const seed of seeds) {
    const types = Object.keys(REPORTS) as KeywordReportType[];
    const reports = await Promise.all(types.map((type) => fetchReport(type, seed)));
    // Both reports are checked before their rows are merged. A refusal here also discards the rows
    // of earlier seeds.
    for (const report of reports) {
      const message = 'code' in report && FINAL_FAILURES.get(report.code);
      if (message) throw new Refusal(502, message);
    }
    for (const [index, report] of reports.entries()) {
      if ('rows' in report) {
        for (const row of report.rows) {
          const key = row.phrase.toLowerCase();
          // The first row wins: after 'Tide Table' with 1000 searches, 'tide table' with 7 from a
          // later seed is ignored.
          if (!found.has(key)) found.set(key, row);
        }
      } else if (report.code !== NOTHING_FOUND) {
        // Promise.all keeps the order of the types, so the index still tells which report this
        // was.
        fetchErrors.push(`Seed "${seed}" (${REPORTS[types[index]!]}): ${report.error}`);
      }
    }
    if (!reports.some((report) => 'rows' in report && report.rows.length > 0)) noDataSeeds.push(seed);
  }
  return { rows: [...found.values()].sort((a, b) => b.volume - a.volume), noDataSeeds, fetchErrors };
}
