/*
 * Collects the three kinds of material for an ikigai: approved keystones, timeline observations
 * and notebook excerpts. The first two come through the program's own routes as unknown values and
 * are narrowed step by step to plain texts. The order matters beyond this point, because a
 * citation such as K3 means the third keystone in the list returned here.
 */
import type { DebugLog } from '#base/debug-log.js';
import { isRecord, type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { NotebookManager } from '../../knowledge/notebook/notebook-types.js';
import { gatherNotebookExcerpts, type NotebookExcerpt } from './notebook-excerpts.js';
import { readOwn } from './read-own.js';

/** What an ikigai is drawn from. A model cites an entry by its kind and its place, such as K3. */
export type IkigaiMaterial = {
  keystones: { id: string; content: string; category: string }[];
  timeline: { content: string; type: string; genus: string }[];
  notebook: NotebookExcerpt[];
};

const MAX_KEYSTONES = 60;
const MAX_OBSERVATIONS = 30;

/** What cannot be read counts as nothing known. */
export async function gatherMaterial(services: {
  notebookManager: Pick<NotebookManager, 'searchPages'>;
  activeProfileId: string;
  debugLog: DebugLog;
}): Promise<IkigaiMaterial> {
  const { approved } = recordOf(await readOwn('/api/keystone2/list?scope=global'));
  // The limit is asked for in the request and applied again below, so a longer reply does no harm.
  const { items } = recordOf(await readOwn(`/api/lumora/identity/timeline?limit=${MAX_OBSERVATIONS}`));
  // Superseded keystones are dropped before the cut, so they take up none of the 60 places.
  return {
    keystones: withContent(approved)
      .filter(({ status }) => status !== 'superseded')
      .slice(0, MAX_KEYSTONES)
      .map(({ id, content, category }) => ({
        id: textOf(id),
        content: textOf(content),
        category: textOf(category) || 'identity',
      })),
    timeline: withContent(items)
      .slice(0, MAX_OBSERVATIONS)
      .map(({ content, type, genus }) => ({
        content: textOf(content),
        type: textOf(type),
        genus: textOf(genus),
      })),
    notebook: await gatherNotebookExcerpts(services),
  };
}

/**
 * Anything that is not a list of records with some text in `content` yields fewer entries or none,
 * not an error. Blank entries would otherwise take a number that a model could cite.
 */
function withContent(entries: unknown): JsonRecord[] {
  return listOf(entries)
    .filter(isRecord)
    .filter(({ content }) => textOf(content).trim());
}
