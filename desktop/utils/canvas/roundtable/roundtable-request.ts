import type { RoundtablePlace, RoundtableResult } from '#shared/graph/roundtable-run.js';
import { isRecord, type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';

export type RoundtableRequest = {
  message?: string;
  /** With the question at its end. The providers' routes take from it what they can use. */
  chatHistory: unknown[];
  /** A shorter one for the model on this computer, or nothing. */
  localChatHistory: unknown[];
  /** As received, for the transcript. */
  config: JsonRecord;
  toolMode: 'prefer' | 'none';
  synthesisDepth: string;
  place: RoundtablePlace;
  threadId?: string;
  heldTurns?: unknown[];
  /** By which the canvas knows what belongs to it. */
  turnId?: string;
  synthesisOnly: boolean;
  /** Of an earlier run, to be brought together anew. */
  givenResults?: RoundtableResult[];
};

export function readRoundtableRequest(value: unknown): RoundtableRequest {
  const body = recordOf(value);
  const config = recordOf(body.roundtableConfig);
  const { message, roundtableResults: results } = body;
  const synthesisOnly = Boolean(body.synthesisOnly);
  return {
    message: typeof message === 'string' ? message : undefined,
    chatHistory: listOf(body.chatHistory),
    localChatHistory: listOf(body.localChatHistory),
    config,
    toolMode: config.toolMode === 'prefer' ? 'prefer' : 'none',
    synthesisDepth: textOf(config.synthesisDepth) || 'basic',
    place: {
      graphId: textOf(body.currentGraphId) || null,
      projectId: textOf(body.currentProjectId) || null,
    },
    threadId: textOf(body.threadId) || undefined,
    heldTurns: Array.isArray(body.heldTurns) ? body.heldTurns : undefined,
    turnId: textOf(body.turnId) || undefined,
    synthesisOnly,
    // Older ones lack some fields, so every reader checks what it uses.
    givenResults:
      synthesisOnly && Array.isArray(results) ? (results.filter(isRecord) as RoundtableResult[]) : undefined,
  };
}
