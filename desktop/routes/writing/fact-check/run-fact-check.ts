/*
 * Checks the claims of a draft in two passes and returns the findings with counts and one note.
 * The first model call compares the draft with the piece's sources and also hands back claims
 * meant for the web. Those are searched for, and a second model call judges them by the snippets
 * found, so the passes have to run one after the other. A failing second model call ends up in the
 * note and leaves the first pass's findings intact, while a failing first call rejects the whole
 * check.
 */
import { shortenText } from '#shared/texts/cut-text.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { WritingPiece } from '#shared/writing/writing.js';
import type { FactCheckFinding, FactCheckOutput, FactCheckSummary } from '#shared/writing/writing-steps.js';
import { isLocalModelId } from '../../../utils/models/model-id/model-id.js';
import { assistantModel } from '../../../utils/models/model-policy/model-choosers.js';
import type { WritingFiles } from '../../../utils/writing/pieces/writing-files.js';
import { askWritingModel } from '../ask-model.js';
import { nameQuotedSources } from '../prompt-blocks/name-sources.js';
import type { WritingContext, WritingServices } from '../writing-context.js';
import { readFindings, readWebClaims, readWholeObject, type WebClaim } from './claims.js';
import {
  assembleFactCheckLane1Prompt,
  assembleFactCheckLane2Prompt,
  LANE_1_SCHEMA,
  LANE_2_SCHEMA,
} from './lane-prompts.js';
import { gatherEvidence } from './web-evidence.js';

/**
 * What the web pass hands back. A null note means that it has nothing to report. The queries are
 * filled in even when no evidence or no answer came of them, so the output still shows what was
 * searched for.
 */
type WebLane = { statClaims: FactCheckFinding[]; queries: string[]; note: string | null };

const MAX_WEB_CLAIMS = 8;
const MAX_SOURCES_LENGTH = 60_000;
const MAX_CLAIM_LENGTH = 100;

const UNREADABLE_NOTE =
  "The model's answer could not be read, so no claim has been checked. Run the fact-check again.";
const NO_EVIDENCE_NOTE =
  'Stat claims were extracted but Tavily fan-out produced no evidence — check your network connection or Tavily API key.';
/**
 * Only the beginning of a note: the reason is appended, either a fixed sentence or the message of
 * the caught error.
 */
const WEB_LANE_NOTE = 'Numbers, dates and names could not be checked against the web this time: ';

/** First against the user's sources, then against the web. Changes nothing. */
export async function runFactCheck(
  context: WritingContext,
  services: WritingServices,
  files: WritingFiles,
  piece: WritingPiece,
): Promise<FactCheckOutput> {
  // Measured with the monotonic clock, so a change of the system time during the model calls
  // cannot distort the duration. The clock time is taken separately for ranAt.
  const startMs = performance.now();
  const { text, model } = await askWritingModel(context, {
    ...(await assembleFactCheckLane1Prompt(piece, chooseSourceRoom(context))),
    feature: 'content-writing-fact-check-lane1',
    json: { schema: LANE_1_SCHEMA },
  });
  // An unreadable answer does not end the run. Both readers below then get undefined, and the note
  // tells the user that nothing has been checked.
  const answer = readWholeObject(text);
  if (!answer) context.debugLog('[writing studio] fact-check unreadable');
  // Only findings that have evidence get it rewritten; the others keep their fields as read,
  // without an added evidence key.
  const scopeClaims = readFindings(answer?.scopeClaims).map((finding) => ({
    ...finding,
    ...(finding.evidence && { evidence: nameQuotedSources(finding.evidence, piece.sources) }),
  }));
  const webClaims = readWebClaims(answer?.statClaimsForLane2);
  // With 11 claims, the first 8 are searched for and the last 3 can only be named in the note.
  const checked = webClaims.slice(0, MAX_WEB_CLAIMS);
  const { statClaims, queries, note } = await checkWebClaims(context, services, files, piece, checked);
  // The summary has room for one note. An unreadable first answer comes first, then whatever the
  // web pass reports, and the list of claims over the limit appears only when neither of these
  // applies.
  return {
    findings: { scopeClaims, statClaims },
    summary: summarize(scopeClaims, statClaims, {
      durationMs: Math.round(performance.now() - startMs),
      note: answer ? (note ?? describeUnchecked(webClaims.slice(MAX_WEB_CLAIMS))) : UNREADABLE_NOTE,
    }),
    ranAt: new Date().toISOString(),
    model,
    tavilyQueriesUsed: queries,
  };
}

/** Models on this computer read little at once. */
function chooseSourceRoom({ settingsManager }: WritingContext): number {
  // The settings are read on each run, so a model chosen in the meantime counts from the next
  // check on.
  return isLocalModelId(assistantModel(settingsManager.getSettings())) ? 0 : MAX_SOURCES_LENGTH;
}

function describeUnchecked(claims: WebClaim[]): string | null {
  // Null keeps the note empty when the limit has cut nothing off.
  if (claims.length === 0) return null;
  return `Only the first ${MAX_WEB_CLAIMS} claims that your sources say nothing about were checked against the web. Not checked: ${listClaims(claims)}.`;
}

/**
 * Asks for the claim text only, so that both web claims and evidence entries can be listed.
 */
function listClaims(claims: Pick<WebClaim, 'claim'>[]): string {
  return claims.map(({ claim }) => `“${shortenText(claim, MAX_CLAIM_LENGTH)}”`).join(', ');
}

async function checkWebClaims(
  context: WritingContext,
  services: WritingServices,
  files: WritingFiles,
  piece: WritingPiece,
  claims: WebClaim[],
): Promise<WebLane> {
  // Needed before the test for evidence below: every() is true for an empty list, so a draft
  // without web claims would otherwise be reported as a failed search.
  if (claims.length === 0) return { statClaims: [], queries: [], note: null };
  const evidence = await gatherEvidence(context, services, files, claims);
  const queries = evidence.map(({ query }) => query);
  // One snippet for one claim is enough to go on. Failed searches and searches without results
  // both leave the list empty, so either kind leads here, and the second model call is spared.
  if (evidence.every(({ tavilySnippets }) => tavilySnippets.length === 0)) {
    return { statClaims: [], queries, note: NO_EVIDENCE_NOTE };
  }
  try {
    // Claims whose search failed are kept out of the prompt, since there is nothing to judge them
    // by. Those that were searched without a result stay in. If 2 of 8 searches fail, the model
    // sees 6 claims and the note names the other 2.
    const { text } = await askWritingModel(context, {
      ...assembleFactCheckLane2Prompt(
        piece,
        evidence.filter(({ isUnsearched }) => !isUnsearched),
      ),
      feature: 'content-writing-fact-check-lane2',
      json: { schema: LANE_2_SCHEMA },
    });
    const answer = readWholeObject(text);
    const unsearched = evidence.filter(({ isUnsearched }) => isUnsearched);
    const note =
      unsearched.length > 0
        ? `The web search has failed for some claims. Run the fact-check again for: ${listClaims(unsearched)}.`
        : null;
    // The note on failed searches goes only with a readable answer. Otherwise the reason below
    // takes its place, as it concerns the whole web pass.
    if (answer) return { statClaims: readFindings(answer.statClaims), queries, note };
    const reason = 'the model gave no usable answer. Run the fact-check again.';
    return { statClaims: [], queries, note: WEB_LANE_NOTE + reason };
  } catch (error) {
    // What the sources say about the draft is worth having by itself.
    context.debugLog('[writing studio] web lane failed', error);
    return { statClaims: [], queries, note: WEB_LANE_NOTE + errorMessage(error) };
  }
}

function summarize(
  scopeClaims: FactCheckFinding[],
  statClaims: FactCheckFinding[],
  { durationMs, note }: Pick<FactCheckSummary, 'durationMs' | 'note'>,
): FactCheckSummary {
  // Counts over both lists at once. A finding with a status not asked for below would still be
  // part of its list's total, so the single counts need not add up to it.
  const count = (status: string) =>
    [...scopeClaims, ...statClaims].filter((finding) => finding.status === status).length;
  const [scopeSilent, scopeContradicted] = [count('source-silent'), count('source-contradicted')];
  const [webInconclusive, webContradicted] = [count('web-inconclusive'), count('web-contradicted')];
  // Contradicted claims are hard flags, silent or inconclusive ones soft. Two claims contradicted
  // by sources and one by the web give 3 hard flags.
  return {
    scopeTotal: scopeClaims.length,
    scopeSupported: count('source-supported'),
    scopeSilent,
    scopeContradicted,
    webTotal: statClaims.length,
    webVerified: count('web-verified'),
    webInconclusive,
    webContradicted,
    durationMs,
    note,
    hardFlags: scopeContradicted + webContradicted,
    softFlags: scopeSilent + webInconclusive,
  };
}
