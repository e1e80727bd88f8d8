/*
 * Opens a dialog over the whole window that fetches one piece by its slug and shows it either
 * running in a sandboxed preview or as source text. The piece comes with two versions of its page:
 * `html` goes to the preview, `storedHtml` to the source view and the download. Until the piece is
 * there, the buttons for both are disabled and the body shows loading or the error. Closing is
 * left to the parent through `onClose`.
 */
import { X } from 'lucide-react';
import { Dialog } from 'radix-ui';
import { type SyntheticEvent, useState } from 'react';
import { downloadFile } from '#lib/files/download-file.js';
import { useAnswer } from '#lib/server/use-answer.js';
import { Button, IconButton } from '#lib/ui/button.js';
import { ErrorState, LoadingState } from '#lib/ui/states.js';
import type { GlimmerworkPiece } from '#shared/graph/glimmerwork.js';
import { SandboxedHtmlPreview } from '../../preview/sandboxed-html-preview.js';

type GlimmerworkPieceViewerProps = {
  slug: string;
  /**
   * Without a title the heading says "Untitled", while the labels of preview and source fall back
   * to "Glimmerwork".
   */
  title?: string;
  statement: string;
  /**
   * Artist and statement may be empty. The line below the title joins only what is there, so an
   * artist "A local model" without a statement gives "by A local model" and no dash.
   */
  artist: string;
  onClose: () => void;
};

/** The whole window for one piece of art, which runs shut off from everything else. */
export function GlimmerworkPieceViewer({
  slug,
  title,
  statement,
  artist,
  onClose,
}: GlimmerworkPieceViewerProps) {
  // The failure text is filled with the status of the answer, so a missing piece reads "HTTP 404".
  // The slug is encoded because it becomes one segment of the path.
  const { data: piece, error } = useAnswer<GlimmerworkPiece>(
    `/api/glimmerwork/piece/${encodeURIComponent(slug)}`,
    { failure: 'HTTP {status}' },
  );
  // Preview and source replace each other, so the preview is unmounted while the source is read
  // and the piece starts anew afterwards.
  const [showsSource, setShowsSource] = useState(false);
  const name = title || 'Glimmerwork';

  function download(html: string): void {
    // Within the application the piece loads libraries from it, which are not there anywhere else.
    const file = new Blob([html], { type: 'text/html;charset=utf-8' });
    // A slug `tide-1f2e` is saved as `tide-1f2e.html`; an empty slug gives
    // `glimmerwork-piece.html`.
    downloadFile(file, `${slug || 'glimmerwork-piece'}.html`);
  }

  // The dialog is open for as long as it is mounted. Escape and other ways of dismissing it arrive
  // as `isOpen` false and call `onClose`, upon which the parent has to remove the viewer.
  return (
    <Dialog.Root open onOpenChange={(isOpen) => !isOpen && onClose()}>
      <Dialog.Portal>
        <Dialog.Overlay className="fixed inset-0 z-50 bg-black/85" />
        <Dialog.Content
          aria-describedby={undefined}
          onPointerDown={stop}
          onClick={stop}
          onKeyDown={stop}
          className="fixed inset-6 top-10 z-50 flex animate-appear flex-col overflow-hidden rounded-lg border border-line-strong bg-panel shadow-float"
        >
          <header className="flex shrink-0 items-center gap-2 border-line border-b px-4 py-2.5">
            <div className="min-w-0 flex-1">
              <Dialog.Title className="truncate font-semibold">{title || 'Untitled'}</Dialog.Title>
              <p title={statement} className="truncate text-ink-faint text-sm">
                {[artist && `by ${artist}`, statement].filter(Boolean).join(' — ')}
              </p>
            </div>
            <Button disabled={!piece} onClick={() => setShowsSource(!showsSource)}>
              {showsSource ? 'View piece' : 'View source'}
            </Button>
            <Button disabled={!piece} onClick={() => piece && download(piece.storedHtml)}>
              Download source
            </Button>
            <IconButton label="Close (Esc)" onClick={onClose}>
              <X />
            </IconButton>
          </header>
          {!piece ? (
            error ? (
              <ErrorState message={error} />
            ) : (
              <LoadingState />
            )
          ) : showsSource ? (
            <pre
              role="document"
              // biome-ignore lint/a11y/noNoninteractiveTabindex: else the keyboard could not scroll it
              tabIndex={0}
              aria-label={`${name} HTML source`}
              className="min-h-0 flex-1 select-text overflow-y-auto whitespace-pre-wrap break-words bg-ground p-4 font-mono text-xs [font-variant-ligatures:none]"
            >
              {piece.storedHtml}
            </pre>
          ) : (
            <SandboxedHtmlPreview
              html={piece.html}
              nodeId={`gw:${slug}`}
              title={`${name} piece`}
              assetOrigin={location.origin}
              className="min-h-0 w-full flex-1 bg-white"
            />
          )}
        </Dialog.Content>
      </Dialog.Portal>
    </Dialog.Root>
  );
}

/** The viewer belongs to a node, but what happens in it is not for the canvas. */
function stop(event: SyntheticEvent): void {
  // React passes events up the component tree even out of a portal. Without this, a click or a key
  // pressed in the dialog would also reach the handlers of the node and the canvas around it.
  event.stopPropagation();
}
