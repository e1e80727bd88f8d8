import type { ReactNode } from 'react';
import { classNames } from '#lib/ui/class-names.js';

/**
 * The part of a node that scrolls. It grows with its content for a while, or to its end where one reads on below; in a node
 * that the user sized it fills it.
 */
export function NodeBody({ isWhole = false, children }: { isWhole?: boolean; children: ReactNode }) {
  return (
    <div
      className={classNames(
        'nowheel contain-content flex-auto overflow-y-auto px-3 py-2.5 group-data-sized/node:max-h-none group-data-sized/node:flex-1',
        isWhole ? 'min-h-10 text-base' : 'max-h-160 min-h-25 text-sm',
      )}
    >
      {children}
    </div>
  );
}
