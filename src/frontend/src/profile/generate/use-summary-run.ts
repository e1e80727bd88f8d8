import { useState } from 'react';
import { usePortrait } from './use-portrait.js';

/** The last portrait that a model has written, and whether the profile has taken it up. */
export function useSummaryRun() {
  const [error, setError] = useState<string | null>(null);
  const portrait = usePortrait({ otherwise: 'Generate failed ({status})', tell: setError });
  const { result: generated, keep } = portrait;

  return {
    portrait,
    generated,
    error,
    isPromoted: generated?.canonicalPromotion.promoted === true,
    /** For who comes back: as long as it is not saved, there is no other copy. */
    setIsPromoted: (promoted: boolean) =>
      void keep((known) => ({ ...known, canonicalPromotion: { ...known.canonicalPromotion, promoted } })),
  };
}
