/**
 * Shows text in a `pre`, so line breaks and indentation stay, long lines scroll sideways and
 * ligatures do not disguise characters.
 */
export function CodeBox({ text }: { text: string }) {
  return (
    <pre className="overflow-x-auto rounded-md border border-line bg-ground px-3 py-2 font-mono text-ink-soft text-xs leading-5 [font-variant-ligatures:none]">
      {text}
    </pre>
  );
}
