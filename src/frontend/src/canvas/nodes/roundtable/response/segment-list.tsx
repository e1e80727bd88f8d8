import { Brain, FileText, type LucideIcon, Wrench } from 'lucide-react';
import { ownValue } from '#shared/values/unknown-values.js';
import type { ChatSegment } from '../../kit/node-data.js';

const LOOKS: Record<string, { title: string; border: string; icon?: LucideIcon }> = {
  assistantText: { title: 'Response:', border: 'border-(--node-hue)' },
  thought: { title: 'Thinking:', border: 'border-sun-strong', icon: Brain },
  action: { title: 'Action:', border: 'border-good', icon: Wrench },
  summary: { title: 'Summary:', border: 'border-line-strong', icon: FileText },
};

/** An answer that came in typed pieces. */
export function SegmentList({ segments }: { segments: ChatSegment[] }) {
  return segments.map(({ type, content }, index) => {
    const {
      title,
      border,
      icon: Icon,
    } = ownValue(LOOKS, type) ?? { title: type, border: 'border-transparent' };
    return (
      // biome-ignore lint/suspicious/noArrayIndexKey: segments are only added at the end
      <section key={index} className={`mb-2 border-l-4 pl-3 ${border}`}>
        <h4 className="flex items-center gap-1.5 text-ink-faint text-xs">
          {Icon && <Icon aria-hidden className="size-3.5" />}
          {title}
        </h4>
        <p className="nodrag cursor-text select-text whitespace-pre-wrap break-words [unicode-bidi:plaintext]">
          {content}
        </p>
      </section>
    );
  });
}
