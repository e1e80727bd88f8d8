import { classNames } from './class-names.js';
import { useStickToEnd } from './use-stick-to-end.js';

export type LogLine = {
  text: string;
  tone?: 'good' | 'bad' | 'warning' | 'info';
  /** Makes a line stand out that tells where the work stands, among those that the work has written. */
  isStrong?: boolean;
};

const TONES = { good: 'text-good', bad: 'text-bad', warning: 'text-sun', info: 'text-info' };

/** What a running job writes, line by line, with the newest in sight. */
export function LogLines({
  label,
  lines,
  emptyText = 'Nothing yet.',
}: {
  label: string;
  lines: readonly LogLine[];
  emptyText?: string;
}) {
  const { ref, onScroll } = useStickToEnd<HTMLDivElement>(lines);
  return (
    <div
      ref={ref}
      onScroll={onScroll}
      role="log"
      aria-label={label}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: without a mouse, only a focused box scrolls
      tabIndex={0}
      className="max-h-64 min-h-16 overflow-y-auto rounded-md border border-line bg-ground px-3 py-2 font-mono text-ink-soft text-xs leading-5 [font-variant-ligatures:none]"
    >
      {lines.length === 0 && <span className="text-ink-faint italic">{emptyText}</span>}
      {lines.map(({ text, tone, isStrong }, index) => (
        <div
          // biome-ignore lint/suspicious/noArrayIndexKey: lines are only added at the end
          key={index}
          className={classNames(
            'whitespace-pre-wrap break-words',
            tone && TONES[tone],
            isStrong && 'font-bold',
          )}
        >
          {text}
        </div>
      ))}
    </div>
  );
}
