import { ChevronLeft, ChevronRight, GitBranch } from 'lucide-react';
import { IconButton } from '#lib/ui/button.js';
import type { Fork } from '../conversation.js';

type ForkSwitchProps = { fork: Fork; onFollow: (nodeId: string) => void };

/** Where a conversation went on in several ways, one of them is shown, and the others are a press away. */
export function ForkSwitch({ fork: { ways, current }, onFollow }: ForkSwitchProps) {
  const step = (by: number) => ({
    disabled: !ways[current + by],
    onClick: () => onFollow(ways[current + by]!),
  });
  return (
    <p className="flex items-center gap-1 pl-6 text-ink-faint text-xs">
      <GitBranch aria-hidden className="mr-1 size-3.5" />
      <IconButton label="Previous branch" size="small" {...step(-1)}>
        <ChevronLeft />
      </IconButton>
      Branch {current + 1} of {ways.length}
      <IconButton label="Next branch" size="small" {...step(1)}>
        <ChevronRight />
      </IconButton>
    </p>
  );
}
