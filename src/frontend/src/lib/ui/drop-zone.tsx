import { Upload } from 'lucide-react';
import { type DragEvent, type ReactNode, useState } from 'react';
import { classNames } from './class-names.js';

type DropZoneProps = {
  /** What can be done here, as in "Drop a file or click to browse". */
  label: string;
  /** Which files are taken, as in "PDF or TXT, up to 25 MB". */
  hint?: ReactNode;
  /** Which files the file chooser offers. What is dropped may still be anything. */
  accept?: string;
  isMultiple?: boolean;
  disabled?: boolean;
  onFiles: (files: File[]) => void;
};

/** Takes files that are dropped on it or chosen after a click. */
export function DropZone({ label, hint, accept, isMultiple, disabled, onFiles }: DropZoneProps) {
  const [isOver, setIsOver] = useState(false);

  const take = (files: FileList | null) => {
    const chosen = [...(files ?? [])].slice(0, isMultiple ? undefined : 1);
    if (chosen.length > 0 && !disabled) onFiles(chosen);
  };
  const onDrop = (event: DragEvent) => {
    event.preventDefault();
    setIsOver(false);
    take(event.dataTransfer.files);
  };

  return (
    <label
      onDragEnter={() => setIsOver(!disabled)}
      onDragOver={(event) => event.preventDefault()}
      onDragLeave={(event) => {
        if (!event.currentTarget.contains(event.relatedTarget as Node | null)) setIsOver(false);
      }}
      onDrop={onDrop}
      className={classNames(
        'flex cursor-pointer flex-col items-center gap-1 rounded-lg border border-dashed px-6 py-8 text-center transition-colors',
        'has-disabled:cursor-default has-disabled:opacity-50 has-focus-visible:outline-2 has-focus-visible:outline-sun has-focus-visible:outline-offset-2',
        isOver ? 'border-sun bg-sun/10' : 'border-line-strong hover:border-ink-faint hover:bg-panel',
      )}
    >
      <input
        type="file"
        accept={accept}
        multiple={isMultiple}
        disabled={disabled}
        className="sr-only"
        onChange={(event) => {
          take(event.target.files);
          // The chooser forgets its file: else the same one could not be chosen again.
          event.target.value = '';
        }}
      />
      <Upload aria-hidden className="mb-1 size-6 text-ink-faint" />
      <span className="font-medium text-sm">{label}</span>
      {hint && <span className="text-ink-faint text-xs">{hint}</span>}
    </label>
  );
}
