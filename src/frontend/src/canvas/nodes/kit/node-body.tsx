import type { ReactNode } from 'react';

/** The part of a node that scrolls. It grows with its content for a while; in a node that the user sized it fills it. */
export function NodeBody({ children }: { children: ReactNode }) {
  return (
    <div className="nowheel contain-content max-h-160 min-h-25 flex-auto overflow-y-auto px-3 py-2.5 text-sm group-data-sized/node:max-h-none group-data-sized/node:flex-1">
      {children}
    </div>
  );
}
