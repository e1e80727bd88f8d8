/*
 * Turns one uploaded document into timeline proposals. The upload is parsed into memory first,
 * then the errand runs `extract`, which refuses a missing, unreadable or nearly empty file before
 * any proposals are sought. What the proposal step returns goes back to the caller together with
 * the text length and the file name.
 */
import { type Request, Router } from 'express';
import multer, { memoryStorage } from 'multer';
import type { DocumentExtraction } from '#shared/profile/timeline.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';
import type { ErrandRun } from '../../utils/jobs/errands/errands.js';
import { extractTextFromBuffer } from '../../utils/knowledge/timeline/documents/document-chunks.js';
import {
  createDocumentEvents,
  type DocumentEventsServices,
} from '../../utils/knowledge/timeline/documents/document-events.js';
import type { Proposals } from '../../utils/knowledge/timeline/proposals.js';
import type { Timeline } from '../../utils/knowledge/timeline/timeline.js';
import { Refusal } from '../../utils/system/http/refusal.js';

/**
 * This comes to 26,214,400 bytes. Uploads are held in memory, so it also bounds how much one file
 * can take up there.
 */
const MAX_BYTES = 25 * 2 ** 20;
const MIN_TEXT_LENGTH = 40;

const docUpload = multer({
  storage: memoryStorage(),
  limits: { fileSize: MAX_BYTES },
  // Without it the file names that browsers send arrive garbled.
  defParamCharset: 'utf8',
});

export function createDocumentRoutes(
  services: DocumentEventsServices & Pick<RouteContext, 'errands' | 'recordChange'>,
  timeline: Timeline,
  proposals: Proposals,
) {
  const proposeFromDocument = createDocumentEvents(services, timeline, proposals);
  const router = Router();

  router.post(
    '/timeline/extract-from-document',
    docUpload.single('file'),
    services.errands.route('timeline-document', extract, { endsWithPart: true, forCallerAlone: true }),
  );

  async function extract({ file }: Request, { signal, report }: ErrandRun): Promise<DocumentExtraction> {
    if (!file) throw new Refusal(400, 'No file uploaded');
    // An empty name would leave the progress report and the change log with nothing to show.
    const filename = file.originalname || 'document';
    report(filename);
    const text = await extractTextFromBuffer(file.buffer, filename).catch((error: unknown) => {
      throw new Refusal(415, `Text extraction failed: ${errorMessage(error)}`);
    });
    // Counts the characters of the extracted text, not the bytes of the file: 39 are refused, 40
    // go through.
    if (text.length < MIN_TEXT_LENGTH) {
      throw new Refusal(415, 'Document appears to be empty or unreadable');
    }
    // A function is passed instead of the present value, so that a stop during the work is
    // noticed, too.
    const result = await proposeFromDocument(text, filename, () => signal.aborted);
    const { proposalCount } = result;
    // A document that yielded nothing is still answered normally, but leaves no entry among the
    // changes.
    if (proposalCount > 0) {
      const detail = `Document extraction from "${filename}": ${proposalCount} proposals`;
      services.recordChange('timeline', detail);
    }
    return { ...result, totalChars: text.length, filename };
  }

  return router;
}
