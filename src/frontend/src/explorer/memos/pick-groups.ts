import type { PendingGroups } from '#shared/memory/consolidation.js';
import type { Memo } from '#shared/memory/memos.js';

type Group = PendingGroups['pending'][number];
type Tagged = Pick<Memo, 'tags'>;

/** The key of a group of what was said, such as "2026-05:conversation". What was posted or noted is none. */
const SPOKEN = /^(?<month>\d{4}-\d\d):(?<type>conversation|chat|cursor_chat|imported_(?!twitter).+)$/;

/** What was talked about in the latest month that no memo tells of yet. The nightly run begins with the oldest. */
export function pickLatestTalks(
  pending: readonly Group[],
  memos: readonly Tagged[],
): { month: string; groups: Group[] } | null {
  const turns = new Set([...pending.map(({ key }) => key), ...listSummedUp(memos)]);
  const spoken = pending.flatMap((group) => {
    const { month, type } = SPOKEN.exec(group.key)?.groups ?? {};
    // Single messages say the same as whole turns.
    const isDouble = type === 'chat' && turns.has(`${month}:conversation`);
    return month && !isDouble ? [{ month, group }] : [];
  });
  const month = spoken
    .map((each) => each.month)
    .sort()
    .at(-1);
  if (!month) return null;
  return { month, groups: spoken.filter((each) => each.month === month).map(({ group }) => group) };
}

/** Whether any conversation was summed up yet. */
export function tellOfTalks(memos: readonly Tagged[]): boolean {
  return listSummedUp(memos).some((key) => SPOKEN.test(key));
}

/** The keys of the groups that the memos were made of. */
function listSummedUp(memos: readonly Tagged[]): string[] {
  return memos.flatMap(({ tags = [] }) => tags).map((tag) => tag.replace(/^consolidated:/, ''));
}
