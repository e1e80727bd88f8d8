import { FolderOpen } from 'lucide-react';
import { type FormEvent, useState } from 'react';
import { Button } from '#lib/ui/button.js';
import { TextField } from '#lib/ui/field.js';
import { getDesktopBridge } from '#lib/window/desktop-bridge.js';

type FolderFieldProps = {
  label: string;
  hint: string;
  actionLabel: string;
  disabled?: boolean;
  onChoose: (path: string) => void;
  /** Tells what is in the folder first. */
  lookInto?: { isBusy: boolean; onChoose: (path: string) => void };
};

/** A folder on this computer, typed or looked for, and the button that does something with it. */
export function FolderField({ label, hint, actionLabel, disabled, onChoose, lookInto }: FolderFieldProps) {
  const [path, setPath] = useState('');
  const selectDirectory = getDesktopBridge()?.selectDirectory;
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (path.trim()) onChoose(path.trim());
  };
  return (
    <form onSubmit={submit} className="flex flex-wrap items-start gap-2">
      <TextField
        label={label}
        isLabelHidden
        hint={hint}
        placeholder="Path of the folder"
        spellCheck={false}
        className="min-w-64 flex-1"
        value={path}
        onChange={({ target }) => setPath(target.value)}
      />
      {selectDirectory && (
        <Button className="h-9!" onClick={async () => setPath((await selectDirectory(label)) ?? path)}>
          <FolderOpen /> Browse…
        </Button>
      )}
      {lookInto && (
        <Button
          className="h-9!"
          isBusy={lookInto.isBusy}
          disabled={!path.trim()}
          onClick={() => lookInto.onChoose(path.trim())}
        >
          Look inside
        </Button>
      )}
      <Button type="submit" className="h-9!" disabled={disabled || !path.trim()}>
        {actionLabel}
      </Button>
    </form>
  );
}
