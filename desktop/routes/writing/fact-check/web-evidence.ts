/*
 * Searches the web for evidence on each claim, with the searches running side by side. A failed
 * search marks its own entry instead of rejecting, so the caller gets one entry per claim, in the
 * order of the claims, and can tell a failure from a search that found nothing.
 */
import { join } from 'node:path';
import { cutText } from '#shared/texts/cut-text.js';
import type { WritingFiles } from '../../../utils/writing/pieces/writing-files.js';
import type { WritingContext, WritingServices } from '../writing-context.js';
import type { WebClaim } from './claims.js';
import type { StatClaimEvidence } from './lane-prompts.js';

const MAX_RESULTS = 3;
const MAX_QUERY_LENGTH = 400;

/** Looks all claims up at once. */
export function gatherEvidence(
  { settingsManager, usageLog, debugLog }: WritingContext,
  { searchWeb }: WritingServices,
  { baseDir }: WritingFiles,
  claims: WebClaim[],
): Promise<StatClaimEvidence[]> {
  return Promise.all(
    claims.map(async ({ claim, kind, tavilyQueryHint }) => {
      // An empty hint also falls back to the claim itself.
      const query = cutText(tavilyQueryHint || claim, MAX_QUERY_LENGTH);
      const evidence: StatClaimEvidence = { claim, kind, query, tavilySnippets: [] };
      try {
        const answer = await searchWeb({
          query,
          maxResults: MAX_RESULTS,
          freshnessDays: 365,
          settingsManager,
          usageLog,
          feature: 'content-writing-fact-check-tavily',
          // Searches tell what somebody is writing about, so they stay in the profile.
          resolvedPaths: { memoryPath: join(baseDir, 'fact-check-cache') },
        });
        // An answer without results counts as a failure, just like a thrown error. The slice holds
        // the limit even if more results come back than asked for.
        if ('results' in answer) evidence.tavilySnippets = answer.results.slice(0, MAX_RESULTS);
        else evidence.isUnsearched = true;
      } catch (error) {
        debugLog('[writing studio] web search failed', error);
        evidence.isUnsearched = true;
      }
      return evidence;
    }),
  );
}
