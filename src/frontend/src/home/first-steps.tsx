import { type ReactNode, useState } from 'react';
import { Button } from '#lib/ui/button.js';
import { forget, readStored, STORAGE_KEYS, store } from '#lib/window/storage.js';

/** What helps newcomers. Whoever knows their way around puts it away, and it stays away until they want it back. */
export function FirstSteps({ children }: { children: ReactNode }) {
  const [isAway, setIsAway] = useState(() => readStored(STORAGE_KEYS.firstStepsPutAway) === 'true');
  const putAway = () => {
    store(STORAGE_KEYS.firstStepsPutAway, 'true');
    setIsAway(true);
  };
  const bringBack = () => {
    forget(STORAGE_KEYS.firstStepsPutAway);
    setIsAway(false);
  };
  if (isAway) {
    return (
      <Button look="quiet" size="small" className="self-start" onClick={bringBack}>
        Show tutorials and onboarding
      </Button>
    );
  }
  return (
    <>
      {children}
      <Button look="quiet" size="small" className="self-start" onClick={putAway}>
        Put tutorials and onboarding away
      </Button>
    </>
  );
}
