/*
 * A styled button that stands in for the browser's own file input. The input is hidden and gets
 * its click through the ref; its change event then hands the chosen files to onFiles.
 */
import { type ReactNode, useRef } from 'react';
import { Button } from '#lib/ui/button.js';

type ChooseFilesButtonProps = {
  accept: string;
  isMultiple?: boolean;
  isBusy?: boolean;
  disabled?: boolean;
  onFiles: (files: File[]) => void;
  children: ReactNode;
};

/** Opens the system's file chooser. */
export function ChooseFilesButton({
  accept,
  isMultiple,
  isBusy,
  disabled,
  onFiles,
  children,
}: ChooseFilesButtonProps) {
  const chooser = useRef<HTMLInputElement>(null);
  return (
    <>
      <input
        ref={chooser}
        hidden
        type="file"
        accept={accept}
        multiple={isMultiple}
        onChange={({ target }) => {
          // Copied into an array before the input is reset below, as the reset empties its
          // selection. Without a file list, onFiles gets an empty array.
          onFiles([...(target.files ?? [])]);
          // The same file can then be chosen again.
          target.value = '';
        }}
      />
      <Button size="small" isBusy={isBusy} disabled={disabled} onClick={() => chooser.current?.click()}>
        {children}
      </Button>
    </>
  );
}
