import { isContinuation } from '#shared/chat/continuation.js';
import { SentTokensLine } from '../../kit/context/sent-tokens-line.js';
import type { ChatInputData } from '../../kit/node-data.js';
import { SentMessage } from '../../kit/prompt/sent-message.js';
import type { InputKind } from './input-kinds.js';

export function SentPrompt({ kind, data }: { kind: InputKind; data: ChatInputData }) {
  return (
    <>
      {isContinuation(data.userMessage ?? '') ? (
        <p className="px-3 py-2.5 text-ink-faint text-sm">Asked to build on the answer before.</p>
      ) : (
        <SentMessage text={data.userMessage || kind.emptyMessage} />
      )}
      {data.interactionState === 'sent' && (
        <div className="px-3 pb-2 empty:hidden">
          <SentTokensLine
            actualInputTokens={data.actualInputTokens}
            actualOutputTokens={data.actualOutputTokens}
            cacheReadTokens={data.cacheReadTokens}
          />
        </div>
      )}
    </>
  );
}
