import { isRecord, type JsonRecord, listOf, recordOf } from '#shared/values/unknown-values.js';

export type Corroboration = { topScore: number; topId: string | null; considered: number; excluded: number };

/**
 * How well memories outside the journal support a claim that was drawn from it. The entries behind the claim, named by
 * `excludeIds`, would be its own best witnesses. `hits` is a list of found memories, or an object with it as `results`.
 */
export function pickCorroborationScore(
  hits: unknown,
  {
    excludeIds = [],
    excludeJournal = true,
  }: { excludeIds?: readonly unknown[]; excludeJournal?: boolean } = {},
): Corroboration {
  const excludedIds = new Set(excludeIds.map(String));
  const found = listOf(isRecord(hits) ? hits.results : hits).filter(isRecord);
  const considered = found.filter(
    (hit) => !excludedIds.has(idOf(hit) ?? '') && !(excludeJournal && looksJournalDerived(hit)),
  );
  const excluded = found.length - considered.length;
  const top = { topScore: 0, topId: null as string | null };
  for (const hit of considered) {
    const score = Number(hit.__score ?? hit.score ?? 0);
    if (Number.isFinite(score) && score > top.topScore)
      Object.assign(top, { topScore: score, topId: idOf(hit) });
  }
  return { ...top, considered: considered.length, excluded };
}

export function looksJournalDerived(hit: unknown): boolean {
  const { type, domain, domainName, source, tags } = recordOf(hit);
  return [type, domain ?? domainName ?? source, ...listOf(tags)].some(
    (text) => typeof text === 'string' && /journal/i.test(text),
  );
}

function idOf({ id }: JsonRecord): string | null {
  return String(id ?? '') || null;
}
