import type { LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { NodeTitle } from './node-title.js';

type NodeHeaderProps = {
  icon: LucideIcon;
  title: string;
  /** Makes the title a field once it is pressed, which begins with `editedTitle`. */
  onRename?: (title: string) => void;
  editedTitle?: string;
  isBypassed?: boolean;
  children?: ReactNode;
};

/** The top line of a node; the children stand at its right. What may be cut off there has the class `truncate`. */
export function NodeHeader({
  icon: Icon,
  title,
  onRename,
  editedTitle,
  isBypassed,
  children,
}: NodeHeaderProps) {
  return (
    <div className="flex h-9 shrink-0 items-center gap-2 whitespace-nowrap border-line border-b px-3 text-ink-faint text-xs">
      <Icon aria-hidden className="size-4 shrink-0 text-(--node-hue)" />
      {onRename ? (
        <NodeTitle {...{ title, editedTitle, onRename }} />
      ) : (
        <h3 title={title} className="min-w-8 flex-auto truncate font-medium text-ink text-sm">
          {title}
        </h3>
      )}
      {children}
      {isBypassed && <span className="shrink-0 font-semibold text-grok tracking-wide">BYPASSED</span>}
    </div>
  );
}
