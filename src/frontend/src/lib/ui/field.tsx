/*
 * Renders labelled one-line and multi-line text controls with a note below them. Each control
 * makes one id and hands it, with label, hint and error, to a shared frame that wraps it. No value
 * is kept here: values and handlers pass straight to the native element.
 */
import { type InputHTMLAttributes, type ReactNode, type TextareaHTMLAttributes, useId } from 'react';
import { classNames } from './class-names.js';

/**
 * The height is missing because each control adds its own; the red border follows from
 * `aria-invalid`.
 */
const INPUT_LOOK =
  'w-full rounded-md border border-line-strong bg-ground px-3 text-ink placeholder:text-ink-faint ' +
  'hover:border-ink-faint disabled:opacity-50 aria-invalid:border-bad';

type FieldProps = {
  label: string;
  hint?: ReactNode;
  /**
   * Takes the place of the hint. Null or an empty text counts as no error, so the hint shows
   * again.
   */
  error?: string | null;
  /** Keeps the label for screen readers only. */
  isLabelHidden?: boolean;
};

export function TextField({
  label,
  hint,
  error,
  isLabelHidden,
  className,
  ...rest
}: FieldProps & InputHTMLAttributes<HTMLInputElement>) {
  // `className` is kept out of `rest`, which is spread last and would otherwise replace the look
  // of the input.
  const id = useId();
  return (
    <FieldFrame id={id} {...{ label, hint, error, isLabelHidden, className }}>
      <input
        id={id}
        aria-invalid={Boolean(error)}
        aria-describedby={error || hint ? `${id}-note` : undefined}
        className={classNames(INPUT_LOOK, 'h-9')}
        {...rest}
      />
    </FieldFrame>
  );
}

export function TextArea({
  label,
  hint,
  error,
  isLabelHidden,
  className,
  ...rest
}: FieldProps & TextareaHTMLAttributes<HTMLTextAreaElement>) {
  const id = useId();
  return (
    <FieldFrame id={id} {...{ label, hint, error, isLabelHidden, className }}>
      <textarea
        ref={rest.autoFocus ? putCursorLast : undefined}
        id={id}
        aria-invalid={Boolean(error)}
        aria-describedby={error || hint ? `${id}-note` : undefined}
        className={classNames(INPUT_LOOK, 'py-2')}
        {...rest}
      />
    </FieldFrame>
  );
}

/** Puts the cursor behind the text, where whoever opens it goes on writing. Browsers begin at its first letter. */
function putCursorLast(field: HTMLTextAreaElement | null): void {
  // With "abc" both ends are 3, so nothing is selected. React passes null on unmount. As the
  // function stays the same between renders, typing does not move the cursor.
  field?.setSelectionRange(field.value.length, field.value.length);
}

/** Label, control and the note below it; other controls of the kit use it too. */
export function FieldFrame({
  id,
  label,
  hint,
  error,
  isLabelHidden,
  className,
  children,
}: FieldProps & { id: string; className?: string; children: ReactNode }) {
  // The `-note` suffix must match what the controls put in `aria-describedby`.
  return (
    <div className={classNames('flex flex-col gap-1.5', className)}>
      <label htmlFor={id} className={isLabelHidden ? 'sr-only' : 'font-medium text-ink-soft text-sm'}>
        {label}
      </label>
      {children}
      {(error || hint) && (
        <p
          id={`${id}-note`}
          role={error ? 'alert' : undefined}
          className={classNames('text-xs', error ? 'text-bad' : 'text-ink-faint')}
        >
          {error || hint}
        </p>
      )}
    </div>
  );
}
