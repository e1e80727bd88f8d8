import { memo } from 'react';
import type { ChatProvider } from '../../../../../shared/graph/node-families.js';
import { useProviderAvailability } from '../../../lib/use-provider-availability.js';
import { useChatActions } from '../../actions/chat-actions.js';
import { NodeButton } from './node-button.js';
import { PROVIDER_LOOK } from './provider-look.js';
import { PROVIDER_NEEDS } from './provider-needs.js';

const CONTINUE_CHAIN_PROVIDERS: ChatProvider[] = ['claude', 'gemini', 'gpt', 'grok', 'lumora', 'local'];

type ContinueChainBarProps = { nodeId: string; currentProvider: ChatProvider };

/** Hands an answer on to another model, which gets an input node beside it. */
export const ContinueChainBar = memo(function ContinueChainBar({
  nodeId,
  currentProvider,
}: ContinueChainBarProps) {
  const availability = useProviderAvailability();
  const { spawnAINode } = useChatActions();
  const choices = CONTINUE_CHAIN_PROVIDERS.filter(
    (id) => id !== currentProvider && availability[PROVIDER_NEEDS[id]],
  );
  if (!availability.loaded || choices.length === 0) return null;
  return (
    <footer className="flex shrink-0 items-center gap-2 border-line border-t px-3 py-1 text-xs">
      <span className="shrink-0 text-ink-faint">Continue chain:</span>
      <div className="flex flex-1 flex-wrap justify-end">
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
