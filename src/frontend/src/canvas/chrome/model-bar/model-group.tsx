import type { ReactNode } from 'react';

/** Choices that become narrower where there is little room, but only as long as one can read them. */
export function ModelGroup({ caption, children }: { caption: string; children: ReactNode }) {
  return (
    <fieldset className="px-2">
      <legend className="text-ink-faint text-xs">{caption}</legend>
      <div className="grid grid-flow-col auto-cols-[minmax(6rem,auto)] gap-1">{children}</div>
    </fieldset>
  );
}
