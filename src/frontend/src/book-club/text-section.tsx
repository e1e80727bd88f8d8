import type { ReactNode } from 'react';
import { formatInlineMarkdown } from '#lib/markdown/inline-markdown.js';

/** A part of what Lumora has written, with its heading. */
export function TextSection({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section>
      <h2 className="mb-1 font-medium text-ink-faint text-sm">{title}</h2>
      <div className="max-w-[70ch] break-words">{children}</div>
    </section>
  );
}

/** Nothing where there are no lines. */
export function LineSection({ title, lines, mark }: { title: string; lines: string[]; mark?: string }) {
  if (lines.length === 0) return null;
  return (
    <TextSection title={title}>
      <ul className="flex flex-col gap-1">
        {lines.map((line, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the same line may stand there twice, and none ever moves
          <li key={index} className="flex gap-2">
            <span aria-hidden className="text-ink-faint">
              {mark ?? '•'}
            </span>
            <span className="min-w-0">{formatInlineMarkdown(line)}</span>
          </li>
        ))}
      </ul>
    </TextSection>
  );
}
