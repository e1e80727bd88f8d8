import { Gauge, GitBranch } from 'lucide-react';
import { useState } from 'react';
import { isContinuation, readableMessage } from '#shared/chat/continuation.js';
import { nameAuthor, readAuthor } from '#shared/graph/message-author.js';
import { shortenText } from '#shared/texts/cut-text.js';
import { useChatActions } from '../../../actions/chat-actions.js';
import { ContextMeter } from '../../kit/context/context-meter.js';
import { InlineSpinner } from '../../kit/inline-spinner.js';
import { NodeButton } from '../../kit/node-button.js';
import type { ChatInputData } from '../../kit/node-data.js';
import { NodeHeader } from '../../kit/node-header.js';
import { PROVIDER_LOOK } from '../../kit/provider-look.js';
import type { InputKind } from './input-kinds.js';

type InputHeaderProps = { id: string; kind: InputKind; data: ChatInputData };

/** The title of an input node, how its turn is going, and what can be done about it. */
export function InputHeader({ id, kind, data }: InputHeaderProps) {
  const { cancelStream, branchRetry } = useChatActions();
  const [context, setContext] = useState<'closed' | 'chip' | 'figures'>('closed');
  const { interactionState: state = 'ready', cancelHandleId } = data;
  const metrics = kind.showsContext ? data.contextMetrics : undefined;
  return (
    <>
      <NodeHeader
        icon={PROVIDER_LOOK[kind.provider].icon}
        title={describeTitle(data, kind)}
        isBypassed={data.bypassed}
      >
        {metrics && (
          <NodeButton
            look="quiet"
            className="px-1!"
            aria-expanded={context !== 'closed'}
            title={`Context: ${metrics.messageCount} msgs, ${Math.round(metrics.payloadSize / 1024)}KB`}
            onClick={() => setContext(context === 'closed' ? 'chip' : 'closed')}
          >
            <Gauge aria-label="Context" />
          </NodeButton>
        )}
        <span role="status" className="flex min-w-3 shrink-4 items-center gap-1.5">
          {state === 'processing' && <InlineSpinner />}
          <span className="truncate">{describeState(data, kind)}</span>
        </span>
        {state === 'sent' && kind.canRetry && (
          <NodeButton
            look="quiet"
            className="px-1!"
            title="Retry as new branch"
            aria-label="Retry as new branch"
            onClick={() => branchRetry(id)}
          >
            <GitBranch aria-hidden />
          </NodeButton>
        )}
        {state === 'processing' && kind.canCancel && cancelHandleId && (
          <NodeButton look="danger" title="Cancel streaming" onClick={() => cancelStream(cancelHandleId)}>
            Cancel
          </NodeButton>
        )}
      </NodeHeader>
      {metrics && context !== 'closed' && (
        <div className="nodrag border-line border-b px-2 py-1">
          <ContextMeter
            {...metrics}
            isExpanded={context === 'figures'}
            onToggle={() => setContext(context === 'chip' ? 'figures' : 'chip')}
          />
        </div>
      )}
    </>
  );
}

/** Once a message is sent, one wants to see whose it is. */
function describeTitle(data: ChatInputData, kind: InputKind): string {
  const { interactionState: state, label, userMessage = '' } = data;
  const title = label || kind.title;
  if (state !== 'processing' && state !== 'sent') return title;
  if (isContinuation(userMessage)) return readableMessage(userMessage);
  // Imported messages repeat their own beginning there, and "Your turn..." is over.
  const author = nameAuthor(readAuthor({ data })) ?? 'You';
  return state === 'processing' || title.startsWith('You') ? author : `${author} · ${title}`;
}

function describeState(data: ChatInputData, { thinking, sent, continuation }: InputKind): string | undefined {
  const { interactionState: state, isWaiting, userMessage = '' } = data;
  if (state === 'processing') return isWaiting ? 'Waiting for another answer…' : thinking;
  if (state === 'sent') return sent;
  // What the continuation button sends are not the user's words.
  if (!userMessage || userMessage === continuation?.prompt) return undefined;
  return `${nameAuthor(readAuthor({ data })) ?? 'You'}: ${shortenText(userMessage, 30, '...')}`;
}
