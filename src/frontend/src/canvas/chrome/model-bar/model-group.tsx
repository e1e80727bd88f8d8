import type { ReactNode } from 'react';

export function ModelGroup({ caption, children }: { caption: string; children: ReactNode }) {
  return (
    <fieldset className="min-w-0 px-2">
      <legend className="text-ink-faint text-xs">{caption}</legend>
      <div className="flex gap-1">{children}</div>
    </fieldset>
  );
}
