import { ImageActionButtons } from '#lib/images/image-action-buttons.js';
import type { ImageRef } from '#lib/images/image-file.js';

/** The image actions within a node: there while the pointer is over it, a key has reached them or their menu is open. */
export function HoverActions({ image }: { image: ImageRef }) {
  return (
    <ImageActionButtons
      imageRef={image}
      className="shrink-0 opacity-0 focus-within:opacity-100 group-hover/node:opacity-100 has-data-[state=open]:opacity-100"
    />
  );
}
