import { CircleCheck } from 'lucide-react';
import { withPageKey } from '#lib/server/page-key.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { NodeNotice } from '../../kit/node-notice.js';

/** As the tool told them, so any of them may be missing or odd. */
type ToolResultImageProps = {
  filePath: string;
  projectId?: unknown;
  fileName?: unknown;
  dimensions?: unknown;
  fileSize?: unknown;
  model?: unknown;
  notice?: unknown;
};

export function ToolResultImage({
  filePath,
  projectId,
  fileName,
  dimensions,
  fileSize,
  model,
  notice,
}: ToolResultImageProps) {
  const { width, height } = recordOf(dimensions);
  const facts = [
    width && height ? `${width}x${height}` : '',
    typeof fileSize === 'number' ? `${Math.round(fileSize / 1024)}KB` : '',
    textOf(model),
  ];
  // A file that is written again keeps its path, and the browser would show the old one.
  const query = new URLSearchParams({ filePath, projectId: textOf(projectId), v: String(Date.now()) });
  return (
    <figure>
      <figcaption className="mb-1.5 flex items-center gap-1.5 font-medium text-good">
        <CircleCheck aria-hidden className="size-4" />
        Image Generated
      </figcaption>
      {/* Above the picture, since a node cuts off what is below a high one. */}
      <NodeNotice text={textOf(notice)} />
      <div className="rounded-md bg-ground p-1.5">
        <img
          src={withPageKey(`/api/fs/raw?${query}`)}
          alt={textOf(fileName) || 'Generated image'}
          draggable={false}
          className="mx-auto max-h-75 max-w-full object-contain"
        />
      </div>
      {Boolean(dimensions || model) && (
        <p className="mt-1 text-ink-faint text-xs">{facts.filter(Boolean).join(' · ')}</p>
      )}
    </figure>
  );
}
