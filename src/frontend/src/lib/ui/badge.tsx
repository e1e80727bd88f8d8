import type { ReactNode } from 'react';
import { classNames } from './class-names.js';

const TONES = {
  neutral: 'border-line-strong text-ink-soft',
  good: 'border-good/50 text-good',
  bad: 'border-bad/50 text-bad',
  info: 'border-info/50 text-info',
  sun: 'border-sun/50 text-sun',
  violet: 'border-violet/50 text-violet',
  rose: 'border-rose/50 text-rose',
  local: 'border-local/50 text-local',
};

export type BadgeTone = keyof typeof TONES;

export function Badge({ tone = 'neutral', children }: { tone?: BadgeTone; children: ReactNode }) {
  return (
    <span
      className={classNames(
        'inline-flex items-center gap-1 whitespace-nowrap rounded-full border px-2 text-xs leading-5',
        TONES[tone],
      )}
    >
      {children}
    </span>
  );
}
