/*
 * Asks for the path of a folder and hands it to the caller, for an import or for a look inside.
 * The typed text is the only state; the usable path is worked out from it on every render, and the
 * buttons that need one stay disabled while it is empty.
 */
import { FolderOpen } from 'lucide-react';
import { type FormEvent, useState } from 'react';
import { Button } from '#lib/ui/button.js';
import { TextField } from '#lib/ui/field.js';
import { getDesktopBridge } from '#lib/window/desktop-bridge.js';
import { readTypedPath } from '#shared/texts/typed-path.js';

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
  const [typed, setTyped] = useState('');
  const path = readTypedPath(typed);
  // Missing where the bridge or this ability is missing, and then there is no button to browse. A
  // dialog that yields no path leaves the typed text as it was.
  const selectDirectory = getDesktopBridge()?.selectDirectory;
  const submit = (event: FormEvent) => {
    // The browser would otherwise submit the form itself and load the page anew.
    event.preventDefault();
    if (path) onChoose(path);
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
        value={typed}
        onChange={({ target }) => setTyped(target.value)}
      />
      {selectDirectory && (
        <Button className="h-9!" onClick={async () => setTyped((await selectDirectory(label)) ?? typed)}>
          <FolderOpen /> Browse…
        </Button>
      )}
      {lookInto && (
        <Button
          className="h-9!"
          isBusy={lookInto.isBusy}
          disabled={!path}
          onClick={() => lookInto.onChoose(path)}
        >
          Look inside
        </Button>
      )}
      <Button type="submit" className="h-9!" disabled={disabled || !path}>
        {actionLabel}
      </Button>
    </form>
  );
}
