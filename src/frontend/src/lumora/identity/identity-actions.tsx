import { useRef } from 'react';
import { Button } from '#lib/ui/button.js';
import type { useTransfer } from './use-transfer.js';

/** What can be done with the identity as a whole. */
export function IdentityActions({
  importBundle,
  exportBundle,
  downloadSphere,
}: ReturnType<typeof useTransfer>) {
  const file = useRef<HTMLInputElement>(null);
  return (
    <>
      <input
        ref={file}
        type="file"
        accept=".json"
        hidden
        onChange={({ target }) => {
          const [chosen] = target.files ?? [];
          if (chosen) void importBundle(chosen);
          // The same file can be chosen again.
          target.value = '';
        }}
      />
      <Button onClick={() => file.current?.click()}>Import</Button>
      <Button onClick={exportBundle}>Export</Button>
      <Button onClick={downloadSphere}>Download .GLB</Button>
    </>
  );
}
