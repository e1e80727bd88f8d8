/*
 * Draws a box whose colours and icon follow from its tone, with room for an action and a button to
 * dismiss it. It does not hide itself: `onDismiss` has to make the caller stop rendering it.
 */
import { CircleAlert, CircleCheck, Info, TriangleAlert, X } from 'lucide-react';
import type { ReactNode } from 'react';
import { IconButton } from './button.js';
import { classNames } from './class-names.js';

/**
 * The keys are also the tones that callers may pass, so a new entry here is all that another tone
 * needs.
 */
const TONES = {
  good: { look: 'border-good/40 bg-good/10', icon: CircleCheck, hue: 'text-good' },
  info: { look: 'border-info/40 bg-info/10', icon: Info, hue: 'text-info' },
  warning: { look: 'border-sun/40 bg-sun/10', icon: TriangleAlert, hue: 'text-sun' },
  bad: { look: 'border-bad/40 bg-bad/10', icon: CircleAlert, hue: 'text-bad' },
};

/** Something to know about the screen or card around it. Failures (`bad`) are announced. */
export function Notice({
  tone,
  action,
  onDismiss,
  children,
}: {
  tone: keyof typeof TONES;
  action?: ReactNode;
  onDismiss?: () => void;
  children: ReactNode;
}) {
  // The icon is renamed with a capital because JSX takes a lower-case name for an HTML element.
  const { look, icon: Icon, hue } = TONES[tone];
  return (
    <div
      role={tone === 'bad' ? 'alert' : undefined}
      className={classNames('flex items-start gap-3 rounded-md border px-3 py-2.5 text-sm', look)}
    >
      <Icon aria-hidden className={classNames('mt-0.5 size-4 shrink-0', hue)} />
      <div className="min-w-0 flex-1 whitespace-pre-line break-words text-ink-soft">{children}</div>
      {action}
      {onDismiss && (
        <IconButton label="Dismiss" size="small" className="-my-1 -mr-1.5" onClick={onDismiss}>
          <X />
        </IconButton>
      )}
    </div>
  );
}
