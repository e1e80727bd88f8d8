import type { ReactNode } from 'react';
import { NodeHandle } from './kit/node-handle.js';

/** The plain look of a node: a title, a text, and the points where edges meet it. */
export function NodeCard({ title, kind, children }: { title: string; kind?: string; children?: ReactNode }) {
  return (
    <section className="w-88 rounded-lg border border-line-strong bg-panel shadow-float">
      <NodeHandle type="target" />
      <header className="flex items-baseline gap-2 border-line border-b px-3 py-2">
        <span className="min-w-0 flex-1 truncate font-medium">{title}</span>
        {kind && <span className="shrink-0 text-ink-faint text-xs">{kind}</span>}
      </header>
      <div className="nowheel max-h-96 overflow-y-auto whitespace-pre-wrap break-words px-3 py-2 text-ink-soft text-sm">
        {children}
      </div>
      <NodeHandle type="source" />
    </section>
  );
}
