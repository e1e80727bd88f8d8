/**
 * Shows a text with its line breaks kept and long words wrapped.
 */
export function ToolResultPlainText({ text }: { text: string }) {
  return <p className="whitespace-pre-wrap break-words">{text}</p>;
}
