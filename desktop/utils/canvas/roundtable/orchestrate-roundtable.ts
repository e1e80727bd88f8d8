import type { RoundtableReply, RoundtableResult, ThreadEntry } from '#shared/graph/roundtable-run.js';
import { mapProviders } from '#shared/models/catalog.js';
import { shortenText } from '#shared/texts/cut-text.js';
import { clamp } from '#shared/values/clamp.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import type { ChatReader } from '../../models/chat/ask-chat-route.js';
import { beginRun, type RunServices } from './begin-run.js';
import { costOfRun, costOfSynthesis } from './costs.js';
import type { createLocalParticipant } from './local/local-participant.js';
import { type Answer, gatherParticipants, type Participant } from './participants.js';
import { findAnswer, latestText, listSpokenTexts, listTexts, nameResult, readToolCall } from './results.js';
import { type RoundtableRequest, readRoundtableRequest } from './roundtable-request.js';

export type RoundtableServices = RunServices & {
  runLocalParticipant: ReturnType<typeof createLocalParticipant>;
};

const MAX_FOLLOW_UPS = 2;
const MAX_SAMPLE_LENGTH = 300;

/** By these names callers know the participants that have not answered. */
const MODEL_LABELS = mapProviders(({ defaultModel }) => defaultModel);

/** A whole roundtable in one answer, or only a new synthesis of one. The reader is told the words of the synthesis. */
export async function orchestrateRoundtable(
  services: RoundtableServices,
  body: unknown,
  reader?: ChatReader,
): Promise<RoundtableReply> {
  const request = readRoundtableRequest(body);
  const run = beginRun(services, request);
  const { mode, rounds, total } = planRounds(request.config);
  const results = request.givenResults ?? [];
  if (!request.givenResults) {
    const note = mode === 'roundtable' ? writePrimer(request) : undefined;
    const participants = gatherParticipants(request, { ...services, runId: run.runId, note });
    results.push(...(await Promise.all(participants.map(answerFirst))));
    const discusses = mode === 'roundtable' && !request.synthesisOnly && results.length > 0;
    for (let round = 2; discusses && round <= total; round++) {
      await discuss(participants, results, round);
    }
  }
  const costBreakdown = request.synthesisOnly ? costOfSynthesis() : costOfRun(results.length);
  const reply = await run.conclude({ results, costBreakdown, rounds, ...reader });
  return { ...reply, synthesisProcess: { stage: 'complete' } };
}

/** `rounds` is what was asked for, `total` what is played. */
function planRounds({ followUps, mode, rounds }: JsonRecord) {
  if (typeof followUps === 'number') {
    const total = 1 + clamp(followUps, 0, MAX_FOLLOW_UPS);
    return { mode: total > 1 ? 'roundtable' : 'direct', rounds: total, total };
  }
  const asked = Number(rounds ?? 1);
  const count = Number.isNaN(asked) ? 1 : asked;
  return { mode, rounds: count, total: clamp(count, 1, 1 + MAX_FOLLOW_UPS) };
}

/** Without it, models complain in the first round that they cannot see each other. */
function writePrimer({ toolMode }: RoundtableRequest): string {
  const tools =
    toolMode === 'prefer'
      ? 'Tools are available in this context. Each model is limited to a maximum of 10 tool calls per individual roundtable turn, so plan your tool usage accordingly.'
      : 'Tools are NOT available in this context. If a tool would have helped, state in your text which one and what for.';
  return `You are participating in a multi-model roundtable. Round 1: You will NOT receive other models' replies. Give a clear and concise answer. Mention neither the roundtable nor the absence of other replies, and add no meta disclaimers.
${tools}
Subsequent rounds may include compact summaries of others' replies.`;
}

async function answerFirst(participant: Participant): Promise<RoundtableResult> {
  const { provider } = participant;
  const answer = await participant.ask();
  const { turns, failure, refusal, notice, latencyMs, model } = answer;
  const text = failure === undefined ? findAnswer(turns) : `Error: ${failure}`;
  return {
    model: model ?? (provider === 'local' ? undefined : MODEL_LABELS[provider]),
    provider,
    text,
    error: refusal ?? notice,
    latencyMs,
    thread: failure === undefined ? toThread(answer) : [toEntry(text)],
  };
}

function toThread({ turns }: Answer): ThreadEntry[] {
  return turns.flatMap((turn) => readToolCall(turn) ?? listTexts([turn]).map(toEntry));
}

/** Everybody hears in a few words what the others have said, and answers to it. */
async function discuss(
  participants: Participant[],
  results: RoundtableResult[],
  round: number,
): Promise<void> {
  const answers = await Promise.all(
    participants.map(async (participant, index) => {
      const content = writeFollowUp(results.toSpliced(index, 1), round);
      return describeFollowUp(participant, round, await participant.ask([{ role: 'user', content }]));
    }),
  );
  answers.forEach((text, index) => {
    results[index]?.thread?.push(toEntry(text));
  });
}

function writeFollowUp(others: RoundtableResult[], round: number): string {
  const samples = others.map(
    (result) => `${nameResult(result)}: ${shortenText(latestText(result), MAX_SAMPLE_LENGTH)}`,
  );
  return `Other models responded (round ${round - 1}):
${samples.join('\n')}

Please critique or build on their points in 3-6 concise bullets, then give a short recommendation. Do not add meta disclaimers. Do not remark on whether you can see summaries of other replies.`;
}

/** One text for the thread, which tells of no tools in these rounds. */
function describeFollowUp({ provider }: Participant, round: number, { turns, failure }: Answer): string {
  if (failure === undefined) return listSpokenTexts(turns).join('\n\n');
  return provider === 'local' ? `Error: ${failure}` : `Error in discussion round ${round}: ${failure}`;
}

function toEntry(text: string): ThreadEntry {
  return { role: 'model', text };
}
