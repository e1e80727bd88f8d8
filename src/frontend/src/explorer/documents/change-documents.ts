import { sendJson } from '#lib/server/api.js';
import { reloadAnswers } from '#lib/server/use-answer.js';
import { attempt } from '#lib/server/use-attempts.js';
import { offerUndo } from '#lib/window/offer-undo.js';
import type { IngestedDocumentEntry } from '#shared/imports/ingested-documents.js';
import { nameDocument } from './describe-document.js';

export const DOCUMENTS_PATH = '/api/list-ingested-documents';

const pathOf = ({ id }: IngestedDocumentEntry) => `/api/ingested-documents/${encodeURIComponent(id)}`;
const reload = () => reloadAnswers(DOCUMENTS_PATH);

export async function renameDocument(document: IngestedDocumentEntry, title: string): Promise<void> {
  await sendJson('PATCH', pathOf(document), { title });
  await reload();
}

export async function deleteDocument(document: IngestedDocumentEntry): Promise<void> {
  await attempt('The document was not deleted', async () => {
    await sendJson('DELETE', pathOf(document));
    await reload();
    const restore = () => sendJson('POST', `${pathOf(document)}/restore`).then(reload);
    offerUndo(`“${nameDocument(document)}” is deleted.`, restore, {
      failure: 'The document could not be brought back',
    });
  });
}
