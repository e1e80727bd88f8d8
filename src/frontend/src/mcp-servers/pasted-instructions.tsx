import { useState } from 'react';
import { TextField } from '#lib/ui/field.js';
import { type GivenServer, readInstructions } from './read-instructions.js';

/** Saves taking a command apart: the fields below are filled from what was pasted. */
export function PastedInstructions({ onRead }: { onRead: (servers: GivenServer[]) => void }) {
  const [text, setText] = useState('');
  const [isUnderstood, setIsUnderstood] = useState(true);
  const read = (pasted: string) => {
    const servers = readInstructions(pasted);
    setText(pasted);
    setIsUnderstood(servers.length > 0 || !pasted.trim());
    onRead(servers);
  };
  return (
    <TextField
      label="Paste what you were given"
      hint={
        isUnderstood
          ? 'A command, an address, or the block with “mcpServers”. It fills the fields below.'
          : 'No server was found in this. Fill in the fields below yourself.'
      }
      placeholder="npx -y package-name"
      spellCheck={false}
      value={text}
      onChange={({ target }) => read(target.value)}
      onPaste={(event) => {
        const pasted = event.clipboardData.getData('text');
        if (!pasted.trim().includes('\n')) return;
        // The field would make one line of it, and nobody could tell its comments from the command.
        event.preventDefault();
        read(pasted);
      }}
      className="[&_input]:font-mono [font-variant-ligatures:none]"
    />
  );
}
