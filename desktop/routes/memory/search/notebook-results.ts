import { shortenText } from '../../../../src/shared/cut-text.js';
import type { NotebookPage } from '../../../utils/knowledge/notebook/notebook-types.js';
import { withoutTags } from '../../../utils/knowledge/notebook/without-tags.js';
import type { MemoryRoutesContext } from '../memory-routes-context.js';

const MAX_PREVIEW_LENGTH = 500;

type NotebookQuery = { profileId: string; text: string; maxCount: number };

/** Finds pages of a profile's notebook, in the form of memories. */
export function createNotebookFinder({ notebookManager }: Pick<MemoryRoutesContext, 'notebookManager'>) {
  return async function findNotebookPages({ profileId, text, maxCount }: NotebookQuery) {
    // The notebook itself refuses what is neither id nor name of a profile.
    if (!notebookManager || maxCount < 1 || !profileId) return [];
    const pages = await notebookManager.searchPages(profileId, text, { limit: maxCount });
    return pages.slice(0, maxCount).map((page) => toResult(page, profileId));
  };
}

function toResult({ id, title, breadcrumb, content, updatedAt }: NotebookPage, profileId: string) {
  const { identity, domain, subdomain } = breadcrumb;
  const path = [identity, domain, ...(subdomain ? [subdomain] : [])].join(' → ');
  return {
    id: `notebook_${id}`,
    type: 'notebook_page',
    content: `[Notebook Page: ${title}]\nBreadcrumb: ${path}\n\n${previewOf(content)}`,
    timestamp: updatedAt,
    tags: ['notebook', `domain:${domain}`, ...(subdomain ? [`subdomain:${subdomain}`] : [])],
    data: {
      notebookPageId: id,
      notebookBreadcrumb: breadcrumb,
      notebookTitle: title,
      notebookProfileId: profileId,
      notebookContent: content,
    },
  };
}

function previewOf(html: string): string {
  return shortenText(withoutTags(html).replace(/\s+/g, ' ').trim(), MAX_PREVIEW_LENGTH, '...');
}
