import { errorMessage } from '#shared/values/unknown-values.js';
import type { KeywordRow } from '#shared/writing/writing-sources.js';
import { scrubSecrets } from '../../../utils/models/providers/scrub-secrets.js';

/** Phrases that contain the seed, and those that mean much the same. */
export type KeywordReportType = 'phrase_fullsearch' | 'phrase_related';

export type KeywordQuery = {
  phrase: string;
  /** The country, such as "us". */
  database: string;
  limit: number;
  apiKey: string;
};

/** A failure carries the service's own number, or 0. */
export type KeywordReport = { rows: KeywordRow[] } | { code: number; error: string };

export type KeywordService = ReturnType<typeof createKeywordService>;

const TIMEOUT_MS = 15_000;
const MAX_DATABASE_LENGTH = 8;

/** The keyword database that the user may have a key for. Its calls never reject. */
export function createKeywordService({ url = 'https://api.semrush.com' }: { url?: string } = {}) {
  async function fetchReport(
    type: KeywordReportType,
    { phrase, database, limit, apiKey }: KeywordQuery,
  ): Promise<KeywordReport> {
    const query = new URLSearchParams({
      type,
      phrase,
      database: database.slice(0, MAX_DATABASE_LENGTH),
      export_columns: 'Ph,Nq,Cp,Co',
      display_limit: String(limit),
      key: apiKey,
    });
    try {
      const response = await fetch(`${url}/?${query}`, { signal: AbortSignal.timeout(TIMEOUT_MS) });
      const body = await response.text();
      if (response.ok && !body.startsWith('ERROR')) return { rows: readRows(body) };
      const code = Number(/ERROR\s+(\d+)/i.exec(body)?.[1] ?? 0);
      return { code, error: `Semrush error ${code}` };
    } catch (error) {
      const isTimeout = error instanceof Error && error.name === 'TimeoutError';
      // The address holds the key, and messages may quote it.
      const secrets = [apiKey, encodeURIComponent(apiKey)];
      return { code: 0, error: isTimeout ? 'timeout' : scrubSecrets(errorMessage(error), secrets) };
    }
  }

  return { fetchReport };
}

/** A line of headings, then one for each phrase. */
function readRows(body: string): KeywordRow[] {
  const [, ...lines] = body
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean);
  return lines
    .map((line) => {
      const [phrase = '', volume = '', cpc = '', competition = ''] = line.split(';');
      return {
        phrase: phrase.trim(),
        volume: Number.parseInt(volume, 10) || 0,
        cpc: Number.parseFloat(cpc) || 0,
        competition: Number.parseFloat(competition) || 0,
      };
    })
    .filter(({ phrase }) => phrase);
}
