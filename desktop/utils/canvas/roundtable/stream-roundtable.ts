import {
  type LocalLoadEvent,
  type RoundtableEvent,
  type RoundtableResult,
  type RoundtableSpeaker,
  STOPPED,
  type ThreadEntry,
} from '#shared/graph/roundtable-run.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../../server/route-context.js';
import type { ChatReader } from '../../models/chat/ask-chat-route.js';
import type { ChatMessage } from '../../models/chat/chat-messages.js';
import { beginRun } from './begin-run.js';
import { costOfRun } from './costs.js';
import type { RoundtableServices } from './orchestrate-roundtable.js';
import { gatherParticipants, type Participant } from './participants.js';
import { findAnswer, latestText, listTexts, nameResult, readToolCall } from './results.js';
import { readRoundtableRequest } from './roundtable-request.js';

const TOOL_NOTE =
  'Note: You are limited to a maximum of 10 tool calls per individual roundtable turn. Plan your tool usage accordingly.';

type RunStream = {
  write: (event: RoundtableEvent) => void;
  wantsPieces: boolean;
  /** Aborted when the user stops the run: nothing begins after it. */
  stop: AbortSignal;
};

/** The same, told step by step. Each answer of each round is a result of its own, in the order in which they come. */
export async function streamRoundtable(
  services: RoundtableServices & Pick<RouteContext, 'getModelForProvider'>,
  body: unknown,
  { write, wantsPieces, stop }: RunStream,
): Promise<void> {
  const request = readRoundtableRequest(body);
  const run = beginRun(services, request);
  const participants = gatherParticipants(request, {
    ...services,
    runId: run.runId,
    note: request.toolMode === 'prefer' ? TOOL_NOTE : undefined,
    onLoad: (event: LocalLoadEvent) => write({ type: 'localLoading', ...event }),
  }).map((participant) => ({
    ...participant,
    // The settings may change while the models answer.
    model: services.getModelForProvider(participant.provider),
  }));
  write({ type: 'start', runId: run.runId, models: participants.map(({ key }) => key) });

  const readFrom = (speaker: RoundtableSpeaker): ChatReader => ({
    signal: stop,
    ...(wantsPieces && { onText: (text) => write({ type: 'text-piece', speaker, text }) }),
  });

  const results: RoundtableResult[] = [];
  const playRound = (more?: ChatMessage[]) =>
    Promise.all(
      participants.map(async (participant) => {
        const result = await answer(participant, more, readFrom(participant.provider));
        results.push(result);
        write({ type: 'model', result });
      }),
    );
  await playRound();
  const followUps = participants.length > 0 ? Number(request.config.followUps) : 0;
  for (let round = 1; round <= followUps && !stop.aborted; round++) {
    const synopsis = results.map((result) => `- ${nameResult(result)}: ${latestText(result)}`).join('\n');
    const prompt = `Follow-up round ${round}: Given the previous responses, refine or expand your answer. Prior results:\n${synopsis}`;
    await playRound([
      { role: 'assistant', content: synopsis },
      { role: 'user', content: prompt },
    ]);
  }

  const costBreakdown = costOfRun(results.length);
  write({ type: 'done', ...(await run.conclude({ results, costBreakdown, ...readFrom('synthesis') })) });
}

async function answer(
  participant: Participant & { model: string },
  more: ChatMessage[] | undefined,
  { signal, onText }: ChatReader,
): Promise<RoundtableResult> {
  const { provider } = participant;
  let said = '';
  const reader = {
    signal,
    onText:
      onText &&
      ((text: string) => {
        said += text;
        onText(text);
      }),
  };
  const { turns, failure, refusal, notice, latencyMs, ...answered } = await participant.ask(more, reader);
  const model = answered.model ?? participant.model;
  const isStopped = signal?.aborted === true;
  const reason = failure ?? refusal;
  if (isStopped ? !findAnswer(turns) : reason !== undefined && said) {
    return {
      model,
      provider,
      // It has been read.
      text: findAnswer(turns) || said,
      error: isStopped ? STOPPED : reason,
      ...(said && { isHalf: true as const }),
      latencyMs,
      thread: toThread(turns),
    };
  }
  return {
    model,
    provider,
    text: reason === undefined ? findAnswer(turns) : `Error: ${reason}`,
    error: notice,
    latencyMs,
    thread: reason === undefined ? toThread(turns) : [],
  };
}

function toThread(turns: JsonRecord[]): ThreadEntry[] {
  return turns.flatMap((turn): ThreadEntry | ThreadEntry[] => {
    const call = readToolCall(turn);
    if (call) return { ...call, role: 'tool' };
    return listTexts([turn]).map((text) => ({ type: 'assistantText', role: 'model', text }));
  });
}
