import { filterInSlices } from '#base/processes/work-slices.js';
import type { RouteContext } from '#desktop/server/route-context.js';
import { cutText } from '#shared/texts/cut-text.js';
import { createPhraseFilter } from '#shared/texts/folded-pattern.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { keepMarks } from '#store/privacy/told-passages.js';
import { newestFirst, type StoredEntry } from '#store/records/memory-entry.js';
import { isStoreOpen } from '../../../../memory/open-memory-store.js';
import { describeParameters, number, text } from '../../../tools/catalogue/parameters.js';
import { readCount, requireText } from '../tool-arguments.js';
import { ToolError } from '../tool-error.js';
import type { ToolFamily } from '../tool-types.js';

const PREVIEW_LENGTH = 300;

/** The assistant reads the summaries that the system has written of conversations. */
export function createMemoTools({ memoryManager }: Pick<RouteContext, 'memoryManager'>): ToolFamily {
  async function readMemos(): Promise<StoredEntry[]> {
    if (!isStoreOpen(memoryManager)) throw new ToolError('Memory manager unavailable.');
    const isMemo = (entry: StoredEntry) => entry.type === 'memo';
    return filterInSlices(await memoryManager.getMemories(), isMemo, { pauseMs: 0 });
  }

  async function listMemos(args: JsonRecord) {
    const isIn = createPhraseFilter(String(args.q || ''));
    const projectId = String(args.projectId || '');
    const limit = readCount(args, 'limit', { fallback: 50, max: 200 });
    const found = (await readMemos()).filter(
      ({ tags, content }) => (!projectId || tags?.includes(`project:${projectId}`)) && isIn(content),
    );
    const memos = newestFirst(found)
      .slice(0, limit)
      .map((memo) => {
        const { id, timestamp, content, tags = [] } = memo;
        return keepMarks({ id, timestamp, preview: cutText(content, PREVIEW_LENGTH), tags }, memo);
      });
    return { memos, total: found.length, returned: memos.length };
  }

  async function readMemo(args: JsonRecord) {
    const id = requireText(args, 'id');
    const memo = (await readMemos()).find((each) => each.id === id);
    if (!memo) throw new ToolError(`Memo not found: ${id}`);
    const { timestamp, content, tags = [] } = memo;
    return keepMarks({ id, timestamp, content, tags }, memo);
  }

  return {
    view: 'memos',
    place: 'the Memos view',
    tools: [
      {
        name: 'list_memos',
        description:
          'Lists memos, the summaries that the system has written, newest first, each with its beginning. Find a memo here, then read it with `read_memo` before you speak of it.',
        parameters: describeParameters({
          q: text('Only memos that hold this text; capitals do not matter'),
          projectId: text('Only memos of this project'),
          limit: number('50 when left out, 200 at most'),
        }),
        needsYes: false,
        run: listMemos,
      },
      {
        name: 'read_memo',
        description: 'Reads one memo.',
        parameters: describeParameters({ id: text('The id of the memo, from `list_memos`') }, ['id']),
        needsYes: false,
        run: readMemo,
      },
    ],
  };
}
