import { isModelKnown, nameModel } from '#lib/words/model-names.js';
import { useChatActions } from '../../../actions/chat-actions.js';
import { NodeButton } from '../../kit/node-button.js';
import type { ChatResponseData } from '../../kit/node-data.js';
import { NodeHeader } from '../../kit/node-header.js';
import { NodeTime } from '../../kit/node-time.js';
import { PROVIDER_LOOK } from '../../kit/provider-look.js';
import type { ResponseKind } from './response-kinds.js';

export function ResponseHeader({ kind, data }: { kind: ResponseKind; data: ChatResponseData }) {
  const { cancelStream } = useChatActions();
  const { cancelHandleId, streamStatus, model, timestamp } = data;
  return (
    <NodeHeader
      icon={PROVIDER_LOOK[kind.provider].icon}
      title={data.label || kind.title}
      isBypassed={data.bypassed}
    >
      {isModelKnown(model) && (
        <span title={`Produced by ${model}`} className="min-w-0 shrink-4 truncate">
          (via {nameModel(model)})
        </span>
      )}
      {streamStatus === 'streaming' && cancelHandleId && (
        <NodeButton look="danger" title="Cancel streaming" onClick={() => cancelStream(cancelHandleId)}>
          Cancel
        </NodeButton>
      )}
      {timestamp && <NodeTime timestamp={timestamp} />}
    </NodeHeader>
  );
}
