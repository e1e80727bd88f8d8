import { useChatActions } from '../../../actions/chat-actions.js';
import { NodeButton } from '../../kit/node-button.js';
import type { ChatResponseData } from '../../kit/node-data.js';
import { NodeHeader } from '../../kit/node-header.js';
import { PROVIDER_LOOK } from '../../kit/provider-look.js';
import type { ResponseKind } from './response-kinds.js';

const TIME_FORMAT = new Intl.DateTimeFormat(undefined, { dateStyle: 'medium', timeStyle: 'short' });

export function ResponseHeader({ kind, data }: { kind: ResponseKind; data: ChatResponseData }) {
  const { cancelStream } = useChatActions();
  const { cancelHandleId, streamStatus, model, timestamp } = data;
  return (
    <NodeHeader
      icon={PROVIDER_LOOK[kind.provider].icon}
      title={data.label || kind.title}
      isBypassed={data.bypassed}
    >
      {model && (
        <span title={`Produced by ${model}`} className="min-w-0 shrink-4 truncate">
          (via {model})
        </span>
      )}
      {streamStatus === 'streaming' && cancelHandleId && (
        <NodeButton look="danger" title="Cancel streaming" onClick={() => cancelStream(cancelHandleId)}>
          Cancel
        </NodeButton>
      )}
      {timestamp && (
        <time dateTime={timestamp} className="shrink-0">
          {formatTime(timestamp)}
        </time>
      )}
    </NodeHeader>
  );
}

/** Imported graphs may hold times that no clock has shown. */
function formatTime(timestamp: string): string {
  const time = new Date(timestamp);
  return Number.isNaN(time.getTime()) ? timestamp : TIME_FORMAT.format(time);
}
