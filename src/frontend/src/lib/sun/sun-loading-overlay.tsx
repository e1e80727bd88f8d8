import { type ReactNode, useEffect, useState } from 'react';
import { createPortal } from 'react-dom';
import { Button } from '../ui/button.js';
import { LumoraSunCanvas } from './lumora-sun-canvas.js';

type SunLoadingOverlayProps = {
  /** For screen readers, where the message does not say enough. */
  label?: string;
  message?: string;
  submessage?: string;
  size?: number;
  /** Such as a button that ends the wait. */
  children?: ReactNode;
};

/** Covers the whole window while something runs that the user waits for, until it is over or they have other things to do. */
export function SunLoadingOverlay({
  label,
  message = 'Loading…',
  submessage,
  size = 220,
  children,
}: SunLoadingOverlayProps) {
  const [isLeft, setIsLeft] = useState(false);
  useEffect(() => {
    const leave = ({ key }: KeyboardEvent) => key === 'Escape' && setIsLeft(true);
    window.addEventListener('keydown', leave);
    return () => window.removeEventListener('keydown', leave);
  }, []);
  if (isLeft) return null;
  return createPortal(
    <div
      role="status"
      aria-live="polite"
      aria-label={label}
      className="covers-window z-80 flex flex-col items-center justify-center gap-4 bg-ground/85 p-6 text-center backdrop-blur-xs"
    >
      <div className="shrink-0" style={{ width: size, height: size }}>
        <LumoraSunCanvas width={size} height={size} background="transparent" />
      </div>
      <p className="font-semibold text-lg text-sun">{message}</p>
      {submessage && <p className="max-w-[420px] text-ink-soft">{submessage}</p>}
      <div className="flex flex-wrap items-center justify-center gap-2">
        {children}
        <Button autoFocus look="quiet" onClick={() => setIsLeft(true)}>
          Work on meanwhile
        </Button>
      </div>
    </div>,
    document.body,
  );
}
