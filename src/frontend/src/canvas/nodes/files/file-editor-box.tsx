import type { FileEditor } from './use-file-editor.js';

export function FileEditorBox({ fileName, editor }: { fileName: string; editor: FileEditor }) {
  return (
    <div className="flex min-h-0 flex-auto flex-col gap-1 text-xs">
      <p className="flex gap-2 text-ink-faint">
        <span className="min-w-0 flex-auto truncate">Editing: {fileName}</span>
        {editor.isChanged && <span className="shrink-0 text-sun">Unsaved changes</span>}
      </p>
      <textarea
        aria-label={`Text of ${fileName}`}
        placeholder="File content will appear here..."
        spellCheck={false}
        value={editor.text ?? ''}
        onChange={(event) => editor.change(event.target.value)}
        className="nodrag nopan nowheel h-75 min-h-20 resize-y rounded-md border border-line-strong bg-ground p-2 font-mono text-ink [font-variant-ligatures:none]"
      />
    </div>
  );
}
