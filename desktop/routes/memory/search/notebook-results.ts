import { mapInGroups } from '#base/files/map-in-groups.js';
import { cutSnippet } from '../../../memory/recall/snippet.js';
import {
  DECISIONS_DOMAIN,
  describeAuthor,
  readDecisionPage,
} from '../../../utils/agents/decisions/decision-page.js';
import { putStandingDecisions } from '../../../utils/agents/decisions/standing-decisions.js';
import type { NotebookPage } from '../../../utils/knowledge/notebook/notebook-types.js';
import { toToldLine } from '../../../utils/knowledge/notebook/plain-line.js';
import type { MemoryRoutesContext } from '../memory-routes-context.js';

type NotebookQuery = { profileId: string; text: string; maxCount: number; isForModels?: boolean };

/** So many are read at a time. Between them, other requests are served. */
const GROUP_SIZE = 10;

/** Finds pages of a profile's notebook by the words of a text, in the form of memories. */
export function createNotebookFinder({ notebookManager }: Pick<MemoryRoutesContext, 'notebookManager'>) {
  async function findNotebookPages({ profileId, text, maxCount, isForModels }: NotebookQuery) {
    // The notebook itself refuses what is neither id nor name of a profile.
    if (!notebookManager || maxCount < 1 || !profileId) return [];
    const found = (await notebookManager.findPages(profileId, text)).slice(0, maxCount);
    // A model would take a decision that was replaced for the one that stands.
    const told = isForModels ? await putStandingDecisions(notebookManager, profileId, found) : found;
    const pages = await mapInGroups(told, GROUP_SIZE, ({ id }) => readNotebookPage(profileId, id, text));
    return pages.filter((page) => page !== null);
  }

  /** Null for a page that cannot be read: it costs only itself. */
  async function readNotebookPage(profileId: string, pageId: string, text: string) {
    const page = await notebookManager?.getPage(profileId, pageId).catch(() => null);
    return page ? toResult(page, profileId, await readPage(page, text)) : null;
  }

  return { findNotebookPages, readNotebookPage };
}

/** What a page tells its reader: above a decision, the log has written what only the log needs. */
async function readPage(page: NotebookPage, question: string): Promise<string> {
  if (page.breadcrumb.domain === DECISIONS_DOMAIN) {
    const decision = await readDecisionPage(page);
    const { choice, rationale } = decision;
    if (choice) {
      const snippet = cutSnippet([choice, rationale].filter(Boolean).join('\n\n'), question);
      return [describeAuthor(decision), snippet].filter(Boolean).join(': ');
    }
  }
  return cutSnippet(toToldLine(page.content), question);
}

function toResult(
  { id, title, breadcrumb, content, updatedAt }: NotebookPage,
  profileId: string,
  snippet: string,
) {
  const { identity, domain, subdomain } = breadcrumb;
  const path = [identity, domain, ...(subdomain ? [subdomain] : [])].join(' → ');
  return {
    id: nameNotebookPage(id),
    type: 'notebook_page',
    content: `[Notebook Page: ${title}]\nBreadcrumb: ${path}\n\n${snippet}`,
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

/** The id of a page among memories. */
export function nameNotebookPage(pageId: string): string {
  return `notebook_${pageId}`;
}
