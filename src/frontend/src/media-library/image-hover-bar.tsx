/*
 * Floats a toolbar beside the image under the pointer in a rich text editor, to swap, copy, save,
 * reveal or remove it. `useHoveredImage` supplies the image and the place, and entering or leaving
 * the bar calls its `hold` and `letGo`. Swapping and removing change the document through the
 * editor, and are offered only while it is editable. The other actions work on the workspace file
 * that the image's address names, and wait for a new image to be stored first.
 */
import type { Editor } from '@tiptap/core';
import { Check, Copy, Download, FolderOpen, RefreshCw, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { copyImage, revealImage, saveImage } from '#lib/images/image-actions.js';
import { canUseImageActions, hasDesktopImageActions } from '#lib/images/image-file.js';
import { type ImageAction, useImageAction } from '#lib/images/use-image-action.js';
import { parseWorkspaceImageUrl } from '#lib/images/workspace-image.js';
import { IconButton } from '#lib/ui/button.js';
import { findPreview } from '#lib/ui/rich-text/new-images.js';
import { findImageAddress, removeImage, replaceImage } from './editor-images.js';
import { mediaImageAddress } from './media-image.js';
import { MediaLibraryPicker } from './media-library-picker.js';
import { useHoveredImage } from './use-hovered-image.js';

/** What can be done with the image under the pointer, in a rich text. */
export function ImageHoverBar({ editor }: { editor: Editor | null }) {
  const { image, place, hold, letGo, hide } = useHoveredImage(editor);
  // The image to be replaced, kept apart from the hovered one: the pointer moves on to the picker,
  // and the hover may change or end before a choice is made. It also decides whether the picker is
  // open.
  const [swapped, setSwapped] = useState<HTMLImageElement | null>(null);
  const { isRunning, isCopied, run } = useImageAction();
  // Has to come after the hooks, which React needs to run in the same order on each render, with
  // or without an editor.
  if (!editor) return null;

  // The address from the document, since the element's own `src` may be a preview. `file` is
  // derived from it, and without a `file` the copy, save and reveal buttons are left out.
  const address = image && findImageAddress(editor, image);
  const file = address && parseWorkspaceImageUrl(address);
  // Builds the props that are spread into a button. Each is disabled by its own name only, so
  // saving does not lock copying.
  const action = (name: ImageAction, perform: () => Promise<unknown>) => ({
    disabled: isRunning(name),
    onClick: () =>
      void run(name, async () => {
        // A new image may still be on its way to the file.
        await findPreview(address!)?.stored;
        // Not reached if storing the image fails; `run` gets that error instead. For an image
        // without a preview there is nothing to wait for.
        await perform();
      }),
  });
  return (
    <>
      {image && place && (
        <div
          role="toolbar"
          aria-label="Image"
          onPointerEnter={hold}
          onPointerLeave={letGo}
          // The text keeps its selection.
          onMouseDown={(event) => event.preventDefault()}
          style={place}
          className="fixed z-20 flex -translate-x-full gap-0.5 rounded-md border border-line-strong bg-raised p-0.5 shadow-float"
        >
          {editor.isEditable && (
            <IconButton
              size="small"
              label="Swap image — replace with one from the Media Library"
              onClick={() => {
                // Called before the picker opens, as on entering the bar.
                hold();
                setSwapped(image);
              }}
            >
              <RefreshCw />
            </IconButton>
          )}
          {file && hasDesktopImageActions() && (
            <>
              <IconButton
                size="small"
                label="Copy image to clipboard"
                {...action('copy', () => copyImage(file))}
              >
                {isCopied ? <Check className="text-good" /> : <Copy />}
              </IconButton>
              <IconButton size="small" label="Save image as…" {...action('export', () => saveImage(file))}>
                <Download />
              </IconButton>
              {canUseImageActions(file) && (
                <IconButton
                  size="small"
                  label="Show in folder"
                  {...action('reveal', () => revealImage(file))}
                >
                  <FolderOpen />
                </IconButton>
              )}
            </>
          )}
          {editor.isEditable && (
            <IconButton
              size="small"
              label="Remove image"
              className="hover:text-bad"
              onClick={() => {
                // Goes before `hide`, while the element is still in the text: its position is
                // looked up from the DOM, and an image that has already left the text is passed
                // over.
                removeImage(editor, image);
                hide();
              }}
            >
              <Trash2 />
            </IconButton>
          )}
        </div>
      )}
      <MediaLibraryPicker
        open={swapped !== null}
        onClose={() => setSwapped(null)}
        onSelect={(chosen) => {
          // `swapped` is set here, as the picker is open only then. The text gets the plain
          // address, without the page key and version that `mediaImageUrl` adds for the screen. If
          // the image was deleted while the picker was open, nothing is replaced.
          replaceImage(editor, swapped!, mediaImageAddress(chosen));
          setSwapped(null);
          hide();
        }}
      />
    </>
  );
}
