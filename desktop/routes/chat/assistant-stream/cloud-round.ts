import { findCloudProvider } from '#shared/models/catalog.js';
import type { ToolDefinition } from '../../../utils/models/chat/tool-converters.js';
import type { ProposedToolCall, RoundRequest } from '../../../utils/models/model-rounds/model-round.js';
import { MAX_ANSWER_TOKENS } from '../../../utils/models/model-rounds/output-limit.js';
import { playInPieces } from '../../../utils/models/model-rounds/play-in-pieces.js';
import {
  explainEnding,
  explainSilence,
  isTextCut,
  joinTexts,
} from '../../../utils/models/model-rounds/read-answer.js';
import type { ChatToolkit } from '../chat-toolkit.js';
import { placeSystemText } from '../lumora-round.js';
import type { AssistantTurn } from './assistant-turn.js';
import type { RoundPrompt } from './round-prompt.js';

/** One complete call to a provider. */
type CloudRound = RoundPrompt & {
  model: string;
  tools: ToolDefinition[];
  mayCallTools: boolean;
  feature: string;
  projectId?: string;
  /** What the turn has come to so far. */
  hasSpoken: boolean;
  hasActed: boolean;
} & Pick<AssistantTurn, 'write' | 'wantsPieces' | 'stop'>;

export type CloudAnswer = {
  text: string;
  /** Who has given it. */
  model: string;
  toolCalls: ProposedToolCall[];
  /** The end of the text is missing. */
  truncated?: true;
};

/** Rejects when the call fails, or the turn would end without a word. There is no second try, and no other provider steps in. */
export async function runCloudRound(
  chat: ChatToolkit,
  round: CloudRound,
  onHalfAnswer: (half: Pick<CloudAnswer, 'text' | 'model'>) => void,
): Promise<CloudAnswer> {
  const { system, messages, tools, feature, projectId, write, wantsPieces, stop } = round;
  const provider = findCloudProvider(round.model);
  if (!provider || !chat.providers.hasKey(provider)) {
    throw new Error(`No API key configured for model: ${round.model}`);
  }
  const account = { route: '/api/chat/stream', feature, projectId };
  const request: RoundRequest = {
    ...placeSystemText(provider, { system: [{ text: system, isLasting: true }], messages }),
    isConversationLasting: true,
    model: round.model,
    tools,
    toolChoice: round.mayCallTools ? undefined : 'none',
    maxTokens: MAX_ANSWER_TOKENS,
    mayFallBack: true,
    account,
    signal: stop,
  };
  const answer = await playInPieces((request) => chat.providers.playRound(provider, request), request, {
    tell: wantsPieces ? (text) => write({ type: 'text-piece', text }) : undefined,
    separator: '\n',
    onHalfAnswer({ text, usage, model }) {
      chat.recordUsageSafe({ ...account, provider, model, usage });
      if (!text) return;
      write({ type: 'assistantText', text });
      onHalfAnswer({ text, model });
    },
  });
  const { toolCalls, usage, model, contextVariant } = answer;
  const timestamp = new Date().toISOString();
  write({
    type: 'usage',
    provider,
    model,
    ...usage,
    contextVariant: contextVariant ?? 'standard',
    timestamp,
  });
  // It is shown to the user, but neither goes on in the conversation nor is remembered.
  const notice = explainEnding(answer);
  if (notice) write({ type: 'assistantText', text: notice, notice: true });
  const text = joinTexts(answer, '\n');
  if (text) write({ type: 'assistantText', text });
  // After the events, so that nobody waits for the ledger.
  chat.recordUsageSafe({ ...account, provider, model, usage, contextVariant });
  const silence = notice ? undefined : explainSilence(answer, round);
  if (silence) write({ type: 'assistantText', text: silence, notice: true });
  return { text, model, toolCalls, truncated: isTextCut(answer) };
}
