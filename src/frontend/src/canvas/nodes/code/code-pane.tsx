import type { ReactNode, Ref } from 'react';

type CodePaneProps = {
  label: string;
  ref?: Ref<HTMLElement>;
  className?: string;
  children: ReactNode;
};

/** A scrolling text in which every letter counts. It can be selected; the canvas does not take the pointer there. */
export function CodePane({ label, ref, className = 'min-h-25', children }: CodePaneProps) {
  return (
    <section
      ref={ref}
      aria-label={label}
      onPointerDown={(event) => event.stopPropagation()}
      className={`nodrag nopan nowheel max-h-160 flex-auto cursor-text select-text overflow-y-auto bg-ground px-3 py-2 group-data-sized/node:max-h-none group-data-sized/node:basis-0 ${className}`}
    >
      <pre className="whitespace-pre-wrap break-words font-mono text-ink-soft text-xs [font-variant-ligatures:none]">
        {children}
      </pre>
    </section>
  );
}
