/*
 * Frames a roundtable run: `beginRun` fixes its id, start time and orchestrating model, and the
 * returned `conclude` takes the finished answers and turns them into the reply. There the
 * synthesis comes first, then the turn is handed over to be remembered, then the transcript is
 * saved. Both steps and the reply carry the same run id. A failed synthesis or transcript still
 * leaves a reply with the answers, while a stopped run keeps the text that had arrived.
 */
import { createHash } from 'node:crypto';
import {
  type CostBreakdown,
  type RoundtableReply,
  type RoundtableResult,
  UNKNOWN_QUESTION,
} from '#shared/graph/roundtable-run.js';
import { randomLetters } from '#shared/values/random-id.js';
import type { RouteContext } from '../../../server/route-context.js';
import type { ChatReader } from '../../models/chat/ask-chat-route.js';
import { readProvenanceSource } from '../../models/chat/provenance.js';
import { resolveModelProvider } from '../../models/model-id/model-id.js';
import { latestText, nameResult } from './results.js';
import type { RoundtableRequest } from './roundtable-request.js';
import { runSynthesis } from './synthesis/run-synthesis.js';
import type { TranscriptStore } from './transcripts.js';

export type RunServices = Pick<RouteContext, 'debugLog' | 'getOrchestratorModel' | 'saveConversationTurn'> & {
  desktopApp: Pick<RouteContext['desktopApp'], 'version'>;
  transcripts: TranscriptStore;
};

type RunEnd = ChatReader & {
  results: RoundtableResult[];
  costBreakdown: CostBreakdown;
  /** How many were asked for, where the transcript is to tell. */
  rounds?: number;
};

/** The beginning and the end that all roundtables have in common. */
export function beginRun(services: RunServices, request: RoundtableRequest) {
  const startedAtMs = Date.now();
  const runId = `rt_${startedAtMs}_${randomLetters(6)}`;
  // Read once, so that the header, the transcript, the remembered turn and the reply all name the
  // same model, even if the setting changes during the run.
  const model = services.getOrchestratorModel();
  const orchestrator = { provider: resolveModelProvider(model), model };
  const { config, synthesisDepth, place } = request;

  /** Has the answers brought together, and keeps the run. */
  async function conclude(end: RunEnd): Promise<RoundtableReply> {
    const { results, costBreakdown, rounds, signal, onText } = end;
    /** What has been read of the synthesis so far. */
    let written = '';
    const header = `Enhanced Lumora (orchestrator: ${orchestrator.provider}/${model}) synthesized ${results.length} result(s):`;
    const outcome = await runSynthesis({
      mode: config.synthesisMode === 'neutral' ? 'neutral' : 'lumora',
      message: request.message ?? '',
      results,
      depth: synthesisDepth,
      header,
      orchestratorProvider: orchestrator.provider,
      place,
      signal,
      onText:
        onText &&
        ((text) => {
          // Collected before it is passed on, so that a stop leaves exactly the text handed to the
          // reader. Without `onText` nothing is collected.
          written += text;
          onText(text);
        }),
    });
    // The earlier synthesis stays then, on the canvas and in memory.
    if (request.synthesisOnly) signal?.throwIfAborted();
    // Looked up only after the synthesis has ended, so a stop that arrives during it still counts.
    const isStopped = signal?.aborted === true;
    const whole = outcome.ok ? outcome.text : writeFallback(header, outcome.error, results);
    // A stopped run shows the partial text, never the fallback, even when that text is empty.
    const synthesis = isStopped ? written : whole;
    const synthesisToolCalls = outcome.ok ? outcome.synthesisToolCalls : [];
    // The fallback is not remembered: a failed synthesis leaves no turn unless the run was stopped
    // after some text had arrived. A complete one is remembered as `spoken`, which is kept apart
    // from the `text` shown in the reply.
    if (isStopped && written) remember(written, results, true);
    else if (outcome.ok) remember(outcome.spoken, results);
    // Taken before saving, so the duration does not include writing the transcript.
    const endedAtMs = Date.now();
    try {
      await services.transcripts.save({
        runId,
        appVersion: services.desktopApp.version,
        startedAt: new Date(startedAtMs).toISOString(),
        endedAt: new Date(endedAtMs).toISOString(),
        durationMs: endedAtMs - startedAtMs,
        orchestrator,
        config: { roundtableConfig: config, rounds, synthesisDepth },
        input: { message: request.message, chatHistory: request.chatHistory },
        results,
        synthesis,
        synthesisToolCalls,
        costBreakdown,
        context: place,
      });
    } catch {
      // The answers have cost money and minutes: they are worth having without their transcript, too.
      services.debugLog('[roundtable] transcript not written');
    }
    // A stop is not reported as an error: `synthesisError` stays undefined and `stopped` is set
    // instead. In other runs the key `stopped` is absent.
    return {
      response: synthesis,
      synthesisError: isStopped ? undefined : outcome.error,
      synthesisToolCalls,
      roundtableResults: results,
      costBreakdown,
      context: { orchestrator: { model, provider: orchestrator.provider }, ...place },
      runId,
      ...(isStopped && { stopped: true as const }),
    };
  }

  /** As the answer to the question. Nobody waits for it, and it never rejects. */
  function remember(synthesis: string, results: RoundtableResult[], isStopped?: true): void {
    const { message = '' } = request;
    // Basis of the mark below. The same answers in the same order give the same twelve hex digits,
    // so a new synthesis of unchanged results carries the mark of the earlier one, though its run
    // id differs.
    const answers = results.map((result) => `${nameResult(result)}: ${latestText(result)}`).join('\n');
    void services.saveConversationTurn({
      userMessage: message === UNKNOWN_QUESTION ? '' : message,
      assistantMessage: synthesis,
      isStopped,
      run: runId,
      turnId: request.turnId,
      mark: `roundtable:${createHash('sha1').update(answers).digest('hex').slice(0, 12)}`,
      ...orchestrator,
      projectId: place.projectId,
      currentGraphId: place.graphId,
      actor: readProvenanceSource(message),
    });
  }

  return { runId, conclude };
}

/**
 * Stands in for the synthesis when it fails. Each result gets one entry with its latest text or,
 * if it has none, its error; with neither, only the name is shown.
 */
function writeFallback(header: string, reason: string, results: RoundtableResult[]): string {
  const answers = results.map(
    (result) => `• ${nameResult(result)}: ${latestText(result) || (result.error ?? '')}`,
  );
  return [
    header,
    '',
    `⚠️ **Synthesis could not be generated** (reason: ${reason}). Showing raw model responses as a fallback — use "Regenerate synthesis" to try again.`,
    '',
    '---',
    '',
    '### Raw model responses',
    '',
    ...answers,
  ].join('\n');
}
