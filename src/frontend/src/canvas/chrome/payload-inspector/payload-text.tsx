/** A text as it was sent, in a box that scrolls. */
export function PayloadText({ text, maxHeight }: { text: string; maxHeight: number }) {
  return (
    <pre
      // biome-ignore lint/a11y/noNoninteractiveTabindex: without a mouse, only a focused box scrolls
      tabIndex={0}
      style={{ maxHeight }}
      className="overflow-y-auto whitespace-pre-wrap break-words rounded-md bg-ground p-2 font-mono text-ink-soft text-xs"
    >
      {text}
    </pre>
  );
}

export function PayloadJson({ value, maxHeight }: { value: unknown; maxHeight: number }) {
  return <PayloadText text={JSON.stringify(value, null, 2)} maxHeight={maxHeight} />;
}
