import type { ReactNode } from 'react';

export function PaletteNote({ children }: { children: ReactNode }) {
  return <p className="w-96 shrink-0 px-2 text-ink-faint text-xs">{children}</p>;
}
