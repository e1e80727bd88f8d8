import type { ReactNode } from 'react';
import { LumoraSunCanvas } from './lumora-sun-canvas.js';

/** Lies over a text while Lumora writes in it; `children` say what becomes of it. */
export function EditingSign({ children }: { children: ReactNode }) {
  return (
    <div className="flex max-w-sm flex-col items-center gap-2 rounded-lg border border-line bg-panel p-6 text-center">
      <div className="size-20">
        <LumoraSunCanvas width={80} height={80} background="transparent" />
      </div>
      <p className="font-medium">Lumora is editing…</p>
      <p className="text-ink-soft text-sm">{children}</p>
    </div>
  );
}
