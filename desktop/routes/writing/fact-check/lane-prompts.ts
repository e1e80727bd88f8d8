/*
 * Writes the prompts and answer schemas for the two lanes of a fact-check. The first lane gets the
 * draft with passages of its sources, grades what the sources speak about and hands the remaining
 * claims on. The second gets those claims with their search results and grades them by these
 * alone. The schemas and the prompts describe the same fields and status words, so a change to one
 * needs the same change in the other. `describePiece` and `objectOf` also serve the prompt that
 * applies the fixes.
 */
import type { WritingPiece } from '#shared/writing/writing.js';
import { parseUrl } from '../../../security/trusted-url.js';
import type { SearchResult } from '../../../utils/tools/web-search/search-request.js';
import { SOURCES_RULE } from '../drafting/system-prompts.js';
import { formatSources } from '../prompt-blocks/prompt-blocks.js';
import { when, writingTypeLine } from '../prompt-blocks/prompt-lines.js';
import { pickPassages } from './pick-passages.js';

/**
 * A claim of the first lane together with the query that was run for it and what came back. An
 * empty list of results is ambiguous by itself, which is why `isUnsearched` exists.
 */
export type StatClaimEvidence = {
  claim: string;
  kind: string;
  query: string;
  tavilySnippets: SearchResult[];
  /** No search service has answered, which is no lack of evidence. */
  isUnsearched?: true;
};

/** Of each source, in characters: as much as other steps show. */
const SHORTEST_SOURCE = 3000;

const TEXT = { type: 'string' };

/**
 * `statClaimsForLane2` has no status, since these claims have not been graded yet: they carry a
 * kind and a query hint instead.
 */
export const LANE_1_SCHEMA = objectOf({
  scopeClaims: listOfFindings(['source-supported', 'source-silent', 'source-contradicted']),
  statClaimsForLane2: {
    type: 'array',
    items: objectOf({ claim: TEXT, kind: TEXT, tavilyQueryHint: TEXT }),
  },
});

export const LANE_2_SCHEMA = objectOf({
  statClaims: listOfFindings(['web-verified', 'web-inconclusive', 'web-contradicted']),
});

/**
 * The evidence cites sources by number, in the order in which they are listed in the prompt. These
 * numbers are turned into names before the findings are given out, because they would point
 * elsewhere once sources are added. In the example the doubled backslashes leave \" in the prompt,
 * so that it stays valid JSON.
 */
const LANE_1_SYSTEM = `You are a fact-checking auditor. You extract every factual claim from the draft and ground each one against the supplied source material.

Two kinds of claims exist in any draft — you handle them differently:
- SCOPE claims: statements about what the subject IS, how it WORKS, what it DOES, whom it SERVES, what FEATURES it has. The supplied sources should ground them. Examples: "the app works offline", "it is made for small clinics", "it exports to spreadsheets".
- STAT or EXTERNAL claims: specific numbers, dates, named third parties, regional facts, news events, research citations. Look for each of them in the sources first: what a source speaks about is graded against it like a scope claim. The rest needs outside verification by the web search of lane 2, and you only extract it. Examples: "62% of nurses work night shifts", "the law took effect in March 2024", "a university study found".

For scope claims, and for stat or external claims that a source speaks about, grade each against the SUPPLIED SOURCES below using this scale:
- \`source-supported\`: directly consistent with at least one source. No fix.
- \`source-silent\`: not in the sources and not contradicted. A soft flag that the editor confirms. Give a defensive-softening fix that makes the claim defensible without source support, or none when softening would not help.
- \`source-contradicted\`: conflicts with explicit content of the sources. A hard flag that must be fixed. Give a fix that brings the claim into agreement with the sources.

Hard rules:
- Only factual claims. Skip stylistic preferences, opinions, aspirational framing and rhetoric.
- Compare every figure, date, name and title of the draft with the sources, sign by sign: 1.2 against 12 million, March against May, Janssen against Jansen. A difference is \`source-contradicted\`.
- Stat or external claims about which no source says anything go into the separate \`statClaimsForLane2\` list with a suggested Tavily query, never into \`scopeClaims\`.
- A fix for a contradicted claim is a concise rewrite of just the problematic phrase, not of the sentence or paragraph.
- For a silent claim prefer softening over removal, and keep the claim's structural role.
- Cite the source by its number for supported and contradicted claims.
- With no sources every scope claim is source-silent. Extract it all the same, with softening fixes where useful.
- Output ONLY valid JSON matching the schema.

Output schema:
\`\`\`json
{
  "scopeClaims": [
    {
      "claim": "the exact quoted phrase of the draft",
      "status": "source-supported | source-silent | source-contradicted",
      "evidence": "source number and brief excerpt, or \\"not mentioned\\"",
      "suggestedFix": "for contradicted claims always, for silent ones where useful, else an empty text"
    }
  ],
  "statClaimsForLane2": [
    {
      "claim": "the exact quoted phrase of the draft",
      "kind": "stat | named-entity | date | research-citation",
      "tavilyQueryHint": "a short suggested query that lane 2 will run"
    }
  ]
}
\`\`\``;

/**
 * The rule that a claim without results is inconclusive belongs to the line "Results: none" that
 * the prompt writes for an empty list. Without it a model could take silence for a contradiction.
 */
const LANE_2_SYSTEM = `You are a fact-checking auditor. You are given claims from a draft, each with what a web search has found about it, and you grade each claim against these results alone.

Grade each claim:
- \`web-verified\`: at least one trustworthy result says the same. Name the source and what it says.
- \`web-inconclusive\`: no result speaks about it, the results disagree, or they are too old or too vague. A claim without results is inconclusive, never contradicted.
- \`web-contradicted\`: a trustworthy result says something else. Name the source and what it says.

Hard rules:
- Prefer primary sources (laws, statistics offices, the study or organization itself) to reports about them. Mind dates: a newer number may replace an older one.
- For contradicted and inconclusive claims give \`suggestedFix\`: a concise rewrite of just that phrase which the results support, or which can be said without them.
${SOURCES_RULE}
- Keep the order of the claims, and their exact words in \`claim\`.
- Output ONLY valid JSON matching the schema.

Output schema:
\`\`\`json
{
  "statClaims": [
    {
      "claim": "the claim as given",
      "status": "web-verified | web-inconclusive | web-contradicted",
      "evidence": "source and what it says, or \\"nothing found\\"",
      "suggestedFix": "for contradicted and inconclusive claims, else an empty text"
    }
  ]
}
\`\`\``;

/** `sourceRoom` is what all sources may have together, in characters. */
export async function assembleFactCheckLane1Prompt(piece: WritingPiece, sourceRoom: number) {
  // The room is shared equally, but no source gets less than the minimum. With a room of 24,000,
  // four sources get 6,000 each; twelve would get 2,000, are raised to 3,000 and together exceed
  // the room. With no sources the division gives no usable length, but then none are formatted
  // either.
  const sourceLength = Math.max(SHORTEST_SOURCE, Math.floor(sourceRoom / piece.sources.length));
  // Long sources are reduced to passages chosen with the draft in view, so that a figure in the
  // middle of a long interview still reaches the model.
  const sources = await pickPassages(piece, sourceLength);
  // When there are no sources the prompt says so outright, and the model still extracts the claims
  // and grades them as silent.
  const user = [
    ...describePiece(piece),
    '',
    '--- BEGIN DRAFT ---',
    piece.draft,
    '--- END DRAFT ---',
    '',
    ...(piece.sources.length > 0
      ? ['SUPPLIED SOURCES (use these to ground scope claims):', formatSources(sources, sourceLength)]
      : [
          'SUPPLIED SOURCES: (none attached — all scope claims will be source-silent. Extract them anyway and propose softening fixes where useful.)',
        ]),
    '',
    'Return the JSON now. Extract distinct claims; skip stylistic/opinion content; soften silent claims where useful; flag contradictions explicitly.',
  ];
  return { system: LANE_1_SYSTEM, user: user.join('\n') };
}

/**
 * Does not look at `isUnsearched`: the caller has to leave such claims out. Here they would read
 * "Results: none" and be graded as if the web had been searched in vain.
 */
export function assembleFactCheckLane2Prompt(piece: WritingPiece, claimsWithEvidence: StatClaimEvidence[]) {
  const user = [
    ...describePiece(piece),
    '',
    'CLAIMS WITH WEB EVIDENCE:',
    ...claimsWithEvidence.flatMap(({ claim, kind, query, tavilySnippets }, index) => [
      '',
      `${index + 1}. Claim: "${claim}"`,
      ...when(kind, `   Kind: ${kind}`),
      `   Searched for: ${query}`,
      ...(tavilySnippets.length > 0 ? tavilySnippets.map(describeResult) : ['   Results: none']),
    ]),
    '',
    'Return the JSON now, with one entry for each claim.',
  ];
  return { system: LANE_2_SYSTEM, user: user.join('\n') };
}

/**
 * An empty title leaves out its line altogether, so the model does not see a label without a
 * value.
 */
export function describePiece(piece: WritingPiece): string[] {
  return [writingTypeLine(piece), ...when(piece.title, `Title: ${piece.title}`)];
}

/** Providers enforce a schema only where each field is required. */
export function objectOf(properties: Record<string, object>) {
  // Since each key is required, a field cannot be omitted when it has no value. That is why the
  // prompts ask for an empty text where no fix is needed.
  return {
    type: 'object',
    properties,
    required: Object.keys(properties),
    additionalProperties: false,
  };
}

function listOfFindings(statuses: string[]) {
  // Copies `TEXT` instead of adding to it, because the same object describes the other fields,
  // which take any text.
  const status = { ...TEXT, enum: statuses };
  return { type: 'array', items: objectOf({ claim: TEXT, status, evidence: TEXT, suggestedFix: TEXT }) };
}

function describeResult({ title, url, snippet, publishedAt }: SearchResult): string {
  // Only the host is shown, not the whole address, and "unknown" stands in when there is none. The
  // date follows when the result has one, because the model is told to mind how old a result is.
  const source = [parseUrl(url)?.hostname || 'unknown', publishedAt].filter(Boolean).join(', ');
  // Line breaks in a snippet become spaces, so each result stays a single list entry under its
  // claim.
  return `   - [${source}] ${title}: ${snippet.replace(/\s+/g, ' ')}`;
}
