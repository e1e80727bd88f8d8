import { LockKeyhole } from 'lucide-react';
import type { ReactNode } from 'react';

/** Says what stays on the computer and what does not, where the user decides on it. */
export function PrivacyLine({ children }: { children: ReactNode }) {
  return (
    <p className="flex gap-2 text-ink-faint text-sm">
      <LockKeyhole aria-hidden className="mt-0.5 size-4 shrink-0" />
      <span>{children}</span>
    </p>
  );
}
