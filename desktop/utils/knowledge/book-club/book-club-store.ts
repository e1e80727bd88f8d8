/**
 * The archive of what the user reads with the assistant. The phone companion writes it, and everything goes through here.
 * Each operation takes the profile's folder first. An error without a system `code` refuses an entry for good; any other
 * may pass when it is sent again.
 */
export {
  appendDiscussionMessages,
  listDiscussions,
  readDiscussion,
} from './book-discussions.js';
export { bookclubRoot, bookDir, DIR_NAME, MAX_ID_LEN, sanitizeId } from './book-folder.js';
export { createBookGlances } from './book-glances.js';
export {
  clearTombstone,
  getBook,
  hydrateBookDefaults,
  isTombstoned,
  readIndex,
  stubCreateBook,
  tombstoneBook,
  upsertBook,
} from './book-index.js';
export { appendPageLine, listPages, type PageScan, scanPages } from './book-pages.js';
export {
  type BookclubBootstrapPayload,
  type BookclubDownIndex,
  type BookExportDossier,
  buildBootstrapPayload,
  buildDownIndex,
  buildExport,
} from './book-summaries.js';
export { hasPageImage, imageSeqs, pageImagePath, savePageImage } from './page-images.js';
export { applyWorldModel, readWorldModel } from './world-model.js';
