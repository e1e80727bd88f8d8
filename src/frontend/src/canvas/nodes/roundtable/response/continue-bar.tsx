import type { ChatProvider } from '#shared/graph/node-families.js';
import { FAMILY_KEYS, NAMED_PROVIDERS } from '#shared/models/catalog.js';
import { useChatActions } from '../../../actions/chat-actions.js';
import { NodeButton } from '../../kit/node-button.js';
import { PROVIDER_LOOK } from '../../kit/provider-look.js';

const PROVIDERS: ChatProvider[] = [...NAMED_PROVIDERS.map((id) => FAMILY_KEYS[id]), 'lumora'];

/** Hands the synthesis on to one model. Unlike a single model's answer, it can go to all of them. */
export function ContinueBar({ nodeId }: { nodeId: string }) {
  const { spawnAINode } = useChatActions();
  return (
    <footer className="flex shrink-0 flex-wrap items-center gap-1.5 border-line border-t px-3 py-1.5 text-xs">
      <span className="flex-1 text-ink-faint">Continue chain:</span>
      {PROVIDERS.map((provider) => {
        const { label, icon: Icon, accent } = PROVIDER_LOOK[provider];
        return (
          <NodeButton
            key={provider}
            style={{ borderColor: accent }}
            onClick={() => spawnAINode(nodeId, provider)}
          >
            <Icon aria-hidden color={accent} />
            {label}
          </NodeButton>
        );
      })}
    </footer>
  );
}
