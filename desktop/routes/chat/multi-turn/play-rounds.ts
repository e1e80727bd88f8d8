/*
 * Carries the exchange between a model and its tools, independent of the provider. The tool loop
 * calls back into closures that share the round count, the conversation and the record: askModel
 * fetches a round, runCall or refuseCall deals with the proposed call, and tellModel prepares the
 * next round. The record collects the turn for the reply, while the conversation collects what the
 * model reads. An error that escapes the loop becomes a failure in the record.
 */
import type { ChatMessage } from '../../../utils/models/chat/chat-messages.js';
import type { ToolDefinition } from '../../../utils/models/chat/tool-converters.js';
import { buildToolResultMessage, toToolResult } from '../../../utils/models/chat/tool-image.js';
import type { ProposedToolCall } from '../../../utils/models/model-rounds/model-round.js';
import {
  type CallHandling,
  describeRefused,
  type RefusedCall,
} from '../../../utils/models/tool-loop/call-runner.js';
import { playToolLoop } from '../../../utils/models/tool-loop/tool-loop.js';
import type { ChatToolkit } from '../chat-toolkit.js';
import type { ExecuteRequestTool } from '../local-services.js';
import type { ChatRoundResult } from './providers/chat-round.js';
import type { TurnRecord } from './turn-record.js';

type RecordedTurn = Pick<CallHandling, 'mayRepeat'> & {
  record: TurnRecord;
  model: string;
  tools: ToolDefinition[];
  /** What the model says in between stays out, so that every provider sees the same kind of conversation. */
  conversation: ChatMessage[];
  playRound(mayCallTools: boolean): Promise<ChatRoundResult>;
  executeTool: ExecuteRequestTool;
  /** What else the model has to know once a tool has run. */
  findNote?(toolName: string, result: unknown): string | undefined;
  limitNotice: { limitReached: string; reason: string };
};

/**
 * Serves as the limit of the loop, as the test for reaching it and as the number in the user's
 * prompt, so the three cannot drift apart.
 */
const MAX_TOOL_TURNS = 100;

const STUCK_TEXT =
  'I could not make further progress with tool calls this turn; the evidence gathered above is what I have.';

/** Lets the model call tools, one in each round, until it answers without one or the user has to say whether to go on. */
export async function playRounds(chat: ChatToolkit, turn: RecordedTurn): Promise<void> {
  const { record, model, tools, conversation, playRound, executeTool, findNote, mayRepeat, limitNotice } =
    turn;
  let rounds = 0;

  async function askModel(mayCallTools: boolean) {
    // Counted before the provider is asked, so a round that throws counts as well.
    rounds += 1;
    const toolsAvailable = mayCallTools && tools.length > 0;
    const answer = await playRound(mayCallTools);
    const { content, toolCall, failed } = answer;
    // A call goes on to the loop only if tools were both allowed and offered. Otherwise the round
    // ends in text: with mayCallTools false, a proposed call without any content is recorded as
    // STUCK_TEXT, and no call is passed on.
    if (toolCall && toolsAvailable) return { answer, calls: [toolCall] };
    if (failed) record.addFailure(content, content);
    else if (!toolCall) record.addAnswer(answer);
    else record.addAnswer(answer, [{ type: 'assistantText', content: content || STUCK_TEXT }]);
    return { answer, calls: [] };
  }

  async function runCall(call: ProposedToolCall) {
    const { name, arguments: args } = call;
    const outcome = toToolResult(call, await executeTool(name, args));
    const { result, isError } = outcome;
    // Stands before the recording, so that a missing result is not entered as a success. Results
    // such as 0, false or an empty string pass, since only undefined and null are turned down.
    if (result === undefined || result === null) throw new Error(`The tool ${name} gave no result`);
    const status = isError ? 'error' : 'success';
    record.add({ type: 'toolCall', name, arguments: args, result, status });
    return outcome;
  }

  // A refused call still gets its place among the recorded turns, with the fields from
  // describeRefused where a call that ran has its result and status.
  function refuseCall(refused: RefusedCall): undefined {
    const { name, arguments: args } = refused.call;
    record.add({ type: 'toolCall', name, arguments: args, ...describeRefused(refused, 'matchedPrior') });
  }

  try {
    await playToolLoop({
      askModel,
      // Appends in place, because playRound reads the same array. Results come first in their own
      // order, then the notes on them, then the remarks; the latter two are sent in the user's
      // role, and empty ones are dropped.
      tellModel({ results, remarks }) {
        const notes = results.map(({ call, result }) => findNote?.(call.name, result));
        conversation.push(
          ...results.map((result) => buildToolResultMessage(model, result)),
          ...[...notes, remarks].flatMap((note) => (note ? [{ role: 'user', content: note }] : [])),
        );
      },
      runCall,
      refuseCall,
      // The round number is enough to tell calls apart, since askModel passes on at most one per
      // round: the call of round 3 is turn_3.
      nameCall: (round) => `turn_${round}`,
      mayRepeat,
      limits: { steps: MAX_TOOL_TURNS },
    });
  } catch (error) {
    record.addFailure(chat.describeFailure(error));
  }
  // Comes after the loop and its error handling, so the prompt follows whatever the last round
  // recorded. After 99 rounds nothing is added.
  if (rounds === MAX_TOOL_TURNS) askWhetherToGoOn(record, limitNotice);
}

function askWhetherToGoOn(record: TurnRecord, { limitReached, reason }: RecordedTurn['limitNotice']): void {
  record.add({
    type: 'continuePrompt',
    content: `Lumora has reached the maximum of ${MAX_TOOL_TURNS} tool calls ${limitReached}. This helps prevent infinite loops while still allowing complex workflows.`,
    details: { turnCount: MAX_TOOL_TURNS, maxTurns: MAX_TOOL_TURNS, reason },
  });
}
