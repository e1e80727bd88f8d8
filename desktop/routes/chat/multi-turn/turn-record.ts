import type { ProcessedTurn, ProviderChatReply } from '#shared/chat/chat-reply.js';
import { resolveModelProvider } from '../../../utils/models/model-id/model-id.js';
import { parseMultiTurnResponse } from './answer-segments.js';
import type { ChatRoundResult } from './providers/chat-round.js';

export type TurnRecord = ReturnType<typeof createTurnRecord>;

/** Gathers what happens in a turn, for its reply. */
export function createTurnRecord() {
  const processedTurns: ProcessedTurn[] = [];
  let fullText = '';
  let truncated: true | undefined;
  let error: string | undefined;
  let answeredBy: string | undefined;

  function add(...entries: ProcessedTurn[]): void {
    processedTurns.push(...entries);
  }

  /** The model's last word, in the pieces that the user sees. */
  function addAnswer(
    { content, ...ending }: ChatRoundResult,
    pieces: ProcessedTurn[] = content ? parseMultiTurnResponse(content) : [],
  ): void {
    fullText = content;
    truncated = ending.truncated;
    answeredBy = ending.answeredBy;
    add(...pieces);
  }

  /** Unless `content` says it better, the user is told the reason and where to look. */
  function addFailure(reason: string, content = describeFailure(reason)): void {
    error = reason;
    add({ type: 'assistantText', content });
  }

  /** Names the model that was asked, or who has answered in its place. */
  function toReply(asked?: string): ProviderChatReply {
    const model = asked && (answeredBy ?? asked);
    return {
      processedTurns,
      selectedMemoryIds: [],
      fullText,
      truncated,
      ...(error !== undefined && { failed: true, error }),
      ...(model && { modelUsed: model }),
      context: {
        totalContextBlocks: processedTurns.length,
        usedAdvancedFeatures: processedTurns.some(({ type }) => type === 'toolCall'),
        usedDeepContext: false,
        ...(model && { model, provider: resolveModelProvider(model) }),
      },
    };
  }

  return { add, addAnswer, addFailure, toReply };
}

function describeFailure(reason: string): string {
  return `I encountered an error: ${reason}\n\nPlease check your API key configuration in Settings.`;
}
