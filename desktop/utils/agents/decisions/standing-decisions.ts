import { mapInGroups } from '#base/files/map-in-groups.js';
import { toLine } from '#shared/texts/to-line.js';
import type { NotebookManager, NotebookPageMeta } from '../../knowledge/notebook/notebook-types.js';
import { findCodeOrigin } from '../session-brief/code-folder.js';
import { DECISIONS_DOMAIN, type LoggedDecision, readDecisionPage } from './decision-page.js';

const READ_TOGETHER = 16;

/** Each topic of a project once, where its first decision stood. */
export async function latestOfEachTopic<Item extends LoggedDecision>(
  decisions: readonly Item[],
): Promise<Item[]> {
  return [...new Set((await findStanding(decisions)).values())];
}

/**
 * The pages that a search has found, with the decision that stands now in the place of each one that it has replaced: it may
 * hold none of the words that were looked for.
 */
export async function putStandingDecisions(
  notebookManager: Pick<NotebookManager, 'listPages' | 'getPage'>,
  profileId: string,
  found: readonly NotebookPageMeta[],
): Promise<NotebookPageMeta[]> {
  const topics = new Set(
    found.filter(({ breadcrumb }) => breadcrumb.domain === DECISIONS_DOMAIN).map(readTopic),
  );
  if (topics.size === 0) return [...found];
  const all = await notebookManager.listPages(profileId, DECISIONS_DOMAIN);
  const onTopics = new Map(all.filter((page) => topics.has(readTopic(page))).map((page) => [page.id, page]));
  const decisions = await mapInGroups([...onTopics.keys()], READ_TOGETHER, async (id) => {
    // One page that cannot be read must not hide the others.
    const page = await notebookManager.getPage(profileId, id).catch(() => null);
    return page && readDecisionPage(page);
  });
  const standing = await findStanding(decisions.filter((decision) => decision !== null));
  const places = new Map(
    Array.from(standing, ([{ pageId }, latest]) => [pageId, onTopics.get(latest.pageId)]),
  );
  const told = found.map((page) => places.get(page.id) ?? page);
  return [...new Map(told.map((page) => [page.id, page])).values()];
}

/** For each decision the latest one on its topic in its project. */
async function findStanding<Item extends LoggedDecision>(
  decisions: readonly Item[],
): Promise<Map<Item, Item>> {
  const places = new Map<string, string>();
  // A repository may have been moved since, and is known again once its new place was looked at.
  const newestFirst = decisions.toSorted((a, b) => ((a.timestamp ?? '') < (b.timestamp ?? '') ? 1 : -1));
  for (const { projectId } of newestFirst) {
    if (projectId && !places.has(projectId)) {
      places.set(projectId, (await findCodeOrigin(projectId)).projectId);
    }
  }
  const matterOf = ({ topic, projectId }: Item) =>
    JSON.stringify([toLine(topic ?? '').toLowerCase(), projectId && places.get(projectId)]);
  const latest = new Map<string, Item>();
  for (const decision of decisions) {
    const matter = matterOf(decision);
    const other = latest.get(matter);
    if (!other || (decision.timestamp ?? '') > (other.timestamp ?? '')) latest.set(matter, decision);
  }
  return new Map(decisions.map((decision) => [decision, latest.get(matterOf(decision))!]));
}

/** The log ends its titles with the day. */
function readTopic({ title }: NotebookPageMeta): string {
  return toLine(title)
    .toLowerCase()
    .replace(/^decision: | \(\d{4}-\d\d-\d\d\)$/g, '');
}
