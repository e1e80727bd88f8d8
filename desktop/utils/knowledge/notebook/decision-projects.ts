import { mapInGroups } from '#base/files/map-in-groups.js';
import type { NotebookPageMeta } from '#shared/notebook/notebook.js';
import { DECISIONS_DOMAIN, readDecisionPage } from '../../agents/decisions/decision-page.js';
import type { NotebookFiles } from './notebook-files.js';

const GROUP_SIZE = 16;

/**
 * Earlier versions have named the project of a decision in its text alone, and without it nobody knows that the page is
 * private. Gives these pages with what their texts say: with an empty name where they belong to no project, so that each is
 * read once.
 */
export async function addDecisionProjects(
  files: NotebookFiles,
  pages: Iterable<NotebookPageMeta>,
): Promise<NotebookPageMeta[]> {
  const unread = [...pages].filter(
    ({ breadcrumb, projectId }) => breadcrumb.domain === DECISIONS_DOMAIN && projectId === undefined,
  );
  const read = await mapInGroups(unread, GROUP_SIZE, async (page) => {
    // One that cannot be read now is looked at again with the next start.
    const content = await files.readText(page.id).catch(() => null);
    if (content === null) return null;
    const { projectId } = await readDecisionPage({ ...page, content });
    return { ...page, projectId: projectId ?? '' };
  });
  return read.filter((page) => page !== null);
}
