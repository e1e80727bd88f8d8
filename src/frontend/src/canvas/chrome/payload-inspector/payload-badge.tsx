export function PayloadBadge({ text, color }: { text: string; color: string }) {
  return (
    <span
      className="inline-flex shrink-0 items-center gap-1.5 rounded-sm border px-1.5 text-xs"
      style={{ borderColor: color }}
    >
      <span className="size-1.5 rounded-full" style={{ backgroundColor: color }} />
      {text}
    </span>
  );
}
