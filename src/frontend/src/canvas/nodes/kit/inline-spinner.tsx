/** Turns beside a text that says what is going on. */
export function InlineSpinner() {
  return (
    <span
      aria-hidden
      className="inline-block size-3 shrink-0 animate-spin rounded-full border-2 border-ink-soft border-t-transparent align-middle"
    />
  );
}
