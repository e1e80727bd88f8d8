import type { ProcessedTurn } from '#shared/chat/chat-reply.js';
import type { CloudProvider } from '#shared/models/catalog.js';
import type {
  ProposedToolCall,
  RoundAnswer,
  RoundMessage,
} from '../../../utils/models/model-rounds/model-round.js';
import { describeRefused } from '../../../utils/models/tool-loop/call-runner.js';
import { type LoopEnd, playToolLoop, type ToolLoop } from '../../../utils/models/tool-loop/tool-loop.js';
import type { DirectRequest } from './direct-chat.js';
import { REPETITION, runTool } from './request-tools.js';

/**
 * Runs the calls of an answer and asks the model on, until it answers or the caller's limits end it. What the tools did
 * stands where the model then fails. Who reads along is told why: it rejects, also when they have left.
 */
export async function playToolRounds(
  request: DirectRequest,
  messages: RoundMessage[],
  loop: Pick<ToolLoop<RoundAnswer>, 'opening' | 'askModel' | 'limits'>,
): Promise<LoopEnd | 'failed'> {
  const { reader } = request;
  try {
    const end = await playLoop(request, messages, loop);
    if (end !== 'answered') reader?.signal.throwIfAborted();
    return end;
  } catch (error) {
    if (reader) throw error;
    return 'failed';
  }
}

function playLoop(
  { provider, turns, executeTool, reader }: DirectRequest,
  messages: RoundMessage[],
  loop: Pick<ToolLoop<RoundAnswer>, 'opening' | 'askModel' | 'limits'>,
): Promise<LoopEnd> {
  return playToolLoop({
    tellModel: (round) => void messages.push(round),
    async runCall(call) {
      const outcome = await runTool(executeTool, call);
      const { result, isError } = outcome;
      turns.push(toCallTurn(provider, call, { result, status: isError ? 'error' : 'success' }));
      return outcome;
    },
    refuseCall(refused) {
      const shown = describeRefused(refused, 'matchedPrior');
      turns.push(toCallTurn(provider, refused.call, shown));
      return shown.status === 'error' ? shown.result : undefined;
    },
    ...REPETITION,
    signal: reader?.signal,
    stopsBetweenTools: true,
    ...loop,
  });
}

/** How many tools have run, also those that failed. */
export function countRunTools({ turns }: DirectRequest): number {
  return turns.filter((turn) => turn.type === 'toolCall' && turn.status !== 'blocked').length;
}

/** Callers of Claude's route know the parts of a call by other names. */
function toCallTurn(
  provider: CloudProvider,
  { name, arguments: args }: ProposedToolCall,
  { result, status }: { result: unknown; status: 'success' | 'error' | 'blocked' },
): ProcessedTurn {
  if (provider !== 'anthropic') {
    return { type: 'toolCall', toolName: name, toolArgs: args, toolResult: result, status };
  }
  return { type: 'toolCall', name, arguments: args, result, status, timestamp: new Date().toISOString() };
}
