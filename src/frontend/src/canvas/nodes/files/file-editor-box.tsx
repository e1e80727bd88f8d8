/*
 * Lets the user edit a file's text in a field whose value the browser holds, not React. Typing
 * goes out through editor.change, and the text that comes back is written into the field only
 * where it differs.
 */
import { useLayoutEffect, useRef, useState } from 'react';
import type { FileEditor } from './use-file-editor.js';

export function FileEditorBox({ fileName, editor }: { fileName: string; editor: FileEditor }) {
  const text = editor.text ?? '';
  const box = useRef<HTMLTextAreaElement>(null);
  // Keeps the text of the first render, so defaultValue never changes; later texts arrive through
  // replaceText.
  const [initialText] = useState(text);
  useLayoutEffect(() => replaceText(box.current!, text), [text]);
  return (
    <div className="flex min-h-0 flex-auto flex-col gap-1 text-xs">
      <p className="flex gap-2 text-ink-faint">
        <span className="min-w-0 flex-auto truncate">Editing: {fileName}</span>
        {editor.isChanged && <span className="shrink-0 text-sun">Unsaved changes</span>}
      </p>
      <textarea
        ref={box}
        aria-label={`Text of ${fileName}`}
        placeholder="File content will appear here..."
        spellCheck={false}
        defaultValue={initialText}
        onChange={(event) => editor.change(event.target.value)}
        className="nodrag nopan nowheel h-75 min-h-20 resize-y rounded-md border border-line-strong bg-ground p-2 font-mono text-ink [font-variant-ligatures:none]"
      />
    </div>
  );
}

/** Shows what others have made of the text. The cursor stays at its place: the user may be typing. */
function replaceText(box: HTMLTextAreaElement, text: string): void {
  const { value } = box;
  // The usual case after typing: the editor returns what the field already holds.
  if (value === text) return;
  const shorter = Math.min(value.length, text.length);
  let start = 0;
  while (start < shorter && value[start] === text[start]) start++;
  let end = 0;
  // From "one two" to "one big two", start is 4 and end is 3, so only "big " is put in at 4. The
  // limit keeps both ends from counting the same letters, as in "aa" becoming "aaa".
  while (end < shorter - start && value.at(-1 - end) === text.at(-1 - end)) end++;
  box.setRangeText(text.slice(start, text.length - end), start, value.length - end, 'preserve');
}
