import { Gauge, X } from 'lucide-react';
import { Tooltip } from '#lib/ui/tooltip.js';
import { countOf } from '#lib/words/count-of.js';
import { NodeButton } from '../node-button.js';
import type { ContextMetrics } from '../node-data.js';
import { readableOn } from '../readable-on.js';
import { describeContextUsage } from './context-usage.js';

type ContextMeterProps = Partial<ContextMetrics> & { isExpanded?: boolean; onToggle?: () => void };

/** How much of a model's context the last request took: a chip, or all the figures. */
export function ContextMeter({ messageCount = 0, isExpanded, onToggle, ...metrics }: ContextMeterProps) {
  const { percent, colour, size, model } = describeContextUsage(metrics);
  const share = (
    <span className="rounded-sm px-1" style={{ background: colour, color: readableOn(colour) }}>
      {percent}%
    </span>
  );
  if (!isExpanded) {
    return (
      <Tooltip text={`${countOf(messageCount, 'message')} • ${size} • ${percent}% of ${model}`}>
        <NodeButton look="quiet" onClick={onToggle}>
          <Gauge aria-hidden />
          {messageCount}msg <span aria-hidden>•</span> {size} <span aria-hidden>•</span> {share}
        </NodeButton>
      </Tooltip>
    );
  }
  const rows = [
    ['Messages:', messageCount],
    ['Payload:', size],
    ['Model:', model],
    ['Context Window:', share],
  ] as const;
  return (
    <section className="min-w-50 rounded-md border border-line-strong bg-raised p-3 text-xs">
      <header className="mb-1 flex items-center justify-between font-medium text-ink">
        Context Usage
        <NodeButton look="quiet" aria-label="Close" className="px-1!" onClick={onToggle}>
          <X aria-hidden />
        </NodeButton>
      </header>
      <dl className="grid grid-cols-[auto_1fr] gap-x-4 gap-y-1 text-ink-soft">
        {rows.map(([name, value]) => (
          <div key={name} className="contents">
            <dt className="text-ink-faint">{name}</dt>
            <dd className="text-right">{value}</dd>
          </div>
        ))}
      </dl>
      <div className="mt-2 h-1 overflow-hidden rounded-full bg-line">
        <div
          className="h-full transition-all duration-300"
          style={{ width: `${Math.min(percent, 100)}%`, background: colour }}
        />
      </div>
    </section>
  );
}
