import { Router } from 'express';
import { buildExportSlug } from '../../../src/shared/writing-export.js';
import { toWordBlocks } from '../../utils/profile/bios/bio-blocks.js';
import type { BioStore } from '../../utils/profile/bios/bio-store.js';
import { sendAttachment } from '../../utils/system/http/attachment.js';
import { DOCX_TYPE, writeDocx } from '../../utils/writing/docx-export/write-docx.js';
import { requireBioId } from './bio-records.js';

const slugOf = (title: string) => buildExportSlug(title, 'untitled-bio');

export function createBioExportRoutes(bios: BioStore) {
  const router = Router();

  router.get('/bio/:id/export.md', async (req, res) => {
    const { title, draft } = await bios.readBio(requireBioId(req.params.id));
    sendAttachment(res, `${slugOf(title)}.md`, 'text/markdown; charset=utf-8', draft);
  });

  router.get('/bio/:id/export.docx', async (req, res) => {
    const { title, draft } = await bios.readBio(requireBioId(req.params.id));
    const document = await writeDocx(title || 'Bio', toWordBlocks(draft));
    sendAttachment(res, `${slugOf(title)}.docx`, DOCX_TYPE, document);
  });

  return router;
}
