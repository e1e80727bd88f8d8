import { MarkdownLite } from '#lib/markdown/markdown-lite.js';

/** What a task has written, as a text to read. Data stays as it is. */
export function TaskResult({ text }: { text: string }) {
  if (/^\s*[[{]/.test(text)) {
    return (
      <pre className="whitespace-pre-wrap break-words font-mono text-ink-soft text-xs [font-variant-ligatures:none]">
        {text}
      </pre>
    );
  }
  return <MarkdownLite text={text} />;
}
