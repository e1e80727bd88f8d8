/*
 * Shows a picture as a button that opens it in full size, and puts a line of text in its place
 * once it fails to load. Thumbnail and viewer share one address, made of the source and the
 * picture's name.
 */
import { useState } from 'react';
import { ImageViewer } from '#lib/images/image-viewer.js';
import { withPageKey } from '#lib/server/page-key.js';
import { nameMissingPicture, namePicture } from '#lib/words/readable-memory.js';
import type { ImportedPicture as Picture } from '#shared/imports/imported-picture.js';

/** A picture of an imported conversation, as large as it is and no larger than the text around it. */
export function ImportedPicture({ source, picture }: { source: string; picture: Picture }) {
  const { name, width, height } = picture;
  // Nothing sets this back, so another picture needs a component of its own, which the file viewer
  // ensures by using the name as key.
  const [isMissing, setIsMissing] = useState(false);
  const [isOpen, setIsOpen] = useState(false);
  const size = namePicture(width, height);
  // This return has to stay below the hooks, which must run in the same order on each render.
  if (isMissing) return <p className="text-ink-faint text-sm">{nameMissingPicture(width, height)}</p>;
  const src = withPageKey(`/api/converter/picture?${new URLSearchParams({ source, name })}`);
  return (
    <>
      <button type="button" title="Click to view full size" onClick={() => setIsOpen(true)}>
        <img
          src={src}
          alt={size}
          loading="lazy"
          onError={() => setIsMissing(true)}
          className="my-1 max-h-80 max-w-full rounded-md"
        />
      </button>
      {isOpen && <ImageViewer src={src} alt={size} onClose={() => setIsOpen(false)} />}
    </>
  );
}
