import type { ReactNode } from 'react';
import { createPortal } from 'react-dom';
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

/** Covers the whole window while a long operation runs that nothing may interfere with. */
export function SunLoadingOverlay({
  label,
  message = 'Loading…',
  submessage,
  size = 220,
  children,
}: SunLoadingOverlayProps) {
  return createPortal(
    <div
      role="status"
      aria-live="polite"
      aria-label={label}
      className="fixed inset-0 z-80 flex flex-col items-center justify-center gap-4 bg-ground/85 p-6 text-center backdrop-blur-xs"
    >
      <div className="shrink-0" style={{ width: size, height: size }}>
        <LumoraSunCanvas width={size} height={size} background="transparent" />
      </div>
      <p className="font-semibold text-lg text-sun">{message}</p>
      {submessage && <p className="max-w-[420px] text-ink-soft">{submessage}</p>}
      {children}
    </div>,
    document.body,
  );
}
