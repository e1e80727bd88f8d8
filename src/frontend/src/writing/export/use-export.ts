import { copyRichText } from '#lib/window/copy-text.js';
import { showToast } from '#lib/window/toast.js';
import { useIsRunning, useWriting } from '../state/use-writing.js';
import { PIECES } from '../state/writing-requests.js';
import { buildClipboardDocument } from './clipboard-document.js';
import { inlineImagesAsDataUrls } from './inline-images.js';
import { saveDocument } from './save-document.js';

export type FileEnding = 'docx' | 'pdf' | 'md';

const COPY_FAILED = 'Copy failed — clipboard permission may be denied. Try selecting the text manually.';

/** The ways in which the open piece leaves the studio. Each tells whether it has succeeded; the screen says why not. */
export function useExport() {
  const writing = useWriting();

  async function copyForDocs(): Promise<boolean> {
    const piece = writing.readPiece();
    if (!piece) return false;
    const { html, plain } = buildClipboardDocument(piece);
    const isCopied = await copyRichText(inlineImagesAsDataUrls(html), plain);
    if (isCopied) showToast('Copied for Google Docs', 2500, 'success');
    writing.state.setState({ error: isCopied ? null : COPY_FAILED });
    return isCopied;
  }

  /** The server makes the file from what is saved. An empty `datePrefix` leaves the name without a date. */
  function download(ending: FileEnding, datePrefix: string, name: string): Promise<boolean> {
    const work = async ({ id }: { id: string }) => {
      if (!(await writing.saveAll())) throw new Error('Failed to save draft before the export');
      const query = datePrefix && `?dateprefix=${datePrefix}`;
      await saveDocument(`${PIECES}/${id}/export.${ending}${query}`, name);
      return null;
    };
    return writing.runStep('export', work, { failure: 'Export failed' });
  }

  return { copyForDocs, download, isExporting: useIsRunning('export') };
}
