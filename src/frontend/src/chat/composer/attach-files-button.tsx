import { Paperclip } from 'lucide-react';
import { useRef } from 'react';
import { IconButton } from '#lib/ui/button.js';

export function AttachFilesButton({ onAttach }: { onAttach: (files: File[]) => void }) {
  const picker = useRef<HTMLInputElement>(null);
  return (
    <>
      <IconButton label="Attach files" onClick={() => picker.current?.click()}>
        <Paperclip />
      </IconButton>
      <input
        ref={picker}
        type="file"
        multiple
        hidden
        aria-label="Files for the next message"
        onChange={({ currentTarget }) => {
          onAttach([...(currentTarget.files ?? [])]);
          // Else the same file could not be chosen again.
          currentTarget.value = '';
        }}
      />
    </>
  );
}
