import { LumoraSunCanvas } from '../lib/sun/lumora-sun-canvas.js';
import { LoadingState } from '../lib/ui/states.js';

/** Lies over the draft while Lumora writes in it. */
export function AssistantCover() {
  return (
    <div className="flex max-w-sm flex-col items-center gap-2 rounded-lg border border-line bg-panel p-6 text-center">
      <div className="size-20">
        <LumoraSunCanvas width={80} height={80} background="transparent" />
      </div>
      <p className="font-medium">Lumora is editing…</p>
      <p className="text-ink-soft text-sm">
        A checkpoint of your current draft is saved automatically; you can roll back from Revision History if
        you want to.
      </p>
    </div>
  );
}

/** The same while a step gives the piece another draft. */
export function RewritingCover() {
  return (
    <div className="rounded-lg border border-line bg-panel">
      <LoadingState label="A new draft is being written. The present one stays in the history." />
    </div>
  );
}
