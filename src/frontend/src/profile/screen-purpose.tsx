import type { ReactNode } from 'react';

type ScreenPurposeProps = {
  inShort: string;
  /** Whoever uses the screen already knows the rest. */
  isInUse: boolean;
  children: ReactNode;
};

/** What a screen is for, in a few words for who has just come, and then in full. */
export function ScreenPurpose({ inShort, isInUse, children }: ScreenPurposeProps) {
  return (
    <>
      <span className="block text-base text-ink-soft">{inShort}</span>
      {!isInUse && <span className="mt-1 block max-w-[100ch] text-sm">{children}</span>}
    </>
  );
}
