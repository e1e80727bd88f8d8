/** What there is to tell of a text, for the user alone. */
export function NodeNotice({ text }: { text?: string }) {
  return (
    text && (
      <p
        role="status"
        className="nodrag cursor-text select-text whitespace-pre-wrap break-words bg-sun/10 px-3 py-2 text-sm"
      >
        {text}
      </p>
    )
  );
}
