import { isContinuation } from '#shared/chat/continuation.js';
import { readAuthor, USER } from '#shared/graph/message-author.js';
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
        <SentMessage text={data.userMessage || kind.emptyMessage} isByModel={readAuthor({ data }) !== USER} />
      )}
      {/* Keeps the room of the line below, so that the answer does not move at its end, under the eyes of who reads it. */}
      {data.interactionState === 'processing' && kind.provider !== 'local' && <div className="h-6" />}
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
