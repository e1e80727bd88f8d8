import { isOutside, readAudienceFilter } from '#store/privacy/audience.js';
import { COLLABORATION_DOMAIN } from '../../agents/collaboration/collaboration.js';
import { leaveOutPrivate, WORKING_PROFILE_TITLE } from '../../agents/collaboration/working-profile-page.js';
import type { NotebookFiles } from './notebook-files.js';
import type { NotebookIndex } from './notebook-index.js';

/** The field of the working profile that tells of single projects. */
const OBSERVATIONS = 'observations';

type Sources = { files: Pick<NotebookFiles, 'memoryRoot' | 'readText'>; index: Pick<NotebookIndex, 'read'> };

/**
 * Reads the texts of pages as whoever asks may know them. The working profile is one page for all projects, of which the user
 * may have made some private since.
 */
export function createToldTexts({ files, index }: Sources): NotebookFiles['readText'] {
  return async (pageId) => {
    const text = await files.readText(pageId);
    // To look whose page it is takes longer than to read it, and a search reads hundreds.
    if (!isOutside() || !text.includes(OBSERVATIONS)) return text;
    const isTold = await readAudienceFilter(files.memoryRoot);
    const page = (await index.read()).pages.get(pageId);
    const isWorkingProfile =
      page?.breadcrumb.domain === COLLABORATION_DOMAIN && page.title.startsWith(WORKING_PROFILE_TITLE);
    return isWorkingProfile && isTold ? leaveOutPrivate(text, isTold) : text;
  };
}
