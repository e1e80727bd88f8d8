/*
 * Sends a stored bio as a download, either its Markdown draft as it stands or a Word document
 * built from that draft. Both routes check the id, read the bio from the store and name the file
 * after its title.
 */
import { Router } from 'express';
import { buildExportSlug } from '#shared/writing/writing-export.js';
import type { BioStore } from '../../utils/profile/bios/bio-store.js';
import { sendAttachment } from '../../utils/system/http/attachment.js';
import { createSafeFetch } from '../../utils/system/http/safe-fetch.js';
import { createDocumentWriter, DOCX_TYPE } from '../../utils/writing/documents/document-writer.js';
import { createDocxImageLoader } from '../../utils/writing/export-images/image-loader.js';
import { requireBioId } from './bio-records.js';
import type { BioRoutesContext } from './index.js';

/**
 * 'Café & Co.' gives 'café-co', and an empty title gives 'untitled-bio'.
 */
const slugOf = (title: string) => buildExportSlug(title, 'untitled-bio');

export function createBioExportRoutes({ resolveInternalImage }: BioRoutesContext, bios: BioStore) {
  const writer = createDocumentWriter(
    createDocxImageLoader({ safeFetch: createSafeFetch(), resolveInternalImage }),
  );
  const router = Router();

  router.get('/bio/:id/export.md', async (req, res) => {
    const { title, draft } = await bios.readBio(requireBioId(req.params.id));
    sendAttachment(res, `${slugOf(title)}.md`, 'text/markdown; charset=utf-8', draft);
  });

  router.get('/bio/:id/export.docx', async (req, res) => {
    const { title, draft } = await bios.readBio(requireBioId(req.params.id));
    // An empty title is handed to the writer as 'Bio', while the file name falls back to
    // 'untitled-bio'.
    const document = await writer.writeWord(title || 'Bio', draft, req.query.webPictures);
    sendAttachment(res, `${slugOf(title)}.docx`, DOCX_TYPE, document);
  });

  return router;
}
