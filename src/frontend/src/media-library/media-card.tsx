import { useState } from 'react';
import { ImageActionButtons } from '#lib/images/image-action-buttons.js';
import { classNames } from '#lib/ui/class-names.js';
import { TintedBadge } from '#lib/ui/tinted-badge.js';
import { formatBytes } from '#lib/words/format-bytes.js';
import { formatDay } from '#lib/words/format-times.js';
import type { MediaLibraryImage } from '#shared/projects/media-library.js';
import { mediaImageUrl, refToImage } from './media-image.js';
import { describeMediaType } from './media-types.js';

/** Until its own is known. */
const USUAL_SHAPE = 1.4;
const WIDEST = 2.6;
const NARROWEST = 0.6;
/** What has fewer pixels would only be a blur over all of the card. */
const FILLS_CARD_PX = 200;
/**
 * Few larger files have so few pixels. Among the first cards they load at once: each row of them shrinks when it is
 * there, and only then would the next one come into sight and begin to load.
 */
const SMALL_FILE_BYTES = 32 * 1024;
/** Its card takes no more of a row than it needs. */
const SMALL_CARD = {
  flexBasis: 'calc(var(--row-height) * 0.4)',
  aspectRatio: 1,
  alignSelf: 'stretch',
};

type Look = { shape: number; isSmall: boolean };

/** Of pictures that this window has shown before, by their address: nothing moves when the user comes back. */
const knownLooks = new Map<string, Look>();

type MediaCardProps = {
  image: MediaLibraryImage;
  /** The image is one of those that the screen opens with. */
  isAmongFirst: boolean;
  onOpen: (image: MediaLibraryImage) => void;
};

export function MediaCard({ image, isAmongFirst, onOpen }: MediaCardProps) {
  const source = mediaImageUrl(image, true);
  const [{ shape, isSmall }, setLook] = useState(
    () => knownLooks.get(source) ?? { shape: USUAL_SHAPE, isSmall: false },
  );
  const { fileName, projectName, type, size, mtime } = image;
  const { label, color } = describeMediaType(type);
  return (
    <li
      style={
        isSmall
          ? SMALL_CARD
          : // All grow by the same measure, so that a row stays even and no picture is cut.
            { flexBasis: `calc(var(--row-height) * ${shape})`, flexGrow: shape, aspectRatio: shape }
      }
      className="group/card relative overflow-hidden rounded-lg bg-panel"
    >
      <button
        type="button"
        title="Click to view full size"
        onClick={() => onOpen(image)}
        className="-outline-offset-2 block size-full"
      >
        <img
          src={source}
          alt={fileName}
          loading={isAmongFirst && size < SMALL_FILE_BYTES ? 'eager' : 'lazy'}
          onLoad={({ currentTarget: { naturalWidth, naturalHeight } }) => {
            if (naturalHeight === 0) return;
            const look = {
              shape: Math.min(WIDEST, Math.max(NARROWEST, naturalWidth / naturalHeight)),
              isSmall: Math.max(naturalWidth, naturalHeight) < FILLS_CARD_PX,
            };
            knownLooks.set(source, look);
            setLook(look);
          }}
          className={classNames('size-full', isSmall ? 'object-scale-down' : 'object-cover')}
        />
      </button>
      <ImageActionButtons
        imageRef={refToImage(image)}
        className="absolute top-2 right-2 rounded-md bg-ground/80 opacity-0 focus-within:opacity-100 group-hover/card:opacity-100 has-data-[state=open]:opacity-100"
      />
      {/* The picture under it is still the button. */}
      <div className="pointer-events-none absolute inset-x-0 bottom-0 flex flex-col gap-1 bg-ground/85 px-3 py-2 opacity-0 group-focus-within/card:opacity-100 group-hover/card:opacity-100">
        <p className="truncate text-sm">{fileName}</p>
        <p className="flex items-center gap-2 text-ink-soft text-xs">
          <TintedBadge color={color}>
            <span className="uppercase">{label}</span>
          </TintedBadge>
          <span className="min-w-0 flex-1 truncate">{projectName}</span>
          {mtime > 0 && <span className="shrink-0">{formatDay(mtime)}</span>}
          {size > 0 && <span className="tabular-nums">{formatBytes(size, 1, 'B')}</span>}
        </p>
      </div>
    </li>
  );
}
