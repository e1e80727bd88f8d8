/*
 * Brings files, ingested documents, web pages and plain text into the open piece, and takes
 * sources out again. The first three run as steps of the writing: the work gets the piece, asks
 * for the content and ends in `addSource`. The step names 'addFile' and 'addSource' are also what
 * the busy flags look up, so a name must change in both places. Text is at hand already and is
 * added without a step.
 */
import { tellDeleted } from '#lib/window/offer-undo.js';
import type { IngestedDocumentEntry } from '#shared/imports/ingested-documents.js';
import type { SourceItem } from '#shared/writing/writing.js';
import type { FileSource, IngestedSource } from '#shared/writing/writing-sources.js';
import { useIsRunning, useWriting } from '../state/use-writing.js';
import { askWriting } from '../state/writing-requests.js';
import { createReadSource, createTextSource, readPageSource } from './new-source.js';
import { uploadFile } from './upload-file.js';

/** The ways in which sources come to the open piece. Each tells whether it has succeeded; the screen says why not. */
export function useSources() {
  const writing = useWriting();

  function addFile(file: File): Promise<boolean> {
    // The id is fixed when the work begins and used again after the upload, so the source goes to
    // that piece even if another one is opened meanwhile.
    const work = async ({ id }: { id: string }) => {
      const answer = await uploadFile<FileSource>('/api/content/sources/from-file', file, 'Parse failed');
      await writing.addSource(id, createReadSource({ ...answer, label: answer.title || file.name }));
      return null;
    };
    return writing.runStep('addFile', work, { failure: 'File parse failed' });
  }

  function addDocument(document: IngestedDocumentEntry): Promise<boolean> {
    const work = async ({ id }: { id: string }) => {
      const body = { documentId: document.id };
      const { source, meta } = await askWriting<IngestedSource>('/api/content/sources/from-ingested', {
        failure: 'Failed to load document',
        body,
      });
      // An answer with empty content also fails the step, instead of adding a source that says
      // nothing.
      if (!source?.content) throw new Error('Loaded document had no usable content');
      const label = source.label || document.title || 'Ingested document';
      // `label` and `content` stand after `meta` so that they win over fields of the same name in
      // it.
      await writing.addSource(id, createReadSource({ ...meta, label, content: source.content }));
      return null;
    };
    return writing.runStep('addSource', work, { failure: 'Failed to load ingested document' });
  }

  function addPage(url: string, label: string): Promise<boolean> {
    const work = async ({ id }: { id: string }) => {
      await writing.addSource(id, await readPageSource(url, label, { label: url }));
      return null;
    };
    return writing.runStep('addSource', work, { failure: 'Fetch failed' });
  }

  async function addText(label: string, content: string): Promise<void> {
    const piece = writing.readPiece();
    if (piece) await writing.addSource(piece.id, createTextSource(label, content));
  }

  async function remove(source: SourceItem): Promise<void> {
    const piece = writing.readPiece();
    if (!piece) return;
    // Filters the list as it is now, not as it was when the row was drawn, so sources added since
    // then stay.
    const isRemoved = await writing.savePiece({
      sources: piece.sources.filter(({ id }) => id !== source.id),
    });
    // Offered only once the removal is saved. The undo keeps the id of this piece and the whole
    // source, so it does not depend on which piece is open by then.
    if (isRemoved) tellDeleted(source.label, () => writing.addSource(piece.id, source));
  }

  return {
    addFile,
    addDocument,
    addPage,
    addText,
    remove,
    isUploading: useIsRunning('addFile'),
    isAdding: useIsRunning('addSource'),
  };
}
