import { Reply } from 'lucide-react';
import { memo, type ReactNode, useCallback } from 'react';
import { useProviderAvailability } from '#lib/settings/use-provider-availability.js';
import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import type { ChatProvider } from '#shared/graph/node-families.js';
import { FAMILY_KEYS, listProviders } from '#shared/models/catalog.js';
import { useChatActions } from '../../actions/chat-actions.js';
import { isOpenMessage } from '../../files/join-file.js';
import { useGraphSummary } from './context/use-graph-summary.js';
import { NodeButton } from './node-button.js';
import { PROVIDER_LOOK } from './provider-look.js';
import { PROVIDER_NEEDS } from './provider-needs.js';

const CONTINUE_CHAIN_PROVIDERS: ChatProvider[] = [
  ...listProviders('anthropic', 'google').map((id) => FAMILY_KEYS[id]),
  'lumora',
  'local',
];

type ContinueChainBarProps = {
  nodeId: string;
  /** Whose answer it is. */
  currentProvider: ChatProvider;
  isStreaming: boolean;
  children?: ReactNode;
};

/** The lower edge of an answer: what can be done with it, and other models with which the conversation can go on. */
export const ContinueChainBar = memo(function ContinueChainBar({
  nodeId,
  currentProvider,
  isStreaming,
  children,
}: ContinueChainBarProps) {
  const availability = useProviderAvailability();
  const { spawnAINode } = useChatActions();
  // After a new answer there is a message to the same model already, until it is sent.
  const hasOpenMessage = useGraphSummary(
    useCallback(
      (nodes: CanvasNode[], edges: CanvasEdge[]) =>
        edges.some(
          ({ source, target }) =>
            source === nodeId && nodes.some((node) => node.id === target && isOpenMessage(node)),
        ),
      [nodeId],
    ),
  );
  const usable = CONTINUE_CHAIN_PROVIDERS.filter(
    (id) => availability.loaded && availability[PROVIDER_NEEDS[id]],
  );
  const choices = usable.filter((id) => id !== currentProvider);
  return (
    <footer className="flex shrink-0 items-center gap-2 border-line border-t px-3 py-1 text-xs">
      <span className="flex min-w-0 flex-1 items-center">
        {children}
        {!hasOpenMessage && !isStreaming && usable.includes(currentProvider) && (
          <NodeButton
            look="quiet"
            title="Write to the same model from here"
            onClick={() => spawnAINode(nodeId, currentProvider)}
          >
            <Reply aria-hidden />
            Reply
          </NodeButton>
        )}
      </span>
      {choices.length > 0 && <span className="shrink-0 text-ink-faint">Continue chain:</span>}
      <div className="flex flex-wrap justify-end">
        {choices.map((id) => {
          const { label, icon: Icon, accent } = PROVIDER_LOOK[id];
          return (
            <NodeButton
              key={id}
              look="quiet"
              className="px-1.5!"
              title={`Continue this conversation with ${label}`}
              onClick={() => spawnAINode(nodeId, id)}
            >
              <Icon aria-hidden color={accent} />
              {label}
            </NodeButton>
          );
        })}
      </div>
    </footer>
  );
});
