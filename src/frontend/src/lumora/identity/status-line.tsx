import type { ReactNode } from 'react';
import type { Status } from './use-status.js';

/** What goes on, in place of what the screen is about. Screen readers hear it too. */
export function StatusLine({ status, children }: { status: Status | null; children: ReactNode }) {
  return (
    <>
      <span role="status" className={status?.isBad ? 'text-bad' : 'text-ink'}>
        {status?.text}
      </span>
      {!status && children}
    </>
  );
}
