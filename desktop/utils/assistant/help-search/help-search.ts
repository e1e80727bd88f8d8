import { readFile, stat } from 'node:fs/promises';
import { compareTexts } from '#base/text/compare-texts.js';
import { nameJobType } from '#shared/jobs/job-names.js';
import type { HelpEntry, HelpResult, HelpSearchAnswer } from '#shared/lumora/help.js';
import { isRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { scoreEntry, tokenizeQuery } from './score-entry.js';

export type HelpSearch = ReturnType<typeof createHelpSearch>;

export type HelpQuery = { query?: unknown; limit?: unknown; category?: unknown };

type Corpus = { version: string | null; entries: Partial<HelpEntry>[] };

const NO_CORPUS: Corpus = { version: null, entries: [] };
const DEFAULT_LIMIT = 5;
const MAX_LIMIT = 20;

/** Finds what the application's own help says, so that models need not guess. */
export function createHelpSearch({ corpusPath }: { corpusPath: string }) {
  let cached: { corpus: Corpus; mtimeMs: number } | undefined;

  /** Whoever writes the help sees it at once. Without a readable file there is no help, which is no error. */
  async function loadCorpus(): Promise<Corpus> {
    try {
      const { mtimeMs } = await stat(corpusPath);
      if (cached?.mtimeMs !== mtimeMs) {
        cached = { corpus: parseCorpus(await readFile(corpusPath, 'utf8')), mtimeMs };
      }
      return cached.corpus;
    } catch {
      return NO_CORPUS;
    }
  }

  async function searchHelp({ query, limit, category }: HelpQuery): Promise<HelpSearchAnswer> {
    const { version, entries } = await loadCorpus();
    const tokens = tokenizeQuery(textOf(query));
    const wanted = textOf(category).toLowerCase();
    const found = entries
      .filter((entry) => !wanted || entry.category?.toLowerCase() === wanted)
      .map((entry) => toResult(entry, tokens.length > 0 ? scoreEntry(entry, tokens) : 0))
      .filter(({ score }) => score > 0 || tokens.length === 0)
      .sort((a, b) => b.score - a.score || compareTexts(a.id, b.id));
    return {
      results: found.slice(0, readLimit(limit)),
      totalEntries: entries.length,
      matched: found.length,
      schemaVersion: version,
    };
  }

  return {
    searchHelp,
    listAllEntries: async () => [...(await loadCorpus()).entries],
    getCorpusPath: () => corpusPath,
  };
}

function parseCorpus(text: string): Corpus {
  const named = text.replace(/\{job:([\w-]+)\}/g, (_, type: string) => nameJobType(type));
  const { _schema, entries } = recordOf(JSON.parse(named));
  return {
    version: textOf(recordOf(_schema).version) || null,
    // The file ships with the application; its test checks each entry.
    entries: listOf(entries).filter(isRecord) as Partial<HelpEntry>[],
  };
}

function toResult(entry: Partial<HelpEntry>, score: number): HelpResult {
  const { id = '', title = '', category, summary = '', body, tags = [], related = [] } = entry;
  return {
    id,
    title,
    category,
    summary,
    body,
    tags,
    related,
    lastVerified: entry.lastVerified ?? null,
    score,
  };
}

function readLimit(limit: unknown): number {
  return Math.trunc(Math.min(MAX_LIMIT, Math.max(1, Number(limit) || DEFAULT_LIMIT)));
}
