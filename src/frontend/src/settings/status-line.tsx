/** What is going on right now, at the bottom left; results come as toasts at the right. */
export function StatusLine({ text }: { text: string | null }) {
  return (
    <div role="status" className="fixed bottom-4 left-4 z-40 max-w-md">
      {text && (
        <p className="animate-appear break-words rounded-md border border-line-strong bg-raised px-3 py-2 text-ink-soft text-sm shadow-float">
          {text}
        </p>
      )}
    </div>
  );
}
