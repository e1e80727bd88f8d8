import { Tooltip as Primitive } from 'radix-ui';
import type { ReactNode } from 'react';

/** Explains the single element it wraps. One `TooltipArea` around the interface makes them all share their delay. */
export function Tooltip({ text, children }: { text: string; children: ReactNode }) {
  return (
    <Primitive.Root>
      <Primitive.Trigger asChild>{children}</Primitive.Trigger>
      <Primitive.Portal>
        <Primitive.Content
          sideOffset={6}
          collisionPadding={8}
          className="z-50 max-w-72 animate-appear whitespace-pre-line rounded-md border border-line-strong bg-raised px-2.5 py-1.5 text-ink-soft text-xs shadow-float"
        >
          {text}
        </Primitive.Content>
      </Primitive.Portal>
    </Primitive.Root>
  );
}

export function TooltipArea({ children }: { children: ReactNode }) {
  return <Primitive.Provider delayDuration={500}>{children}</Primitive.Provider>;
}
