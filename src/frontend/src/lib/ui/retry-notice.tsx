import type { ReactNode } from 'react';
import { Button } from './button.js';
import { Notice } from './notice.js';

/** A failure above what is still shown, and the way to try again where there is one. */
export function RetryNotice({ onRetry, children }: { onRetry?: () => void; children: ReactNode }) {
  return (
    <Notice
      tone="bad"
      action={
        onRetry && (
          <Button size="small" onClick={onRetry}>
            Try again
          </Button>
        )
      }
    >
      {children}
    </Notice>
  );
}
