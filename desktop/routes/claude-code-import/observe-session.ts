/*
 * Turns the summary of an imported session into one sentence about the collaboration and adds it
 * to the working profile over the application's own API. The session's permission is asked for
 * before the model sees the summary and again before the sentence is posted. In between, the
 * sentence is compared with the notes already there. Errors on the way end in the debug log, so an
 * import goes on without the observation.
 */
import { cutText } from '#shared/texts/cut-text.js';
import { listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { runAs } from '#store/privacy/audience.js';
import type { RouteContext } from '../../server/route-context.js';
import { isAlike } from '../../utils/agents/collaboration/alike-notes.js';
import type { WriteMemo } from '../../utils/models/memos/write-memo.js';
import { apiFetch } from '../../utils/system/http/api-fetch.js';

/**
 * Bounds the part of the summary that goes into the prompt.
 */
const MAX_SUMMARY_LENGTH = 1500;
const QUESTION = [
  "Based on this Claude Code session summary, extract ONE specific, unique observation (1 sentence, max 30 words) about what was distinctive in this particular session's collaboration dynamics.",
  'Focus on what made THIS session different — a specific decision-making pattern, a novel workflow, a shift in responsibility, an unusual request, or a concrete problem-solving approach.',
  'Do NOT write generic observations about warmth, trust, appreciation, or gratitude — those are already well-documented.',
  'If nothing genuinely distinctive happened in the collaboration dynamics, respond with exactly "NONE".',
].join(' ');

type ObservedSession = {
  summary: string;
  sessionId: string;
  folder?: string;
  /** Whether assistants may hear of the session. The user may delete it, or close its project, at any moment. */
  isTold(): Promise<boolean>;
};

/** Has a model tell what was special about how user and assistant worked together, and keeps what is new. Never fails. */
export async function observeSession(
  { writeMemo, debugLog }: Pick<RouteContext, 'writeMemo' | 'debugLog'>,
  { summary, sessionId, folder, isTold }: ObservedSession,
): Promise<void> {
  try {
    // Asked before the model, so that nothing of a deleted or closed session is sent to it.
    if (!(await isTold())) return;
    const observation = await askForObservation(writeMemo, summary);
    // The order counts: the notes are fetched only when there is a sentence to compare, and the
    // permission comes last because the model and the fetch take time in which it may be
    // withdrawn.
    if (!observation || isAlike(observation, await readNotes()) || !(await isTold())) return;
    await postJson('/api/collaboration-profile/observe', {
      observation,
      category: 'auto-extracted',
      source: 'auto-extracted',
      sessionId,
      folder,
    });
  } catch (error) {
    debugLog('[claude code import] no observation was added', error);
  }
}

async function askForObservation(writeMemo: WriteMemo, summary: string): Promise<string | null> {
  const excerpt = cutText(summary, MAX_SUMMARY_LENGTH);
  const content = `${QUESTION}\n\nSession summary:\n${excerpt}\n\nObservation:`;
  const messages = [{ role: 'user' as const, content }];
  // Coding assistants read it, so the model hears of the user what they do.
  const { memo } = await runAs('outside', () => writeMemo({ messages, feature: 'cc-import-observation' }));
  // Only the beginning is compared, in capitals, since a model may answer "None." or add a reason.
  // Both give null, and nothing is posted.
  return memo.toUpperCase().startsWith('NONE') ? null : memo;
}

async function readNotes(): Promise<string[]> {
  // A failed request becomes null here instead of ending the whole observation, and the body is
  // parsed only when the status is a good one.
  const response = await apiFetch('/api/collaboration-profile').catch(() => null);
  const answer = recordOf(response?.ok && (await response.json()));
  // Only the words of each observation are taken, since they are what the new sentence is compared
  // with.
  return listOf(recordOf(answer.profile).observations).map((each) => textOf(recordOf(each).note));
}

function postJson(path: string, body: object): Promise<Response> {
  return apiFetch(path, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(body),
  });
}
