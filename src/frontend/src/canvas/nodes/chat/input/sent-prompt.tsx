import { SentTokensLine } from '../../kit/context/sent-tokens-line.js';
import type { ChatInputData } from '../../kit/node-data.js';
import { SentMessage } from '../../kit/prompt/sent-message.js';
import type { InputKind } from './input-kinds.js';

export function SentPrompt({ kind, data }: { kind: InputKind; data: ChatInputData }) {
  return (
    <div className="flex min-h-30 flex-1 flex-col gap-1.5 p-2.5">
      <SentMessage text={data.userMessage || kind.emptyMessage} />
      {data.interactionState === 'sent' && (
        <SentTokensLine
          actualInputTokens={data.actualInputTokens}
          actualOutputTokens={data.actualOutputTokens}
          cacheReadTokens={data.cacheReadTokens}
        />
      )}
    </div>
  );
}
