/*
 * Fills the place of a reply that has no words yet, and after eight seconds adds a reason if the
 * model is a local one. `LocalReason` is mounted only then, so a quick answer never needs the
 * model info.
 */
import { useEffect, useState } from 'react';
import { useAnswer } from '#lib/server/use-answer.js';
import { currentLumoraModel, isLocalModel } from '#lib/settings/lumora-model.js';
import { LumoraSunCanvas } from '#lib/sun/lumora-sun-canvas.js';
import type { ModelInfo } from '#shared/models/model-info.js';

const LONG_WAIT_MS = 8000;

/** Stands where the first words will be. */
export function WaitingReply() {
  const [isLong, setIsLong] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setIsLong(true), LONG_WAIT_MS);
    // Words that come sooner unmount this component, and its timer has to go with it.
    return () => clearTimeout(timer);
  }, []);
  // As a `status` region it is read out by screen readers without interrupting, and so is the
  // reason that joins it later.
  return (
    <div role="status" className="flex items-center gap-2 text-ink-faint text-sm italic">
      <span className="size-12 shrink-0">
        <LumoraSunCanvas width={48} height={48} background="transparent" />
      </span>
      <span>
        Lumora is thinking…
        {isLong && <LocalReason />}
      </span>
    </div>
  );
}

/** A model on this computer says nothing until it has read everything, and looks stuck. */
function LocalReason() {
  const { data } = useAnswer<ModelInfo>('/api/model-info');
  // While the info loads, or if it does not come, no reason is given rather than a wrong one.
  if (!data || !isLocalModel(currentLumoraModel(data))) return null;
  return (
    <span className="block not-italic">
      Your model runs on this computer, and reads everything before it answers. That can take minutes.
    </span>
  );
}
