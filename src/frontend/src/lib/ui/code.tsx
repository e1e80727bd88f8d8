import type { ReactNode } from 'react';

/** Addresses, file names and other texts that are meant letter by letter, within a sentence. */
export function Code({ children }: { children: ReactNode }) {
  return (
    <code className="break-words rounded-sm bg-ground px-1 py-0.5 font-mono text-ink-soft text-xs [font-variant-ligatures:none]">
      {children}
    </code>
  );
}
