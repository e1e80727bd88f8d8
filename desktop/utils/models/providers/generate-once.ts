import type { CloudProvider } from '#shared/models/catalog.js';
import type { TokenCounts } from '#shared/models/usage.js';
import { resolveModelProvider } from '../model-id/model-id.js';
import type { RoundAnswer, RoundRequest } from '../model-rounds/model-round.js';
import type { PlayRound } from '../model-rounds/model-rounds.js';
import { playInPieces } from '../model-rounds/play-in-pieces.js';

type GenerateOnceRequest = Pick<
  RoundRequest,
  'json' | 'temperature' | 'thinking' | 'effort' | 'mayFallBack' | 'account' | 'signal'
> & {
  /** A cloud model's id. It decides which provider is called. */
  model: string;
  system?: string;
  prompt: string;
  maxTokens?: number;
  /** Gets the next words while the model writes them. */
  onText?: (text: string) => void;
  /** Called before it rejects, where words had come: they are billed. */
  onHalfAnswer?: (half: GeneratedHalf) => void;
};

export type GeneratedHalf = Pick<GeneratedText, 'provider' | 'model'> & { usage: TokenCounts };

type GeneratedText = {
  /** Trimmed; empty when the model declined or had nothing to say. */
  text: string;
  /** The output limit was reached before the text was complete. */
  isTruncated: boolean;
  /** Why the model, or its provider's filter, declined. */
  refusal?: string;
  provider: CloudProvider;
  /** Who has answered, under whose id the usage is recorded. */
  model: string;
  contextVariant: '1m' | 'standard';
  usage: TokenCounts | null;
};

/** One text from any cloud model: no conversation, no tools, no second try. */
export type GenerateOnce = (request: GenerateOnceRequest) => Promise<GeneratedText>;

const DEFAULT_MAX_TOKENS = 4096;

export function createGenerateOnce(playRound: PlayRound): GenerateOnce {
  return async ({ prompt, maxTokens = DEFAULT_MAX_TOKENS, onText, onHalfAnswer, ...request }) => {
    const provider = resolveModelProvider(request.model);
    if (provider === 'local') throw new Error(`${request.model} is a local model`);
    const round: RoundRequest = {
      ...request,
      messages: [{ role: 'user', content: prompt }],
      maxTokens,
    };
    const answer = await playInPieces((each) => playRound(provider, each), round, {
      tell: onText,
      separator: '',
      onHalfAnswer: ({ model, usage }) => onHalfAnswer?.({ provider, model, usage }),
    });
    const { texts, stopReason, model, contextVariant = 'standard', usage } = answer;
    const isRefused = stopReason === 'refused';
    return {
      text: isRefused ? '' : texts.join('').trim(),
      isTruncated: stopReason === 'truncated',
      ...(isRefused && { refusal: readRefusal(answer) }),
      provider,
      model,
      contextVariant,
      usage,
    };
  };
}

function readRefusal({ refusal = { category: 'unspecified' } }: RoundAnswer): string {
  return 'words' in refusal ? refusal.words : refusal.category;
}
