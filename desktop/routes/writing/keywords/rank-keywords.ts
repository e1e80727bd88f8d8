/*
 * Asks a writing model to choose and order up to ten keywords for a piece from rows that the
 * caller supplies. The candidates go out as a numbered list with their metrics, and the answer is
 * matched back to the same rows, so the figures in the result come from the caller and not from
 * the model. A failed call and an answer without a usable pick end in the same fallback, which
 * rankingFailed tells apart from a real ranking.
 */
import { cutText } from '#shared/texts/cut-text.js';
import { isRecord, textOf } from '#shared/values/unknown-values.js';
import type { WritingPiece } from '#shared/writing/writing.js';
import type { KeywordRow, PrimaryKeywordAnswer } from '#shared/writing/writing-sources.js';
import { parseModelList } from '../../../utils/models/model-output/parse-model-list.js';
import { askWritingModel } from '../ask-model.js';
import { when, writingTypeLine } from '../prompt-blocks/prompt-lines.js';
import type { WritingContext } from '../writing-context.js';

const MAX_PICKS = 10;
const MAX_RATIONALE_LENGTH = 300;

const SYSTEM_PROMPT = `You are an SEO keyword research specialist. Rank the most relevant primary-keyword candidates for an article being planned.

RULES:
- You MUST pick from the candidate list provided. Do NOT invent new keywords.
- Rank by relevance to the article's topic, angle and audience first.
- Prefer decent search volume with moderate competition, while relevance stays the main factor.
- Vary the picks: not ten near-duplicate phrasings of one idea.
- No duplicates.

OUTPUT FORMAT (mandatory, no preamble, no fences):
[{"keyword": "<exact phrase from the candidate list>", "rationale": "<one sentence of about 20 words on why it fits the article>"}]

Return up to ${MAX_PICKS} picks, ranked from most to least relevant.`;

/** The best for the piece, or those that are searched for most when no model can tell. */
export async function rankKeywords(
  context: WritingContext,
  piece: WritingPiece,
  narrowSearch: string,
  candidates: KeywordRow[],
): Promise<Pick<PrimaryKeywordAnswer, 'candidates' | 'rankingFailed'>> {
  try {
    const { text } = await askWritingModel(context, {
      system: SYSTEM_PROMPT,
      user: composeRequest(piece, narrowSearch, candidates),
      feature: 'content-writing-semrush-rank',
    });
    const picks = readPicks(text, candidates);
    // An answer that can't be parsed, an empty list and a list of invented phrases all arrive here
    // as no picks and fall through to the unranked rows.
    if (picks.length > 0) return { candidates: picks };
  } catch (error) {
    context.debugLog('[writing studio] keyword ranking failed', error);
  }
  // Nothing is sorted here, so the candidates must arrive with the most searched first. The empty
  // rationale gives these rows the same shape as ranked ones.
  const unranked = candidates.slice(0, MAX_PICKS).map((row) => ({ ...row, rationale: '' }));
  return { candidates: unranked, rankingFailed: true };
}

/** Only phrases from the list count: for others nobody knows whether they are searched for. */
function readPicks(text: string, candidates: KeywordRow[]): PrimaryKeywordAnswer['candidates'] {
  // Both sides are compared in lower case, as models change capitals. If two rows differ only in
  // case, the later one wins.
  const byPhrase = new Map(candidates.map((row) => [row.phrase.toLowerCase(), row]));
  return (parseModelList(text) ?? [])
    .filter(isRecord)
    .flatMap(({ keyword, rationale }) => {
      const row = byPhrase.get(textOf(keyword).trim().toLowerCase());
      return row ? [{ ...row, rationale: cutText(textOf(rationale), MAX_RATIONALE_LENGTH) }] : [];
    })
    .slice(0, MAX_PICKS);
}

/**
 * Competition comes as a fraction: volume 12000, cpc 1.5 and competition 0.37 read "vol 12,000,
 * cpc $1.50, competition 37%".
 */
function composeRequest(piece: WritingPiece, narrowSearch: string, candidates: KeywordRow[]): string {
  const { title, brief } = piece;
  return [
    writingTypeLine(piece),
    ...when(title, `Title: ${title}`),
    ...when(brief.angleNotes, `Angle: ${brief.angleNotes}`),
    ...when(brief.audience, `Audience: ${brief.audience}`),
    ...when(narrowSearch, `Narrow-search direction: ${narrowSearch}`),
    'Candidate keywords (with metrics from Semrush):',
    ...candidates.map(
      ({ phrase, volume, cpc, competition }, index) =>
        `${index + 1}. ${phrase} — vol ${volume.toLocaleString('en-US')}, cpc $${cpc.toFixed(2)}, competition ${Math.round(competition * 100)}%`,
    ),
    `Return the JSON array of up to ${MAX_PICKS} ranked picks now.`,
  ].join('\n');
}
