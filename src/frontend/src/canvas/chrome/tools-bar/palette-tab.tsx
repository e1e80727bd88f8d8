/*
 * Draws one button for each entry, in the order given, and the note after them; a click looks up
 * the entry's command by its key in `commands` and runs it.
 */
import { PaletteButton } from './palette-button.js';
import type { PaletteCommands, PaletteEntry } from './palette-entries.js';
import { PaletteNote } from './palette-note.js';

type PaletteTabProps = { entries: PaletteEntry[]; commands: PaletteCommands; note?: string };

export function PaletteTab({ entries, commands, note }: PaletteTabProps) {
  return (
    <>
      {entries.map(({ label, tooltip, hue, command }) => (
        <PaletteButton key={label} tooltip={tooltip} hue={hue} onClick={() => void commands[command]()}>
          {label}
        </PaletteButton>
      ))}
      {note && <PaletteNote>{note}</PaletteNote>}
    </>
  );
}
